/*
 * Collects audio files as the tracks of a CD, has them checked, and makes the job that writes
 * them. Clients edit a list of entries, which its methods refuse to change while the task is
 * running. A run goes through neededMedia, makePreparation and makeJob: the check marks each entry
 * as valid or not and measures it, and recording() then turns the valid ones into a plan with
 * volumes, texts and changes. The plan stays in recorded_, so that later jobs and a verification
 * use the same one.
 */
#include "engine/tasks/audio_task_qv.h"

#include <algorithm>

#include "codec/audio.h"
#include "engine/objects/track_qv.h"
#include "engine/tasks/audio_types.h"
#include "outside/recorder/qv_library.h"
#include "outside/recorder/track_marks.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::engine {
namespace {

using AudioEvents = Build::IAudioTaskQvEvents;

// A CD numbers its tracks with two digits, from 01 to 99.
constexpr std::size_t kMostTracks = 99;
/// By how much a mark may move until people notice, in samples.
constexpr std::uint64_t kUnheard = kSamplesPerSecond / 10;

/// Whether its file can be recorded. One that has been measured was there a moment ago, and is not
/// looked at again, since its disk may sleep: the check before the recording reads it whole.
HRESULT checkFile(const TrackQv& track) {
    // A length of 0 means that the file has not been measured, or could not be when its path was
    // set.
    if (track.data().length > 0) return S_OK;
    recorder::AudioFile file;
    const recorder::Result result = qv(library::audioFile, track.file(), file);
    using enum recorder::Result;
    constexpr recorder::Result kOutOfReach[] = {fileMissing, fileForbidden, diskGone};
    if (std::ranges::count(kOutOfReach, result) > 0) return task_error::missingAudioFile;
    return result == done ? S_OK : task_error::noAudioFile;
}

// The length is widened to 64 bits before it is multiplied, so that the count of samples can't
// wrap. A pregap of 0 marks the track as going on from the one before without a pause.
recorder::TrackSound soundOf(const recorder::Track& track) {
    return {std::uint64_t{track.length} * kSamplesPerCdFrame, track.pregap == 0};
}

recorder::CdText withTitle(recorder::CdText text, std::u16string_view standIn, std::size_t number) {
    if (text.title.empty()) text.title = FormatMessage(standIn, {number});
    return text;
}

}  // namespace

bool AudioTaskQv::hasTrack(LONG index) const {
    return index >= 0 && static_cast<std::size_t>(index) < tracks_.size();
}

HRESULT AudioTaskQv::get_TrackCount(LONG* count) {
    *count = static_cast<LONG>(tracks_.size());
    return S_OK;
}

// Gives a copy: what the client changes in it reaches the list only through SetTrack or
// InsertTrack.
HRESULT AudioTaskQv::GetTrack(LONG index, ComPtr<Build::ITrackQv>* track) {
    if (!hasTrack(index)) return E_INVALIDARG;
    const Entry& entry = tracks_[static_cast<std::size_t>(index)];
    *track = makeObject<TrackQv>(entry.track, entry.file);
    return S_OK;
}

// Believes the length it is given and does not look at the file. With a length above 0 checkFile
// accepts the track as already measured; with 0 it looks at the file when the track is added.
HRESULT AudioTaskQv::MakeTrack(std::u16string_view path, LONG length,
                               ComPtr<Build::ITrackQv>* track) {
    if (length < 0) return E_INVALIDARG;
    recorder::Track data = TrackQv::kOfNoDisc;
    data.length = static_cast<std::uint32_t>(length);
    *track = makeObject<TrackQv>(std::move(data), std::u16string(path));
    return S_OK;
}

HRESULT AudioTaskQv::SetTrack(LONG index, Build::ITrackQv* track) {
    if (!hasTrack(index) || !track) return E_INVALIDARG;
    if (isRunning()) return task_error::busy;
    // The cast is safe: only TrackQv implements this interface.
    const auto& given = static_cast<TrackQv&>(*track);
    Entry& entry = tracks_[static_cast<std::size_t>(index)];
    // Other texts need no look at the file, whose disk may sleep.
    const bool isSameFile = given.file() == entry.file && given.data().length == entry.track.length;
    const HRESULT result = isSameFile ? S_OK : checkFile(given);
    // The rest of the entry goes back to its defaults, so whatever an earlier check found about
    // the old file is dropped. A refused track leaves the entry as it was.
    if (SUCCEEDED(result)) entry = {given.file(), given.data()};
    return result;
}

