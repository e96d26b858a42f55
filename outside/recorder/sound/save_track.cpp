/*
 * Saves one audio track of a disc as a sound file, along with the sound in the pauses next to it.
 * The track becomes a list of runs of blocks; a pause is read once to look for sound, and again
 * when its run is saved. One filter goes through all the runs, so they have to be read in order.
 */
#include "outside/recorder/sound/save_track.h"

#include <algorithm>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/sound/read_sound.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

/// Blocks of a track or of its pause.
struct Run {
    // Points into the disc's list of tracks, so the `Disc` must outlive the run.
    const Track* track;
    std::uint32_t first;
    std::uint32_t end;
};

// Without a pause the run is empty; `readRun` then reads nothing and answers true, which counts as
// silence.
Run pauseOf(const Track& track) {
    return {&track, track.start - track.pregap, track.start};
}

/// Hands it to `take` in pieces, until that answers false. True when it has taken all.
bool readRun(DiscReader& disc, const Run& run, auto take) {
    std::vector<StereoSample> samples;
    for (std::uint32_t block = run.first; block < run.end; block += kChunk) {
        samples.resize(std::size_t{std::min(kChunk, run.end - block)} * kSamplesPerCdFrame);
        disc.read(*run.track, block, std::as_writable_bytes(std::span(samples)));
        if (!take(std::span(samples))) return false;
    }
    return true;
}

/// Sound in a pause, as on a live album, goes with the track before it; that before the first track
/// goes with the first.
std::vector<Run> runsOf(DiscReader& source, const Disc& disc, std::size_t index,
                        const Progress& progress) {
    // The callback answers false at the first piece with a sample that is not zero, which ends the
    // reading early. So false from `readRun` means sound.
    const auto holdsSound = [&](const Run& pause) {
        return !readRun(source, pause, [&](std::span<const StereoSample> samples) {
            progress.throwIfCancelled();
            return std::ranges::all_of(samples, [](StereoSample s) { return !s.left && !s.right; });
        });
    };
    const Track& track = disc.tracks[index];
    std::vector<Run> runs;
    if (index == 0 && holdsSound(pauseOf(track))) runs.push_back(pauseOf(track));
    runs.push_back({&track, track.start, track.end()});
    if (index + 1 == disc.tracks.size()) return runs;
    const Track& next = disc.tracks[index + 1];
    if (next.audio && holdsSound(pauseOf(next))) runs.push_back(pauseOf(next));
    return runs;
}

}  // namespace

void saveTrack(const std::shared_ptr<Drive>& drive, int number, std::u16string_view path,
               EncoderChoice choice, const AudioTags& tags, Progress& progress) {
    OpenDisc source(drive, progress.stopToken());
    const Disc disc = source.disc();
    if (number < 1 || number > static_cast<int>(disc.tracks.size()))
        throw Failure(Result::notFound);
    const Track& track = disc.tracks[static_cast<std::size_t>(number - 1)];
    if (!track.audio) throw Failure(Result::notPossible, "a track of data");

    const AudioCodecs codecs;
    AudioWriter writer(codecs, path, choice, tags);
    // To be called right after a step of the writer, since another system call could replace the
    // last error.
    const auto check = [&](bool worked) {
        if (!worked)
            throw Failure(GetLastError() == ERROR_DISK_FULL ? Result::diskFull : Result::fileFailed,
                          toUtf8(path));
    };
    check(static_cast<bool>(writer));
    const std::vector<Run> runs = runsOf(source, disc, number - 1, progress);
    // Counts from the first run to the end of the last: for runs of 1000 to 5000 and 5000 to 5150,
    // that is 4150 blocks.
    progress.begin(Stage::reading, runs.back().end - runs.front().first);
    // No file format tells players of pre-emphasis.
    Emphasis deEmphasis = deEmphasisFrom(source, disc, runs.front().first);
    for (const Run& run : runs) {
        readRun(source, run, [&](std::span<StereoSample> part) {
            // Asks the run's own track, since a pause at the end belongs to the next one. The
            // filter goes by reference, so that its state lasts from piece to piece.
            if (run.track->preEmphasis)
                std::ranges::transform(part, part.begin(), std::ref(deEmphasis));
            check(writer.write(part));
            progress.advance(part.size() / kSamplesPerCdFrame);
            return true;
        });
    }
    check(writer.finish());
}

}  // namespace tovan::recorder
