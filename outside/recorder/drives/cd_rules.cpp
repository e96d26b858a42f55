#include "outside/recorder/drives/cd_rules.h"

#include <algorithm>
#include <deque>

#include "outside/recorder/base/failure.h"

namespace tovan::recorder {

namespace {

/// The run-out and the pause that a unit puts between tracks written track-at-once.
constexpr std::uint32_t kTrackGap = 152;

/// A track that is put together from runs of other sources.
class Spliced : public BlockSource {
  public:
    struct Run {
        /// None for zeros.
        std::shared_ptr<BlockSource> source;
        std::size_t bytes = 0;
        bool skipped = false;
    };

    void add(Run run) {
        if (run.bytes > 0) runs_.push_back(std::move(run));
    }

    void read(std::span<std::byte> into) override {
        while (!into.empty()) {
            Run& run = runs_.front();
            const auto part = into.first(std::min(into.size(), run.bytes));
            if (run.source)
                run.source->read(part);
            else
                std::ranges::fill(part, std::byte{});
            if (!run.skipped) into = into.subspan(part.size());
            if ((run.bytes -= part.size()) == 0) runs_.pop_front();
        }
    }

  private:
    std::deque<Run> runs_;
};

bool isDiscAtOnce(const Recording& recording, const WriteOptions& options) {
    const Track& first = recording.tracks.front().track;
    bool hasText = !recording.text.empty() || !recording.japanese.empty();
    for (const NewTrack& each : recording.tracks) {
        // libburn's cue sheets have one kind of track.
        if (each.track.session == first.session && each.track.audio != first.audio) return false;
        hasText |= !each.track.text.empty() || !each.track.japanese.empty();
    }
    // CD-Text lies in the lead-in, which only disc-at-once writes.
    return hasText || !(options.flags & kTrackAtOnce);
}

/// Gives a track new blocks, with or without its pause. `before` is the track before it in the same
/// session, which has been through this.
void splice(NewTrack& each, NewTrack* before, bool keepsPause) {
    Track& track = each.track;
    const std::shared_ptr<BlockSource> source = std::move(each.blocks);
    const std::size_t size = blockSize(track.audio);
    auto spliced = std::make_unique<Spliced>();
    if (!keepsPause) {
        const std::uint32_t pause = std::exchange(track.pregap, 0);
        const bool holdsSound = track.audio && !each.silentPause;
        if (holdsSound && !before) {
            track.length += pause;
        } else if (holdsSound && before->track.audio) {
            static_cast<Spliced&>(*before->blocks).add({source, pause * size});
            before->track.length += pause;
        } else {
            spliced->add({source, pause * size, true});
        }
    }
    spliced->add({source, each.total() * size});
    each.blocks = std::move(spliced);
}

void pad(NewTrack& each) {
    const std::uint32_t missing = kShortestCdTrack - std::min(each.track.length, kShortestCdTrack);
    static_cast<Spliced&>(*each.blocks).add({nullptr, missing * blockSize(each.track.audio)});
    each.track.length += missing;
}

}  // namespace

void adaptToCd(Recording& recording, WriteOptions& options, const Disc& disc,
               bool writesSessionAtOnce) {
    const bool atOnce = writesSessionAtOnce && disc.blank() && isDiscAtOnce(recording, options);
    options.flags &= ~std::uint32_t{kDiscAtOnce | kTrackAtOnce};
    options.flags |= atOnce ? kDiscAtOnce : kTrackAtOnce;

    std::uint32_t gaps = 0;
    NewTrack* before = nullptr;
    for (NewTrack& each : recording.tracks) {
        if (before && before->track.session != each.track.session) before = nullptr;
        const bool keepsPause = atOnce && each.track.session == recording.tracks[0].track.session;
        if (!keepsPause && !each.form.indexes.empty())
            throw Failure(Result::notPossible, "only disc-at-once writes indexes");
        if (before && !keepsPause) gaps += kTrackGap;
        splice(each, before, keepsPause);
        before = &each;
    }
    std::ranges::for_each(recording.tracks, pad);
    if (recording.total() + gaps > disc.free) throw Failure(Result::doesNotFit);
}

}  // namespace tovan::recorder