HRESULT AudioTaskQv::InsertTrack(LONG index, Build::ITrackQv* track) {
    if (tracks_.size() >= kMostTracks) return task_error::tooManyTracks;
    // An index equal to the size is allowed here and appends: with 3 tracks, 0 to 3 are good and 4
    // is not.
    if (!track || (!hasTrack(index) && index != static_cast<LONG>(tracks_.size()))) {
        return E_INVALIDARG;
    }
    if (isRunning()) return task_error::busy;
    const auto& given = static_cast<TrackQv&>(*track);
    const HRESULT result = checkFile(given);
    if (SUCCEEDED(result)) tracks_.insert(tracks_.begin() + index, {given.file(), given.data()});
    return result;
}

HRESULT AudioTaskQv::DeleteTrack(LONG index) {
    if (!hasTrack(index)) return E_INVALIDARG;
    if (isRunning()) return task_error::busy;
    tracks_.erase(tracks_.begin() + index);
    return S_OK;
}

HRESULT AudioTaskQv::MoveTrack(LONG from, LONG to) {
    if (!hasTrack(from) || !hasTrack(to)) return E_INVALIDARG;
    if (isRunning()) return task_error::busy;
    Entry moved = std::move(tracks_[static_cast<std::size_t>(from)]);
    tracks_.erase(tracks_.begin() + from);
    // The index is where the track stands afterwards, counted without its old place. Moving 0 to 2
    // in A B C D leaves B C D after the erasing and gives B C A D.
    tracks_.insert(tracks_.begin() + to, std::move(moved));
    return S_OK;
}

HRESULT AudioTaskQv::ClearTracks() {
    if (isRunning()) return task_error::busy;
    tracks_.clear();
    return S_OK;
}

// Counts the blocks the tracks take up, with the pauses between them. When isChecked is set, files
// that failed the check are left out together with their pauses. Three tracks with a pregap of 150
// add 300 to their extents, as the first one that counts adds none.
std::uint32_t AudioTaskQv::blocks(bool isChecked) const {
    std::uint32_t sum = 0;
    std::vector<recorder::TrackSound> sounds;
    for (const Entry& entry : tracks_) {
        if (isChecked && !entry.isValid) continue;
        // The pause before the first track belongs to every disc.
        if (!sounds.empty()) sum += entry.track.pregap;
        sounds.push_back(soundOf(entry.track));
    }
    for (const recorder::TrackExtent& extent : recorder::extentsOf(sounds)) sum += extent.length;
    return sum;
}

// The need is stored before anything is thrown, so that a client who hears doesNotFit can ask
// get_TaskSectorSizeFromTooFullError for it. A need equal to the free room still fits.
void AudioTaskQv::checkRoom(std::uint32_t blocks) {
    blocksNeeded_ = blocks;
    if (blocksNeeded_ > disc().free) throw task_error::doesNotFit;
}

HRESULT AudioTaskQv::get_Used(LONG* used) {
    *used = static_cast<LONG>(blocks());
    return S_OK;
}
HRESULT AudioTaskQv::get_TaskSectorSizeFromTooFullError(LONG* needed) {
    *needed = static_cast<LONG>(blocksNeeded_);
    return S_OK;
}

HRESULT AudioTaskQv::put_EnableWriteCDText(VARIANT_BOOL enable) {
    writesText_ = enable;
    return S_OK;
}
HRESULT AudioTaskQv::put_EnableNormalize(VARIANT_BOOL enable) {
    normalizes_ = enable;
    return S_OK;
}
// A level out of range leaves the former one in place. It has an effect only while normalizing is
// enabled.
HRESULT AudioTaskQv::put_NormalizeLevel(LONG percent) {
    if (percent < 1 || percent > 100) return E_INVALIDARG;
    level_ = percent;
    return S_OK;
}
HRESULT AudioTaskQv::put_EnablePreEmphasis(VARIANT_BOOL enable) {
    preEmphasis_ = enable;
    return S_OK;
}
HRESULT AudioTaskQv::put_UPC(std::u16string_view upc) {
    disc_.upc = toUtf8(upc);
    return S_OK;
}
HRESULT AudioTaskQv::SetCDText(std::u16string_view title, std::u16string_view performer,
                               std::u16string_view composer) {
    disc_.text = {std::u16string(title), std::u16string(performer), std::u16string(composer)};
    return S_OK;
}
HRESULT AudioTaskQv::SetCDTextJPN(std::u16string_view title, std::u16string_view performer,
                                  std::u16string_view composer) {
    disc_.japanese = {std::u16string(title), std::u16string(performer), std::u16string(composer)};
    return S_OK;
}

