/*
 * Runs the long jobs of a music list in the background, all on one shared cache: loading, saving,
 * scanning, and reading single files or playlists. start() puts a reader job into a slot and
 * passes its end to a callback, which tells the listener and, where needed, asks for a save; scans
 * and questions have objects of their own. filesHoldMore_ refuses saves while the stored files may
 * know more than the cache. saved_ remembers the paths and the revision written last, so that an
 * unchanged cache is not written twice.
 */
#include "launcher/finder/music_library.h"

#include <algorithm>
#include <set>
#include <utility>

#include "launcher/core/start_gate.h"
#include "launcher/foundation/log.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

ScanCounts countsOf(const MusicCache& cache) {
    ScanCounts counts;
    for (const auto& [path, file] : cache.files()) {
        if (!(file->flags & CMusicInfo::kMp3)) continue;
        ++counts.mp3Files;
        counts.withFullTags += file->hasFullTags();
    }
    return counts;
}

/// Of the others, nobody can tell what has become.
std::vector<MusicPtr> onAnsweringDisks(const std::vector<MusicPtr>& files) {
    std::vector<std::string> paths;
    for (const MusicPtr& file : files) paths.push_back(toHostPath(file->path));
    // One entry for each path, in the same order; an empty one means that the disk answers.
    const std::vector<std::string> silentDisks = silentDisksOf(paths);
    std::vector<MusicPtr> answering;
    for (std::size_t index = 0; index < files.size(); ++index)
        if (silentDisks[index].empty()) answering.push_back(files[index]);
    return answering;
}

/// Without its folder: the disk may only be unplugged.
bool isOutOfReach(std::u16string_view file) {
    return !GetFileAttributes(parentFolder(file));
}

// A missing file counts as gone only if its folder is still there.
bool hasGone(std::u16string_view file) {
    return !stampOf(file) && !isOutOfReach(file);
}

MusicLibrary::PlaylistState stateOf(const Playlist& playlist) {
    using enum MusicLibrary::PlaylistState;
    // askForState() sends an empty playlist for one that the cache does not know.
    if (!playlist.file) return gone;
    // Asked before the stamp is read, so that a silent disk does not hold up the answer.
    if (onAnsweringDisks({playlist.file}).empty()) return current;
    const auto stamp = stampOf(playlist.file->path);
    if (!stamp) return isOutOfReach(playlist.file->path) ? current : gone;
    // Both ways count: a song that was there and has gone, and one that was missing and is there
    // now.
    const auto cameOrWent = [](const MusicPtr& song) {
        return song->exists() ? hasGone(song->path) : stampOf(song->path).has_value();
    };
    const bool isChanged = playlist.file->flags & CMusicInfo::kChanged ||
                           stamp->lastWrite != playlist.file->stamp.lastWrite ||
                           std::ranges::any_of(onAnsweringDisks(playlist.items), cameOrWent);
    return isChanged ? changed : current;
}

}  // namespace

void MusicLibrary::start(std::optional<BackgroundWork>& slot,
                         std::function<bool(MusicReader&)> work,
                         std::function<void(std::optional<bool>)> ended) {
    slot.reset();
    // Shared by the work and its end, since work that is left behind may still write to it.
    const auto foundAll = std::make_shared<bool>(false);
    // The work gets no pointer to this library. It shares the cache, and the judge and the
    // snapshot are taken here, before it begins.
    slot.emplace(
        [cache = cache_, &listener = listener_, judge = listener_.fileJudge(),
         work = std::move(work), known = cache_->snapshot(),
         foundAll](BackgroundWork::Owner& owner) {
            StartGate::wait(owner.stopToken());
            MusicReader reader(*cache, listener, judge, known, &owner);
            *foundAll = work(reader);
        },
        [ended = std::move(ended), foundAll](const BackgroundWork::Outcome& outcome) {
            // Whoever waits must hear of the end, also of a bad one.
            const bool completed = guarded([&] { return outcome.completed(); }, false);
            ended(completed ? std::optional(*foundAll) : std::nullopt);
        });
}

// Loading and saving

