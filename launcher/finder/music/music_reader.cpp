#include "launcher/finder/music/music_reader.h"

#include <algorithm>
#include <utility>

#include "platform/formats/playlist.h"
#include "platform/system/paths.h"
#include "platform/system/share_out.h"

namespace tovan::launcher {
namespace {

/// Looking at so many files is worth a thread.
constexpr std::size_t kFewestToThread = 16;

/// Damage may leave a path that still leads to its file, which a scan would then find once more.
std::u16string spelledAsByScan(const std::u16string& path) {
    const std::string host = findHostPath(path);
    return host.empty() ? path : fromHostPath(host);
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
    auto count = static_cast<int>(files.size());
    std::erase_if(files, [&](const MusicPtr& file) { return known_.find(file->path); });
    enter(std::move(files));

    for (const std::u16string& path : paths) {
        if (isPlaylist(path) && !cancelled()) count += readPlaylistFile(path);
    }
    return count;
}

void MusicReader::readAgain(std::span<const std::u16string> paths) {
    for (const std::u16string& path : paths) drop(path);
    add(paths);
}

void MusicReader::confirm(std::span<const MusicPtr> files) {
    std::vector<MusicPtr> now(files.begin(), files.end());
    const auto look = [&](std::size_t index) {
        const CMusicInfo& before = *files[index];
        const bool wasRead = !before.title.empty();
        if (!wasRead || stampOf(before.path) != before.stamp) {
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
    std::erase_if(now,
                  [&](const MusicPtr& file) { return !file || known_.find(file->path) == file; });
    enter(std::move(now));
}

void MusicReader::confirm(const Playlist& playlist) {
    const CMusicInfo& before = *playlist.file;
    CMusicInfo file;
    if (!file.ReadInfo(spelledAsByScan(before.path)) || !file.isPlaylist())
        return drop(before.path);
    file.title = before.title;
    const FILETIME lastRead = before.stamp.lastWrite;
    file.SetPlaylistChanged(std::exchange(file.stamp.lastWrite, lastRead) != lastRead);
    std::vector<std::u16string> items;
    for (const MusicPtr& item : playlist.items) items.push_back(item->path);
    tell([&cache = cache_, before = playlist.file, now = readItems(std::move(file), items)] {
        // The user may have opened it meanwhile.
        const Playlist* const known = cache.findPlaylist(before->path);
        if (!known || known->file == before) cache.AddPlaylist(now);
    });
}

void MusicReader::restore(std::vector<MusicPtr> files) {
    for (const MusicPtr& file : files) known_.AddKnownFile(file);
    tell([&cache = cache_, files = std::move(files)] {
        for (const MusicPtr& file : files) {
            if (!cache.find(file->path)) cache.AddKnownFile(file);
        }
    });
}

bool MusicReader::restore(const Playlist& playlist) {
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
    tell([&cache = cache_, now = readItems(std::move(file), *items)] { cache.AddPlaylist(now); });
    return true;
}

Playlist MusicReader::readItems(CMusicInfo file, std::span<const std::u16string> items) {
    Playlist playlist{std::make_shared<CMusicInfo>(std::move(file)), read(items)};
    for (std::size_t index = 0; index < items.size(); ++index) {
        MusicPtr& item = playlist.items[index];
        if (!item && !stampOf(items[index])) item = missingSong(items[index]);
    }
    std::erase_if(playlist.items, [](const MusicPtr& item) { return !item || item->isPlaylist(); });
    return playlist;
}

std::vector<MusicPtr> MusicReader::read(std::span<const std::u16string> paths) {
    std::vector<MusicPtr> files(paths.size());
    std::vector<std::shared_ptr<CMusicInfo>> fresh(paths.size());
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
    work_ ? work_->tell(std::move(news)) : news();
}

}  // namespace tovan::launcher
