#include "plugins/audio/project/song_search.h"

#include <algorithm>
#include <map>
#include <set>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/project/file_search.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// An album lies in the folder of its artist, and that in one of music.
constexpr int kFoldersAbove = 2;

bool exists(std::u16string_view path) {
    return GetFileAttributes(path).has_value();
}

bool isLost(SongState state) {
    return state == SongState::gone || state == SongState::replaced;
}

SongState stateNow(std::u16string_view path, SongMark mark) {
    return stateOf(path, mark);
}

// Where to look

std::string folderAbove(const std::string& path) {
    return path.substr(0, path.rfind('/'));
}

/// Of a folder in which music was: itself and some above it, but no more than a disk. One that has
/// another name now is among its neighbours. Empty when a home is in there, too.
std::string surroundingsOf(std::string folder, const std::string& home) {
    if (folder.empty() || isWithin(home, folder)) return {};
    const std::string disk = mountPointAbove(folder);
    for (int above = 0; above < kFoldersAbove || !exists(fromHostPath(folder)); ++above) {
        if (folder == disk || isWithin(home, folderAbove(folder))) break;
        folder = folderAbove(folder);
    }
    return folder;
}

/// Nearest first.
std::vector<std::string> allPlaces(const LostFiles& lost, const SongPlaces& today) {
    std::set<std::u16string> folders{today.project};
    for (const LostFile& file : lost) folders.insert(parentFolder(file.path));
    const std::string home = toHostPath(today.home);
    std::vector<std::string> places;
    for (const std::u16string& folder : folders)
        places.push_back(surroundingsOf(toHostPath(folder), home));
    places.push_back(toHostPath(today.music));
    places.push_back(home);
    return places;
}

// Folders

/// What follows the folder in the path; empty for one that lies elsewhere.
std::u16string placeIn(std::u16string_view folder, const std::u16string& path) {
    const std::u16string inside = joinPath(folder, {});
    return !folder.empty() && path.starts_with(inside) ? path.substr(inside.size()) : u"";
}

bool isInside(const Track& folder, const Track::Content& file) {
    return !placeIn(folder.path, file.source).empty();
}

/// What a row's folder is today decides where its songs are looked for that are not in it.
enum class Presence {
    /// It holds music: what its user has put in. A song may only have another name in there.
    inUse,
    /// Until it holds music again, its songs are wherever they have gone to.
    emptied,
    /// So are they, but the folder may have gone there as a whole.
    gone,
    /// They wait for its disk.
    away,
};

Presence presenceOf(const std::u16string& folder) {
    // It exists only on the disc.
    if (folder.empty()) return Presence::emptied;
    if (holdsMusic(folder)) return Presence::inUse;
    if (lacksItsDisk(toHostPath(folder))) return Presence::away;
    return exists(folder) ? Presence::emptied : Presence::gone;
}

struct FolderLook {
    Presence presence{};
    /// Before anybody has looked for its songs.
    bool hasMoved = false;
    /// What is looked for in there alone.
    LostFiles lost;

    bool keepsSongs() const { return presence == Presence::inUse || presence == Presence::away; }
};

bool holdsNothingBut(const std::u16string& place, const Track& folder, const FoundFiles& found) {
    std::set<std::u16string> own;
    for (const Track::Content& file : folder.contents) {
        // Some have changed as well.
        own.insert(joinPath(place, placeIn(folder.path, file.source)));
        const auto move = found.moves.find(file.source);
        if (move != found.moves.end()) own.insert(move->second);
    }
    Track present{.path = place, .isFolder = true};
    Problems unimportant;
    listContents(present, unimportant);
    return std::ranges::all_of(present.contents, [&](const Track::Content& entry) {
        return entry.isFolder || own.contains(entry.source);
    });
}

/// Where most of its files lie as they did in it.
std::u16string likeliestPlace(const Track& folder, const FoundFiles& found) {
    std::map<std::u16string, int> places;
    for (const Track::Content& file : folder.contents) {
        const std::u16string end = u'\\' + placeIn(folder.path, file.source);
        const auto [first, last] = found.copies.equal_range(file.source);
        for (auto copy = first; end.size() > 1 && copy != last; ++copy) {
            const std::u16string& path = copy->second;
            if (path.ends_with(end)) ++places[path.substr(0, path.size() - end.size())];
        }
    }
    const auto place =
        std::ranges::max_element(places, {}, &std::pair<const std::u16string, int>::second);
    return place == places.end() ? u"" : place->first;
}

/// Empty when the files of the folder lie apart, or among others.
std::u16string placeAsAWhole(const Track& folder, const FoundFiles& found,
                             const SongPlaces& today) {
    const std::u16string place = likeliestPlace(folder, found);
    const bool isIt =
        !place.empty() && place != today.music && holdsNothingBut(place, folder, found);
    return isIt ? place : u"";
}

