#pragma once

#include <cstdint>

namespace tovan::recorder {

inline constexpr std::uint32_t kCdFramesPerSecond = 75;
/// Two seconds, with which every session begins. The times on a CD count from the beginning of the
/// first, its blocks from the end.
inline constexpr std::int32_t kSessionPause = 150;
/// Four seconds, by the Red Book. Shorter tracks are filled up, as track_marks.h has it.
inline constexpr std::uint32_t kShortestCdTrack = 300;

/// A place or a length as a CD's own tables and cue sheets tell it. A frame is a block.
struct CdTime {
    std::uint32_t minutes = 0;
    std::uint32_t seconds = 0;
    std::uint32_t frames = 0;

    static constexpr CdTime ofBlocks(std::uint32_t blocks) {
        const std::uint32_t seconds = blocks / kCdFramesPerSecond;
        return {seconds / 60, seconds % 60, blocks % kCdFramesPerSecond};
    }
    constexpr std::uint32_t blocks() const {
        return (minutes * 60 + seconds) * kCdFramesPerSecond + frames;
    }
};

}  // namespace tovan::recorder
