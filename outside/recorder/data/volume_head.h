#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "outside/recorder/base/blocks.h"

/// Multi-session ISO 9660 (ECMA-119) where there is no table of contents, as in an image or on a
/// DVD+RW: the volume descriptors at block 16 are replaced by those of the newest session.
namespace tovan::recorder {

inline constexpr std::uint32_t kFirstDescriptor = 16;
/// What such media write at once.
inline constexpr std::uint32_t kHeadBlocks = 32;

/// The first blocks of a track, filled up with zeros to kHeadBlocks.
std::vector<std::byte> readHead(DiscReader& disc, const Track& track);

/// Stands there on media that are written anywhere, as long as they are recorded or erased, and
/// gives way to the head as the last step. So a disc on which that was stopped says so itself,
/// whoever looks at it.
std::vector<std::byte> unfinishedHead();
bool isUnfinished(DiscReader& disc);

/// The head of a data disc with the descriptors of `newest`, the head of a session that ends before
/// block `end`. Empty when that session has none. Throws `notPossible` when they would cover a
/// block of a file.
std::vector<std::byte> headLeadingTo(DiscReader& disc, std::span<const std::byte> newest,
                                     std::uint32_t end);

/// When the volume was created to which a track belongs, in Unix time; 0 if it does not tell.
std::int64_t volumeCreated(DiscReader& disc, const Track& track);

/// For blocks from kFirstDescriptor on: the volume takes no more files one by one.
void removeTakesFilesMark(std::span<std::byte> descriptors);

/// For blocks from kFirstDescriptor on: a volume goes on to have the size that `before` tells.
void keepVolumeSizes(std::span<std::byte> descriptors, std::span<const std::byte> before);

}  // namespace tovan::recorder
