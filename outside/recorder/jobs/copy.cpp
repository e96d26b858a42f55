#include "outside/recorder/jobs/copy.h"

#include <algorithm>
#include <cstring>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/jobs/track_end.h"

namespace tovan::recorder {

namespace {

/// What leads to the files of a session lies in its first blocks.
constexpr std::uint32_t kHeadFrom = 16;
constexpr std::uint32_t kHeadEnd = 32;

class TrackBlocks : public BlockSource {
  public:
    TrackBlocks(std::shared_ptr<DiscReader> disc, const Track& track)
        : disc_(std::move(disc)), track_(track), next_(track.start - track.pregap) {}

    void read(std::span<std::byte> into) override {
        readTrack(*disc_, track_, next_, into);
        next_ += static_cast<std::uint32_t>(into.size() / blockSize(track_.audio));
    }

  private:
    std::shared_ptr<DiscReader> disc_;
    Track track_;
    std::uint32_t next_;
};

/// Data of all sessions in one run. What lies between them is nothing, and the beginning is taken
/// from the newest, whose files are those that the disc shows.
class DataBlocks : public BlockSource {
  public:
    DataBlocks(std::shared_ptr<DiscReader> disc, std::vector<Track> tracks)
        : disc_(std::move(disc)), tracks_(std::move(tracks)) {
        if (tracks_.back().start > 0) readHead(tracks_.back());
    }

    void read(std::span<std::byte> into) override {
        while (!into.empty()) {
            const auto wanted = static_cast<std::uint32_t>(into.size() / kDataBlock);
            const auto track = std::ranges::find_if(
                tracks_, [&](const Track& each) { return next_ < each.end(); });
            const bool between = next_ < track->start;
            const std::uint32_t count =
                std::min(wanted, (between ? track->start : track->end()) - next_);
            const auto part = into.first(count * kDataBlock);
            if (between)
                std::ranges::fill(part, std::byte{});
            else
                readTrack(*disc_, *track, next_, part);
            putHead(next_, part);
            next_ += count;
            into = into.subspan(part.size());
        }
    }

  private:
    void readHead(const Track& newest) {
        head_.resize((kHeadEnd - kHeadFrom) * kDataBlock);
        readTrack(*disc_, newest, newest.start + kHeadFrom, head_);
        // Each descriptor tells how long its volume is, which now begins at block 0.
        for (std::size_t at = 0; at < head_.size(); at += kDataBlock) {
            const auto type = std::to_integer<int>(head_[at]);
            if ((type != 1 && type != 2) || std::memcmp(&head_[at + 1], "CD001", 5) != 0) continue;
            for (int i = 0; i < 4; ++i) {
                const auto part = static_cast<std::byte>(newest.end() >> 8 * i);
                head_[at + 80 + static_cast<std::size_t>(i)] = part;
                head_[at + 87 - static_cast<std::size_t>(i)] = part;
            }
        }
    }

    void putHead(std::uint32_t first, std::span<std::byte> blocks) {
        const auto end = first + static_cast<std::uint32_t>(blocks.size() / kDataBlock);
        for (std::uint32_t block = std::max(first, kHeadFrom); block < std::min(end, kHeadEnd);
             ++block)
            if (!head_.empty())
                std::memcpy(&blocks[(block - first) * kDataBlock],
                            &head_[(block - kHeadFrom) * kDataBlock], kDataBlock);
    }

    std::shared_ptr<DiscReader> disc_;
    std::vector<Track> tracks_;
    std::vector<std::byte> head_;
    std::uint32_t next_ = 0;
};

}  // namespace

Recording copyOf(std::shared_ptr<DiscReader> source) {
    const Disc disc = source->disc();
    if (disc.tracks.empty()) throw Failure(Result::nothingToWrite, "the disc is blank");
    Recording recording;
    recording.title = disc.hasAudio() ? disc.text.title : disc.files.label;
    recording.upc = disc.upc;
    recording.text = disc.text;
    recording.japanese = disc.japanese;
    if (!disc.hasAudio()) {
        NewTrack all;
        all.track.length = disc.used();
        all.blocks = std::make_unique<DataBlocks>(std::move(source), disc.tracks);
        recording.tracks.push_back(std::move(all));
        return recording;
    }
    for (const Track& track : disc.tracks)
        recording.tracks.push_back({track, std::make_unique<TrackBlocks>(source, track)});
    return recording;
}

}  // namespace tovan::recorder
