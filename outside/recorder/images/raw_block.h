#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// Where the data lies in a raw block of a CD.
inline constexpr std::size_t kRawHeader = 16;

/// Wraps 2048 bytes of data into a raw block: synchronisation, address, checksum and the parity by
/// which drives correct scratches.
void encodeRawBlock(std::uint32_t block, std::span<const std::byte, kDataBlock> data,
                    std::span<std::byte, kAudioBlock> raw);

}  // namespace tovan::recorder
