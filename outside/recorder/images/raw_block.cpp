#include "outside/recorder/images/raw_block.h"

#include <algorithm>
#include <array>

namespace tovan::recorder {

namespace {

using Raw = std::span<std::uint8_t, kAudioBlock>;

constexpr std::size_t kChecksumAt = kRawHeader + kDataBlock;
constexpr std::size_t kParityFrom = 12;
constexpr std::size_t kColumnParityAt = 2076;
constexpr std::size_t kDiagonalParityAt = 2248;
/// Blocks before block 0, which sits at two seconds.
constexpr std::uint32_t kAddressOffset = 150;

constexpr auto kChecksums = [] {
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t i = 0; i < 256; ++i) {
        std::uint32_t value = i;
        for (int bit = 0; bit < 8; ++bit) value = value >> 1 ^ (value & 1 ? 0xD8018001 : 0);
        table[i] = value;
    }
    return table;
}();

/// In the field of 256 elements over x^8 + x^4 + x^3 + x^2 + 1.
constexpr std::uint8_t twice(std::uint8_t value) {
    return static_cast<std::uint8_t>(value << 1 ^ (value & 0x80 ? 0x1D : 0));
}

/// Divides by 3, that is, by the sum of the two positions that parity takes.
constexpr auto kThirds = [] {
    std::array<std::uint8_t, 256> table{};
    for (int i = 0; i < 256; ++i) {
        const auto value = static_cast<std::uint8_t>(i);
        table[value ^ twice(value)] = value;
    }
    return table;
}();

/// Two parity bytes for each of `words` code words. They run through the block in steps, and wrap
/// around at the end of what they cover.
void addParity(Raw raw, std::size_t at, std::size_t words, std::size_t length, std::size_t nextPair,
               std::size_t step) {
    const std::size_t covered = words * length;
    for (std::size_t word = 0; word < words; ++word) {
        std::size_t index = word / 2 * nextPair + word % 2;
        std::uint8_t weighted = 0;
        std::uint8_t sum = 0;
        for (std::size_t i = 0; i < length; ++i) {
            const std::uint8_t value = raw[kParityFrom + index];
            weighted = twice(weighted ^ value);
            sum ^= value;
            index += step;
            if (index >= covered) index -= covered;
        }
        const std::uint8_t first = kThirds[twice(weighted) ^ sum];
        raw[at + word] = first;
        raw[at + words + word] = first ^ sum;
    }
}

constexpr std::uint8_t decimal(std::uint32_t value) {
    return static_cast<std::uint8_t>(value / 10 << 4 | value % 10);
}

}  // namespace

void encodeRawBlock(std::uint32_t block, std::span<const std::byte, kDataBlock> data,
                    std::span<std::byte, kAudioBlock> bytes) {
    const Raw raw(reinterpret_cast<std::uint8_t*>(bytes.data()), kAudioBlock);
    std::ranges::fill(raw, 0);
    std::fill_n(raw.begin() + 1, 10, 0xFF);
    const std::uint32_t frames = block + kAddressOffset;
    raw[12] = decimal(frames / 75 / 60);
    raw[13] = decimal(frames / 75 % 60);
    raw[14] = decimal(frames % 75);
    raw[15] = 1;
    std::ranges::copy(data, bytes.begin() + kRawHeader);

    std::uint32_t checksum = 0;
    for (const std::uint8_t value : raw.first(kChecksumAt))
        checksum = checksum >> 8 ^ kChecksums[(checksum ^ value) & 0xFF];
    for (int i = 0; i < 4; ++i)
        raw[kChecksumAt + static_cast<std::size_t>(i)] =
            static_cast<std::uint8_t>(checksum >> 8 * i);

    addParity(raw, kColumnParityAt, 86, 24, 2, 86);
    addParity(raw, kDiagonalParityAt, 52, 43, 86, 88);
}

}  // namespace tovan::recorder
