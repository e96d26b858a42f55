/*
 * Copies one audio track from a disc to a sound file. saveTrack() finds and checks the track, then
 * has encode() read it in chunks into a replacement file, which takes the place of the target only
 * when it is committed. Failures leave as exceptions, so nothing is committed after one.
 */
#include "outside/recorder/jobs/save_track.h"

#include <algorithm>
#include <functional>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/host_file.h"
#include "outside/recorder/sound/read_sound.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

namespace {

// Has to follow the failed call directly, as another system call in between could change the last
// error.
void check(bool worked) {
    if (!worked)
        throw Failure(GetLastError() == ERROR_DISK_FULL ? Result::diskFull : Result::fileFailed);
}

void encode(OpenDisc& source, const Disc& disc, const Track& track, AudioWriter writer,
            Progress& progress) {
    check(static_cast<bool>(writer));
    progress.begin(Stage::reading, track.length);
    // No file format tells players of pre-emphasis.
    Emphasis deEmphasis = deEmphasisFrom(source, disc, track.start);
    // One buffer serves each chunk; only the last may be shorter, so that nothing behind the track
    // is read.
    std::vector<StereoSample> samples;
    for (std::uint32_t block = track.start; block < track.end(); block += kChunk) {
        const std::uint32_t count = std::min(kChunk, track.end() - block);
        samples.resize(std::size_t{count} * kSamplesPerCdFrame);
        source.read(track, block, std::as_writable_bytes(std::span(samples)));
        // The filter carries its state from sample to sample. Passed by std::ref it keeps this
        // across chunks, where a copy would start afresh at each.
        if (track.preEmphasis)
            std::ranges::transform(samples, samples.begin(), std::ref(deEmphasis));
        check(writer.write(samples));
        progress.advance(count);
    }
    // Before the file is finished, and may be taken for a good one.
    source.refuseChanged();
    check(writer.finish());
}

}  // namespace

void saveTrack(const std::shared_ptr<Drive>& drive, int number, std::optional<std::uint32_t> length,
               const TrackFile& file, Progress& progress) {
    OpenDisc source(drive, &progress);
    const Disc disc = source.disc();
    // Tracks count from 1: of 12, number 12 is at index 11, while 0 and 13 are not found.
    if (number < 1 || number > static_cast<int>(disc.tracks.size()))
        throw Failure(Result::notFound);
    const Track track = heardTrack(disc, static_cast<std::size_t>(number - 1));
    if (!track.audio) throw Failure(Result::notPossible, "a track of data");
    if (length && track.length != *length) {
        // A changed disc is the better explanation, so it is reported first. Only if the disc is
        // the same does the length count as a read error.
        source.refuseChanged();
        throw Failure::whileReading(Result::readFailed, "the track has another length by now");
    }

    const DiskLook folder(toHostPath(parentFolder(file.path)));
    writeInto(std::filesystem::path(findHostPath(file.path)).parent_path(), [&] {
        using enum ReplacementFile::Existing;
        ReplacementFile target(file.path, file.replaces ? replaceProtected : keep);
        const Progress::Attempt attempt(progress);
        // Closed here because the encoder opens the file again by its path.
        check(static_cast<bool>(target) && target.file().close());
        encode(source, disc, track,
               AudioWriter(AudioCodecs(), target.path(), file.choice, file.tags), progress);
        // A job that is let go of after beginClosing() counts as done, so this is called only from
        // within the commit, when the sound is complete.
        check(target.commit(ReplacementFile::Flush::now, [&] {
            progress.beginClosing();
            return true;
        }));
        progress.setItem(static_cast<std::uint32_t>(number), toHostPath(target.target()));
    });
}

}  // namespace tovan::recorder
