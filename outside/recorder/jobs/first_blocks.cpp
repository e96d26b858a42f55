#include "outside/recorder/jobs/first_blocks.h"

#include <algorithm>

namespace tovan::recorder {

namespace {

/// A data disc begins with its folders, and those of many files take megabytes.
constexpr std::uint32_t kFirstBlocks = 8 * kChunk;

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

}  // namespace

void readFirstBlocks(Recording& recording, const Progress& progress) {
    NewTrack& track = recording.tracks.front();
    const std::uint32_t count = std::min(track.total(), kFirstBlocks);
    const std::size_t size = track.bytesPerBlock();
    std::vector<std::byte> blocks(count * size);
    for (std::uint32_t done = 0; done < count; done += kChunk) {
        progress.throwIfCancelled();
        const std::uint32_t run = std::min(kChunk, count - done);
        track.blocks->read(std::span(blocks).subspan(done * size, run * size));
    }
    track.blocks = std::make_unique<HeldBlocks>(std::move(blocks), std::move(track.blocks));
}

}  // namespace tovan::recorder
