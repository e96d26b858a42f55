/*
 * Reads the beginning of a recording ahead of time and puts it back in front of the rest. The
 * source of each track read from is replaced by one that first gives out the held bytes and then
 * goes on with the old source, which stands just behind them.
 */
#include "outside/recorder/jobs/first_blocks.h"

#include <algorithm>

namespace tovan::recorder {

namespace {

class HeldBlocks : public BlockSource {
  public:
    HeldBlocks(std::vector<std::byte> held, std::unique_ptr<BlockSource> rest)
        : held_(std::move(held)), rest_(std::move(rest)) {}

    void read(std::span<std::byte> into) override {
        const auto part = std::span(held_).subspan(given_);
        const auto count = std::min(part.size(), into.size());
        std::ranges::copy(part.first(count), into.begin());
        given_ += count;
        if (given_ == held_.size()) held_ = {}, given_ = 0;
        if (count < into.size()) rest_->read(into.subspan(count));
    }

  private:
    std::vector<std::byte> held_;
    std::size_t given_ = 0;
    const std::unique_ptr<BlockSource> rest_;
};

/// Answers how many bytes that were.
std::size_t readBeginning(NewTrack& track, std::size_t bytes, const Progress& progress) {
    const std::size_t size = track.bytesPerBlock();
    // One byte more than a run makes 2 runs, unless the track ends before that.
    const std::size_t runs = (bytes + kChunk * size - 1) / (kChunk * size);
    const auto count =
        static_cast<std::uint32_t>(std::min<std::size_t>(track.total(), runs * kChunk));
    std::vector<std::byte> blocks(count * size);
    for (std::uint32_t done = 0; done < count; done += kChunk) {
        progress.throwIfCancelled();
        const std::uint32_t run = std::min(kChunk, count - done);
        track.blocks->read(std::span(blocks).subspan(done * size, run * size));
    }
    track.blocks = std::make_unique<HeldBlocks>(std::move(blocks), std::move(track.blocks));
    return count * size;
}

}  // namespace

void readFirstBlocks(Recording& recording, std::size_t bytes, const Progress& progress) {
    for (NewTrack& track : recording.tracks) {
        if (bytes == 0) return;
        // Rounding up may read more than was asked for, and the minimum keeps the unsigned rest
        // from wrapping below 0. What a short track lacks is read from the next.
        bytes -= std::min(bytes, readBeginning(track, bytes, progress));
    }
}

}  // namespace tovan::recorder
