#include "plugins/audio/project/song_search.h"

#include <algorithm>
#include <map>
#include <set>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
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

/// What a row's folder is today decides what the row has.
enum class Presence {
    /// All that lies in it.
    there,
    /// What the folder has that it has become. Without one, its songs wherever they are by now.
    gone,
    /// What it had, as soon as its disk is back.
    away,
    /// Its songs, wherever they are: it exists only on the disc.
    onDisc,
};

Presence presenceOf(const std::u16string& folder) {
    if (folder.empty()) return Presence::onDisc;
    if (holdsMusic(folder) || isEmptied(folder)) return Presence::there;
    return lacksItsDisk(toHostPath(folder)) ? Presence::away : Presence::gone;
}

/// Where most of its songs lie as they did in it.
std::u16string placeOfMost(const Track& folder, const FoundFiles& found) {
    std::map<std::u16string, std::ptrdiff_t> places;
    std::ptrdiff_t songs = 0;
    for (const Track::Content& file : folder.contents) {
        if (file.isFolder || !(typeOf(file.source) & file_type::kSound)) continue;
        ++songs;
        const std::u16string end = u'\\' + placeIn(folder.path, file.source);
        const auto [first, last] = found.copies.equal_range(file.source);
        for (auto copy = first; end.size() > 1 && copy != last; ++copy) {
            const std::u16string& path = copy->second;
            if (path.ends_with(end)) ++places[path.substr(0, path.size() - end.size())];
        }
    }
    const auto place = std::ranges::max_element(
        places, {}, &std::pair<const std::u16string, std::ptrdiff_t>::second);
    return place != places.end() && 2 * place->second > songs ? place->first : u"";
}

/// What a folder has become that is gone from its path; empty when its songs lie apart.
std::u16string placeToday(const Track& folder, const FoundFiles& found, const SongPlaces& today,
                          const std::set<std::u16string>& known) {
    const auto renamed = found.moves.find(folder.path);
    if (renamed != found.moves.end()) return renamed->second;
    const std::u16string place = placeOfMost(folder, found);
    // Or all of the music would join it.
    const bool heldItBefore = place == today.music ||
                              isWithin(toHostPath(folder.path), toHostPath(place)) ||
                              isWithin(toHostPath(today.home), toHostPath(place));
    return place.empty() || heldItBefore || known.contains(place) ? u"" : place;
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
            const std::u16string inside = placeIn(folder.path, file.source);
            return !inside.empty() && isFileOf(file.mark, joinPath(place, inside));
        });
        if (holdsIt) return place;
    }
    return {};
}

