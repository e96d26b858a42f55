#include "outside/recorder/images/raw_block.h"

#include <algorithm>
#include <array>

#include "outside/recorder/cd_time.h"

namespace tovan::recorder {

namespace {

using Raw = std::span<std::uint8_t, kAudioBlock>;

constexpr std::size_t kEdcAt = kRawHeader + kDataBlock;
constexpr std::array<std::uint8_t, 12> kSync = {0,   255, 255, 255, 255, 255,
                                                255, 255, 255, 255, 255, 0};
constexpr std::size_t kModeAt = 15;
/// In the sub-header.
constexpr std::size_t kSubMode = 2;
constexpr std::uint8_t kIsData = 0x08;
/// Parity covers all behind the sync pattern.
constexpr std::size_t kParityFrom = kSync.size();

/// A Reed-Solomon code over the block's 16-bit words, whose low and high bytes are coded apart.
struct ParityCode {
    std::size_t at;
    std::size_t vectors;
    /// Bytes of data in each vector.
    std::size_t length;
    /// In bytes: from one pair of vectors to the next, and within a vector.
    std::size_t nextPair;
    std::size_t step;
};

/// The words stand in rows of 43. P is RS(26,24) down the columns; Q is RS(45,43) along the
/// diagonals, and covers the two rows of P as well.
constexpr std::size_t kColumns = 43;
constexpr std::size_t kRows = 24;
constexpr ParityCode kP{2076, 2 * kColumns, kRows, 2, 2 * kColumns};
constexpr ParityCode kQ{2248, 2 * (kRows + 2), kColumns, 2 * kColumns, 2 * (kColumns + 1)};

/// The EDC is a CRC-32 over (x^16 + x^15 + x^2 + 1)(x^16 + x^2 + x + 1), lowest bit first.
constexpr auto kEdcTable = [] {
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t i = 0; i < 256; ++i) {
        std::uint32_t value = i;
        for (int bit = 0; bit < 8; ++bit) value = value >> 1 ^ (value & 1 ? 0xD8018001 : 0);
        table[i] = value;
    }
    return table;
}();

/// In GF(2^8) over x^8 + x^4 + x^3 + x^2 + 1.
constexpr std::uint8_t gfTimes2(std::uint8_t value) {
    return static_cast<std::uint8_t>(value << 1 ^ (value & 0x80 ? 0x1D : 0));
}

/// Divides by 3, that is, by the sum of the two positions that parity takes.
constexpr auto kGfOver3 = [] {
    std::array<std::uint8_t, 256> table{};
    for (int i = 0; i < 256; ++i) {
        const auto value = static_cast<std::uint8_t>(i);
        table[value ^ gfTimes2(value)] = value;
    }
    return table;
}();

/// Two parity bytes for each vector. They run through the block in steps, and wrap
/// around at the end of what they cover.
void addParity(Raw raw, const ParityCode& code) {
    const auto [at, words, length, nextPair, step] = code;
    const std::size_t covered = words * length;
    for (std::size_t word = 0; word < words; ++word) {
        std::size_t index = word / 2 * nextPair + word % 2;
        std::uint8_t weighted = 0;
        std::uint8_t sum = 0;
        for (std::size_t i = 0; i < length; ++i) {
            const std::uint8_t value = raw[kParityFrom + index];
            weighted = gfTimes2(weighted ^ value);
            sum ^= value;
            index += step;
            if (index >= covered) index -= covered;
        }
        const std::uint8_t first = kGfOver3[gfTimes2(weighted) ^ sum];
        raw[at + word] = first;
        raw[at + words + word] = first ^ sum;
    }
}

std::uint32_t edcOf(std::span<const std::byte> bytes) {
    std::uint32_t edc = 0;
    for (const std::byte value : bytes)
        edc = edc >> 8 ^ kEdcTable[(edc ^ std::to_integer<std::uint32_t>(value)) & 0xFF];
    return edc;
}

/// Behind the bytes that it covers.
void addEdc(std::span<std::byte> raw, std::size_t from, std::size_t end) {
    const std::uint32_t edc = edcOf(raw.subspan(from, end - from));
    for (std::size_t i = 0; i < sizeof edc; ++i)
        raw[end + i] = static_cast<std::byte>(edc >> 8 * i);
}

constexpr std::uint8_t toBcd(std::uint32_t value) {
    return static_cast<std::uint8_t>(value / 10 << 4 | value % 10);
}

}  // namespace

