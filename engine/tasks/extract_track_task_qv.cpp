/*
 * Saves chosen tracks of an audio disc as sound files. Clients queue entries, each with a track
 * position, an encoder choice, tags and perhaps a file name, and the queue cannot change while the
 * task runs, because the job refers to entries by their index. neededMedia() turns down an empty
 * queue or an unusable folder. makeJob() then estimates sizes, picks the folder for unnamed files,
 * settles the paths and checks the room, in that order, since each step needs what an earlier one
 * has stored. For each file that is done, finish() marks the entry as saved, unless the target
 * folder has gone meanwhile.
 */
#include "engine/tasks/extract_track_task_qv.h"

#include <algorithm>

#include "engine/interfaces/new_files.h"
#include "engine/tasks/audio_types.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/temporary_files.h"
#include "platform/system/unfinished_copies.h"
#include "platform/system/volumes.h"

namespace tovan::engine {
namespace {

using ExtractEvents = Build::IExtractTrackTaskQvEvents;

// Ties a type of the one kind of client to the encoder and quality that the other kind gives
// directly, so that entries store one form only.
struct Type {
    ExtractType type;
    EncoderChoice choice;
};
// Read in both directions: AddTrack() goes from type to choice, GetTrack() from choice to type. No
// two rows may share a choice, or the way back would give the first of them. A VBR row differs
// from a constant one by the flag alone.
constexpr Type kTypes[] = {
    {ET_Wav, {ENCODER_WAV, QUALITY_BEST}},
    {ET_Mp3_96, {ENCODER_MP3, QUALITY_POOR}},
    {ET_Mp3_128, {ENCODER_MP3, QUALITY_NORMAL}},
    {ET_Mp3_192, {ENCODER_MP3, QUALITY_GOOD}},
    {ET_Mp3_256, {ENCODER_MP3, QUALITY_BETTER}},
    {ET_Mp3_320, {ENCODER_MP3, QUALITY_BEST}},
    {ET_Mp3_VBR_Poor, {ENCODER_MP3, QUALITY_POOR | QUALITY_ENABLE_VBR}},
    {ET_Mp3_VBR_Good, {ENCODER_MP3, QUALITY_NORMAL | QUALITY_ENABLE_VBR}},
    {ET_Mp3_VBR_Better, {ENCODER_MP3, QUALITY_GOOD | QUALITY_ENABLE_VBR}},
    {ET_Mp3_VBR_Best, {ENCODER_MP3, QUALITY_BETTER | QUALITY_ENABLE_VBR}},
    {ET_Mp3_VBR_Perfect, {ENCODER_MP3, QUALITY_BEST | QUALITY_ENABLE_VBR}},
};

// Maps a tag to the member that holds it, for SetTrackTag(). Track number and composer are missing
// here, as tagsOf() fills them in itself.
constexpr std::pair<TrackTagType, std::u16string AudioTags::*> kTags[] = {
    {TTG_Title, &AudioTags::title}, {TTG_Artist, &AudioTags::artist},
    {TTG_Album, &AudioTags::album}, {TTG_Genre, &AudioTags::genre},
    {TTG_Year, &AudioTags::year},
};

/// About how large a file gets, which is known only afterwards.
LONG estimate(std::uint32_t blocks, EncoderChoice choice) {
    // Each part is the divisor of the size as plain sound. With blocks of 2352 bytes, 300 of them
    // are 689 KB, and as MP3 of the best quality (689 + 3) / 4 = 173 KB.
    constexpr std::pair<DWORD, LONG> kParts[] = {{QUALITY_POOR, 15},
                                                 {QUALITY_NORMAL, 11},
                                                 {QUALITY_GOOD, 7},
                                                 {QUALITY_BETTER, 5},
                                                 {QUALITY_BEST, 4}};
    // The product is formed in 64 bits, since 32 would overflow from about 1.8 million blocks of
    // 2352 bytes.
    const auto kilobytes = static_cast<LONG>(std::uint64_t{blocks} * recorder::kAudioBlock / 1024);
    // How far FLAC gets below that depends on the music.
    if (choice.type == ENCODER_WAV || choice.type == ENCODER_FLAC) return kilobytes;
    // Tested as bits, not for equality, because the quality may carry the VBR flag as well. The
    // division rounds up, so that a short track does not come out as 0 KB.
    for (const auto& [quality, part] : kParts) {
        if (choice.quality & quality) return (kilobytes + part - 1) / part;
    }
    // No known quality bit is set, so the largest guess stands.
    return kilobytes;
}

/// What it takes of that in any case. Nobody is turned away from a disk that may do.
LONG surePart(LONG estimated, EncoderChoice choice) {
    // Plain sound has a size that follows from its length, so nothing is taken off.
    if (choice.type == ENCODER_WAV) return estimated;
    // A constant bit rate also fixes the size, but the divisors are rough, hence a tenth less: 173
    // KB become 173 - 17 = 156. With VBR and the other encoders the music decides, and 0 means
    // that no room is demanded for them.
    const bool isConstant = choice.type == ENCODER_MP3 && !(choice.quality & QUALITY_ENABLE_VBR);
    return isConstant ? estimated - estimated / 10 : 0;
}

// Has the signature of surePart(), so that hasRoomIn() can take either as its measure.
LONG allOfIt(LONG estimated, EncoderChoice) {
    return estimated;
}

// These look at the disk with the folder, which may sleep, and so are for askFolder().

/// Empty when there can be none.
std::u16string temporaryPath(const std::u16string& folder, EncoderType encoder) {
    // Reserving a name creates a file, which is removed again because the track goes to another
    // name: the reserved one with the encoder's extension appended.
    const std::u16string reserved = GetTempFileName(folder, u"QVW");
    if (reserved.empty()) return {};
    DeleteFile(reserved);
    return reserved + std::u16string(extensionFor(encoder));
}

/// Who agreed has been told that the file is read-only.
bool isReplaceable(const std::u16string& path) {
    // Tries out a replacement and drops it at once; nothing is written to it here.
    return static_cast<bool>(ReplacementFile(path, ReplacementFile::Existing::replaceProtected));
}

}  // namespace

// Refused during a run, because the job's callbacks look up entries by index.
HRESULT ExtractTrackTaskQv::ClearTracks() {
    if (isRunning()) return task_error::busy;
    entries_.clear();
    return S_OK;
}
HRESULT ExtractTrackTaskQv::get_TrackCount(LONG* count) {
    *count = static_cast<LONG>(entries_.size());
    return S_OK;
}
// Trailing backslashes go because add() puts in its own: "X:\" becomes "X:", and a file there
// "X:\one.wav". Named tracks that are already queued keep their old folder, as their path was
// joined when they were added. Unnamed ones follow the folder that is set when the run starts.
HRESULT ExtractTrackTaskQv::put_OutputDirectory(std::u16string_view folder) {
    folder_ = folder;
    while (folder_.ends_with(u'\\')) folder_.pop_back();
    return S_OK;
}

// Position counts from zero and is not compared with the disc here; trackOf() does that once a run
// starts. An empty name is allowed without an output folder, since such a file gets a temporary
// name. The same name may be queued twice, which choosePaths() sorts out.
HRESULT ExtractTrackTaskQv::add(std::u16string_view fileName, LONG position, EncoderChoice choice) {
    if (isRunning()) return task_error::busy;
    if (position < 0) return E_INVALIDARG;
    if (!fileName.empty() && folder_.empty()) return task_error::noOutputFolder;
    Entry entry{.position = position, .choice = choice};
    if (!fileName.empty()) entry.wantedPath = folder_ + u'\\' + std::u16string(fileName);
    entries_.push_back(std::move(entry));
    return S_OK;
}

HRESULT ExtractTrackTaskQv::AddTrack(std::u16string_view fileName, LONG position,
                                     EncoderType encoder, EncoderQuality quality) {
    return add(fileName, position, {encoder, quality});
}

// A type that is not in the table is refused before anything is queued.
HRESULT ExtractTrackTaskQv::AddTrack(std::u16string_view fileName, LONG position,
                                     ExtractType type) {
    const auto* const found = std::ranges::find(kTypes, type, &Type::type);
    return found == std::end(kTypes) ? E_INVALIDARG : add(fileName, position, found->choice);
}

// The pointer leads into entries_, so it holds only until the next track is added or the list is
// cleared.
const ExtractTrackTaskQv::Entry* ExtractTrackTaskQv::find(LONG index) const {
    const bool isKnown = index >= 0 && static_cast<std::size_t>(index) < entries_.size();
    return isKnown ? &entries_[static_cast<std::size_t>(index)] : nullptr;
}

// With an unknown index none of the results is written. Before the first run the path is empty and
// the size 0, as both are settled by makeJob(). The last result becomes true through finish().
HRESULT ExtractTrackTaskQv::GetTrack(LONG index, BSTR* path, LONG* position, EncoderType* encoder,
                                     EncoderQuality* quality, LONG* kilobytes,
                                     VARIANT_BOOL* extracted) {
    const Entry* const entry = find(index);
    if (!entry) return E_INVALIDARG;
    *path = entry->path;
    *position = entry->position;
    *encoder = entry->choice.type;
    *quality = static_cast<EncoderQuality>(entry->choice.quality);
    *kilobytes = entry->kilobytes;
    *extracted = entry->isSaved;
    return S_OK;
}

// Goes through the other overload and translates its encoder and quality back into a type.
HRESULT ExtractTrackTaskQv::GetTrack(LONG index, BSTR* path, LONG* position, ExtractType* type,
                                     LONG* kilobytes, VARIANT_BOOL* extracted) {
    EncoderType encoder{};
    EncoderQuality quality{};
    const HRESULT result =
        GetTrack(index, path, position, &encoder, &quality, kilobytes, extracted);
    if (FAILED(result)) return result;
    *type = std::ranges::find_if(kTypes, [&](const Type& each) {
                // The whole quality is compared, flag included. A test for single bits would take
                // ET_Mp3_VBR_Poor for ET_Mp3_96.
                return each.choice.type == encoder && each.choice.quality == DWORD{quality};
            })->type;
    return S_OK;
}

// Addresses tracks by their position on the disc, not by their index in the queue, so a track that
// is queued in several formats gets the tag in each of them. The track must have been added
// before.
HRESULT ExtractTrackTaskQv::SetTrackTag(LONG position, TrackTagType tag, std::u16string_view text) {
    if (isRunning()) return task_error::busy;
    const auto* const known =
        std::ranges::find(kTags, tag, &std::pair<TrackTagType, std::u16string AudioTags::*>::first);
    bool isFound = false;
    for (Entry& entry : entries_) {
        // An unknown tag makes the loop skip every entry and ends in the same error as an unknown
        // position. This test also guards the use of known below.
        if (entry.position != position || known == std::end(kTags)) continue;
        entry.tags.*known->second = text;
        isFound = true;
    }
    return isFound ? S_OK : E_INVALIDARG;
}

HRESULT ExtractTrackTaskQv::IsEncoderAvailable(EncoderType encoder, VARIANT_BOOL* available) {
    *available = AudioCodecs().canEncode(encoder);
    return S_OK;
}

MediaRequirement ExtractTrackTaskQv::neededMedia(StartDiscTaskType) {
    if (entries_.empty()) throw task_error::noTracks;
    // A set, so that many files in one folder cost one check.
    std::set<std::u16string> folders;
    for (const Entry& entry : entries_) {
        if (!entry.wantedPath.empty()) folders.insert(parentFolder(entry.wantedPath));
    }
    // Unnamed files go here too, so it is checked even if no named file does.
    if (!folder_.empty()) folders.insert(folder_);
    // The question holds its own copy of the folders. Without any folder it answers yes, which is
    // right for a run of unnamed files only.
    const bool takeFiles = askFolder([folders] {
        return std::ranges::all_of(folders, [](const auto& each) { return canMakeFilesIn(each); });
    });
    if (!takeFiles) throw task_error::outputInTheWay;
    return {NMT_CD | NMT_AUDIO};
}

std::unique_ptr<Job> ExtractTrackTaskQv::makeJob(StartDiscTaskType phase) {
    if (phase == SDTT_VerifyDataOnly) throw task_error::notPossible;
    // First of all, since both checks for room use these sizes, and since a track that cannot be
    // read stops the run here, before the client is asked anything.
    estimateSizes();
    chooseFolder();
    choosePaths();
    // Not before the questions: a file that is kept needs no room.
    if (!hasRoomIn(unnamedFolder_, surePart)) throw task_error::outputFull;
    std::vector<TracksToFilesJob::Track> tracks;
    // The id also counts entries that are left out, so it stays their index in entries_. If the
    // first of three is kept, the job gets the ids 1 and 2.
    for (LONG id = 0; const Entry& entry : entries_) {
        if (!entry.isLeftOut) {
            tracks.push_back({.id = id,
                              .number = entry.position + 1,
                              .blocks = trackOf(entry).length,
                              .file = {entry.path, entry.replaces, entry.choice, tagsOf(entry)}});
        }
        ++id;
    }
    // The client has chosen to keep every file that was in the way, so there is nothing to do.
    if (tracks.empty()) throw task_error::allKept;
    return std::make_unique<TracksToFilesJob>(
        drive().sharedUnit(), std::move(tracks),
        TracksToFilesJob::Client{
            .begun = [this](LONG id) { fire(ExtractEvents::OnExtractTrackStart, id); },
            .saved =
                [this](LONG id, const std::u16string& path) {
                    // The reference to the entry is good for the whole job, as entries_ does not
                    // change during a run.
                    return resultOf(
                        [&] { return finish(entries_[static_cast<std::size_t>(id)], path); });
                }});
}

recorder::Track ExtractTrackTaskQv::trackOf(const Entry& entry) const {
    const auto index = static_cast<std::size_t>(entry.position);
    // Positions from the number of tracks upwards fail here, as do data tracks. Negative ones were
    // refused by add().
    const bool isSound = index < disc().tracks.size() && disc().tracks[index].audio;
    if (!isSound) throw task_error::unreadableTrack;
    return recorder::heardTrack(disc(), index);
}

/// What the client knows, or else the disc itself.
AudioTags ExtractTrackTaskQv::tagsOf(const Entry& entry) const {
    AudioTags tags = entry.tags;
    const recorder::Track track = trackOf(entry);
    const auto number = [](std::size_t value) { return fromUtf8(std::to_string(value)); };
    tags.track =
        number(static_cast<std::size_t>(entry.position) + 1) + u'/' + number(disc().tracks.size());
    // A title from the client means that it knows the track, so its tags are taken as they are,
    // and gaps in them are not filled from the disc.
    if (!tags.title.empty()) return tags;
    const recorder::CdText& text = recorder::shownText(track);
    const recorder::CdText& album = recorder::shownText(disc());
    tags.title = text.title;
    if (tags.album.empty()) tags.album = album.title;
    // The track's own performer comes before that of the whole disc, which often is the only one
    // given.
    if (tags.artist.empty()) tags.artist = text.performer;
    if (tags.artist.empty()) tags.artist = album.performer;
    tags.composer = text.composer;
    return tags;
}

// Also wipes what an earlier run has left, as the same queue can be started again.
void ExtractTrackTaskQv::estimateSizes() {
    for (Entry& entry : entries_) {
        entry.path.clear();
        entry.isLeftOut = false;
        entry.isSaved = false;
        entry.kilobytes = estimate(trackOf(entry).length, entry.choice);
    }
}

// Adds up the files that will be written, each by the measure that need gives. A file to be
// replaced goes in with its path, a new one without. When chooseFolder() asks, the paths have just
// been cleared, so every entry counts as new.
bool ExtractTrackTaskQv::hasRoomIn(const std::u16string& folder, Need need) const {
    std::vector<NewFile> files;
    for (const Entry& entry : entries_) {
        if (!entry.isLeftOut)
            files.push_back({entry.replaces ? entry.path : std::u16string(),
                             need(entry.kilobytes, entry.choice)});
    }
    return askFolder([=] {
        // If the disk does not tell its space, the run may go on. The two sides may differ in
        // sign, hence the comparison that allows for it.
        const auto space = spaceForNewFiles(folder);
        return !space || std::cmp_greater_equal(space->available / 1024, neededRoomKB(files));
    });
}

// Only files without an output folder can move elsewhere. With one set, a lack of room is left to
// makeJob(), which reports it.
void ExtractTrackTaskQv::chooseFolder() {
    unnamedFolder_ = folder_.empty() ? GetTempPath() : folder_;
    // Often that is memory, and a whole CD too much for it.
    if (folder_.empty() && !hasRoomIn(unnamedFolder_, allOfIt))
        unnamedFolder_ = engine().stagingFolder();
    // Taken down before the job starts, so that finish() can tell whether this very folder is
    // still there.
    target_ = askFolder([folder = unnamedFolder_] { return TargetFolder(findHostPath(folder)); });
}

void ExtractTrackTaskQv::choosePaths() {
    std::vector<std::u16string> wanted;
    for (const Entry& entry : entries_) {
        if (!entry.wantedPath.empty()) wanted.push_back(entry.wantedPath);
    }
    // The same in every question, so that the last of them looks like the others.
    const auto existing = askFolder([wanted] {
        return static_cast<LONG>(std::ranges::count_if(
            wanted, [](const auto& path) { return GetFileAttributes(path).has_value(); }));
    });
    // Who replaces all ordinary files has not agreed to lose a protected one.
    bool replacesAll = false;
    // A yes to all about a protected file sets both flags, one about an ordinary file only the
    // first.
    bool replacesProtected = false;
    // Those of this run, in lower case.
    std::set<std::u16string> chosen;
    for (Entry& entry : entries_) {
        entry.replaces = false;
        entry.path = entry.wantedPath;
        if (entry.path.empty()) {
            entry.path = askFolder([folder = unnamedFolder_, encoder = entry.choice.type] {
                return temporaryPath(folder, encoder);
            });
            if (entry.path.empty()) throw task_error::noTemporaryName;
            continue;
        }
        // The second of two equal names, whatever their case, is neither asked about nor allowed
        // to replace, or it would overwrite the first. It keeps the wanted path, and the job finds
        // it a free name, such as "same (2).wav".
        if (!chosen.insert(toLower(entry.path)).second) continue;
        if (const auto attributes =
                askFolder([path = entry.path] { return GetFileAttributes(path); })) {
            const bool isProtected = *attributes & FILE_ATTRIBUTE_READONLY;
            const bool isAgreed = isProtected ? replacesProtected : replacesAll;
            // Starts at 0, which stays if the client does not answer. The entry is then neither
            // left out nor replacing, and the track is saved under another name beside the old
            // file.
            LONG answer = isAgreed ? RRT_Yes : 0;
            if (!isAgreed) fire(ExtractEvents::OnFileReplace, entry.path, existing, &answer);
            if (answer == RRT_Cancel) throw task_error::replaceRefused;
            entry.isLeftOut = answer == RRT_No;
            replacesAll |= answer == RRT_YesToAll;
            replacesProtected |= isProtected && answer == RRT_YesToAll;
            if (answer != RRT_Yes && answer != RRT_YesToAll) continue;
            // Tried right after the answer, so that a file that cannot be replaced stops the run
            // before any track is read.
            entry.replaces = askFolder([path = entry.path] { return isReplaceable(path); });
            if (!entry.replaces) throw task_error::outputInTheWay;
        }
    }
}

HRESULT ExtractTrackTaskQv::finish(Entry& entry, const std::u16string& path) {
    // Before the disk is asked once more: a stop meanwhile takes nothing back.
    entry.path = path;
    entry.isSaved = true;
    // The folder is compared with the one that chooseFolder() took down, as a path may still exist
    // after its disk has gone.
    const std::u16string gone = askFolder([target = *target_, path] {
        const std::u16string gone = fromHostPath(target.findGone().native());
        // Then it lies in what the disk has left behind.
        if (!gone.empty()) DeleteFile(path);
        return gone;
    });
    if (gone.empty()) return S_OK;
    // Taken back, since the file went to a place that the client will not find. The blame names
    // the folder, which the error code alone does not.
    entry.isSaved = false;
    blame({gone, FileTrouble::folderGone});
    return task_error::jobFailed;
}

}  // namespace tovan::engine