HRESULT AudioTaskQv::SetStandInTitles(std::u16string_view western, std::u16string_view japanese) {
    westernStandIn_ = western;
    japaneseStandIn_ = japanese;
    return S_OK;
}

recorder::Disc AudioTaskQv::discWithTexts() const {
    const Recording planned = recording();
    recorder::Disc disc{.text = planned.disc.text, .japanese = planned.disc.japanese};
    for (const NewAudioTrack& track : planned.tracks) {
        disc.tracks.push_back({.text = track.text, .japanese = track.japanese});
    }
    return disc;
}

// Succeeds for an unusable file too; whether it can be recorded is told by ok alone. The type is
// asked for by path in either case.
HRESULT AudioTaskQv::GetAudioFileInfo(std::u16string_view path, LONG* length, AudioFileType* type,
                                      VARIANT_BOOL* ok) {
    recorder::AudioFile file;
    *ok = qv(library::audioFile, path, file) == recorder::Result::done;
    *length = static_cast<LONG>(file.blocks);
    *type = audioTypeOf(path);
    return S_OK;
}

HRESULT AudioTaskQv::GetTags(std::u16string_view path, BSTR* title, BSTR* album, BSTR* performer,
                             BSTR* composer) {
    AudioTags tags;
    AudioReader reader(AudioCodecs(), path, AudioReader::For::information);
    // A file that can't be opened leaves the tags empty, and the caller gets S_OK with empty
    // texts.
    if (reader) tags = reader.tags();
    *title = tags.title;
    *album = tags.album;
    *performer = tags.artist;
    *composer = tags.composer;
    return S_OK;
}

HRESULT AudioTaskQv::get_ValidTrackCount(LONG* count) {
    *count = static_cast<LONG>(std::ranges::count(tracks_, true, &Entry::isValid));
    return S_OK;
}
// An index out of range is answered with false and not with an error, unlike in GetTrackChanges.
HRESULT AudioTaskQv::IsTrackValid(LONG index, VARIANT_BOOL* valid) {
    *valid = hasTrack(index) && tracks_[static_cast<std::size_t>(index)].isValid;
    return S_OK;
}

// The changes belong to the last plan, so the answer is 0 until makeJob has made one, and also for
// a track the plan left out as not valid.
HRESULT AudioTaskQv::GetTrackChanges(LONG index, LONG* changes) {
    if (!hasTrack(index)) return E_INVALIDARG;
    *changes = recorded_ && recorded_->changes.contains(index) ? recorded_->changes.at(index) : 0;
    return S_OK;
}

// Upper and lower case are the same. The first list is answered without asking the codecs, the
// second depends on whether a decoder is there, and any other type gives false.
HRESULT AudioTaskQv::CanBurn(std::u16string_view type, VARIANT_BOOL* can) {
    constexpr std::u16string_view kAlways[] = {u"MP3", u"WAV", u"WMA"};
    constexpr std::u16string_view kByCodec[] = {u"AC3", u"MP3PRO", u"OGG", u"AAC", u"FLAC", u"M4A"};
    const std::u16string word = toUpper(type);
    *can = std::ranges::count(kAlways, word) > 0 ||
           (std::ranges::count(kByCodec, word) > 0 && AudioCodecs().canDecode(word));
    return S_OK;
}
// Asks only whether M4A can be decoded, not whether QuickTime itself is there.
HRESULT AudioTaskQv::IsProperVersionOfQuickTimeInstalled(VARIANT_BOOL* installed) {
    return CanBurn(u"M4A", installed);
}

MediaRequirement AudioTaskQv::neededMedia(StartDiscTaskType what) {
    if (what == SDTT_VerifyDataOnly) {
        if (!recorded_) throw task_error::nothingToWrite;
        return {NMT_CD | NMT_AUDIO};
    }
    // Any start but a verification drops the old plan, which makes makePreparation check the files
    // anew. A verification returns before this, as it compares with that very plan.
    recorded_.reset();
    if (tracks_.empty()) throw task_error::nothingToWrite;
    return {NMT_CD | NMT_BLANK, blocks(), blocks()};
}

