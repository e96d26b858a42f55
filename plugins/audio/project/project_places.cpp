#include "plugins/audio/project/project_places.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/project/song_search.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// A folder that has another path now.
struct MovedFolder {
    std::u16string then;
    std::u16string now;

    /// Empty for what is not in it.
    std::u16string placeOf(const std::u16string& path) const {
        if (then.empty() || now.empty() || then == now) return {};
        if (path == then) return now;
        const std::u16string inside = joinPath(then, {});
        return path.starts_with(inside) ? joinPath(now, path.substr(inside.size())) : u"";
    }
};

/// One that the project knows, in a row of its own or in a folder.
struct KnownSong {
    std::u16string path;
    SongMark* mark;
};

std::vector<KnownSong> songsOf(std::vector<Track>& rows) {
    std::vector<KnownSong> songs;
    const auto add = [&](const std::u16string& path, SongMark& mark) {
        if (mark && !mark.isOfFolder() && typeOf(path) & file_type::kSound)
            songs.push_back({path, &mark});
    };
    for (Track& row : rows) {
        add(row.path, row.file.mark);
        for (Track::Content& file : row.contents) add(file.source, file.mark);
    }
    return songs;
}

bool isAnythingAt(const std::u16string& path) {
    plugin::lookAt(path);
    return GetFileAttributes(path).has_value();
}

/// The highest folder that has come along with one, such as its disk: below it, both paths are the
/// same.
MovedFolder withAllAround(MovedFolder folder) {
    while (folder.then != folder.now && fileName(folder.then) == fileName(folder.now) &&
           !fileName(folder.then).empty())
        folder = {parentFolder(folder.then), parentFolder(folder.now)};
    return folder;
}

/// Whether the project's music has come along. One song that is as it was tells for all: others may
/// have folders of the same names.
bool hasMusic(const MovedFolder& folder, const std::vector<KnownSong>& songs,
              const std::stop_token& stop) {
    return std::ranges::any_of(songs, [&](const KnownSong& song) {
        if (stop.stop_requested()) return false;
        const std::u16string place = folder.placeOf(song.path);
        plugin::lookAt(place);
        return !place.empty() && isFileLike(*song.mark, place);
    });
}

/// Not every program gives a copy the time of its original, but none is older.
bool isCopy(const std::u16string& original, const std::u16string& other) {
    const SongMark song = markOf(original);
    const auto stamp = stampOf(other);
    return isFileOf(song, other) ||
           (stamp && stamp->lastWrite > song.lastWrite && isFileLike(song, other));
}

/// Of the music that was in the project's folder.
enum class Music { staysThere, hasComeAlong, differs };

Music musicOf(const MovedFolder& project, const std::vector<KnownSong>& songs,
              const std::stop_token& stop) {
    bool isThere = false;
    bool isBeside = false;
    bool isSame = true;
    for (const KnownSong& song : songs) {
        const std::u16string beside = project.placeOf(song.path);
        if (beside.empty()) continue;
        if (stop.stop_requested()) return Music::staysThere;
        const bool hasOld = isAnythingAt(song.path);
        const bool hasNew = isAnythingAt(beside);
        isThere |= hasOld;
        isBeside |= hasNew;
        isSame = isSame && hasOld == hasNew && (!hasOld || isCopy(song.path, beside));
        if (isThere && isBeside && !isSame) return Music::differs;
    }
    const bool isWithProject = isBeside && (isThere || hasMusic(project, songs, stop));
    return isWithProject ? Music::hasComeAlong : Music::staysThere;
}

/// As long as the old one is there, the other may be its backup, and one whose disk is unplugged
/// comes back, unless that very disk is mounted elsewhere.
bool isReplaced(const MovedFolder& folder) {
    plugin::lookAt(folder.then);
    const FolderState old = stateOfFolder(folder.then);
    if (old != FolderState::disconnected) return old == FolderState::gone;
    const std::string disk = mountPointOf(toHostPath(folder.now));
    const std::string moved = toHostPath(withAllAround(folder).now);
    return disk != moved && isWithin(disk, moved);
}

}  // namespace

void followProject(std::vector<Track>& rows, const SongPlaces& then, const SongPlaces& today,
                   const std::function<bool()>& isBesideMeant, const std::stop_token& stop) {
    const MovedFolder project{then.project, today.project};
    const std::vector<KnownSong> songs = songsOf(rows);
    const Music music = musicOf(project, songs, stop);
    const bool isBeside =
        music == Music::hasComeAlong || (music == Music::differs && isBesideMeant());
    if (stop.stop_requested()) return;
    std::vector<MovedFolder> moved;
    for (const MovedFolder& folder :
         {project, {then.music, today.music}, {then.home, today.home}}) {
        const MovedFolder whole = withAllAround(folder);
        if (hasMusic(whole, songs, stop) && isReplaced(folder)) moved.push_back(whole);
    }
    const auto placeToday = [&](const std::u16string& path) {
        if (path.empty()) return path;
        const std::u16string beside = isBeside ? project.placeOf(path) : u"";
        if (!beside.empty() && isAnythingAt(beside)) return beside;
        if (isAnythingAt(path)) return path;
        for (const MovedFolder& folder : moved) {
            const std::u16string place = folder.placeOf(path);
            if (!place.empty() && isAnythingAt(place)) return place;
        }
        return path;
    };
    if (music == Music::differs) {
        // What is there now has been chosen, whatever the project has known.
        for (const KnownSong& song : songs) {
            const bool isChosen = !project.placeOf(song.path).empty();
            const SongMark present = isChosen ? markOf(placeToday(song.path)) : SongMark();
            if (present) *song.mark = present;
        }
    }
    for (Track& row : rows) {
        row.chosenPath = placeToday(row.chosenPath);
        const std::u16string path = placeToday(row.path);
        if (row.chosenPath == path) row.chosenPath.clear();
        // It exists only on the disc, and its songs lie anywhere.
        for (Track::Content& file : row.contents) {
            if (row.path.empty()) file.source = placeToday(file.source);
        }
        if (path == row.path) continue;
        moveTo(path, row);
        // Nobody looks for the folder that it was.
        if (row.isFolder) row.file.mark = markOfFolder(path);
    }
}

void settleWithProject(std::span<Track> rows, const std::u16string& then,
                       const std::u16string& today) {
    const MovedFolder project{then, today};
    for (Track& row : rows) {
        if (!row.chosenPath.empty() && project.placeOf(row.chosenPath) == row.path)
            row.chosenPath.clear();
    }
}

}  // namespace tovan::brantor
