/*
 * Works out what has become of a song's file, and turns that into problem codes and skin texts.
 * reachOf() asks whether a path can be read, stateOf() adds a look into the file and at the mark
 * of the chosen song, and the stateAfter() overloads translate system errors and engine verdicts.
 * All of them answer with a SongState, which kStates links to its HRESULT, verdict and text name
 * for the functions below.
 */
#include "plugins/audio/core/tracks/song_state.h"

#include <algorithm>
#include <cerrno>

#include "engine/interfaces/task_errors.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/files.h"
#include "platform/system/host_error.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/project/song_marks.h"
#include "plugins/framework/run_texts.h"

namespace tovan::brantor {
namespace {

/// Beside the engine's codes.
constexpr HRESULT kForbiddenSong = makeResult(0xE0002494);
constexpr HRESULT kUnreadableSong = makeResult(0xE0002495);
constexpr HRESULT kSongTakenOut = makeResult(0xE0002497);
constexpr HRESULT kMergedSong = makeResult(0xE0002498);
constexpr HRESULT kTakenSong = makeResult(0xE000249A);

// Searches take the first row that fits, so each problem has to stay unique for stateIn() to undo
// problemOf(). `there` has no row. An empty verdict sends reasonText() to the skin's own text.
constexpr struct {
    SongState state;
    HRESULT problem;
    FileErrorType verdict;
    std::u16string_view name;
} kStates[] = {
    {SongState::unplayable, task_error::noAudioFile, FET_DamagedAudioFile, u"unplayable"},
    {SongState::gone, task_error::missingAudioFile, FET_MissingFile, u"gone"},
    {SongState::taken, kTakenSong, {}, u"taken"},
    {SongState::forbidden, kForbiddenSong, FET_BusyFile, u"outOfReach"},
    {SongState::unreadable, kUnreadableSong, FET_BadAudioFile, u"outOfReach"},
    {SongState::replaced, kReplacedSong, {}, u"replaced"},
    {SongState::takenOut, kSongTakenOut, {}, u"takenOut"},
    {SongState::emptied, task_error::typeNotAccepted, {}, u"emptied"},
    {SongState::merged, kMergedSong, {}, u"merged"},
};

// The search result is dereferenced unchecked, so `there` must never get here, and a new SongState
// needs its row first.
const auto& known(SongState state) {
    return *std::ranges::find(kStates, state, [](const auto& each) { return each.state; });
}

/// By what it has, not by its size: reading a broken file fails.
bool isEmpty(std::u16string_view path) {
    File file(path, Access::read, Share::readWrite, Disposition::openExisting);
    std::byte first;
    return file && file.read(std::span(&first, 1)) == 0;
}

/// Of a file that nobody could use, though it is there.
SongState stateOnceRead(std::u16string_view path) {
    // Once a byte can be read, the content is to blame. Else the error of the open or the read
    // decides, so GetLastError() has to come before another call replaces it.
    File file(path, Access::read, Share::readWrite, Disposition::openExisting);
    std::byte first;
    const bool isRead = file && file.read(std::span(&first, 1));
    return isRead ? SongState::unplayable : stateAfter(GetLastError());
}

/// That it was not found would say more than is known.
std::u16string silentDiskText(const plugin::PluginHost& host, const MissingSong& song) {
    const bool isItsOwn = isWithin(toHostPath(song.path), toHostPath(song.silentDisk));
    return host.skinText(
        isItsOwn ? u"audioTask.file.awaited.estr" : u"audioTask.file.silentDisk.estr",
        shownPath(song.silentDisk));
}

}  // namespace

// The order of the conditions matters: isEmpty() opens the file, so it runs only for what
// reachOf() found readable and typeOf() counts as sound.
SongState stateOf(std::u16string_view file) {
    const SongState state = reachOf(file);
    const bool isNoSong =
        state == SongState::there && typeOf(file) & file_type::kSound && isEmpty(file);
    return isNoSong ? SongState::unplayable : state;
}

SongState reachOf(std::u16string_view path) {
    if (isReadable(path)) return SongState::there;
    // errno keeps the reason of isReadable() only until another call changes it, so it is handed
    // on at once.
    hostFailure(errno);
    return stateAfter(GetLastError());
}

bool isFresh(const FileStamp& stamp) {
    constexpr FILETIME kLongestPause = 10 * kFileTimeStepsPerSecond;
    // The distance counts both ways: a stamp 4 seconds ahead is as fresh as one 4 seconds old,
    // while one exactly 10 seconds away is not fresh.
    const FILETIME now = GetSystemTimeAsFileTime();
    // The clock of a server may be ahead.
    return std::max(now, stamp.lastWrite) - std::min(now, stamp.lastWrite) < kLongestPause;
}

SongState stateAfter(DWORD error) {
    switch (error) {
        case ERROR_FILE_NOT_FOUND:
        case ERROR_PATH_NOT_FOUND:
            return SongState::gone;
        case ERROR_ACCESS_DENIED:
            return SongState::forbidden;
        case ERROR_IO_DEVICE:
        case ERROR_NOT_READY:
            return SongState::unreadable;
        // Other errors, such as a sharing violation, count against the file. No branch gives
        // `there`, for which problemOf() would find no row.
        default:
            return SongState::unplayable;
    }
}

SongState stateAfter(FileErrorType reason) {
    // A row of kStates has only one verdict, so further verdicts for the same state are matched
    // before the search.
    if (reason == FET_ProtectedAudioFile || reason == FET_NoAudioFile) return SongState::unplayable;
    if (reason == FET_DiskNotConnected) return SongState::gone;
    const auto* const found =
        std::ranges::find(kStates, reason, [](const auto& each) { return each.verdict; });
    return found == std::end(kStates) ? SongState::there : found->state;
}

// The mark changes only on the ways that return `there`. A song that is out of reach or replaced
// keeps the old one, by which a later call can still recognise it.
SongState stateOf(std::u16string_view file, SongMark& chosen) {
    if (const SongState state = stateOf(file); state != SongState::there) return state;
    if (chosen.isElsewhere) return SongState::replaced;
    if (chosen) {
        const std::optional<bool> isSame = stillHas(file, chosen);
        // Without an answer from stillHas(), nothing shows that the song is another one, so this
        // must not become `replaced`.
        if (!isSame) return SongState::unreadable;
        if (*isSame) {
            chosen.isAway = false;
            return SongState::there;
        }
        // This has to precede the next test, which would call a sound file `replaced` although its
        // song was already known to be away.
        if (chosen.isAway) return SongState::taken;
        if (typeOf(file) & file_type::kSound || isInOtherFolder(chosen, file))
            return SongState::replaced;
    }
    // Reached without a mark, or when something other than sound has changed in the same folder:
    // what is there now becomes the choice.
    chosen = markOf(file);
    return SongState::there;
}

HRESULT problemOf(SongState state) {
    return known(state).problem;
}

SongState stateIn(HRESULT problem) {
    const auto* const found =
        std::ranges::find(kStates, problem, [](const auto& each) { return each.problem; });
    return found == std::end(kStates) ? SongState::there : found->state;
}

HRESULT problemWith(std::u16string_view path) {
    if (isNoFile(path)) return kNoFile;
    const SongState state = reachOf(path);
    // stateOnceRead() never answers `there`, so problemOf() finds a row on both ways.
    return problemOf(state == SongState::there ? stateOnceRead(path) : state);
}

std::u16string textId(std::u16string_view kind, SongState state) {
    // The kind "file" with `gone` gives "audioTask.file.gone.estr", so the names in kStates have
    // to match the skin's ids.
    return format(u"audioTask.%s.%s.estr", kind, known(state).name);
}

std::u16string reasonText(const plugin::PluginHost& host, SongState state) {
    // The engine's verdicts say less, or speak of files alone.
    const FileErrorType verdict = known(state).verdict;
    // Only `forbidden` and `unreadable` get past the test below: they have a verdict and are not
    // among these two.
    const bool isOwn = state == SongState::unplayable || state == SongState::gone;
    if (isOwn || verdict == FileErrorType{})
        return host.skinText(textId(u"message.leftOut", state));
    return plugin::fileErrorText(host, verdict);
}

std::u16string reasonText(const plugin::PluginHost& host, const MissingSong& song) {
    // An unplugged disk outranks a silent one, and either outranks the state. placeText() keeps
    // the same order, so that both texts agree.
    if (song.isUnplugged) return plugin::fileErrorText(host, FET_DiskNotConnected);
    return song.silentDisk.empty() ? reasonText(host, song.state) : silentDiskText(host, song);
}

std::u16string placeText(const plugin::PluginHost& host, const MissingSong& song) {
    if (song.isUnplugged)
        return host.skinText(u"audioTask.file.unplugged.estr", shownPath(song.path));
    return song.silentDisk.empty()
               ? host.skinText(textId(u"file", song.state), shownPath(song.path))
               : silentDiskText(host, song);
}

std::u16string firstOf(std::vector<std::u16string> lines) {
    constexpr std::size_t kMostNamed = 8;
    // Eight lines stay whole. Of nine, the first eight remain and the ellipsis follows as a line
    // of its own.
    if (lines.size() > kMostNamed) {
        lines.resize(kMostNamed);
        lines.emplace_back(u"…");
    }
    return joined(lines, u"\n");
}

std::u16string namesOf(const std::vector<std::u16string>& files) {
    std::vector<std::u16string> names;
    for (const std::u16string& file : files) names.push_back(shownPath(file));
    return firstOf(std::move(names));
}

}  // namespace tovan::brantor