void MusicLibrary::LoadCache(const CachePaths& paths) {
    if (IsCacheLoading()) return;
    // Else the files might be read while they are still being written.
    finishSaving();
    saved_ = {paths};
    filesHoldMore_ = true;
    confirmation_.reset();
    const bool wasEmpty = cache_->empty();
    const auto rest = std::make_shared<UnreadMusic>();
    start(
        loader_,
        [paths, rest](MusicReader& reader) {
            StoredMusic stored = readCacheFiles(paths, reader);
            *rest = std::move(stored.unread);
            return stored.isWhole;
        },
        [this, wasEmpty, rest](std::optional<bool> isWhole) {
            // This asks whether there is a value at all. False, for files that were read to the
            // end but were not whole, does not hold up saving; a load that was broken off does.
            filesHoldMore_ = !isWhole || !rest->empty();
            // Only then do the files hold just what the cache holds, and the SaveCache() below
            // finds nothing to write.
            if (isWhole == true && rest->empty() && wasEmpty && !addedWhileLoading_)
                saved_.revision = cache_->revision();
            SaveCache(saved_.paths);
            if (isWhole) confirm(std::move(*rest));
            listener_.OnCacheLoaded();
        });
    addedWhileLoading_ = false;
}

void MusicLibrary::confirm(UnreadMusic rest) {
    confirmation_.emplace(cache_, listener_, std::move(rest), [this](std::optional<bool>) {
        filesHoldMore_ = false;
        SaveCache(saved_.paths);
        // An empty progress takes back the name of a disk that was waited for.
        FindProgress done;
        listener_.OnProgress(done);
        listener_.OnFilesChanged();
    });
}

void MusicLibrary::load(Work work) {
    if (IsCacheLoading()) return;
    start(
        loader_, [work = std::move(work)](MusicReader& reader) { return work(reader), true; },
        [this](std::optional<bool>) { listener_.OnCacheLoaded(); });
}

void MusicLibrary::cancelLoading() {
    if (loader_) loader_->cancel();
}

DWORD MusicLibrary::SaveCache(const CachePaths& paths) {
    if (filesHoldMore_) return ERROR_NOT_READY;
    // Other files: the old ones are finished first, and without a revision the new ones are
    // written even if the cache has not changed.
    if (saved_.paths != paths) {
        finishSaving();
        saved_ = {paths};
    }
    if (saved_.revision == cache_->revision()) return ERROR_SUCCESS;
    // One saving runs at a time. A request that comes meanwhile is only noted, and endSaving()
    // begins it with the state of the cache by then.
    if (saver_)
        savesAgain_ = true;
    else
        startSaving();
    return ERROR_SUCCESS;
}

void MusicLibrary::startSaving() {
    savesAgain_ = false;
    // Read before the snapshot. A change between the two makes the snapshot newer than its number,
    // which costs one more saving at worst; the other way round, the change could be taken for
    // saved.
    saved_.revision = cache_->revision();
    // Stays if the work throws.
    saveError_ = ERROR_NOT_ENOUGH_MEMORY;
    saver_.emplace(
        [this, files = cache_->snapshot(), playlists = cache_->playlists(),
         saved = saved_](BackgroundWork::Owner&) {
            saveError_ = cache_->saveOrder().save(saved.paths.files, *saved.revision, [&] {
                return writeCacheFiles(files, playlists, saved.paths);
            });
        },
        [this](const BackgroundWork::Outcome&) { endSaving(); });
}

void MusicLibrary::endSaving() {
    // The work writes saveError_ on its own thread, so it has to end before that is read.
    saver_->finish();
    saver_.reset();
    if (saveError_) {
        // That costs only the next start a new scan.
        logLine(u"The finder's cache was not saved: " + systemMessage(saveError_));
        // Without a revision the next SaveCache() tries again, even if nothing has changed since.
        saved_.revision.reset();
    }
    if (savesAgain_) startSaving();
}

// endSaving() may begin another saving, hence the loop. The result is that of the last one.
DWORD MusicLibrary::finishSaving() {
    while (saver_) endSaving();
    return saveError_;
}

// Scanning

bool MusicLibrary::AddScanFolder(std::u16string_view folder,
                                 std::span<const std::u16string_view> patterns) {
    if (folder.empty()) return false;
    // "C" becomes "C:\". A folder that is added twice collects the extensions of both calls.
    auto& extensions = request_[std::u16string(folder) + (folder.size() == 1 ? u":\\" : u"")];
    extensions.insert(u"m4a");
    for (const std::u16string_view pattern : patterns) {
        std::u16string extension = toLower(pattern);
        std::erase_if(extension, [](char16_t c) { return c == u'*' || c == u'.'; });
        extensions.insert(std::move(extension));
    }
    return true;
}