void putRawHeader(std::uint32_t block, std::uint8_t mode, std::span<std::byte> raw) {
    const auto [minutes, seconds, frames] = CdTime::ofBlocks(block + kSessionPause);
    const std::array header{toBcd(minutes), toBcd(seconds), toBcd(frames), mode};
    std::ranges::copy(std::as_bytes(std::span(kSync)), raw.begin());
    std::ranges::copy(std::as_bytes(std::span(header)), raw.begin() + kSync.size());
}

int modeOfRawBlock(std::span<const std::byte> raw) {
    const bool hasSync =
        std::ranges::equal(raw.first(kSync.size()), std::as_bytes(std::span(kSync)));
    return hasSync ? std::to_integer<int>(raw[kModeAt]) & 3 : 0;
}

bool isForm2(std::span<const std::byte> subHeader) {
    constexpr std::byte kForm2{0x20};
    return (subHeader[kSubMode] & kForm2) == kForm2;
}

bool failsEdc(std::span<const std::byte> raw, std::size_t from, std::size_t end) {
    std::uint32_t stored = 0;
    for (std::size_t i = sizeof stored; i-- > 0;)
        stored = stored << 8 | std::to_integer<std::uint32_t>(raw[end + i]);
    return stored != 0 && stored != edcOf(raw.subspan(from, end - from));
}

bool isDamagedForm1(std::span<const std::byte> raw) {
    return !isForm2(raw.subspan(kRawHeader)) &&
           failsEdc(raw, kRawHeader, kRawHeader + kSubHeader + kDataBlock);
}

void clearAllButPayload(std::span<std::byte> blocks) {
    for (; !blocks.empty(); blocks = blocks.subspan(kAudioBlock)) {
        const auto raw = blocks.first(kAudioBlock);
        const std::size_t data = isForm2(raw.subspan(kRawHeader)) ? kForm2Data : kDataBlock;
        std::ranges::fill(raw.first(kRawHeader), std::byte{});
        std::ranges::fill(raw.subspan(kRawHeader + kSubHeader + data), std::byte{});
    }
}

void encodeRawBlock(std::uint32_t block, std::span<const std::byte, kDataBlock> data,
                    std::span<std::byte, kAudioBlock> bytes) {
    const Raw raw(reinterpret_cast<std::uint8_t*>(bytes.data()), kAudioBlock);
    std::ranges::fill(raw, 0);
    putRawHeader(block, 1, bytes);
    std::ranges::copy(data, bytes.begin() + kRawHeader);

    addEdc(bytes, 0, kEdcAt);
    addParity(raw, kP);
    addParity(raw, kQ);
}

void encodeForm1Block(std::uint32_t block, std::span<const std::byte, kDataBlock> data,
                      std::span<std::byte, kAudioBlock> bytes) {
    const Raw raw(reinterpret_cast<std::uint8_t*>(bytes.data()), kAudioBlock);
    std::ranges::fill(raw, 0);
    // The sub-header stands there twice, and says only that this is data.
    raw[kRawHeader + kSubMode] = raw[kRawHeader + kSubHeader / 2 + kSubMode] = kIsData;
    std::ranges::copy(data, bytes.begin() + kRawHeader + kSubHeader);
    addEdc(bytes, kRawHeader, kRawHeader + kSubHeader + kDataBlock);
    addParity(raw, kP);
    addParity(raw, kQ);
    // In mode 2 parity takes it for zeros.
    putRawHeader(block, 2, bytes);
}

}  // namespace tovan::recorder
