/*
 * Holds the known files by path, and the playlists once more with their songs, so both maps have
 * to change together. A revision number counts the changes; a playlist that comes again unaltered
 * does not raise it. Forgotten songs are remembered as such, so that a playlist which still brings
 * them gets entries with the bare path instead.
 */
#include "launcher/finder/music/music_cache.h"

#include <algorithm>

#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

/// Files whose names differ only in case stay apart.
std::u16string playlistKey(std::u16string_view path) {
    // B.m3u becomes b.m3u, a zero and B.m3u.
    return toLower(path).append(1, u'\0').append(path);
}

/// Of a playlist only the paths of its songs are saved.
bool areSavedAlike(const Playlist& a, const Playlist& b) {
    const auto path = [](const MusicPtr& item) -> const std::u16string& { return item->path; };
    return a.file->title == b.file->title && a.file->stamp == b.file->stamp &&
           std::ranges::equal(a.items, b.items, {}, path, path);
}

}  // namespace

MusicPtr missingSong(std::u16string_view path) {
    return std::make_shared<CMusicInfo>(CMusicInfo{.path = std::u16string(path)});
}

std::shared_ptr<MusicCache> MusicCache::shared() {
    static std::weak_ptr<MusicCache> living;
    auto cache = living.lock();
    // `cache` has to own the new object, since `living` alone would let it go at once. When the
    // last owner is gone, the next call makes another cache.
    if (!cache) living = cache = std::make_shared<MusicCache>();
    return cache;
}

void MusicCache::AddKnownFile(MusicPtr file) {
    const std::u16string_view path = file->path;
    auto place = files_.lower_bound(path);
    if (place != files_.end() && place->first == path) place = files_.erase(place);
    // `path` views the text in the file object, which stays where it is when the pointer is moved.
    files_.emplace_hint(place, path, std::move(file));
    ++revision_;
}

void MusicCache::AddPlaylist(Playlist playlist) {
    for (MusicPtr& item : playlist.items) {
        if (forgotten_.contains(item)) item = missingSong(item->path);
    }
    const Playlist* const before = findPlaylist(playlist.file->path);
    // Settled before AddKnownFile() raises the number and the assignment below overwrites
    // `*before`. At revision 7, an unaltered playlist leaves 7 and any other makes 8.
    const auto revision = before && areSavedAlike(*before, playlist) ? revision_ : revision_ + 1;
    AddKnownFile(playlist.file);
    revision_ = revision;
    const std::u16string key = playlistKey(playlist.file->path);
    playlists_[key] = std::move(playlist);
}

void MusicCache::remove(std::u16string_view path) {
    playlists_.erase(playlistKey(path));
    if (const auto found = files_.find(path); found != files_.end()) {
        files_.erase(found);
        ++revision_;
    }
}

void MusicCache::forgetSongs(const std::set<std::u16string>& paths) {
    for (const std::u16string& path : paths) {
        // Looked up before remove(), after which find() has no song to give.
        if (MusicPtr song = find(path)) forgotten_.insert(std::move(song));
        remove(path);
    }
    for (auto& [key, playlist] : playlists_) {
        for (MusicPtr& item : playlist.items) {
            if (paths.contains(item->path)) item = missingSong(item->path);
        }
    }
    ++revision_;
}

MusicPtr MusicCache::find(std::u16string_view path) const {
    const auto found = files_.find(path);
    return found == files_.end() ? nullptr : found->second;
}

const Playlist* MusicCache::findPlaylist(std::u16string_view path) const {
    const auto found = playlists_.find(playlistKey(path));
    return found == playlists_.end() ? nullptr : &found->second;
}

std::vector<MusicPtr> MusicCache::snapshot() const {
    std::vector<MusicPtr> all;
    all.reserve(files_.size());
    for (const auto& [path, file] : files_) all.push_back(file);
    return all;
}

}  // namespace tovan::launcher