/// A project may come along on the same disk, which is mounted elsewhere today. Empty for others.
std::u16string placeBesideProject(const Track& folder, const SongPlaces& today) {
    if (today.project.empty()) return {};
    const std::string disk = mountPointOf(toHostPath(today.project));
    if (isWithin(toHostPath(today.home), disk)) return {};
    const std::string path = toHostPath(folder.path);
    for (std::size_t end = path.find('/', 1); end != path.npos; end = path.find('/', end + 1)) {
        const std::u16string place = fromHostPath(disk + path.substr(end));
        const bool holdsIt = std::ranges::any_of(folder.contents, [&](const auto& file) {
            return isInside(folder, file) &&
                   isFileOf(file.mark, joinPath(place, placeIn(folder.path, file.source)));
        });
        if (holdsIt) return place;
    }
    return {};
}

/// What came from elsewhere while the folder was empty or gone. Where else its songs lie, its
/// playlists say.
std::vector<std::size_t> substitutesIn(const Track& folder) {
    std::vector<std::size_t> substitutes;
    for (std::size_t file = 0; file < folder.contents.size(); ++file) {
        const Track::Content& entry = folder.contents[file];
        if (!entry.isFolder && !isInside(folder, entry)) substitutes.push_back(file);
    }
    if (substitutes.empty()) return {};
    std::set<std::u16string> named;
    for (const Track::Content& song : playlistSongs(folder.contents)) named.insert(song.source);
    std::erase_if(substitutes,
                  [&](std::size_t file) { return named.contains(folder.contents[file].source); });
    return substitutes;
}

/// Whether it is one that a folder or a song gets by itself. Only older programs had others.
bool isUsualName(std::u16string_view name, const std::u16string& path, bool isFolder) {
    const std::u16string own = fileName(path);
    const std::u16string type = isFolder ? u"" : extension(own);
    const std::u16string_view stem = std::u16string_view(own).substr(0, own.size() - type.size());
    if (name == own) return true;
    if (name.size() < own.size() || !name.starts_with(stem) || !name.ends_with(type)) return false;
    // "song (2).mp3"
    const auto number = name.substr(stem.size(), name.size() - own.size());
    return number.starts_with(u" (") && number.ends_with(u')') &&
           number.find_first_not_of(u"0123456789", 2) == number.size() - 1;
}

void moveTo(const std::u16string& path, Track& row) {
    if (isUsualName(row.name, row.path, row.isFolder)) row.name = fileName(path);
    row.path = path;
}

void nameAsItIsNow(Track::Content& file, const Track& folder, const std::u16string& before) {
    const std::u16string place = placeIn(folder.path, file.source);
    if (!place.empty()) {
        file.place = place;
    } else if (isUsualName(fileName(file.place), before, false)) {
        file.place = joinPath(parentFolder(file.place), fileName(file.source));
    }
}

/// Before anybody looks for its songs, the row has what its folder has. True when that is news.
bool returnToFolder(Track& folder, Presence& presence, const SongPlaces& today) {
    const std::u16string before = folder.path;
    const std::u16string place =
        presence == Presence::away ? placeBesideProject(folder, today) : u"";
    if (!place.empty()) {
        for (Track::Content& file : folder.contents) {
            if (isInside(folder, file)) file.source = joinPath(place, placeIn(before, file.source));
        }
        moveTo(place, folder);
        presence = presenceOf(place);
    }
    const auto substitutes =
        presence == Presence::inUse ? substitutesIn(folder) : std::vector<std::size_t>();
    for (const std::size_t file : substitutes)
        folder.contents[file].source = joinPath(folder.path, folder.contents[file].place);
    return folder.path != before || !substitutes.empty();
}

/// Those of which the last file has gone to one with another name.
void dropFoldersLeft(Track& folder) {
    std::set<std::u16string> files;
    for (const Track::Content& entry : folder.contents) {
        if (!entry.isFolder) files.insert(entry.place);
    }
    std::erase_if(folder.contents, [&](const Track::Content& entry) {
        const auto first = files.lower_bound(entry.place + u'\\');
        const bool isEmpty = first == files.end() || !first->starts_with(entry.place + u'\\');
        return entry.isFolder && isEmpty && !exists(joinPath(folder.path, entry.place));
    });
}

// Rows

bool followSong(Track& song, const FoundFiles& found) {
    const auto move = found.moves.find(song.path);
    if (move == found.moves.end()) return false;
    moveTo(move->second, song);
    song.state = SongState::there;
    return true;
}