// Null means that there is nothing to prepare, since a plan exists or part of the run is done. The
// room is first checked here, with the lengths known so far, so that a list far too long fails
// before its files are read; makeJob checks it again with the measured ones.
std::unique_ptr<Job> AudioTaskQv::makePreparation(StartDiscTaskType, int done) {
    if (recorded_ || done > 0) return nullptr;
    checkRoom(blocks());
    // The cancelled callback chooses its event by this flag, so one left over from an earlier run
    // has to be cleared.
    isNormalizing_ = false;
    std::vector<std::u16string> files;
    // Every entry goes in, in the order of the list, since the job's callbacks use the number of a
    // file as an index into tracks_.
    for (const Entry& entry : tracks_) files.push_back(entry.file);
    return std::make_unique<AudioCheckJob>(std::move(files), tellChecks());
}

// The callbacks hold a plain pointer to the task, which therefore has to outlive the job. Where
// one returns a value, true cancels.
AudioCheckJob::Client AudioTaskQv::tellChecks() {
    return {.begun = [this] { fire(AudioEvents::OnFileCheckBegin); },
            .progress =
                [this](int percent, int left) {
                    VARIANT_BOOL cancel = false;
                    fire(AudioEvents::OnFileCheckProgress, percent, left, &cancel);
                    return cancel;
                },
            .good =
                [this](std::size_t file, const AudioCheckJob::Found& found) {
                    Entry& entry = tracks_[file];
                    entry.isValid = true;
                    // The measured length replaces the one known from adding the track, so the
                    // plan rests on what was really read.
                    entry.track.length = found.file.blocks;
                    entry.found = found;
                },
            .bad =
                [this](std::size_t file, FileErrorType reason) {
                    // Marked before the event, so that a client who calls IsTrackValid from its
                    // handler already sees false. If it doesn't cancel, the disc is planned
                    // without this file.
                    tracks_[file].isValid = false;
                    VARIANT_BOOL cancel = false;
                    fire(AudioEvents::OnFileCheckInError, tracks_[file].file, reason, &cancel);
                    return cancel;
                },
            .ended =
                [this] {
                    VARIANT_BOOL cancel = false;
                    fire(AudioEvents::OnFileCheckEnd, &cancel);
                    // Normalizing is told only if the end of the check was not cancelled, and
                    // cancelling it cancels the whole job.
                    return cancel || (normalizes_ && tellNormalizing());
                },
            .cancelled =
                [this] {
                    fire(isNormalizing_ ? AudioEvents::OnNormalizeCancelled
                                        : AudioEvents::OnFileCheckCancelled);
                }};
}

/// How loud the files are is known from the check. True cancels.
bool AudioTaskQv::tellNormalizing() {
    VARIANT_BOOL cancel = false;
    // Set before the first event, so that cancelling from here on is told as OnNormalizeCancelled
    // and not as the end of the file check.
    isNormalizing_ = true;
    fire(AudioEvents::OnNormalizeBegin);
    // No file is read again, so the progress is at 100 percent with nothing left at once. The
    // volumes themselves are worked out in recording().
    fire(AudioEvents::OnNormalizeProgress, 100, 0, &cancel);
    if (!cancel) fire(AudioEvents::OnNormalizeEnd, &cancel);
    return cancel;
}

std::unique_ptr<Job> AudioTaskQv::makeJob(StartDiscTaskType) {
    if (!recorded_) {
        // Some may have grown since they were added.
        checkRoom(blocks(true));
        // Made only once in a run: a further job finds recorded_ set and writes the same disc and
        // tracks without measuring again.
        recorded_ = recording();
    }
    // The list had tracks when the run began, but the plan is empty if none of them passed the
    // check.
    if (recorded_->tracks.empty()) throw task_error::nothingToWrite;
    return std::make_unique<AudioToDiscJob>(drive().sharedUnit(),
                                            writeSettings(RMT_DiscAtOnce | RMT_CloseDisc),
                                            recorded_->disc, recorded_->tracks);
}

