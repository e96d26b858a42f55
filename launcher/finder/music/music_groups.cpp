#include "launcher/finder/music/music_groups.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

std::u16string_view tagOf(const CMusicInfo& file, GroupedBy tag, const GenreTable& genres) {
    const auto& [artist, album, genre] = file.tags();
    if (tag == GroupedBy::artist) return artist;
    if (tag == GroupedBy::album) return album;
    return genre.empty() ? genres.LookupGenreName(file.genreNumber) : genre;
}

bool isListed(const CMusicInfo& file, const MusicFilter& filter) {
    return !file.isPlaylist() && filter.isInFolder(file) && filter.PassesFilter(file);
}

void sortByName(std::vector<GroupPtr>& groups) {
    std::ranges::stable_sort(groups, [](const GroupPtr& a, const GroupPtr& b) {
        if (a->key.empty() || b->key.empty()) return !b->key.empty();
        return lstrcmpi(a->name, b->name) < 0;
    });
}

/// Of one song, as in two formats. Movements of a work may well share all but their length.
bool areCopies(const CMusicInfo& a, const CMusicInfo& b) {
    return a.titled && b.titled && std::abs(a.seconds - b.seconds) <= 1 &&
           equalIgnoringCase(a.tags().artist, b.tags().artist) &&
           equalIgnoringCase(a.tags().album, b.tags().album);
}

}  // namespace

bool MusicFilter::isInFolder(const CMusicInfo& file) const {
    return file.path.starts_with(folder);
}

bool MusicFilter::PassesFilter(const CMusicInfo& file) const {
    return file.seconds >= shortestSeconds && !hidesType(file.path);
}

bool MusicFilter::hidesType(std::u16string_view path) const {
    const std::size_t dot = path.find_last_of(u".\\");
    if (dot == path.npos || path[dot] != u'.' || dot + 1 == path.size()) return true;
    return !hiddenExtensions.empty() && hiddenExtensions.contains(toLower(path.substr(dot + 1)));
}

std::vector<MusicPtr> MusicGroup::listedFiles() const {
    std::vector<MusicPtr> listed;
    if (isPlaylist) {
        std::ranges::copy_if(files, std::back_inserter(listed), [](const MusicPtr& file) {
            return file->exists() && !hasExtension(file->path, u"asf");
        });
        return listed;
    }
    std::multimap<std::string, const MusicPtr*> byTitle;
    for (const MusicPtr& file : files) {
        std::string title = sortKey(file->title);
        const auto [first, last] = byTitle.equal_range(title);
        const bool isCopy = std::any_of(
            first, last, [&](const auto& known) { return areCopies(**known.second, *file); });
        if (!isCopy) byTitle.emplace_hint(last, std::move(title), &file);
    }
    for (const auto& [title, file] : byTitle) listed.push_back(*file);
    return listed;
}

std::vector<GroupPtr> groupsOf(const MusicCache& cache, const MusicFilter& filter, GroupedBy tag,
                               std::u16string_view unknownName, const GenreTable& genres) {
    std::vector<GroupPtr> groups;
    std::unordered_map<std::u16string, std::shared_ptr<MusicGroup>> byKey;
    // Neighbours are mostly of one group.
    std::optional<std::u16string_view> lastName;
    MusicGroup* group = nullptr;
    for (const auto& [path, file] : cache.files()) {
        if (!isListed(*file, filter)) continue;
        const std::u16string_view name = tagOf(*file, tag, genres);
        if (std::exchange(lastName, name) != name) {
            const std::u16string key = equalIgnoringCase(name, unknownName) ? u"" : toLower(name);
            auto& known = byKey[key];
            if (!known) {
                known = std::make_shared<MusicGroup>(
                    MusicGroup{key, std::u16string(key.empty() ? unknownName : name)});
                groups.push_back(known);
            }
            group = known.get();
        }
        group->files.push_back(file);
    }
    sortByName(groups);
    return groups;
}

std::vector<GroupPtr> playlistsOf(const MusicCache& cache, const MusicFilter& filter) {
    std::vector<GroupPtr> groups;
    for (const auto& [key, playlist] : cache.playlists()) {
        if (playlist.items.empty() || !filter.isInFolder(*playlist.file)) continue;
        groups.push_back(std::make_shared<MusicGroup>(
            MusicGroup{playlist.file->path, playlist.file->title, playlist.items, true}));
    }
    sortByName(groups);
    return groups;
}

std::vector<MusicPtr> songsOf(const MusicCache& cache, const MusicFilter& filter) {
    std::vector<MusicPtr> songs = cache.snapshot();
    std::erase_if(songs, [&](const MusicPtr& file) { return !isListed(*file, filter); });
    return songs;
}

}  // namespace tovan::launcher
