/*
 * Passes a recording's bytes on from the fifo and counts them off track by track, so that the
 * job's progress learns which song is being recorded and when the last byte is taken.
 */
#include "outside/recorder/drives/feed.h"

namespace tovan::recorder {

Feed::Feed(const Recording& recording, const WriteOptions& options, Progress& progress)
    : tracks_(recording.tracks), progress_(progress), fifo_(tracks_, fifoBytesOf(options)) {}

void Feed::read(std::span<std::byte> into) {
    // After the last block, an empty read would begin a track beyond the end.
    if (into.empty()) return;
    fifo_.read(into);
    if (left_ == 0) beginTrack();
    // Must not go below zero, as it is unsigned: a read may not reach into the next track.
    left_ -= into.size();
    if (left_ == 0 && track_ == tracks_.size()) progress_.beginClosing();
}

void Feed::beginTrack() {
    const NewTrack& track = tracks_[track_++];
    left_ = std::uint64_t{track.total()} * track.bytesPerBlock();
    // Files tell of themselves as they are read.
    if (track.track.audio) progress_.setItem(static_cast<std::uint32_t>(track_));
}

}  // namespace tovan::recorder