std::u16string originOf(const Track& folder) {
    std::u16string origin;
    for (const std::size_t file :
         folder.path.empty() ? std::vector<std::size_t>() : substitutesIn(folder)) {
        const std::u16string from = parentFolder(folder.contents[file].source);
        origin = origin.empty() ? from : commonFolder(origin, from);
    }
    return origin;
}

/// False when it has all of its files where they were.
bool followFolder(Track& folder, const FolderLook& look, const FoundFiles& inside,
                  const FoundFiles& anywhere, const SongPlaces& today) {
    const FoundFiles& ofOwn = look.keepsSongs() ? inside : anywhere;
    const std::u16string before = folder.path;
    if (look.presence == Presence::gone) {
        const std::u16string place = placeAsAWhole(folder, anywhere, today);
        if (!place.empty()) moveTo(place, folder);
    }
    bool hasMoved = look.hasMoved || folder.path != before;
    for (Track::Content& file : folder.contents) {
        const std::u16string place = placeIn(before, file.source);
        const std::u16string same = joinPath(folder.path, place);
        const FoundFiles& found = place.empty() ? anywhere : ofOwn;
        if (const auto move = found.moves.find(file.source); move != found.moves.end()) {
            const std::u16string known = file.source;
            file.source = found.isCopy(file.source, same) ? same : move->second;
            file.state = SongState::there;
            nameAsItIsNow(file, folder, known);
            hasMoved = true;
        } else if (folder.path != before && !place.empty()) {
            file.source = same;
            file.state = stateNow(file.source, file.mark);
        }
    }
    if (hasMoved && !folder.path.empty()) dropFoldersLeft(folder);
    folder.origin = originOf(folder);
    return hasMoved;
}

/// Looks at each file once: some are on the disc more often.
class FileStates {
  public:
    /// What has gone is also `lost` then, as far as somebody would know it again.
    SongState look(const std::u16string& path, const SongMark& mark, const CdTexts& texts,
                   LostFiles& lost) {
        const auto [known, isNew] = states_.try_emplace(path);
        if (isNew) {
            plugin::lookAt(path);
            known->second = stateNow(path, mark);
        }
        if (!isLost(known->second)) {
            inPlace.insert(path);
        } else if (mark || texts != CdTexts()) {
            lost.insert({path, mark, texts, known->second});
        }
        return known->second;
    }

    std::set<std::u16string> inPlace;

  private:
    std::map<std::u16string, SongState> states_;
};

FolderLook lookAtFolder(Track& folder, const SongPlaces& today, FileStates& states,
                        LostFiles& lost) {
    plugin::lookAt(folder.path);
    FolderLook look{.presence = presenceOf(folder.path)};
    look.hasMoved = returnToFolder(folder, look.presence, today);
    for (Track::Content& file : folder.contents) {
        if (file.isFolder) continue;
        const bool staysThere = look.keepsSongs() && isInside(folder, file);
        file.state = states.look(file.source, file.mark, {}, staysThere ? look.lost : lost);
    }
    return look;
}

FoundFiles findInside(const Track& folder, const FolderLook& look, const FileStates& states,
                      const std::stop_token& stop) {
    if (look.presence != Presence::inUse) return {};
    return findFiles({toHostPath(folder.path)}, look.lost, states.inPlace, stop);
}

}  // namespace

std::vector<std::size_t> findMovedFiles(std::span<Track> rows, const SongPlaces& today,
                                        const std::stop_token& stop) {
    FileStates states;
    LostFiles lost;
    std::vector<FolderLook> folders(rows.size());
    for (std::size_t row = 0; row < rows.size(); ++row) {
        if (stop.stop_requested()) return {};
        Track& track = rows[row];
        if (track.isFolder) {
            folders[row] = lookAtFolder(track, today, states, lost);
        } else {
            track.state = states.look(track.path, track.file.mark, track.texts, lost);
        }
    }
    const FoundFiles found = findFiles(allPlaces(lost, today), lost, states.inPlace, stop);
    std::vector<std::size_t> moved;
    for (std::size_t row = 0; row < rows.size(); ++row) {
        Track& track = rows[row];
        const FolderLook& look = folders[row];
        const bool hasMoved =
            track.isFolder
                ? followFolder(track, look, findInside(track, look, states, stop), found, today)
                : followSong(track, found);
        if (hasMoved) moved.push_back(row);
    }
    return moved;
}

bool isInUseAgain(const Track& folder) {
    return !folder.path.empty() && !substitutesIn(folder).empty() && holdsMusic(folder.path);
}

bool isElsewhere(const Track& before, const Track& now) {
    return now.path != before.path ||
           std::ranges::any_of(now.contents, [&](const Track::Content& file) {
               return !file.isFolder && placeIn(now.path, file.source).empty();
           });
}

}  // namespace tovan::brantor
