#pragma once

#include "outside/recorder/base/blocks.h"

/// Volume descriptors of ISO 9660 (ECMA-119), Joliet and UDF (ECMA-167). Where a disc cannot be
/// read, it has none; but that the disk of an image fails is thrown, since nobody knows then.
namespace tovan::recorder {

/// Looks for what a computer would find in a data track.
FileSystems findFileSystems(DiscReader& reader, const Track& track);
/// The same for a multisession disc: in the first data track of the last session that has one.
FileSystems findFileSystems(DiscReader& reader, const Disc& disc);

/// How long the track's file system says that it is, with the partitions that an MBR appends to it;
/// 0 without one.
std::uint64_t volumeBlocks(DiscReader& reader, const Track& track);
/// Whether the newest file system goes on behind all that was recorded.
bool isCutOff(DiscReader& reader, const Disc& disc);
/// Whether the track has ISO 9660 whose root is not where it says, as when it was made for another
/// place on the disc.
bool lacksRoot(DiscReader& reader, const Track& track);

}  // namespace tovan::recorder
