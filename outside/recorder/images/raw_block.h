#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "outside/recorder/base/blocks.h"

/// The 2352-byte sectors of a CD-ROM, by ECMA-130, clause 14 and annex A.
namespace tovan::recorder {

/// Sync pattern, address and mode.
inline constexpr std::size_t kRawHeader = 16;
/// Of CD-ROM XA; it follows the header in mode 2.
inline constexpr std::size_t kSubHeader = 8;
inline constexpr std::size_t kForm2Data = 2324;

void putRawHeader(std::uint32_t block, std::uint8_t mode, std::span<std::byte> raw);
/// 1 or 2; 0 for bytes that do not begin with a header.
int modeOfRawBlock(std::span<const std::byte> raw);
/// Whether a sub-header announces 2324 bytes of data instead of 2048.
bool isForm2(std::span<const std::byte> subHeader);
/// Whether the EDC that stands at `end` contradicts the bytes before it. Some programs leave it 0.
bool failsEdc(std::span<const std::byte> raw, std::size_t from, std::size_t end);
/// For a whole block of mode 2. Form 2 is for films and sound, which bear errors.
bool isDamagedForm1(std::span<const std::byte> raw);
/// Leaves sub-headers and data of whole blocks of mode 2, and clears what a recorder makes anew.
void clearAllButPayload(std::span<std::byte> blocks);

/// Wraps 2048 bytes of data into a block of mode 1: header, EDC, and the Reed-Solomon P and Q
/// parity by which drives correct scratches.
void encodeRawBlock(std::uint32_t block, std::span<const std::byte, kDataBlock> data,
                    std::span<std::byte, kAudioBlock> raw);
/// The same for CD-ROM XA: mode 2, form 1.
void encodeForm1Block(std::uint32_t block, std::span<const std::byte, kDataBlock> data,
                      std::span<std::byte, kAudioBlock> raw);

}  // namespace tovan::recorder
