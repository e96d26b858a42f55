#pragma once

#include <string_view>

#include "outside/recorder/base/blocks.h"

/// Where tracks and sessions lie on a multisession disc, and the codes that a CD gives them.
namespace tovan::recorder {

/// What a unit adds to a track that is written track-at-once; nobody can read them.
inline constexpr std::uint32_t kRunOutBlocks = 2;
/// With the pause that it puts before the next track.
inline constexpr std::uint32_t kTrackGap = kRunOutBlocks + 150;

/// Thirteen digits.
bool isUpc(std::string_view code);
/// Five letters or digits, then seven digits (ISO 3901).
bool isIsrc(std::string_view code);

/// Of a track that shall be recorded: copied data, whose file system counts its blocks from the
/// beginning of the disc.
bool mustStay(const Track& track);

/// Where the next session of a disc can begin, once its last one is written.
std::uint32_t nextSessionAfter(const Disc& disc);

/// Adds the tracks of a recording to the description of a disc, each in its place. Answers the
/// first that is new. Throws `doesNotFit` when they are too many or too long, and `notPossible`
/// when data would have to move.
std::size_t placeTracks(Disc& disc, const Recording& recording);

}  // namespace tovan::recorder
