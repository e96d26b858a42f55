#include "plugins/audio/project/song_search.h"

#include <algorithm>
#include <map>
#include <set>

#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/project/file_search.h"
#include "plugins/audio/project/folder_rule.h"
#include "plugins/audio/project/song_rule.h"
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
    for (const std::u16string& folder : folders) {
        if (exists(folder) && !isWithin(home, toHostPath(folder)))
            places.push_back(toHostPath(folder));
    }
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

bool isThere(const std::u16string& folder) {
    plugin::lookAt(folder);
    return stateOfFolder(folder) == FolderState::there;
}

bool isAway(const std::u16string& folder) {
    plugin::lookAt(folder);
    return stateOfFolder(folder) == FolderState::disconnected;
}

bool isFile(const Track::Content& entry) {
    return !entry.isFolder;
}

bool isSong(const Track::Content& entry) {
    return isFile(entry) && typeOf(entry.source) & file_type::kSound;
}

/// A project may come along on the same disk, which is mounted elsewhere today: where that has now
/// what was at `path`. Empty for others.
template <class IsMeant>
std::u16string placeBesideProject(const std::u16string& path, const SongPlaces& today,
                                  IsMeant isMeant) {
    if (today.project.empty()) return {};
    const std::string disk = mountPointOf(toHostPath(today.project));
    if (isWithin(toHostPath(today.home), disk)) return {};
    const std::string before = toHostPath(path);
    for (auto end = before.find('/', 1); end != before.npos; end = before.find('/', end + 1)) {
        const std::u16string place = fromHostPath(disk + before.substr(end));
        if (isMeant(place)) return place;
    }
    return {};
}

std::u16string placeBesideProject(const Track& folder, const SongPlaces& today) {
    return placeBesideProject(folder.path, today, [&](const std::u16string& place) {
        return std::ranges::any_of(folder.contents, [&](const Track::Content& file) {
            const std::u16string inside = placeIn(folder.path, file.source);
            return !inside.empty() && isFileLike(file.mark, joinPath(place, inside));
        });
    });
}

/// Whether another folder of its name has all that it held, each file where it was. The home, the
/// folders right in it, such as "Documents", and the music folder take in whatever comes: none of
/// them is a copy, nor is what holds them.
bool isCopyOf(const Track& folder, const std::u16string& place, const SongPlaces& today) {
    const std::string path = toHostPath(place);
    const std::string home = toHostPath(today.home);
    if (isWithin(home, path) || folderAbove(path) == home) return false;
    if (isWithin(toHostPath(today.music), path)) return false;
    const bool isItsPlace = isAway(folder.path) && place == placeBesideProject(folder, today);
    const auto isMeant = isItsPlace ? isFileLike : isFileOf;
    return std::ranges::all_of(folder.contents, [&](const Track::Content& file) {
        return file.isFolder || isMeant(file.mark, joinPath(place, file.place));
    });
}

std::set<std::u16string> namedByPlaylists(std::span<const Track::Content> contents) {
    std::set<std::u16string> named;
    for (const Track::Content& song : playlistSongs(contents)) named.insert(song.source);
    return named;
}

/// What came from elsewhere while the folder was gone. Where else its songs lie, its playlists say.
std::vector<std::u16string> substitutesIn(const Track& folder) {
    std::vector<std::u16string> substitutes;
    for (const Track::Content& entry : folder.contents) {
        if (!entry.isFolder && placeIn(folder.path, entry.source).empty())
            substitutes.push_back(entry.source);
    }
    if (substitutes.empty()) return {};
    const std::set<std::u16string> named = namedByPlaylists(folder.contents);
    std::erase_if(substitutes, [&](const std::u16string& song) { return named.contains(song); });
    return substitutes;
}