/// What came from elsewhere while the folder was gone. Where else its songs lie, its playlists say.
std::vector<std::u16string> substitutesIn(const Track& folder) {
    std::vector<std::u16string> substitutes;
    for (const Track::Content& entry : folder.contents) {
        if (!entry.isFolder && placeIn(folder.path, entry.source).empty())
            substitutes.push_back(entry.source);
    }
    if (substitutes.empty()) return {};
    std::set<std::u16string> named;
    for (const Track::Content& song : playlistSongs(folder.contents)) named.insert(song.source);
    std::erase_if(substitutes, [&](const std::u16string& song) { return named.contains(song); });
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

/// From now on, the row is the folder that is at `path`, with all that lies in it now. What has
/// left it since is `takenOut`.
void become(const std::u16string& path, Track& folder, std::set<std::u16string>& known) {
    const std::u16string before = folder.path;
    moveTo(path, folder);
    Track present{.path = path, .isFolder = true};
    Problems toldLater;
    listContents(present, toldLater);
    std::map<std::u16string, std::uint64_t> added;
    for (Track::Content& entry : present.contents) {
        if (entry.isFolder) {
            // Its files are listed, too.
            entry.source.clear();
        } else {
            lookInFolder(entry);
            added[entry.source] = entry.mark.sample;
        }
    }
    std::vector<Track::Content> left;
    for (Track::Content& file : folder.contents) {
        if (file.isFolder) continue;
        const std::u16string place = placeIn(before, file.source);
        // Else a playlist in there names it.
        if (!place.empty() || !added.contains(file.source))
            file.source = joinPath(path, place.empty() ? file.place : place);
        known.insert(file.source);
        if (added.erase(file.source) == 0) left.push_back(std::move(file));
    }
    std::set<std::uint64_t> newSounds;
    for (const auto& [file, sample] : added) newSounds.insert(sample);
    for (Track::Content& file : left) {
        // It only has another name.
        if (file.mark && newSounds.contains(file.mark.sample)) continue;
        lookInFolder(file);
        present.contents.push_back(std::move(file));
    }
    known.insert(path);
    folder.contents = std::move(present.contents);
    folder.origin.clear();
    folder.file.mark = markOfFolder(path);
}

// Rows

bool followSong(Track& song, const FoundFiles& found) {
    const auto move = found.moves.find(song.path);
    if (move == found.moves.end()) return false;
    moveTo(move->second, song);
    song.state = SongState::there;
    return true;
}

/// Of a folder that has none any more. False when they are where they were.
bool followSongsOf(Track& folder, const FoundFiles& found) {
    bool hasMoved = false;
    for (Track::Content& file : folder.contents) {
        const auto move = found.moves.find(file.source);
        if (file.isFolder || move == found.moves.end()) continue;
        if (isUsualName(fileName(file.place), file.source, false))
            file.place = joinPath(parentFolder(file.place), fileName(move->second));
        file.source = move->second;
        file.state = SongState::there;
        hasMoved = true;
    }
    folder.origin.clear();
    for (const std::u16string& song :
         folder.path.empty() ? std::vector<std::u16string>() : substitutesIn(folder)) {
        const std::u16string from = parentFolder(song);
        folder.origin = folder.origin.empty() ? from : commonFolder(folder.origin, from);
    }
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

/// True when the row's folder is at another path than before, or back at its own.
bool lookAtFolder(Track& folder, Presence presence, const SongPlaces& today, FileStates& states,
                  LostFiles& lost) {
    const std::u16string besideProject =
        presence == Presence::away ? placeBesideProject(folder, today) : u"";
    if (presence == Presence::there || !besideProject.empty()) {
        const bool isNews = !besideProject.empty() || hasSubstitutes(folder);
        become(besideProject.empty() ? folder.path : besideProject, folder, states.inPlace);
        return isNews;
    }
    LostFiles waiting;
    LostFiles& missing = presence == Presence::away ? waiting : lost;
    if (folder.file.mark) missing.insert({folder.path, folder.file.mark, {}, SongState::gone});
    for (Track::Content& file : folder.contents) {
        if (!file.isFolder) file.state = states.look(file.source, file.mark, {}, missing);
    }
    return false;
}

bool followFolder(Track& folder, Presence presence, const FoundFiles& found,
                  const SongPlaces& today, FileStates& states) {
    if (presence == Presence::there || presence == Presence::away) return false;
    const std::u16string place =
        presence == Presence::gone ? placeToday(folder, found, today, states.inPlace) : u"";
    if (place.empty()) return followSongsOf(folder, found);
    become(place, folder, states.inPlace);
    return true;
}

}  // namespace

std::vector<std::size_t> findMovedFiles(std::span<Track> rows, const SongPlaces& today,
                                        const std::stop_token& stop) {
    FileStates states;
    LostFiles lost;
    std::vector<Presence> folders(rows.size());
    std::set<std::size_t> moved;
    for (std::size_t row = 0; row < rows.size(); ++row) {
        if (stop.stop_requested()) return {};
        Track& track = rows[row];
        if (!track.isFolder) {
            track.state = states.look(track.path, track.file.mark, track.texts, lost);
            continue;
        }
        plugin::lookAt(track.path);
        folders[row] = presenceOf(track.path);
        if (lookAtFolder(track, folders[row], today, states, lost)) moved.insert(row);
    }
    const FoundFiles found = findFiles(allPlaces(lost, today), lost, states.inPlace, stop);
    for (std::size_t row = 0; row < rows.size(); ++row) {
        Track& track = rows[row];
        const bool hasMoved = track.isFolder
                                  ? followFolder(track, folders[row], found, today, states)
                                  : followSong(track, found);
        if (hasMoved) moved.insert(row);
    }
    return {moved.begin(), moved.end()};
}

void lookInFolder(Track::Content& file) {
    SongMark present;
    file.state = stateOf(file.source, present);
    if (file.state == SongState::there) file.mark = present;
    if (file.state == SongState::gone) file.state = SongState::takenOut;
}

bool isEmptied(const std::u16string& folder) {
    return GetFileAttributes(folder).value_or(0) & FILE_ATTRIBUTE_DIRECTORY &&
           !lacksItsDisk(toHostPath(folder));
}

bool hasSubstitutes(const Track& folder) {
    return !folder.path.empty() && !substitutesIn(folder).empty();
}

bool hasLostSongs(const Track& folder) {
    return std::ranges::count(folder.contents, SongState::takenOut, &Track::Content::state) > 0;
}

bool isElsewhere(const Track& before, const Track& now) {
    return now.path != before.path ||
           std::ranges::any_of(now.contents, [&](const Track::Content& file) {
               return !file.isFolder && placeIn(now.path, file.source).empty();
           });
}

}  // namespace tovan::brantor
