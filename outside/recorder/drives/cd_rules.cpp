/*
 * Decides how a recording goes onto a CD and rearranges its tracks to suit. adaptToCd() first
 * clears a disc-at-once wish that cannot be met, then either hands over to adaptToMastering() or
 * picks the write type itself. Both ways wrap each track's blocks in a Spliced and then call
 * fillUp(), which relies on that wrapping when it casts. Neighbouring tracks may share one source
 * after this, so their blocks have to be read in track order.
 */
#include "outside/recorder/drives/cd_rules.h"

#include <algorithm>
#include <deque>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/track_marks.h"

namespace tovan::recorder {

namespace {

/// A track that is put together from runs of other sources.
class Spliced : public BlockSource {
  public:
    struct Run {
        /// None for zeros.
        std::shared_ptr<BlockSource> source;
        std::size_t bytes = 0;
        // Read from the source and dropped, which brings the source to the blocks behind them.
        bool skipped = false;
    };

    // Empty runs are left out, so read() finds bytes in each run that add() has queued.
    void add(Run run) {
        if (run.bytes > 0) runs_.push_back(std::move(run));
    }

    /// Ends it with the beginning of the next track, which is one run.
    void endWith(Spliced& next, std::size_t bytes) {
        if (bytes == 0) return;
        Run& run = next.runs_.front();
        add({run.source, bytes});
        run.bytes -= bytes;
    }