/// Whether some songs of a folder came from elsewhere, since it was gone.
bool hasSubstitutes(const Track& folder) {
    return !folder.path.empty() && !substitutesIn(folder).empty();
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

const std::u16string& chosenPathOf(const Track& row) {
    return row.chosenPath.empty() ? row.path : row.chosenPath;
}

/// Looks at each file once: some are on the disc more often.
class FileStates {
  public:
    /// What has gone is also `lost` then, as far as somebody would know it again.
    SongState look(const std::u16string& path, const SongMark& mark, LostFiles& lost) {
        const auto [known, isNew] = states_.try_emplace(path);
        if (isNew) {
            plugin::lookAt(path);
            known->second = stateNow(path, mark);
        }
        // One that was edited in its place is nowhere else.
        const bool isEdited = known->second == SongState::replaced && isVeryFile(mark, path);
        if (!isLost(known->second)) {
            inPlace.insert(path);
        } else if (!isEdited && mark) {
            lost.insert({path, mark, known->second});
        }
        return known->second;
    }

    std::set<std::u16string> inPlace;

  private:
    std::map<std::u16string, SongState> states_;
};

/// Rows whose files may be elsewhere. First those are settled that are where they were, and what is
/// left is looked for.
class RowSearch {
  public:
    RowSearch(std::span<Track> rows, const SongPlaces& today) : rows_(rows), today_(today) {}

    /// False when it was stopped.
    bool lookAtRows(const std::stop_token& stop) {
        for (std::size_t row = 0; row < rows_.size(); ++row) {
            if (stop.stop_requested()) return false;
            Track& track = rows_[row];
            before_.push_back(track.state);
            if (track.isFolder) {
                folders_.push_back({row, factsOf(track)});
            } else {
                songs_.emplace(row, factsOfSong(track));
            }
        }
        settle([](const FolderRow& folder) { return folder.facts.isThere; });
        settle([](const FolderRow& folder) { return !folder.facts.itself.empty(); });
        for (const FolderRow& folder : folders_) lookAtSongs(folder);
        return true;
    }

    void follow(std::chrono::seconds longest, const std::stop_token& stop) {
        MovedFiles places = takeFromProjectDisk();
        const FoundFiles search =
            findFiles(allPlaces(lost_, today_), lost_, states_.inPlace, longest, stop);
        places.insert(search.places.begin(), search.places.end());
        // What a folder held that is gone may also have copies, as the list says then.
        MovedFiles found = places;
        for (const MovedFiles* files : {&search.moved, &search.copies})
            found.insert(files->begin(), files->end());
        for (FolderRow& folder : folders_) {
            const Track& track = rows_[folder.row];
            if (folder.facts.isAway || track.path.empty()) continue;
            const auto move = found.find(track.path);
            folder.facts.itself = move == found.end() ? u"" : move->second;
            const auto namesakes = search.namesakes.find(track.path);
            if (move != found.end() || namesakes == search.namesakes.end()) continue;
            for (const std::u16string& place : namesakes->second) {
                if (isCopyOf(track, place, today_)) folder.facts.copies.push_back(place);
            }
        }
        // What lies in another one now has joined that.
        std::ranges::stable_sort(folders_, {}, [](const FolderRow& folder) {
            return folder.facts.itself.empty() ? std::u16string::npos : folder.facts.itself.size();
        });
        settle([](const FolderRow&) { return true; });
        for (const FolderRow& folder : folders_) {
            Track& track = rows_[folder.row];
            // That of another row has its name now.
            const bool isTaken = isBack(track);
            if (isTaken) track.chosenPath.clear();
            if (isTaken && isThere(track.path)) track.file.mark = markOfFolder(track.path);
            const bool hasMoved = !folder.facts.isAway && followSongsOf(track, found);
            if (isTaken || hasMoved) moved.insert(folder.row);
        }
        for (auto& [row, facts] : songs_) {
            const bool isKnown = !facts.movedPlace.empty() || !facts.itself.empty();
            if (!isKnown && mergeSong(rows_[row], found)) continue;
            const auto freePlace = [&](const MovedFiles& files) {
                const auto file = files.find(facts.place);
                const bool isFree =
                    file != files.end() && !hasJoined(file->second, facts.place, placed_);
                return isFree ? file->second : u"";
            };
            if (facts.movedPlace.empty()) facts.movedPlace = freePlace(places);
            if (facts.itself.empty()) facts.itself = freePlace(search.moved);
            facts.copy = freePlace(search.copies);
            if (followSong(rows_[row], facts)) moved.insert(row);
        }
        for (std::size_t row = 0; row < rows_.size(); ++row) {
            const bool isMerged = rows_[row].state == SongState::merged;
            if (isMerged != (before_[row] == SongState::merged)) moved.insert(row);
        }
        for (const std::size_t row : exchanged_) {
            auto& added = rows_[row].added;
            const auto move = found.find(rows_[row].path);
            if (move != found.end()) {
                added.path = move->second;
            } else if (search.isComplete && rows_[row].chosenPath.empty()) {
                added = {};
            }
        }
    }

    /// Those that have other paths.
    std::set<std::size_t> moved;

  private:
    struct FolderRow {
        std::size_t row;
        FolderFacts facts;
    };

    /// As far as nobody has to search for it.
    SongFacts factsOfSong(Track& song) {
        SongFacts facts{.place = chosenPathOf(song)};
        SongMark& mark = song.file.mark;
        plugin::lookAt(facts.place);
        const bool isEmpty = !exists(facts.place);
        // It was found elsewhere before.
        const std::u16string& known = mark.isElsewhere ? song.foundAt : song.path;
        if (known != facts.place && exists(known)) {
            if (song.path != facts.place) facts.movedPlace = song.path;
            if (isVeryFile(mark, known)) facts.itself = known;
            states_.inPlace.insert(known);
        }
        mark.isElsewhere = !isEmpty && !facts.itself.empty() && !isFileOf(mark, facts.place);
        const bool isKnown = !facts.movedPlace.empty() || !facts.itself.empty();
        LostFiles found;
        song.state = states_.look(facts.place, mark, isKnown ? found : lost_);
        if (!isEmpty)
            facts.holds =
                song.state == SongState::replaced ? SongFacts::another : SongFacts::theSong;
        return facts;
    }

    FolderFacts factsOf(const Track& folder) const {
        if (folder.path.empty()) return {};
        const std::u16string& chosen = chosenPathOf(folder);
        if (isThere(chosen) && !isRenamed(chosen)) return {.chosen = chosen, .isThere = true};
        if (chosen != folder.path && isThere(folder.path))
            return {.chosen = chosen, .itself = folder.path};
        if (!isAway(folder.path) && !isAway(chosen)) return {.chosen = chosen};
        const std::u16string place = placeBesideProject(folder, today_);
        if (place.empty()) return {.chosen = chosen, .isAway = true};
        const bool isItself = folder.file.mark && markOfFolder(place) == folder.file.mark;
        return {.chosen = chosen, .itself = isItself ? place : u""};
    }

    /// Whether the folder there is that of another row, and had another name when it was chosen.
    bool isRenamed(const std::u16string& path) const {
        const SongMark mark = markOfFolder(path);
        return mark && std::ranges::any_of(rows_, [&](const Track& row) {
                   return row.file.mark == mark && chosenPathOf(row) != path &&
                          !isThere(chosenPathOf(row));
               });
    }

    /// Those that are a folder, which leaves the others.
    template <class IsMeant>
    void settle(IsMeant isMeant) {
        std::erase_if(folders_, [&](const FolderRow& folder) {
            if (!isMeant(folder)) return false;
            const FolderToday now = folderToday(folder.facts, placed_);
            if (now.kind != FolderToday::folder) return false;
            Track& track = rows_[folder.row];
            const SongMark before = track.file.mark;
            if (now.path != track.path || track.isMissing() || hasSubstitutes(track))
                moved.insert(folder.row);
            become(now.path, track);
            if (before && before != track.file.mark) moved.insert(folder.row);
            noteExchange(folder.row, before);
            // That of another row may have its name now.
            const std::u16string chosen = isThere(folder.facts.chosen) ? u"" : folder.facts.chosen;
            if (std::exchange(track.chosenPath, chosen) != chosen) moved.insert(folder.row);
            placed_.push_back({folder.facts.chosen, now.path});
            return true;
        });
    }

    /// Which folder the row was `before`, may have another place and be the one that is meant.
    void noteExchange(std::size_t row, const SongMark& before) {
        Track& track = rows_[row];
        if (!track.added.mark) track.added.mark = before;
        if (track.added.mark && track.file.mark && track.added.mark != track.file.mark) {
            lost_.insert({track.path, track.added.mark, SongState::gone});
            exchanged_.push_back(row);
        } else {
            track.added = {};
        }
    }

    /// From now on, the row is the folder that is at `path`, with all that lies in it now. What has
    /// left it since is `takenOut`.
    void become(const std::u16string& path, Track& folder) {
        const std::u16string before = folder.path;
        moveTo(path, folder);
        Track present{.path = path, .isFolder = true};
        Problems toldLater;
        listContents(present, toldLater);
        std::erase_if(present.contents, [&](const auto& file) { return folder.leavesOut(file); });
        noteDisksOf(present.contents);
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
        std::set<std::uint64_t> soundsBefore;
        for (const Track::Content& file : folder.contents) {
            if (!folder.joined.contains(file.source)) soundsBefore.insert(file.mark.sample);
        }
        const std::set<std::u16string> named = namedByPlaylists(present.contents);
        std::vector<Track::Content> left;
        for (Track::Content& file : folder.contents) {
            if (file.isFolder) continue;
            const std::u16string place = placeIn(before, file.source);
            if (!place.empty() || !named.contains(file.source))
                file.source = joinPath(path, place.empty() ? file.place : place);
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
        for (const Track::Content& file : present.contents) {
            if (file.isFolder || file.state != SongState::there) continue;
            states_.inPlace.insert(file.source);
            if (!file.mark) continue;
            const bool isNew = !soundsBefore.contains(file.mark.sample);
            held_.emplace(file.mark.sample, Held{file.source, file.mark, isNew});
        }
        states_.inPlace.insert(path);
        folder.state = SongState::there;
        folder.contents = std::move(present.contents);
        folder.origin.clear();
        folder.file.mark = markOfFolder(path);
    }

    void lookAtSongs(const FolderRow& row) {
        Track& folder = rows_[row.row];
        LostFiles waiting;
        LostFiles& missing = row.facts.isAway ? waiting : lost_;
        if (!folder.path.empty())
            missing.insert({folder.path, folder.file.mark, SongState::gone, folder.contents});
        for (Track::Content& file : folder.contents) {
            if (isFile(file)) file.state = states_.look(file.source, file.mark, missing);
        }
    }

    /// The songs that are where they were on the project's own disk. One that is as it was tells
    /// for all others that it is the same disk.
    MovedFiles takeFromProjectDisk() {
        MovedFiles found;
        std::map<std::u16string, std::u16string> disks;
        const auto isAwaited = [](const LostFile& file) {
            return file.state == SongState::gone && file.mark && !file.mark.isOfFolder() &&
                   isAway(parentFolder(file.path));
        };
        std::erase_if(lost_, [&](const LostFile& file) {
            if (!isAwaited(file)) return false;
            const std::u16string place = placeBesideProject(
                file.path, today_,
                [&](const std::u16string& other) { return isFileLike(file.mark, other); });
            if (place.empty()) return false;
            states_.inPlace.insert(place);
            found[file.path] = place;
            const std::u16string disk = fromHostPath(mountPointOf(toHostPath(today_.project)));
            const std::size_t inside = place.size() - disk.size();
            disks.emplace(file.path.substr(0, file.path.size() - inside), disk);
            return true;
        });
        std::erase_if(lost_, [&](const LostFile& file) {
            if (!isAwaited(file)) return false;
            return std::ranges::any_of(disks, [&](const auto& disk) {
                const std::u16string inside = placeIn(disk.first, file.path);
                const std::u16string place = joinPath(disk.second, inside);
                if (inside.empty() || !exists(place)) return false;
                found[file.path] = place;
                return true;
            });
        });
        return found;
    }

    bool wasMerged(const Track& row) const {
        return before_[static_cast<std::size_t>(&row - rows_.data())] == SongState::merged;
    }

    /// Where another row has a file that this one has lost; empty when none has it.
    std::u16string placeWithOthers(const Track& row, const std::u16string& path,
                                   const SongMark& mark, SongState state,
                                   const MovedFiles& found) const {
        const auto move = found.find(path);
        const bool isElsewhere = move != found.end();
        if (isElsewhere && hasJoined(move->second, path, placed_)) return move->second;
        if (state == SongState::replaced) return {};
        const auto [first, last] = held_.equal_range(mark.sample);
        const auto held = std::find_if(first, last, [&](const auto& each) {
            // What was known to be there may have got other tags.
            const bool isIt = isSameFile(mark, each.second.mark) ||
                              (wasMerged(row) && isAlike(mark, each.second.mark));
            // That row may have had the same song from the beginning.
            return isIt && (each.second.isNew || !isElsewhere);
        });
        return held == last ? u"" : held->second.path;
    }

    /// Whether another row has what this one has lost.
    bool mergeSong(Track& song, const MovedFiles& found) const {
        if (song.state != SongState::gone) return false;
        const std::u16string place =
            placeWithOthers(song, chosenPathOf(song), song.file.mark, song.state, found);
        if (place.empty()) return false;
        song.state = SongState::merged;
        song.origin = parentFolder(place);
        return true;
    }

    /// Whether it is at another path than before, or its user may mean another one.
    static bool followSong(Track& song, const SongFacts& facts) {
        song.origin.clear();
        const SongToday now = songToday(facts);
        const bool hasMoved = now.path != song.path || now.foundAt != song.foundAt;
        if (now.path != song.path) moveTo(now.path, song);
        song.chosenPath = now.path == facts.place ? u"" : facts.place;
        song.foundAt = now.foundAt;
        song.file.mark.isElsewhere = facts.holds == SongFacts::another && !now.foundAt.empty();
        song.state = stateOf(now.path, song.file.mark);
        return hasMoved;
    }

    /// Of a folder that has none any more. False when they are where they were.
    bool followSongsOf(Track& folder, const MovedFiles& found) const {
        bool hasMoved = !folder.path.empty() && giveToOthers(folder, found);
        if (folder.isMissing()) return hasMoved;
        for (Track::Content& file : folder.contents) {
            const auto move = found.find(file.source);
            if (file.isFolder || move == found.end()) continue;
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

    /// What has gone into the folder of another row is on the disc with that. A row that has
    /// nothing else waits until its folder is back.
    bool giveToOthers(Track& folder, const MovedFiles& found) const {
        const SongState before = folder.state;
        std::u16string place;
        const auto isOthers = [&](const Track::Content& file) {
            if (!isFile(file) || !isLost(file.state)) return false;
            const std::u16string other =
                placeWithOthers(folder, file.source, file.mark, file.state, found);
            if (!other.empty()) place = parentFolder(other);
            return !other.empty();
        };
        const auto others = std::ranges::stable_partition(
            folder.contents, [&](const Track::Content& file) { return !isOthers(file); });
        const auto isLeft = [&](const Track::Content& file) {
            // A cover that was thrown away holds up nothing.
            return isSong(file) ||
                   (isFile(file) && (!isLost(file.state) || found.contains(file.source)));
        };
        if (std::any_of(folder.contents.begin(), others.begin(), isLeft)) {
            folder.state = SongState::there;
            const bool hasGiven = !others.empty();
            folder.contents.erase(others.begin(), others.end());
            return hasGiven || before != SongState::there;
        }
        folder.state = others.empty() ? SongState::gone : SongState::merged;
        folder.origin = place;
        folder.file.stamp = {};
        for (Track::Content& file : others) file.state = SongState::merged;
        return before != folder.state;
    }

    const std::span<Track> rows_;
    const SongPlaces& today_;
    FileStates states_;
    LostFiles lost_;
    /// By their rows.
    std::map<std::size_t, SongFacts> songs_;
    /// Those that are no folder yet.
    std::vector<FolderRow> folders_;
    std::vector<PlacedFolder> placed_;
    struct Held {
        std::u16string path;
        SongMark mark;
        /// It has come there lately.
        bool isNew = false;
    };
    /// What those have, by its sound.
    std::multimap<std::uint64_t, Held> held_;
    /// Those that have become another folder than the one that was added.
    std::vector<std::size_t> exchanged_;
    /// What was known of the rows.
    std::vector<SongState> before_;
};

}  // namespace

std::vector<std::size_t> findMovedFiles(std::span<Track> rows, const SongPlaces& today,
                                        std::chrono::seconds longest, const std::stop_token& stop) {
    RowSearch search(rows, today);
    if (!search.lookAtRows(stop)) return {};
    search.follow(longest, stop);
    return {search.moved.begin(), search.moved.end()};
}

void lookInFolder(Track::Content& file) {
    SongMark present;
    file.state = stateOf(file.source, present);
    if (file.state == SongState::there) file.mark = present;
    if (file.state == SongState::gone && !isAway(parentFolder(file.source)))
        file.state = SongState::takenOut;
}

void noteDisksOf(std::span<const Track::Content> files) {
    std::set<std::u16string> folders;
    for (const Track::Content& file : files) {
        if (isFile(file)) folders.insert(parentFolder(file.source));
    }
    for (const std::u16string& folder : folders) stateOfFolder(folder);
}

bool isBack(const Track& row) {
    if (!row.isFolder) {
        if (row.chosenPath.empty()) return false;
        plugin::lookAt(row.chosenPath);
        return exists(row.chosenPath);
    }
    if (row.path.empty()) return false;
    if (!row.chosenPath.empty()) return isThere(row.chosenPath);
    if (!isThere(row.path)) return false;
    const SongMark present = markOfFolder(row.path);
    const bool isAnother = row.file.mark && present && present != row.file.mark;
    return isAnother || hasSubstitutes(row);
}

void moveTo(const std::u16string& path, Track& row) {
    if (isUsualName(row.name, row.path, row.isFolder)) row.name = fileName(path);
    for (const auto& [file, stamp] : std::exchange(row.leftOut, {})) {
        const std::u16string place = placeIn(row.path, file);
        const std::u16string now = place.empty() ? file : joinPath(path, place);
        // A copy may have another time.
        const FileStamp present = now == file ? stamp : stampOf(now).value_or(stamp);
        row.leftOut.emplace(now, present.bytes == stamp.bytes ? present : stamp);
    }
    row.path = path;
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
