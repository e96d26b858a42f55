/*
 * Reads files on several threads and passes the results to the cache as callbacks. The reader
 * keeps a picture of its own, known_, which enter(), drop() and confirmAnswering() change at once,
 * while cache_ is touched only inside what tell() carries. So known_ may run ahead of the cache,
 * and later steps build on it without waiting. read() and confirmAnswering() have each index fill
 * its own slot of a vector, and go through the slots afterwards on the calling thread. Paths on
 * silent disks go to postponed_, for takePostponed() to hand over.
 */
#include "launcher/finder/music/music_reader.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "platform/formats/playlist.h"
#include "platform/system/paths.h"
#include "platform/system/share_out.h"
#include "platform/system/silent_disks.h"

namespace tovan::launcher {
namespace {

/// Looking at so many files is worth a thread.
constexpr std::size_t kFewestToThread = 16;

/// Damage may leave a path that still leads to its file, which a scan would then find once more.
std::u16string spelledAsByScan(const std::u16string& path) {
    const std::string host = findHostPath(path);
    return host.empty() ? path : fromHostPath(host);
}

bool isLink(const std::u16string& path) {
    std::error_code failed;
    return std::filesystem::is_symlink(toHostPath(path), failed);
}

}  // namespace

MusicReader::MusicReader(MusicCache& cache, SndFindListener& listener, FileJudge judge,
                         std::span<const MusicPtr> known, BackgroundWork::Owner* work)
    : cache_(cache), listener_(listener), judge_(std::move(judge)), work_(work) {
    for (const MusicPtr& file : known) known_.AddKnownFile(file);
}

int MusicReader::add(std::span<const std::u16string> paths) {
    std::vector<std::u16string> sounds;
    std::ranges::remove_copy_if(paths, std::back_inserter(sounds), isPlaylist);
    std::vector<MusicPtr> files = read(sounds);
    std::erase(files, nullptr);
    // Counted before the known songs are taken out: of three songs, one known and one unreadable,
    // the count is 2 and one is entered.
    auto count = static_cast<int>(files.size());
    std::erase_if(files, [&](const MusicPtr& file) { return known_.find(file->path); });
    enter(std::move(files));

    // Playlists come after the music, so that readItems() finds the songs of the same call in
    // known_.
    for (const std::u16string& path : paths) {
        if (isPlaylist(path) && !cancelled()) count += readPlaylistFile(path);
    }
    return count;
}

void MusicReader::readAgain(std::span<const std::u16string> paths) {
    // read() takes what known_ has without looking at the disk, so the paths must leave it first.
    // A file that has gone then stays out.
    for (const std::u16string& path : paths) drop(path);
    add(paths);
}

void MusicReader::confirm(std::span<const MusicPtr> files) {
    // Chars and not bools: vector<bool> packs several into one byte, which threads must not write
    // side by side.
    std::vector<char> areLinks(files.size());
    shareOut(
        files.size(), kFewestToThread,
        [&](std::size_t index) { areLinks[index] = isLink(files[index]->path); },
        [this](std::size_t) { return !cancelled(); });
    std::vector<MusicPtr> inPlace, linked;
    std::vector<std::u16string> links;
    for (std::size_t index = 0; index < files.size(); ++index) {
        (areLinks[index] ? linked : inPlace).push_back(files[index]);
        if (areLinks[index]) links.push_back(files[index]->path);
    }
    confirmAnswering(inPlace);
    // Last, since they may lead to a disk that is out of reach.
    const std::set<std::u16string> silent = postponeSilent(links);
    std::erase_if(linked, [&](const MusicPtr& file) { return silent.contains(file->path); });
    confirmAnswering(linked);
}

void MusicReader::confirmAnswering(std::span<const MusicPtr> files) {
    // Starts as a copy, so that a file whose stamp is unchanged, or that `look` does not reach
    // after a cancel, keeps its old entry.
    std::vector<MusicPtr> now(files.begin(), files.end());
    const auto look = [&](std::size_t index) {
        const CMusicInfo& before = *files[index];
        const bool wasRead = !before.title.empty();
        if (!wasRead || stampOf(before.path) != before.stamp) {
            // The old length goes along, since ReadInfo() keeps it where the file tells none and
            // accept() is not asked again here.
            CMusicInfo file{.frames = before.frames};
            const bool exists = file.ReadInfo(wasRead ? before.path : spelledAsByScan(before.path));
            now[index] = exists ? std::make_shared<CMusicInfo>(std::move(file)) : nullptr;
        }
    };
    shareOut(now.size(), kFewestToThread, look, [this](std::size_t) { return !cancelled(); });
    std::set<std::u16string> gone;
    for (std::size_t index = 0; index < now.size(); ++index) {
        if (now[index]) continue;
        known_.remove(files[index]->path);
        gone.insert(files[index]->path);
    }
    if (!gone.empty()) tell([&cache = cache_, gone] { cache.forgetSongs(gone); });
    // Compared by pointer: what known_ already holds as the same object is no news.
    std::erase_if(now,
                  [&](const MusicPtr& file) { return !file || known_.find(file->path) == file; });
    enter(std::move(now));
}

void MusicReader::confirm(const Playlist& playlist) {
    const CMusicInfo& before = *playlist.file;
    CMusicInfo file;
    if (!file.ReadInfo(spelledAsByScan(before.path)) || !file.isPlaylist())
        return drop(before.path);
    // ReadInfo() has named the playlist after its file, so the title known before is put back.
    file.title = before.title;
    const FILETIME lastRead = before.stamp.lastWrite;
    // The old time of writing goes back into the stamp. Read at 10:00 and written at 11:00, the
    // playlist is marked as changed but keeps 10:00, so the next confirm() sees the difference
    // too.
    file.SetPlaylistChanged(std::exchange(file.stamp.lastWrite, lastRead) != lastRead);
    tell([&cache = cache_, before = playlist.file,
          now = readItems(std::move(file), playlist.items)] {
        // The user may have opened it meanwhile.
        const Playlist* const known = cache.findPlaylist(before->path);
        // Another object under this path was put there meanwhile, and it stays. Holding `before`
        // keeps its address from being used again, so comparing pointers is enough.
        if (!known || known->file == before) cache.AddPlaylist(now);
    });
}

void MusicReader::restore(std::vector<MusicPtr> files) {
    for (const MusicPtr& file : files) known_.AddKnownFile(file);
    tell([&cache = cache_, files = std::move(files)] {
        for (const MusicPtr& file : files) {
            // Asked only when the callback runs, as the cache may have got a newer entry by then.
            if (!cache.find(file->path)) cache.AddKnownFile(file);
        }
    });
}

bool MusicReader::restore(const Playlist& playlist) {
    // The playlist's own file must be in known_ already: from the snapshot, or because the files
    // were restored first.
    Playlist now{known_.find(playlist.file->path), playlist.items};
    if (!now.file || !now.file->isPlaylist()) return false;
    for (MusicPtr& item : now.items) {
        if (MusicPtr song = known_.find(item->path)) item = std::move(song);
    }
    tell([&cache = cache_, now = std::move(now)] {
        if (!cache.findPlaylist(now.file->path)) cache.AddPlaylist(now);
    });
    return true;
}

bool MusicReader::readPlaylistFile(const std::u16string& path) {
    CMusicInfo file;
    const auto items = file.ReadInfo(path) ? readPlaylist(path) : std::nullopt;
    if (!items) {
        drop(path);
        return false;
    }
    if (std::u16string title = playlistTitle(path); !title.empty()) file.title = std::move(title);
    std::vector<MusicPtr> songs;
    // Each song begins as a placeholder that carries its path; readItems() puts the real one in
    // its place.
    std::ranges::transform(*items, std::back_inserter(songs), missingSong);
    tell([&cache = cache_, now = readItems(std::move(file), std::move(songs))] {
        cache.AddPlaylist(now);
    });
    return true;
}

Playlist MusicReader::readItems(CMusicInfo file, std::vector<MusicPtr> items) {
    std::vector<std::u16string> unknown;
    for (const MusicPtr& item : items)
        if (!known_.find(item->path)) unknown.push_back(item->path);
    const std::set<std::u16string> silent = postponeSilent(unknown, file.path);

    std::vector<std::u16string> paths;
    // An empty path keeps the indices in step and marks an item that is left as it was.
    for (const MusicPtr& item : items)
        paths.push_back(silent.contains(item->path) ? u"" : item->path);
    const std::vector<MusicPtr> songs = read(paths);
    for (std::size_t index = 0; index < items.size(); ++index) {
        if (paths[index].empty()) continue;
        // Without a song there are two cases: no file either, which keeps its place as missing, or
        // a file that is no music, whose null is erased below.
        const bool isMissing = !songs[index] && !stampOf(paths[index]);
        items[index] = isMissing ? missingSong(paths[index]) : songs[index];
    }
    std::erase_if(items, [](const MusicPtr& item) { return !item || item->isPlaylist(); });
    return {std::make_shared<CMusicInfo>(std::move(file)), std::move(items)};
}

std::set<std::u16string> MusicReader::postponeSilent(const std::vector<std::u16string>& paths,
                                                     const std::u16string& playlist) {
    std::vector<std::string> hostPaths;
    std::ranges::transform(paths, std::back_inserter(hostPaths), toHostPath);
    const std::vector<std::string> disks = silentDisksOf(hostPaths);
    std::set<std::u16string> silent;
    for (std::size_t index = 0; index < paths.size(); ++index) {
        if (disks[index].empty()) continue;
        silent.insert(paths[index]);
        Postponed& later = postponed_[fromHostPath(disks[index])];
        // One path is enough to wait for a disk, so the last one stands. Twenty songs of one
        // playlist on one disk leave a single entry in the set, the playlist.
        later.awaited = paths[index];
        later.files.insert(playlist.empty() ? paths[index] : playlist);
    }
    return silent;
}

std::vector<MusicPtr> MusicReader::read(std::span<const std::u16string> paths) {
    std::vector<MusicPtr> files(paths.size());
    std::vector<std::shared_ptr<CMusicInfo>> fresh(paths.size());
    // Runs on several threads: known_ is only read meanwhile, and each call writes to its own
    // index alone.
    const auto readOne = [&](std::size_t index) {
        if (!(files[index] = known_.find(paths[index]))) {
            const auto file = std::make_shared<CMusicInfo>();
            if (file->ReadInfo(paths[index])) fresh[index] = file;
        }
    };
    shareOut(paths.size(), kFewestToThread, readOne, [this](std::size_t) { return !cancelled(); });
    for (std::size_t index = 0; index < paths.size(); ++index) {
        if (!fresh[index] || !accept(*fresh[index])) continue;
        if (index > 0 && files[index - 1]) fresh[index]->shareTagsWith(*files[index - 1]);
        files[index] = fresh[index];
    }
    return files;
}

bool MusicReader::accept(CMusicInfo& file) const {
    // A length under 14 ms comes to 0 frames and still needs the judge.
    if (file.frames > 0) return true;
    if (file.stamp.bytes == 0 || file.isPlaylist() || !judge_ || cancelled()) return false;
    FoundFileInfo found{file.path};
    judge_(found);
    if (found.accepted) file.setFrames(found.frames);
    return found.accepted;
}

void MusicReader::enter(std::vector<MusicPtr> files) {
    if (files.empty()) return;
    for (const MusicPtr& file : files) known_.AddKnownFile(file);
    tell([&cache = cache_, files = std::move(files)] {
        for (const MusicPtr& file : files) cache.AddKnownFile(file);
    });
}

void MusicReader::drop(const std::u16string& path) {
    tell([&cache = cache_, path] { cache.remove(path); });
    known_.remove(path);
}

void MusicReader::report(const FindProgress& progress) {
    const auto show = [&listener = listener_, progress] {
        FindProgress told = progress;
        listener.OnProgress(told);
    };
    work_ ? work_->progress(show) : show();
}

void MusicReader::tell(BackgroundWork::Callback news) {
    // With work_ the news may run after its sender has returned, so it must own its data. The
    // cache and the listener go by reference and have to be there still.
    work_ ? work_->tell(std::move(news)) : news();
}

}  // namespace tovan::launcher