    // Uses the runs up as it goes, so nothing can be read twice, and the caller may ask for no
    // more bytes than the runs still hold. A skipped run is read into the same place that the next
    // run then overwrites, because `into` does not move on.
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

/// CD-Text lies in the lead-in, which only disc-at-once writes.
bool hasText(const Recording& recording) {
    return !recording.text.empty() || !recording.japanese.empty() ||
           std::ranges::any_of(recording.tracks, [](const NewTrack& each) {
               return !each.track.text.empty() || !each.track.japanese.empty();
           });
}

bool hasIndexes(const Recording& recording) {
    return std::ranges::any_of(recording.tracks,
                               [](const NewTrack& each) { return !each.form.indexes.empty(); });
}

/// Whether data and sound share the first session. libburn's cue sheets have one kind of track.
bool isMixed(const Recording& recording) {
    const Track& first = recording.tracks.front().track;
    return std::ranges::any_of(recording.tracks, [&](const NewTrack& each) {
        return each.track.session == first.session && each.track.audio != first.audio;
    });
}

bool hasPausesBetweenModes(const Recording& recording) {
    constexpr std::uint32_t kPauseBetweenModes = 150;
    // Looks for a neighbouring pair that breaks the rule, so finding none means true. A pregap of
    // 149 between data and sound fails, 150 passes, and a change of session between them is not
    // looked at.
    return std::ranges::adjacent_find(recording.tracks,
                                      [](const NewTrack& before, const NewTrack& each) {
                                          return before.track.session == each.track.session &&
                                                 before.track.audio != each.track.audio &&
                                                 each.track.pregap < kPauseBetweenModes;
                                      }) == recording.tracks.end();
}

/// Gives a track new blocks, with or without its pause. `before` is the track before it in the same
/// session, which has been through this.
void splice(NewTrack& each, NewTrack* before, bool keepsPause) {
    Track& track = each.track;
    const std::shared_ptr<BlockSource> source = std::move(each.blocks);
    const std::size_t size = each.bytesPerBlock();
    auto spliced = std::make_unique<Spliced>();
    if (!keepsPause) {
        // The pause is taken off the track before total() is asked below, so each branch has to
        // account for its blocks: as part of this track, as part of the one before, or as skipped.
        const std::uint32_t pause = std::exchange(track.pregap, 0);
        const bool holdsSound = track.audio && !each.silentPause;
        if (holdsSound && !before) {
            track.length += pause;
        } else if (holdsSound && before->track.audio) {
            // The track before gets these blocks from this track's source and reads them first,
            // which leaves the source at the start of this track. With a pause of 150, the track
            // before grows by 150 blocks and this one keeps its length.
            static_cast<Spliced&>(*before->blocks).add({source, pause * size});
            before->track.length += pause;
        } else {
            spliced->add({source, pause * size, true});
        }
    }
    spliced->add({source, each.total() * size});
    each.blocks = std::move(spliced);
}

bool keepsAllPauses(const Track&) {
    return true;
}

/// `keepsPause` tells of a track whether nothing but its own pause lies before it.
std::vector<TrackExtent> extentsOn(const Recording& recording, const auto& keepsPause) {
    std::vector<TrackSound> sounds;
    const Track* before = nullptr;
    for (const NewTrack& each : recording.tracks) {
        const Track& track = each.track;
        // Only sound that runs on without a pause may lend its beginning to the track before.
        const bool goesOn = before && before->audio && track.audio && track.pregap == 0 &&
                            before->session == track.session && keepsPause(track);
        sounds.push_back({std::uint64_t{track.length} * kSamplesPerCdFrame, goesOn});
        before = &track;
    }
    return extentsOf(sounds);
}

/// Gives each track the length that a CD asks for. They have been through splice().
void fillUp(Recording& recording, const auto& keepsPause) {
    // Worked out once, from the lengths before anything moves. The loop must run forwards: a track
    // borrows from the next while that one is still a single run without added silence.
    const std::vector<TrackExtent> extents = extentsOn(recording, keepsPause);
    for (std::size_t i = 0; i < extents.size(); ++i) {
        NewTrack& each = recording.tracks[i];
        const auto ofNext = static_cast<std::uint32_t>(extents[i].ofNext / kSamplesPerCdFrame);
        auto& blocks = static_cast<Spliced&>(*each.blocks);
        if (ofNext > 0) {
            NewTrack& next = recording.tracks[i + 1];
            blocks.endWith(static_cast<Spliced&>(*next.blocks), ofNext * kAudioBlock);
            next.track.length -= ofNext;
            // An index inside the blocks given away, or right at the new beginning, is lost, and
            // later ones move forward. With 100 blocks given away, indexes at 50, 100 and 400
            // become one at 300.
            std::erase_if(next.form.indexes, [&](std::uint32_t at) { return at <= ofNext; });
            for (std::uint32_t& at : next.form.indexes) at -= ofNext;
        }
        // What the next track does not supply is silence: a track of 200 blocks that needs 300 and
        // borrows 60 gets 40 blocks of zeros.
        const std::uint32_t silent = extents[i].length - each.track.length - ofNext;
        blocks.add({nullptr, silent * each.bytesPerBlock()});
        each.track.length = extents[i].length;
    }
}

/// The disc afterwards, with its tracks filled up, however long that makes it.
Disc plannedOn(Disc disc, const Recording& recording) {
    Recording filled;
    for (const TrackExtent& extent : extentsOn(recording, keepsAllPauses)) {
        // The size is taken before the push, so it is the index of the track that belongs to this
        // extent.
        filled.tracks.push_back({recording.tracks[filled.tracks.size()].track});
        filled.tracks.back().track.length = extent.length;
    }
    // This is a copy of the disc, so lifting its capacity leaves the caller's alone and lets
    // used() show the full length.
    disc.capacity = UINT32_MAX;
    placeTracks(disc, filled);
    return disc;
}

/// Session-at-once keeps all pauses, so every track can lie where it lay.
void adaptToMastering(Recording& recording, const WriteOptions& options, const Disc& disc,
                      bool writesSessionAtOnce) {
    const Disc planned = plannedOn(disc, recording);
    // Overburning counts only on a blank disc. With 1000 blocks free and an overburn of 100, a
    // plan that ends 1050 blocks after the next writable one passes.
    const std::uint32_t overburn = writesSessionAtOnce && disc.blank() ? options.overburn : 0;
    if (planned.used() > disc.nextWritable + disc.free + overburn)
        throw Failure(Result::doesNotFit);
    if (!writesSessionAtOnce) throw Failure(Result::notPossible, "mode 2 needs session-at-once");
    if (!hasPausesBetweenModes(recording))
        throw Failure(Result::notPossible, "no pause between data and sound");
    // All checks come before this, so a recording refused here is unchanged. Even with pauses
    // kept, splice() is needed to wrap the blocks for fillUp().
    for (NewTrack& each : recording.tracks) splice(each, nullptr, true);
    fillUp(recording, keepsAllPauses);
}

}  // namespace

bool needsMastering(const Recording& recording, const WriteOptions& options, const Disc& disc) {
    if (disc.family() != Family::cd) return false;
    const bool losesMore = isMixed(recording) && (hasText(recording) || hasIndexes(recording));
    // Overburn is left out here, so a recording that fits only with it goes to mastering.
    return recording.hasMode2() || (losesMore && (options.flags & kDiscAtOnce)) ||
           plannedOn(disc, recording).used() > disc.nextWritable + disc.free;
}

void adaptToCd(Recording& recording, WriteOptions& options, const Disc& disc,
               bool writesSessionAtOnce) {
    const bool canBeAtOnce =
        writesSessionAtOnce && disc.blank() && hasPausesBetweenModes(recording);
    // Has to come before needsMastering(), which takes this flag as a reason to master a mixed
    // session with text or indexes.
    if (!canBeAtOnce) options.flags &= ~std::uint32_t{kDiscAtOnce};
    if (needsMastering(recording, options, disc))
        return adaptToMastering(recording, options, disc, writesSessionAtOnce);
    // Text outweighs a wish for track-at-once; without text, that wish is followed.
    const bool atOnce = canBeAtOnce && !isMixed(recording) &&
                        (hasText(recording) || !(options.flags & kTrackAtOnce));
    options.flags &= ~std::uint32_t{kDiscAtOnce | kTrackAtOnce};
    options.flags |= atOnce ? kDiscAtOnce : kTrackAtOnce;

    // Later sessions lose their pauses even if the first is written at once.
    const auto keepsPause = [&, first = recording.tracks[0].track.session](const Track& track) {
        return atOnce && track.session == first;
    };
    std::uint32_t gaps = 0;
    NewTrack* before = nullptr;
    bool followsRunOut = false;
    for (NewTrack& each : recording.tracks) {
        // Sound in a pause must not move into another session, and no gap is counted before a
        // session's first track.
        if (before && before->track.session != each.track.session) before = nullptr;
        const bool isKept = keepsPause(each.track);
        if (!isKept && !each.form.indexes.empty())
            throw Failure(Result::notPossible, "only disc-at-once writes indexes");
        // Tested before the flag is set, so the first track without its own pause may still be one
        // that must stay; those after it may not, even in later sessions.
        if (followsRunOut && mustStay(each.track))
            throw Failure(Result::notPossible, "track-at-once would move a track of data");
        followsRunOut |= !isKept;
        if (before && !isKept) gaps += kTrackGap;
        splice(each, before, isKept);
        before = &each;
    }
    fillUp(recording, keepsPause);
    // Checked last, since only now do the lengths include moved sound and added silence. By then
    // the recording has already been changed.
    if (recording.total() + gaps > disc.free) throw Failure(Result::doesNotFit);
}

}  // namespace tovan::recorder