bool MusicLibrary::ClearScanFolders() {
    if (IsScanRunning()) return false;
    request_.clear();
    return true;
}

void MusicLibrary::Scan(const MusicFilter& filter) {
    if (IsScanRunning() || IsCacheLoading() || request_.empty()) return;
    tellsEndOfScan_ = true;
    // The scan does that, too.
    confirmation_.reset();
    scanner_.emplace(cache_, listener_, request_, filter, [this](std::optional<bool> searched) {
        // Only a scan that came to its end and found its folders counts; a cancelled one has no
        // value, and one without its folders says false.
        if (searched == true) filesHoldMore_ = false;
        if (!tellsEndOfScan_) return;
        listener_.OnScanFinished(countsOf(*cache_), !cache_->empty());
        if (searched == false) listener_.OnScanFoldersMissing();
    });
    listener_.OnScanStarted();
}

void MusicLibrary::cancelScan() {
    if (scanner_) scanner_->cancel();
}

void MusicLibrary::RequestStop() {
    // Cleared first, so that the end that the cancelling brings about is not told.
    tellsEndOfScan_ = false;
    cancelScan();
}

// Single files

void MusicLibrary::AddFile(std::u16string_view path) {
    toAdd_.emplace_back(path);
    if (!isAdding()) addWaiting();
}

void MusicLibrary::addWaiting() {
    addedWhileLoading_ = true;
    start(
        adder_,
        [paths = std::exchange(toAdd_, {})](MusicReader& reader) {
            // The queue was emptied when this work was made. Files that are added from then on
            // wait for the next round, and the listener hears only after the last one.
            reader.readAgain(paths);
            return true;
        },
        [this](std::optional<bool>) {
            if (!toAdd_.empty()) return addWaiting();
            if (!saved_.paths.files.empty()) SaveCache(saved_.paths);
            listener_.OnFilesChanged();
        });
}

void MusicLibrary::forgetMissing(std::vector<MusicPtr> songs) {
    missing_.ask(
        [songs = std::move(songs)] {
            std::set<std::u16string> gone;
            for (const MusicPtr& song : onAnsweringDisks(songs)) {
                if (song->exists() && hasGone(song->path)) gone.insert(song->path);
            }
            return gone;
        },
        [this](const std::set<std::u16string>& gone) {
            if (gone.empty()) return;
            cache_->forgetSongs(gone);
            listener_.OnFilesChanged();
        });
}

void MusicLibrary::askForState(const std::u16string& playlist,
                               std::function<void(PlaylistState)> answer) {
    const Playlist* const known = cache_->findPlaylist(playlist);
    // Works on a copy, so the cache may change meanwhile.
    playlistState_.ask([read = known ? *known : Playlist()] { return stateOf(read); },
                       std::move(answer));
}

std::vector<MusicPtr> MusicLibrary::knownSongsOf(std::u16string_view playlist) const {
    std::vector<MusicPtr> songs;
    const Playlist* const known = cache_->findPlaylist(playlist);
    for (const MusicPtr& item : known ? known->items : std::vector<MusicPtr>()) {
        if (MusicPtr song = cache_->find(item->path)) songs.push_back(std::move(song));
    }
    return songs;
}

void MusicLibrary::refreshPlaylist(const std::u16string& path) {
    if (isRefreshingPlaylist()) return;
    start(
        refresher_,
        [path, known = knownSongsOf(path)](MusicReader& reader) {
            std::vector<MusicPtr> songs = onAnsweringDisks(known);
            std::erase_if(songs, [](const MusicPtr& song) { return isOutOfReach(song->path); });
            // Else those that have gone would be taken for read.
            reader.confirm(songs);
            reader.add(std::array{path});
            return true;
        },
        [this](std::optional<bool>) { listener_.OnPlaylistRefreshFinished(); });
    listener_.OnPlaylistRefreshStarted();
}

void MusicLibrary::stopAll() {
    StopScanAndWait();
    stopLoading();
    confirmation_.reset();
    adder_.reset();
    refresher_.reset();
    missing_.drop();
    playlistState_.drop();
    // Comes last, when nothing else of this library is left to ask for a save.
    finishSaving();
}

}  // namespace tovan::launcher
