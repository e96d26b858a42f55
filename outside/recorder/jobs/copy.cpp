/*
 * Turns a disc or an image into a Recording whose blocks are fetched from the source while the
 * recording is read. copyOf() gives each track its own TrackBlocks and keeps them if the result is
 * raw; otherwise copyOfData() makes one track fed by DataBlocks. Both count their position
 * themselves, so they must be read once, from front to back and in whole blocks. They share
 * ownership of the reader, which therefore lives as long as the recording needs it.
 */
#include "outside/recorder/jobs/copy.h"

#include <algorithm>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/volume_head.h"
#include "outside/recorder/jobs/track_end.h"

namespace tovan::recorder {

namespace {

/// With its pause.
class TrackBlocks : public BlockSource {
  public:
    TrackBlocks(std::shared_ptr<DiscReader> disc, const Track& track, bool raw)
        : disc_(std::move(disc)), track_(track), raw_(raw), next_(track.start - track.pregap) {}

    void read(std::span<std::byte> into) override {
        (raw_ ? readRawTrack : readTrack)(*disc_, track_, next_, into);
        // A raw block has the size of one of sound, whatever the track holds. The check below
        // needs a read that stops exactly at the track's end.
        next_ += static_cast<std::uint32_t>(into.size() / blockSize(track_.audio || raw_));
        // Before the copy is finished, and may be taken for a good one.
        if (next_ == track_.end()) disc_->refuseChanged();
    }

  private:
    std::shared_ptr<DiscReader> disc_;
    Track track_;
    bool raw_;
    std::uint32_t next_;
};

/// Empty where the disc's own first blocks will do.
std::vector<std::byte> headOfCopy(DiscReader& source, const Disc& disc) {
    // The first track of the last session. A blank disc does not get here, as emptyCopyOf() has
    // refused it before.
    const Track& newest = *std::ranges::find(disc.tracks, disc.sessions(), &Track::session);
    if (newest.start == 0) return {};
    // Its anchors stand at fixed blocks, which belong to the first session.
    if (disc.files.udf) throw Failure::whileReading(Result::notPossible, "multisession UDF");
    std::vector<std::byte> head = headLeadingTo(source, readHead(source, newest), disc.used());
    // Only shortens: the head may replace blocks of the first track, but nothing behind it.
    head.resize(std::min(head.size(), disc.tracks.front().end() * kDataBlock));
    return head;
}

/// Data of all sessions in one run. What lies between them is nothing, and the beginning is taken
/// from the newest, whose files are those that the disc shows.
class DataBlocks : public BlockSource {
  public:
    // The head is read from the disc already here, through `disc_`, which must therefore be
    // declared before `head_`.
    DataBlocks(std::shared_ptr<DiscReader> source, const Disc& disc)
        : disc_(std::move(source)), tracks_(disc.tracks), head_(headOfCopy(*disc_, disc)) {}

    void read(std::span<std::byte> into) override {
        while (!into.empty()) {
            const auto wanted = static_cast<std::uint32_t>(into.size() / kDataBlock);
            // The track that holds the next block, or the one behind the gap that does. This needs
            // tracks in rising order and no request beyond the last end.
            const auto track = std::ranges::find_if(
                tracks_, [&](const Track& each) { return next_ < each.end(); });
            const bool between = next_ < track->start;
            // Stops at the next border. With tracks at 0 to 999 and from 5000 on, 64 blocks from
            // 990 become 10 that are read and 54 of zeros.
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
        if (next_ == tracks_.back().end()) disc_->refuseChanged();
    }

  private:
    void putHead(std::uint32_t first, std::span<std::byte> blocks) const {
        // Empty beyond the head, and then nothing is copied. With a head of 20 blocks, a read of
        // 32 from block 16 gets its first four from here.
        const auto left = std::span(head_).subspan(std::min(first * kDataBlock, head_.size()));
        std::copy_n(left.begin(), std::min(left.size(), blocks.size()), blocks.begin());
    }

    std::shared_ptr<DiscReader> disc_;
    std::vector<Track> tracks_;
    std::vector<std::byte> head_;
    std::uint32_t next_ = 0;
};

// Fills in all but the tracks. A disc without a title is named after the label of its file system.
Recording emptyCopyOf(const DiscReader& source, const Disc& disc) {
    if (disc.tracks.empty()) throw Failure(Result::nothingToWrite, "the disc is blank");
    const std::u16string& title = shownText(disc).title;
    return {.title = title.empty() ? disc.files.label : title,
            .damaged = disc.damaged,
            .upc = disc.upc,
            .text = disc.text,
            .japanese = disc.japanese,
            .storedSize = source.storedSize()};
}

}  // namespace

Recording copyOf(std::shared_ptr<DiscReader> source) {
    const Disc disc = source->disc();
    Recording recording = emptyCopyOf(*source, disc);
    for (const Track& track : disc.tracks) {
        NewTrack copy{.track = track, .form = source->formOf(track)};
        copy.blocks = std::make_unique<TrackBlocks>(source, track, copy.form.mode2);
        recording.tracks.push_back(std::move(copy));
    }
    // If the result is not raw, the tracks made above are dropped. They have read nothing yet.
    return recording.isRaw() ? std::move(recording) : copyOfData(std::move(source));
}

Recording copyOfData(std::shared_ptr<DiscReader> source) {
    const Disc disc = source->disc();
    if (disc.hasAudio()) throw Failure(Result::notPossible, "a track of data holds no sound");
    // Video CD: the tracks behind the first have blocks of form 2, longer than those of data.
    if (disc.tracks.size() > 1 && disc.sessions() == 1 && source->formOf(disc.tracks[1]).mode2)
        throw Failure(Result::notPossible, "a track of data holds no blocks of form 2");
    Recording recording = emptyCopyOf(*source, disc);
    recording.tracks.push_back(
        {{.length = disc.used()}, std::make_unique<DataBlocks>(std::move(source), disc)});
    return recording;
}

}  // namespace tovan::recorder
