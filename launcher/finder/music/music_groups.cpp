/*
 * Turns the cache into the lists that people browse. groupsOf() gathers the songs that songsOf()
 * lets through by one tag, splits each gathering into versions and sorts the result, while
 * playlistsOf() filters the cache's playlists by folder alone. The groups share the cache's files
 * instead of copying them, and listedFiles() puts them in order when asked. Nothing here changes
 * the cache.
 */
#include "launcher/finder/music/music_groups.h"

#include <algorithm>
#include <map>
#include <utility>

#include "launcher/finder/music/song_versions.h"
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
        // An unknown group comes before a named one. Two unknown ones answer false, as a strict
        // ordering needs, and keep their order.
        if (a->isUnknown || b->isUnknown) return !b->isUnknown;
        return lstrcmpi(a->name, b->name) < 0;
    });
}

void splitVersions(std::vector<GroupPtr>& groups, MusicGroup whole) {
    // Only the files are moved out of `whole`, so its key and name still serve each version. The
    // groups share a name, and the version's key tells them apart.
    for (SongVersion& version : versionsOf(std::move(whole.files))) {
        groups.push_back(
            std::make_shared<MusicGroup>(MusicGroup{.key = whole.key + version.key,
                                                    .name = whole.name,
                                                    .files = std::move(version.files),
                                                    .isUnknown = whole.isUnknown,
                                                    .place = std::move(version.place)}));
    }
}

}  // namespace

bool MusicFilter::isInFolder(const CMusicInfo& file) const {
    // Thanks to the backslash at its end, "C:\Music\" does not take in "C:\Music2\a.mp3".
    return file.path.starts_with(folder);
}

bool MusicFilter::PassesFilter(const CMusicInfo& file) const {
    // An unknown length of -1 passes while shortestSeconds is -1; 0 already hides it.
    return file.seconds >= shortestSeconds && !hidesType(file.path);
}

bool MusicFilter::hidesType(std::u16string_view path) const {
    const std::size_t dot = path.find_last_of(u".\\");
    // The dot must belong to the file's name: "C:\a.b\song" finds the backslash, and "song." has
    // nothing behind its dot, so both are hidden whatever the filter says.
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
    std::vector<std::pair<std::string, const MusicPtr*>> byTitle;
    byTitle.reserve(files.size());
    // Each sort key is made once here and not at every comparison. The pointers hold because
    // `files` does not change meanwhile.
    for (const MusicPtr& file : files) byTitle.emplace_back(sortKey(file->title), &file);
    std::ranges::stable_sort(byTitle, {}, &std::pair<std::string, const MusicPtr*>::first);
    for (const auto& [title, file] : byTitle) listed.push_back(*file);
    return listed;
}

std::vector<GroupPtr> groupsOf(const MusicCache& cache, const MusicFilter& filter, GroupedBy tag,
                               std::u16string_view unknownName, const GenreTable& genres) {
    std::map<std::u16string, MusicGroup> byKey;
    // Neighbours are mostly of one group.
    std::optional<std::u16string_view> lastName;
    MusicGroup* group = nullptr;
    for (const MusicPtr& file : songsOf(cache, filter)) {
        const std::u16string_view name = tagOf(*file, tag, genres);
        // Before the first song lastName is nullopt, which differs even from an empty tag, so
        // `group` is set before it is used.
        if (std::exchange(lastName, name) != name) {
            const std::u16string key = equalIgnoringCase(name, unknownName) ? u"" : toLower(name);
            // Map nodes stay where they are, so `group` holds through later insertions. "ABBA" and
            // "Abba" share the key "abba", and the first one met gives the name.
            group = &byKey[key];
            if (group->files.empty()) {
                group->key = key;
                group->name = key.empty() ? unknownName : name;
                group->isUnknown = key.empty();
            }
        }
        group->files.push_back(file);
    }
    std::vector<GroupPtr> groups;
    for (auto& [key, whole] : byKey) splitVersions(groups, std::move(whole));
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
    // Hidden songs go first, so that none of them can stand in for a listed copy.
    std::erase_if(songs, [&](const MusicPtr& file) { return !isListed(*file, filter); });
    return withoutCopies(std::move(songs));
}

}  // namespace tovan::launcher
