/*
 * Turns the shared cache, as the filter lets it through, into the rows of the finder's lists: one
 * sorted list of files, or group rows with their files behind those that are open. The lists are
 * built anew at each call, so which groups are open has to come in with the earlier rows. Kept
 * rows and drive tracks are stored apart from the cache and do not follow its changes.
 */
#include "launcher/finder/location_rows.h"

#include <algorithm>

#include "platform/base/sort_key.h"

namespace tovan::launcher {
namespace {

std::optional<GroupedBy> tagOf(Location location) {
    static constexpr std::pair<Location, GroupedBy> kTags[] = {
        {Location::artists, GroupedBy::artist},
        {Location::albums, GroupedBy::album},
        {Location::genres, GroupedBy::genre}};
    for (const auto& [each, tag] : kTags) {
        if (each == location) return tag;
    }
    return std::nullopt;
}

}  // namespace

bool LocationRows::knowsSongs() const {
    return std::ranges::any_of(cache_->files(), [this](const auto& known) {
        return !known.second->isPlaylist() && filter.isInFolder(*known.second);
    });
}

LocationRows::Rows LocationRows::allFiles() const {
    std::vector<MusicPtr> songs = songsOf(*cache_, filter);
    sortByPath(songs, &CMusicInfo::path);
    Rows rows = FileListItem::ofFiles(songs);
    // The text is for songs that only the filter hides: with no known song, or with a playlist in
    // the cache, the list stays empty.
    const bool hidesAll = rows.empty() && knowsSongs() && cache_->playlists().empty();
    if (hidesAll && !noneFoundText.empty())
        rows.push_back(FileListItem::ofNoneFound(noneFoundText));
    return rows;
}

LocationRows::Rows LocationRows::BuildLocationView(Location location, const Rows& before) const {
    std::vector<GroupPtr> groups;
    if (const auto tag = tagOf(location)) {
        const auto label = unknownLabels.find(location);
        groups = groupsOf(*cache_, filter, *tag, label == unknownLabels.end() ? u"" : label->second,
                          genres);
    } else if (location == Location::playlists) {
        groups = playlistsOf(*cache_, filter);
    }
    std::set<std::u16string_view> open;
    for (const FileListItem& row : before) {
        if (row.isOpen()) open.insert(row.path());
    }
    Rows rows;
    for (const GroupPtr& group : groups) {
        rows.push_back(FileListItem::ofGroup(group));
        // A group is found again by its key, which the path of its row must equal. One that is new
        // or was closed gets its own row alone.
        if (!open.contains(group->key)) continue;
        rows.back().setOpen(true);
        std::ranges::move(filesIn(group), std::back_inserter(rows));
    }
    return rows;
}

LocationRows::Rows LocationRows::filesIn(const GroupPtr& group) const {
    std::vector<MusicPtr> files = group->listedFiles();
    const auto hidden =
        std::erase_if(files, [&](const MusicPtr& file) { return !filter.PassesFilter(*file); });
    // If the filter drops all of three files, `hidden` is 3 and its text stands here; a group that
    // lists none has 0 and gets the text for missing songs.
    if (files.empty()) {
        return {FileListItem::ofNoneFound(hidden > 0 ? noneFoundText : missingText, group)};
    }
    return FileListItem::ofFiles(files, group);
}

void LocationRows::keep(Location location, const Rows& rows) {
    kept_[location] = rows;
}

std::optional<LocationRows::Rows> LocationRows::takeKept(Location location) {
    // The rows leave the map, so a second call finds none until keep() is called again.
    auto kept = kept_.extract(location);
    return kept ? std::optional(std::move(kept.mapped())) : std::nullopt;
}

const FileListItem& LocationRows::addTrack(std::u16string_view path, std::u16string_view name,
                                           LONG frames) {
    CMusicInfo track{.path = std::u16string(path), .title = std::u16string(name)};
    track.setFrames(frames);
    // The path must not be empty, as its first character picks the drive, in the case given. The
    // next track for that drive may move the rows, which ends the returned reference.
    return tracks_[path.front()].emplace_back(
        FileListItem::ofFile(std::make_shared<CMusicInfo>(std::move(track))));
}

LocationRows::Rows LocationRows::tracksIn(char16_t drive) const {
    const auto found = tracks_.find(drive);
    return found == tracks_.end() ? Rows() : found->second;
}

}  // namespace tovan::launcher
