#pragma once

#include <map>
#include <optional>

#include "launcher/finder/file_list_item.h"

namespace tovan::launcher {

/// What the finder shows. Codes beyond these choose a drive: see
/// CAudioListCtrl::LocationFromDrive().
enum class Location { allFiles = 1, artists, albums, genres, playlists, drive };

/// What the finder's lists have at each location. The rows are made from the cache, as the user
/// wants to see it; those of a location that was left wait until it comes back.
class LocationRows {
  public:
    using Rows = std::vector<FileListItem>;

    MusicFilter filter;
    GenreTable genres;
    /// For files that lack the tag by which a location groups them.
    std::map<Location, std::u16string> unknownLabels;
    /// Stands in the list, or in a playlist, when the filter hides all its files.
    std::u16string noneFoundText;
    /// Stands in a playlist whose songs do not exist.
    std::u16string missingText;

    /// Whether there would be any without the filter, but for its folder.
    bool knowsSongs() const;
    Rows allFiles() const;
    /// Those are open that are so among the rows `before`. None for a location without groups.
    Rows BuildLocationView(Location location, const Rows& before = {}) const;
    Rows filesIn(const GroupPtr& group) const;

    /// With its groups open as they are.
    void keep(Location location, const Rows& rows);
    std::optional<Rows> takeKept(Location location);
    /// They show an older state of the cache.
    void forgetKept() { kept_.clear(); }

    /// The row of a track in the drive that the path names.
    const FileListItem& addTrack(std::u16string_view path, std::u16string_view name, LONG frames);
    void removeTracks(char16_t drive) { tracks_.erase(drive); }
    Rows tracksIn(char16_t drive) const;

  private:
    const std::shared_ptr<const MusicCache> cache_ = MusicCache::shared();
    std::map<Location, Rows> kept_;
    std::map<char16_t, Rows> tracks_;
};

}  // namespace tovan::launcher