/// A file that was good when it was checked. Which one it is, is told as in the check.
HRESULT AudioTaskQv::OnJobEnd(Job& job, HRESULT result) {
    // No name means that the result has nothing to do with a file that can't be read, and it is
    // passed on as it is.
    const std::u16string file = unreadableFile(job, result);
    if (file.empty()) return result;
    constexpr FileErrorType kOutOfReach[] = {FET_DiskNotConnected, FET_MissingFile, FET_BusyFile,
                                             FET_BadAudioFile};
    const FileErrorType now = songTrouble(job.GetErrorInfo().result);
    const bool isOutOfReach = std::ranges::count(kOutOfReach, now) > 0;
    VARIANT_BOOL cancel = false;
    // Trouble of any other kind is told as a changed file, because the file did pass the check.
    // The answer in cancel is not looked at, as the job has already ended.
    fire(AudioEvents::OnFileCheckInError, file, isOutOfReach ? now : FET_ChangedFile, &cancel);
    return task_error::readFailed;
}

// Goes over the entries twice, because volumes and extents depend on the neighbours and need the
// whole row of sounds first. Both loops skip the same entries, so measured, sounds, levels and
// extents all have the same order and size.
AudioTaskQv::Recording AudioTaskQv::recording() const {
    Recording recording{disc_, {}};
    if (!writesText_) recording.disc.text = recording.disc.japanese = {};
    std::vector<recorder::MeasuredSound> measured;
    std::vector<recorder::TrackSound> sounds;
    for (const Entry& entry : tracks_) {
        if (!entry.isValid) continue;
        measured.push_back({entry.found.file, entry.found.peaks, entry.track.pregap == 0});
        sounds.push_back(soundOf(entry.track));
    }
    // Without a level nothing is normalized; 90 percent becomes 0.9.
    const TrackLevels rule{normalizes_ ? std::optional(level_ / 100.0) : std::nullopt,
                           preEmphasis_};
    const std::vector<TrackLevel> levels = rule.of(measured);
    const std::vector<recorder::TrackExtent> extents = recorder::extentsOf(sounds);
    for (const Entry& entry : tracks_) {
        if (!entry.isValid) continue;
        const recorder::Track& track = entry.track;
        // Counts the valid tracks from 1, while index below is the place in the list. If the
        // second of three files is bad, the third gets number 2 and levels[1], but index 2, under
        // which its changes are kept, and 3 as the number handed to the job.
        const std::size_t number = recording.tracks.size() + 1;
        const TrackLevel& level = levels[number - 1];
        const recorder::TrackExtent& extent = extents[number - 1];
        // As number counts from 1, sounds[number] is the next track. The last one has none and
        // can't be torn from it.
        const bool isTorn = number < sounds.size() && sounds[number].goesOn;
        // The distance to the start of the vector gives the index, which works because entry is a
        // reference into tracks_ and not a copy.
        const LONG index = static_cast<LONG>(&entry - tracks_.data());
        // Each change has its own bit, so one track can have several. Filling up and tearing are
        // told only above a tenth of a second; shorter ones stay unmentioned.
        recording.changes[index] = (level.isTooQuiet ? TC_TooQuiet : 0) |
                                   (level.isTurnedDown ? TC_TurnedDown : 0) |
                                   (extent.ofNext > kUnheard ? TC_FilledUp : 0) |
                                   (isTorn && extent.silence > kUnheard ? TC_Torn : 0);
        // Whether the track goes on is decided here by the measured samples and not by the pregap
        // alone. The first track has no predecessor, and the test of its number keeps
        // measured[number - 2] within the vector.
        recording.tracks.push_back({
            .track = {.path = entry.file,
                      .version = entry.found.file.version,
                      .soundSum = entry.found.peaks.soundSum,
                      .pregap = track.pregap,
                      .isrc = track.isrc,
                      .preEmphasis = preEmphasis_,
                      .copyPermitted = track.copyPermitted,
                      .volume = level.volume,
                      .goesOn =
                          number > 1 && samplesGoOn(measured[number - 2], measured[number - 1])},
            .text =
                writesText_ ? withTitle(track.text, westernStandIn_, number) : recorder::CdText(),
            .japanese = writesText_ ? withTitle(track.japanese, japaneseStandIn_, number)
                                    : recorder::CdText(),
            .number = static_cast<std::uint32_t>(index) + 1,
        });
    }
    return recording;
}

}  // namespace tovan::engine
