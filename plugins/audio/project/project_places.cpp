#include "plugins/audio/project/project_places.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/silent_songs.h"
#include "plugins/audio/project/song_search.h"
#include "plugins/audio/project/songs_by_sound.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// A folder that has another path now.
struct MovedFolder {
    std::u16string then;
    std::u16string now;
    /// Also where the old one is still there: both have the same, or its user has said so.
    bool isMeant = false;
    /// Of songs in a copy of the folder, which may have other names there.
    FilesOfSongs songs{};

    /// Empty for what is not in it.
    std::u16string placeOf(const std::u16string& path) const {
        if (then.empty() || now.empty() || then == now) return {};
        if (path == then) return now;
        const std::u16string inside = joinPath(then, {});
        return path.starts_with(inside) ? joinPath(now, path.substr(inside.size())) : u"";
    }
    /// Also empty where another song has the name of this one.
    std::u16string placeOf(const std::u16string& path, const SongMark& mark) const {
        const auto song = songs.find({path, mark});
        return song == songs.end() ? placeOf(path) : song->second.path;
    }
};

/// One that the project knows, in a row of its own or in a folder.
struct KnownSong {
    std::u16string path;
    SongMark* mark;
};

std::vector<KnownSong> songsOf(std::span<Track> rows) {
    std::vector<KnownSong> songs;
    const auto add = [&](const std::u16string& path, SongMark& mark) {
        if (!mark.isOfFolder() && typeOf(path) & file_type::kSound) songs.push_back({path, &mark});
    };
    for (Track& row : rows) {
        add(row.path, row.file.mark);
        for (Track::Content& file : row.contents) add(file.source, file.mark);
    }
    return songs;
}

/// A disk that keeps silent tells nothing, so nothing has moved there.
MovedFolder ifAnswering(MovedFolder folder) {
    if (folder.then == folder.now) return folder;
    plugin::lookAt(folder.now);
    return SilentSongs({folder.then, folder.now}).empty() ? std::move(folder) : MovedFolder();
}

/// In the very folder, a song is what has its name, and its user is asked about others.
MovedFolder withSongs(MovedFolder folder, std::span<const Track> rows) {
    MovedFiles places;
    const auto add = [&](const std::u16string& path, const SongMark& mark) {
        const std::u16string place = folder.placeOf(path);
        if (place.empty() || mark.isOfFolder() || !(typeOf(path) & file_type::kSound)) return;
        plugin::lookAt(place);
        if (!isInVeryFolder(mark, place)) places[{path, mark}] = place;
    };
    for (const Track& row : rows) {
        for (const std::u16string& path : {row.chosenPath, row.path, row.followed.path})
            add(path, row.file.mark);
        for (const Track::Content& file : row.contents) add(file.source, file.mark);
    }
    folder.songs = findBySound(places);
    return folder;
}

