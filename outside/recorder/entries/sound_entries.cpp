/*
 * Reads and checks audio files, gathers the tracks of an audio disc and saves tracks from a disc
 * to files. An audio check has its own handle and Work: openAudioCheck starts it, the other check
 * entries follow it, and audioPeaks hands over what it found once it is done. An audio disc is
 * built up in the job's AudioProject, from beginAudioDisc through the tracks and their texts to
 * recordAudioDisc, which records a copy of the project. Saving tracks goes through start like
 * other jobs.
 */
#include "outside/recorder/entries/exports.h"
#include "outside/recorder/entries/state.h"
#include "outside/recorder/images/text_packs.h"
#include "outside/recorder/jobs/save_track.h"
#include "outside/recorder/sound/audio_file.h"
#include "outside/recorder/sound/read_sound.h"
#include "platform/system/paths.h"

/// Audio discs, and the files from which they are made and to which their tracks are saved.

namespace tovan::recorder {

namespace {

// Each step in building the project comes through here, so that it changes under the job's lock.
template <class Change>
Result changeProject(Job job, Change change) {
    return answer([&] {
        const std::shared_ptr<JobObject> object = state()->jobs.get(job);
        std::scoped_lock lock(object->changing);
        change(object->sound);
    });
}

}  // namespace

Result entries::audioFile(std::u16string_view path, AudioFile& file) {
    return answer([&] {
        const FileVersion version = HostFile::open(findHostPath(path)).version();
        // The codecs are a temporary that lives to the end of this statement, and so outlasts the
        // reader made with them.
        file = describe(openSound(AudioCodecs(), path, AudioReader::For::information).properties(),
                        version);
    });
}

Result entries::openAudioCheck(std::u16string_view path, AudioCheck& check) {
    return answer([&] {
        auto object = std::make_shared<AudioCheckObject>();
        object->work.start(
            [found = object->found, path = std::u16string(path)](Progress& progress) {
                // Declared before the reader, so that it is destroyed after it.
                const AudioCodecs codecs;
                // The inner function ends the look at the disk once the file is open, before the
                // long search for peaks. It also fills in the file's properties early.
                AudioReader reader = [&] {
                    const DiskLook look(progress.looks(), toHostPath(path));
                    const FileVersion version = HostFile::open(findHostPath(path)).version();
                    AudioReader opened = openSound(codecs, path);
                    found->file = describe(opened.properties(), version);
                    return opened;
                }();
                found->peaks = findPeaks(reader, path, progress);
                // Last, since a codec that has no tags is not read any further.
                found->file.album = reader.tags().album;
            });
        check = state()->audioChecks.add(std::move(object));
    });
}

Result entries::closeAudioCheck(AudioCheck check) {
    return answer([&] {
        // closedChecks takes the check before it leaves audioChecks; in the other order its handle
        // would no longer be found.
        state()->closedChecks.add(state()->audioChecks.get(check));
        state()->audioChecks.remove(check);
    });
}

int entries::audioCheckPercent(AudioCheck check) {
    return valueOr(0, [&] {
        const JobState now = state()->audioChecks.get(check)->work.state();
        // Widened to 64 bits before multiplying, since 50,000,000 times 100 no longer fits into
        // 32. It rounds down, so 3 of 8 gives 37, and a total of 0, not yet known or empty, gives
        // 0.
        return now.total ? static_cast<int>(std::uint64_t{now.done} * 100 / now.total) : 0;
    });
}

bool entries::audioCheckWaits(AudioCheck check) {
    return valueOr(false,
                   [&] { return !state()->audioChecks.get(check)->work.state().awaited.empty(); });
}

Result entries::audioCheckResult(AudioCheck check) {
    return answer([&] { return state()->audioChecks.get(check)->work.result(); });
}

// What was found is read only after the result is done, because until then the check may still be
// writing it. With another result, file and peaks stay untouched.
Result entries::audioPeaks(AudioCheck check, AudioFile& file, AudioPeaks& peaks) {
    return answer([&] {
        const std::shared_ptr<AudioCheckObject> object = state()->audioChecks.get(check);
        const Result result = object->work.result();
        if (result == Result::done) {
            file = object->found->file;
            peaks = object->found->peaks;
        }
        return result;
    });
}

Result entries::beginAudioDisc(Job job, const AudioDisc& disc) {
    return changeProject(job, [&](AudioProject& project) { project.begin(disc); });
}

Result entries::addAudioTrack(Job job, const AudioTrack& track) {
    return changeProject(job, [&](AudioProject& project) { project.add(track); });
}

// No track number is given, so the project decides which track gets the text; the member pointer
// only chooses the language.
Result entries::setTrackText(Job job, const CdText& text) {
    return changeProject(job, [&](AudioProject& project) { project.setText(&Track::text, text); });
}

Result entries::setTrackTextJapanese(Job job, const CdText& text) {
    return changeProject(job,
                         [&](AudioProject& project) { project.setText(&Track::japanese, text); });
}

// A failure gives an empty ChangedTexts, as there is no Result to carry it.
ChangedTexts entries::changedCdTexts(const Disc& disc) {
    return valueOr(ChangedTexts(), [&] { return changedTexts(disc); });
}

Result entries::recordAudioDisc(Job job, Unit unit, const WriteOptions& options) {
    return answer([&] {
        // A copy, so that later changes to the job's project do not reach the recording under way.
        const AudioProject project = state()->jobs.get(job)->sound;
        return recordFrom(job, unit, options,
                          [=](Progress& progress) { return project.recording(progress); });
    });
}

// Uses the handles that openReader gives out, so one reader serves both data and sound.
Result entries::readSound(Reader reader, std::uint32_t block, std::span<StereoSample> into) {
    return answer([&] { readSound(*state()->readers.get(reader), block, into); });
}

// Always writes WAV and passes no length, where saveTrackCoded passes the caller's length and file
// settings. Both give the unit to start, so that it is looked at after a failure.
Result entries::saveTrack(Job job, Unit unit, int track, std::u16string_view path) {
    return answer([&] {
        const std::shared_ptr<Recorder> from = state()->units.recorder(unit);
        const TrackFile file{std::u16string(path), true, {ENCODER_WAV}, {}};
        const auto save = [=](Progress& progress) {
            saveTrack(from->drive(), track, std::nullopt, file, progress);
        };
        return start(job, save, from);
    });
}

Result entries::saveTrackCoded(Job job, Unit unit, int track, std::uint32_t length,
                               const TrackFile& file) {
    return answer([&] {
        const std::shared_ptr<Recorder> from = state()->units.recorder(unit);
        const auto save = [=](Progress& progress) {
            saveTrack(from->drive(), track, length, file, progress);
        };
        return start(job, save, from);
    });
}

}  // namespace tovan::recorder
