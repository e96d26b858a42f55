#pragma once

#include <array>
#include <cstddef>
#include <span>

/// Product configuration files are stored with every byte shifted by a value that follows from its
/// place in a block of 256. That keeps casual editors away and protects nothing.
namespace tovan::launcher {

enum class Scrambling : int { apply = 1, undo = -1 };

constexpr std::array<int, 8> BuildKey() {
    std::array<int, 8> key{'M', 'a', 'v', 'e', 'l', 'i', 'n', 'Z'};
    for (std::size_t i = 1; i < key.size(); ++i) key[i] ^= key[i - 1] >> 1;
    return key;
}

constexpr void scramble(std::span<std::byte> content, Scrambling direction) {
    constexpr std::size_t kBlockSize = 256;
    constexpr std::array kKey = BuildKey();
    for (std::size_t i = 0; i < content.size(); ++i) {
        const int shift = kKey[i % kKey.size()] + static_cast<int>(i % kBlockSize);
        content[i] = static_cast<std::byte>(std::to_integer<int>(content[i]) +
                                            static_cast<int>(direction) * shift);
    }
}

}  // namespace tovan::launcher