bool isAnythingAt(const std::u16string& path) {
    if (path.empty()) return false;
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

/// Whether any of the project's music has come along. Others may have folders of the same names.
bool hasMusic(const MovedFolder& folder, const std::vector<KnownSong>& songs,
              const std::stop_token& stop) {
    const auto anyIs = [&](const auto& isThere) {
        return std::ranges::any_of(songs, [&](const KnownSong& song) {
            if (stop.stop_requested()) return false;
            const std::u16string place = folder.placeOf(song.path, *song.mark);
            plugin::lookAt(place);
            return !place.empty() && isThere(*song.mark, place);
        });
    };
    // Most are found without reading them as a whole.
    return anyIs(hasSoundOf) ||
           anyIs([](const SongMark& song, const auto& place) { return holdsSong(place, song); });
}

/// Whatever it holds by now, unless that is of another stick.
bool hasPlace(const SongMark& song, const std::u16string& path) {
    return isAnythingAt(path) && (!isInOtherFolder(song, path) || hasSoundOf(song, path));
}

/// Which files those songs are in the project's old folder, where others may have their names.
FilesOfSongs songsBefore(const MovedFolder& project, const std::vector<KnownSong>& songs) {
    MovedFiles places;
    for (const KnownSong& song : songs) {
        if (!project.placeOf(song.path).empty()) places[{song.path, *song.mark}] = song.path;
    }
    return findBySound(places);
}

/// Of the music that was in the project's folder.
enum class Music { staysThere, isInBoth, hasComeAlong, differs };

Music musicOf(const MovedFolder& project, const std::vector<KnownSong>& songs,
              const FilesOfSongs& before, const std::stop_token& stop) {
    bool isThere = false;
    bool isBeside = false;
    bool isSame = true;
    for (const KnownSong& song : songs) {
        const auto old = before.find({song.path, *song.mark});
        if (old == before.end()) continue;
        if (stop.stop_requested()) return Music::staysThere;
        const std::u16string beside = project.placeOf(song.path, *song.mark);
        const bool hasOld = hasPlace(*song.mark, old->second.path);
        const bool hasNew = isAnythingAt(beside);
        isThere |= hasOld;
        isBeside |= hasNew;
        isSame =
            isSame && hasOld == hasNew && (!hasOld || isCopyOf(markOf(old->second.path), beside));
        if (isThere && isBeside && !isSame) return Music::differs;
    }
    if (isThere && isBeside) return Music::isInBoth;
    return isBeside && hasMusic(project, songs, stop) ? Music::hasComeAlong : Music::staysThere;
}

/// Whether that song is there. In the very folder, its name tells it, whatever it holds by now.
bool hasSong(const SongMark& song, const std::u16string& place) {
    plugin::lookAt(place);
    return isInVeryFolder(song, place) || isCopyOf(song, place);
}

/// Whether a row's own song is there, or its folder with all songs that the project knows.
bool hasItself(const Track& row, const std::u16string& place) {
    if (!row.isFolder) return hasSong(row.file.mark, place);
    if (isVeryFolder(row.file.mark, place)) return true;
    const MovedFolder folder = withSongs({row.path, place}, {&row, 1});
    bool hasSongs = false;
    for (const Track::Content& file : row.contents) {
        const std::u16string name = folder.placeOf(file.source);
        if (name.empty() || !file.mark || !(typeOf(name) & file_type::kSound)) continue;
        const std::u16string path = folder.placeOf(file.source, file.mark);
        if (path.empty() || !hasSong(file.mark, path)) return false;
        hasSongs = true;
    }
    return hasSongs;
}

bool mayBeAnother(const FilesOfSongs& files, const LostFile& song, const std::u16string& path) {
    const auto file = files.find(song);
    return file != files.end() && file->second != FileOfSong{path};
}

/// Its user has chosen one of two folders, whatever the project has known of the songs there.
void choosePresent(const std::vector<KnownSong>& songs, const MovedFolder& project,
                   const FilesOfSongs& before) {
    for (const KnownSong& song : songs) {
        const auto old = before.find({song.path, *song.mark});
        if (old == before.end()) continue;
        const std::u16string beside = project.placeOf(song.path, *song.mark);
        const bool isBeside = project.isMeant && isAnythingAt(beside);
        const std::u16string& path = isBeside ? beside : song.path;
        // It may be another one with its name, which findMovedFiles() finds out.
        if (mayBeAnother(isBeside ? project.songs : before, old->first, path)) continue;
        const SongMark present = markOf(path);
        if (present) *song.mark = present;
    }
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

/// Then nobody has to know where its folders are today, which may be on a disk that is silent.
bool isAllInPlace(std::span<const Track> rows) {
    const auto isInPlace = [](const std::u16string& path) {
        return path.empty() || isAnythingAt(path);
    };
    return std::ranges::all_of(rows, [&](const Track& row) {
        if (row.path.empty())
            return std::ranges::all_of(row.contents, isInPlace, &Track::Content::source);
        return isInPlace(row.chosenPath) && isInPlace(row.path) && isInPlace(row.followed.path);
    });
}

using MovedFolders = std::vector<MovedFolder>;

/// `hasIt` tells whether it is what lies at a place.
FollowedPlace follow(const std::u16string& path, const SongMark& mark, const MovedFolders& moved,
                     const auto& hasIt) {
    const bool isThere = isAnythingAt(path);
    FollowedPlace another;
    for (const MovedFolder& folder : moved) {
        const std::u16string place = folder.placeOf(path, mark);
        if ((isThere && !folder.isMeant) || !isAnythingAt(place)) continue;
        if (folder.isMeant || hasIt(place)) return {place, true};
        if (another.path.empty()) another.path = place;
    }
    return another;
}

FollowedPlace followRow(const Track& row, const MovedFolders& moved) {
    const auto hasIt = [&](const std::u16string& place) { return hasItself(row, place); };
    const FollowedPlace chosen = follow(row.chosenPath, row.file.mark, moved, hasIt);
    if (chosen.isMeant || isAnythingAt(row.chosenPath)) return chosen;
    const FollowedPlace known = follow(row.path, row.file.mark, moved, hasIt);
    if (!known.path.empty() && (known.isMeant || chosen.path.empty())) return known;
    if (!chosen.path.empty()) return chosen;
    // Its user has put that off, and saved the project here.
    const FollowedPlace offered = follow(row.followed.path, row.file.mark, moved, hasIt);
    return {offered.path.empty() ? row.followed.path : offered.path};
}

/// Of a folder that exists only on the disc: its songs lie anywhere.
void followContents(Track& folder, const MovedFolders& moved) {
    for (Track::Content& file : folder.contents) {
        const auto hasIt = [&](const std::u16string& place) { return hasSong(file.mark, place); };
        file.source = rowToday({.place = file.source,
                                .followed = follow(file.source, file.mark, moved, hasIt)})
                          .path;
    }
}

}  // namespace

void followProject(std::span<Track> all, const SongPlaces& then, const SongPlaces& today,
                   const std::function<bool()>& isBesideMeant, const std::stop_token& stop) {
    AnsweringRows answering(all);
    const std::span<Track> rows = answering.rows();
    MovedFolder project = withSongs(ifAnswering({then.project, today.project}), rows);
    const std::vector<KnownSong> songs = songsOf(rows);
    const FilesOfSongs before = songsBefore(project, songs);
    const Music music = musicOf(project, songs, before, stop);
    project.isMeant = music == Music::isInBoth || (music == Music::differs && isBesideMeant());
    if (stop.stop_requested()) return;

    MovedFolders moved;
    if (project.isMeant || music == Music::hasComeAlong) moved.push_back(project);
    if (!isAllInPlace(rows)) {
        for (const MovedFolder& folder :
             {project, {then.music, today.music}, {then.home, today.home}}) {
            const MovedFolder whole = withSongs(withAllAround(ifAnswering(folder)), rows);
            if (hasMusic(whole, songs, stop) && isReplaced(folder)) moved.push_back(whole);
        }
    }
    for (Track& row : rows) {
        if (stop.stop_requested()) return;
        row.followed = followRow(row, moved);
        if (row.path.empty()) followContents(row, moved);
    }
    if (music == Music::differs) choosePresent(songs, project, before);
}

void settleWithProject(std::span<Track> rows, const std::u16string& then,
                       const std::u16string& today) {
    const MovedFolder project{then, today};
    for (Track& row : rows) {
        if (!row.chosenPath.empty() && project.placeOf(row.chosenPath) == row.path)
            row.chosenPath.clear();
    }
}

std::u16string placeWithProject(const std::u16string& path, const std::u16string& then,
                                const std::u16string& today) {
    return withAllAround({then, today}).placeOf(path);
}

}  // namespace tovan::brantor
