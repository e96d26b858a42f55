#pragma once

#include "outside/recorder/base/fifo.h"

namespace tovan::recorder {

/// What a real unit takes of a recording, in this order and through a fifo. So this knows which
/// song it records, and when it has everything.
class Feed : public BlockSource {
  public:
    /// The recording and the job must outlive it.
    Feed(const Recording& recording, const WriteOptions& options, Progress& progress);

    /// Returns with the fifo full.
    void fill() { fifo_.fill(progress_); }
    /// From one track at a time. The last block takes the job beyond the point where it could be
    /// stopped.
    void read(std::span<std::byte> into) override;

  private:
    void beginTrack();

    const std::span<const NewTrack> tracks_;
    Progress& progress_;
    Fifo fifo_;
    std::size_t track_ = 0;
    /// Of that track, in bytes.
    std::uint64_t left_ = 0;
};

}  // namespace tovan::recorder
