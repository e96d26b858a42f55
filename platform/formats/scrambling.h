#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <numeric>
#include <span>

/// Product configuration and setup files (*.dcf) are stored with every byte shifted by a value that
/// follows from its place in a block of 256. That keeps casual editors away and protects nothing.
namespace tovan {

enum class Scrambling : int { apply = 1, undo = -1 };

namespace detail {

using ScramblingKey = std::array<std::uint8_t, 8>;

constexpr ScramblingKey BuildKey() {
    ScramblingKey key{'M', 'a', 'v', 'e', 'l', 'i', 'n', 'X'};
    for (std::size_t i = 1; i < key.size(); ++i) key[i] ^= key[i - 1] >> 1;
    return key;
}

constexpr ScramblingKey DeriveTable(const ScramblingKey& key) {
    ScramblingKey table{};
    for (std::size_t i = 0; i < table.size(); ++i) {
        for (std::size_t k = 0; k < key.size(); ++k)
            table[i] += std::rotl(key[k], static_cast<int>(i + k));
    }
    return table;
}

}  // namespace detail

constexpr void scramble(std::span<std::byte> content, Scrambling direction) {
    constexpr std::array kTable = detail::DeriveTable(detail::BuildKey());
    constexpr int kFactor = std::accumulate(kTable.begin(), kTable.end(), 0);
    static_assert(kFactor % 2 == 1, "An even factor would shift several places of a block alike.");
    for (std::size_t i = 0; i < content.size(); ++i) {
        const int shift = (1 + std::rotl(static_cast<std::uint8_t>(i), 3)) * kFactor;
        content[i] = static_cast<std::byte>(std::to_integer<int>(content[i]) +
                                            static_cast<int>(direction) * shift);
    }
}

}  // namespace tovan
