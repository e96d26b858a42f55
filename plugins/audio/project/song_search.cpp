#include "plugins/audio/project/song_search.h"

#include <algorithm>
#include <map>
#include <set>

#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/disk_places.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/core/tracks/silent_songs.h"
#include "plugins/audio/project/file_search.h"
#include "plugins/audio/project/place_rule.h"
#include "plugins/audio/project/songs_by_sound.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// An album lies in the folder of its artist, and that in one of music.
constexpr int kFoldersAbove = 2;

bool exists(std::u16string_view path) {
    return GetFileAttributes(path).has_value();
}

SongState stateNow(std::u16string_view path, SongMark mark) {
    return stateOf(path, mark);
}

bool isThere(const std::u16string& folder) {
    plugin::lookAt(folder);
    return stateOfFolder(folder) == FolderState::there;
}

bool isAway(const std::u16string& folder) {
    plugin::lookAt(folder);
    return stateOfFolder(folder) == FolderState::disconnected;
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

/// Whether a disk may have another path than before, as the desktop gives it one while another of
/// its name is there. It lies beside where it was then. No disk is asked.
bool isBeside(const std::string& disk, const LostFile& lost) {
    const std::string path = toHostPath(lost.path);
    const std::string around = folderAbove(disk) + '/';
    return path.starts_with(around) && path.find('/', around.size()) != path.npos &&
           !isWithin(path, disk);
}

/// Whether its name tells that it may be the one that has left that place: with another "Elements"
/// there, the desktop calls it "Elements1".
bool mayBeRenamed(const std::string& disk, const LostFile& lost) {
    if (!isBeside(disk, lost)) return false;
    const std::string path = toHostPath(lost.path);
    const std::size_t name = folderAbove(disk).size() + 1;
    const auto withoutNumber = [](std::string_view each) {
        return each.substr(0, each.find_last_not_of("0123456789") + 1);
    };
    return withoutNumber(std::string_view(disk).substr(name)) ==
           withoutNumber(std::string_view(path).substr(name, path.find('/', name) - name));
}

/// Where that disk would have what lay on the one beside it.
std::u16string placeOn(const std::string& disk, const LostFile& lost) {
    const std::string path = toHostPath(lost.path);
    return fromHostPath(disk + path.substr(path.find('/', folderAbove(disk).size() + 1)));
}

/// Whether it has a song or its folder there.
bool hasPlaceOf(const std::string& disk, const LostFile& lost) {
    const std::u16string place = placeOn(disk, lost);
    return isVeryFile(lost.mark, place) || isInVeryFolder(lost.mark, place);
}

/// What tells where to look on one disk. It is worked out there, since that asks the disk.
struct SearchedPlaces {
    /// They may have been here, under another path.
    std::vector<LostFile> formerly;
    /// Its name tells that.
    bool isLikely = false;
    /// Those of the project and of what is lost.
    std::set<std::u16string> around;
    /// The music folder and the home.
    std::vector<std::string> tops;

    /// Nearest first.
    std::vector<std::string> folders(const std::string& disk, const std::string& home) const {
        std::vector<std::string> folders;
        const auto isHere = [&](const LostFile& file) { return hasPlaceOf(disk, file); };
        if (std::ranges::any_of(formerly, isHere)) folders.push_back(disk);
        for (const std::u16string& folder : around) {
            if (exists(folder) && !isWithin(home, toHostPath(folder)))
                folders.push_back(toHostPath(folder));
        }
        for (const std::u16string& folder : around)
            folders.push_back(surroundingsOf(toHostPath(folder), home));
        folders.insert(folders.end(), tops.begin(), tops.end());
        return folders;
    }
};

/// Folders whose disks are not connected.
class UnpluggedFolders {
  public:
    bool haveThat(const LostFile& lost) {
        const std::u16string folder = lost.mark.isOfFolder() ? lost.path : parentFolder(lost.path);
        const auto [known, isNew] = known_.try_emplace(folder);
        if (isNew) known->second = isAway(folder);
        return known->second;
    }

  private:
    std::map<std::u16string, bool> known_;
};

/// Adds those beside the places of lost files. Where one keeps silent, only its name may tell that
/// it has to do with these.
void addDisksBeside(const LostFiles& lost, std::map<std::string, SearchedPlaces>& disks) {
    const std::vector<std::string> mounted = mountedDisks();
    std::map<std::string, SearchedPlaces> beside;
    for (const LostFile& file : lost) {
        if (isInVeryFolder(file.mark, file.path)) continue;
        for (const std::string& disk : mounted) {
            if (!isBeside(disk, file)) continue;
            beside[disk].formerly.push_back(file);
            beside[disk].isLikely |= mayBeRenamed(disk, file);
        }
    }
    for (auto& [disk, places] : beside) {
        // Nobody waits for that twice.
        const auto isSilent = [&] {
            return !silentDiskOf(toHostPath(placeOn(disk, places.formerly.front()))).empty();
        };
        if (!places.isLikely && isSilent()) continue;
        disks[disk].formerly = std::move(places.formerly);
        disks[disk].isLikely = places.isLikely;
    }
}

/// Those that may have what is lost.
std::vector<SearchedDisk> disksToSearch(const LostFiles& lost, const SongPlaces& today,
                                        UnpluggedFolders& unplugged,
                                        std::chrono::seconds longestSilence) {
    if (lost.empty()) return {};
    std::set<std::u16string> folders{today.project};
    for (const LostFile& file : lost) folders.insert(parentFolder(file.path));
    folders.erase(u"");
    std::vector<std::u16string> all(folders.begin(), folders.end());
    all.insert(all.end(), {today.music, today.home});
    // Any of them may be the one that keeps silent.
    plugin::lookAt({});
    const SilentSongs silent(all);
    const MountedDisks mounts;
    std::map<std::string, SearchedPlaces> disks;
    const auto on = [&](const std::u16string& folder) -> auto& {
        // To follow its links is a look as well.
        const std::u16string disk = silent.diskOf(folder);
        return disks[disk.empty() ? mounts.diskOf(toHostPath(folder)) : toHostPath(disk)];
    };
    for (const std::u16string& folder : folders) on(folder).around.insert(folder);
    const std::string home = toHostPath(today.home);
    for (const std::u16string& top : {today.music, today.home}) {
        if (!top.empty()) on(top).tops.push_back(toHostPath(top));
    }
    addDisksBeside(lost, disks);
    // Others have only copies of what is on an unplugged one.
    const bool areAllUnplugged =
        std::ranges::all_of(lost, [&](const LostFile& file) { return unplugged.haveThat(file); });
    const auto usualSilence = std::min(
        longestSilence, std::chrono::ceil<std::chrono::seconds>(DiskPatience::current().usual));
    std::vector<SearchedDisk> searched;
    for (auto& [disk, places] : disks) {
        const bool isAwaited = !areAllUnplugged || places.isLikely;
        searched.push_back(
            {disk,
             [=, disk = disk, places = std::move(places)] { return places.folders(disk, home); },
             isAwaited ? longestSilence : usualSilence});
    }
    return searched;
}

// Folders

/// What follows the folder in the path; empty for one that lies elsewhere.
std::u16string placeIn(std::u16string_view folder, const std::u16string& path) {
    const std::u16string inside = joinPath(folder, {});
    return !folder.empty() && path.starts_with(inside) ? path.substr(inside.size()) : u"";
}

bool isFile(const Track::Content& entry) {
    return !entry.isFolder;
}

/// The home, the folders right in it, such as "Documents", and the music folder take in whatever
/// comes: none of them is a copy, nor is what holds them.
bool takesInWhateverComes(const std::u16string& folder, const SongPlaces& today) {
    const std::string path = toHostPath(folder);
    const std::string home = toHostPath(today.home);
    return isWithin(home, path) || folderAbove(path) == home ||
           isWithin(toHostPath(today.music), path);
}

std::set<std::u16string> namedByPlaylists(std::span<const Track::Content> contents) {
    std::set<std::u16string> named;
    for (const Track::Content& song : playlistSongs(contents)) named.insert(song.source);
    return named;
}

/// Older programs have taken some songs from elsewhere while their folder was gone. Where others
/// lie, its playlists say.
bool hasSubstitutes(const Track& folder) {
    std::set<std::u16string> others;
    for (const Track::Content& entry : folder.contents) {
        if (isFile(entry) && placeIn(folder.path, entry.source).empty())
            others.insert(entry.source);
    }
    if (folder.path.empty() || others.empty()) return false;
    const std::set<std::u16string> named = namedByPlaylists(folder.contents);
    return !std::ranges::includes(named, others);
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

/// How many of these songs a folder has under other names.
std::ptrdiff_t countRenamed(const std::u16string& path, const std::vector<SongMark>& songs) {
    Track folder{.path = path, .isFolder = true};
    Problems unused;
    listContents(folder, unused);
    return std::ranges::count_if(songs, [&](const SongMark& song) {
        return std::ranges::any_of(folder.contents, [&](const Track::Content& file) {
            return file.stamp.bytes == song.bytes && isFileLike(song, file.source);
        });
    });
}

/// What lies at the path of a folder. With half of its songs, it is that folder, though it may have
/// been copied or restored.
struct KnownSongs {
    std::ptrdiff_t known = 0;
    std::ptrdiff_t there = 0;

    bool tellFolder() const { return there > 0 && 2 * there >= known; }
};

/// Whether another folder has the path of the row.
bool isExchanged(const Track& row) {
    if (!row.file.mark || isVeryFolder(row.file.mark, row.path)) return false;
    KnownSongs songs;
    std::vector<SongMark> others;
    const SilentSongs silent(std::span(&row, 1));
    for (const auto* files : {&row.contents, &row.missing}) {
        for (const Track::Content& file : *files) {
            if (!isSong(file) || !file.mark || placeIn(row.path, file.source).empty() ||
                silent.has(file.source))
                continue;
            ++songs.known;
            const bool isThere = hasSoundOf(file.mark, file.source);
            songs.there += isThere;
            if (!isThere) others.push_back(file.mark);
        }
    }
    if (!songs.tellFolder()) songs.there += countRenamed(row.path, others);
    return !songs.tellFolder();
}

/// What is known of it at the place that its user has chosen. Once it is in another folder, nobody
/// knows which one that was.
SongMark markAtPlace(const Track& row) {
    SongMark mark = row.file.mark;
    if (parentFolder(chosenPathOf(row)) != parentFolder(row.path)) mark.folder = 0;
    mark.isAway = false;
    return mark;
}

/// Whether the song is there, also if a program has written it anew.
bool isSongAt(const std::u16string& path, SongMark mark) {
    return isVeryFile(mark, path) || (mark && stillHas(path, mark).value_or(false));
}

/// Looks at each file once: some are on the disc more often.
class FileStates {
  public:
    /// What has gone is also `lost` then, as far as somebody would know it again.
    SongState look(const std::u16string& path, const SongMark& mark, LostFiles& lost) {
        const auto [known, isNew] = states_.try_emplace({path, mark});
        if (isNew) {
            plugin::lookAt(path);
            known->second = stateNow(path, mark);
        }
        // One that was edited in its place is nowhere else.
        const bool isEdited = known->second == SongState::replaced && isVeryFile(mark, path);
        if (!mayBeElsewhere(known->second)) {
            inPlace.insert(path);
        } else if (!isEdited && mark) {
            lost.insert({path, mark});
        }
        return known->second;
    }

    std::set<std::u16string> inPlace;

  private:
    std::map<LostFile, SongState> states_;
};

/// Rows whose files may be elsewhere. First those are settled that are where they were, and what is
/// left is looked for.
class RowSearch {
  public:
    RowSearch(std::span<Track> rows, const SongPlaces& today) : rows_(rows), today_(today) {}

    /// False when it was stopped.
    bool lookAtRows(const std::stop_token& stop) {
        for (const Track& row : rows_) known_.push_back({chosenPathOf(row), row.path});
        for (std::size_t row = 0; row < rows_.size(); ++row) {
            if (stop.stop_requested()) return false;
            Track& track = rows_[row];
            before_.push_back(track.state);
            settle(track);
            if (!track.isFolder) {
                songs_.emplace(row, factsOfSong(track));
            } else if (track.path.empty()) {
                lookAtContents(track);
            } else if (isThere(chosenPathOf(track)) && !isOthersFolder(track)) {
                become(row, {chosenPathOf(track)});
            } else {
                missing_.push_back(row);
            }
        }
        std::erase_if(missing_, [&](std::size_t row) {
            const Track& folder = rows_[row];
            const bool isKnown =
                !folder.chosenPath.empty() && isThere(folder.path) && !joins(row, folder.path);
            if (isKnown) become(row, {folder.path});
            return isKnown;
        });
        findRenumbered();
        findExchanged();
        renewFolders();
        for (const std::size_t row : missing_) lookForFolder(row);
        for (const auto& [row, now] : songsToday()) lookForSong(row, now);
        return true;
    }

    void follow(std::chrono::seconds longest, std::chrono::seconds longestSilence,
                const std::stop_token& stop) {
        found_ = findFiles(disksToSearch(lost_, today_, unplugged_, longestSilence), lost_,
                           lostFrom_, states_.inPlace, longest, stop);
        // What lies in another one now has joined that.
        std::ranges::stable_sort(missing_, {}, [&](std::size_t row) {
            const std::u16string now = pathNow(found_.moved, asLost(rows_[row]));
            return now.empty() ? std::u16string::npos : now.size();
        });
        for (const std::size_t row : missing_) followFolder(row);
        std::map<std::size_t, std::u16string> joined;
        for (auto& [row, facts] : songs_) joined[row] = addFoundSong(row, facts);
        for (const auto& [row, now] : songsToday()) followSong(row, now, joined[row]);
        for (const std::size_t row : exchanged_) {
            auto& added = rows_[row].added;
            const std::u16string place = pathNow(found_.moved, {rows_[row].path, added.mark});
            if (!place.empty()) {
                added.path = place;
            } else if (found_.isComplete && !added.isLost) {
                added = {};
            }
        }
        for (Track& row : rows_) noteOthers(row);
    }

    /// Those that have other paths.
    std::set<std::size_t> moved;
    /// Songs have come to other places that hold something else, and nobody has looked around
    /// there.
    bool hasUnknownSongs = false;

  private:
    static std::u16string pathNow(const MovedFiles& files, const LostFile& lost) {
        const auto file = files.find(lost);
        return file == files.end() ? u"" : file->second;
    }

    /// It is looked for by where it was last.
    static LostFile asLost(const Track& row) { return {row.path, row.file.mark}; }

    /// What has come along with its project is where that is now.
    static void settle(Track& row) {
        const RowToday now = rowToday({.place = chosenPathOf(row), .followed = row.followed});
        if (!now.isSettled) return;
        moveTo(now.path, row);
        row.chosenPath.clear();
        row.followed = {};
        // Nobody looks for the folder that it was.
        if (row.isFolder) row.file.mark = markOfFolder(now.path);
    }

    /// As far as nobody has to search for it.
    RowFacts factsOfSong(Track& song) {
        SongMark& mark = song.file.mark;
        RowFacts facts{.place = chosenPathOf(song), .wasTaken = mark.isAway};
        plugin::lookAt(facts.place);
        const bool isEmpty = !exists(facts.place);
        // It was found elsewhere before.
        const std::u16string& known = mark.isElsewhere ? song.foundAt : song.path;
        if (song.path != facts.place) facts.last = song.path;
        facts.isAtLast = !facts.last.empty() && exists(facts.last);
        if (known != facts.place && exists(known)) {
            if (isSongAt(known, mark)) facts.itself = known;
            states_.inPlace.insert(known);
        }
        mark.isElsewhere = !isEmpty && !facts.itself.empty() && !isFileOf(mark, facts.place);
        LostFiles lost;
        song.state = states_.look(facts.place, markAtPlace(song), lost);
        if (!lost.empty() && !isFound(facts))
            lost_.insert(facts.last.empty() ? *lost.begin() : asLost(song));
        if (isEmpty) return facts;
        if (song.state != SongState::replaced) {
            facts.holds = RowFacts::theSame;
        } else {
            const bool isOthers =
                !mark.isElsewhere && isInOtherFolder(markAtPlace(song), facts.place);
            facts.holds = isOthers ? RowFacts::othersOnly : RowFacts::another;
        }
        return facts;
    }

    /// That of its place.
    LostFolder folderOf(std::size_t row) const {
        return {parentFolder(chosenPathOf(rows_[row])), markAtPlace(rows_[row]).folder};
    }

    /// Songs of a folder in which others have got their names. Where that was copied or restored,
    /// or a program has written them anew, only their sound tells them.
    void findRenumbered() {
        std::map<LostFolder, std::vector<std::size_t>> folders;
        for (const auto& [row, facts] : songs_) {
            if (facts.holds != RowFacts::nothing) folders[folderOf(row)].push_back(row);
        }
        for (const auto& [folder, rows] : folders) {
            if (std::ranges::any_of(rows, [&](std::size_t row) { return isDisplaced(row); }))
                findRenumbered(rows);
        }
    }

    /// Whether another file has its name, and nobody knows yet where it is.
    bool isDisplaced(std::size_t row) const {
        const RowFacts& facts = songs_.at(row);
        return facts.holds != RowFacts::theSame && facts.itself.empty();
    }

    /// All of these are in one folder.
    void findRenumbered(const std::vector<std::size_t>& rows) {
        MovedFiles places;
        for (const std::size_t row : rows)
            places[{songs_[row].place, rows_[row].file.mark}] = songs_[row].place;
        const FilesOfSongs files = findBySound(places);
        std::map<std::size_t, std::u16string> displaced;
        KnownSongs songs{.known = std::ssize(rows)};
        for (const std::size_t row : rows) {
            const RowFacts& facts = songs_[row];
            const FileOfSong& file = files.at({facts.place, rows_[row].file.mark});
            // In the very folder, that is the backup of one that was edited.
            const bool isOther = file.path == facts.place && facts.holds == RowFacts::othersOnly;
            const std::u16string& itself = isOther ? file.other : file.path;
            const bool isElsewhere = !itself.empty() && itself != facts.place;
            songs.there += isElsewhere || facts.holds == RowFacts::theSame;
            if (isElsewhere && isDisplaced(row)) displaced[row] = itself;
        }
        if (!songs.tellFolder()) return;
        for (const auto& [row, file] : displaced) displace(row, file);
    }

    /// The song of a row is that file now, and another one has its place.
    void displace(std::size_t row, const std::u16string& file) {
        RowFacts& facts = songs_[row];
        facts.itself = file;
        if (facts.holds == RowFacts::othersOnly) facts.holds = RowFacts::another;
        lost_.erase(asLost(rows_[row]));
    }

    /// Songs that have changed places among themselves. Where their folder was copied or restored
    /// since, nothing else tells the very files.
    void findExchanged() {
        std::multimap<std::uint64_t, std::u16string> files;
        std::vector<std::size_t> replaced;
        for (const auto& [row, facts] : songs_) {
            const std::u16string path = facts.holds == RowFacts::nothing ? facts.last : facts.place;
            const auto stamp = stampOf(path);
            if (!stamp) continue;
            files.emplace(stamp->bytes, path);
            const bool isItself = facts.holds == RowFacts::theSame || !facts.itself.empty() ||
                                  isVeryFile(rows_[row].file.mark, path);
            if (!isItself) replaced.push_back(row);
        }
        for (const std::size_t row : replaced) {
            const SongMark& mark = rows_[row].file.mark;
            const auto [first, last] = files.equal_range(mark.bytes);
            const auto found = std::find_if(
                first, last, [&](const auto& file) { return isCopyOf(mark, file.second); });
            if (found != last) displace(row, found->second);
        }
    }

    /// What else lies in a folder that was copied or restored has been edited there.
    void renewFolders() {
        std::map<LostFolder, KnownSongs> folders;
        for (const auto& [row, facts] : songs_) {
            KnownSongs& songs = folders[folderOf(row)];
            ++songs.known;
            songs.there += facts.holds == RowFacts::theSame ||
                           parentFolder(facts.itself) == parentFolder(facts.place);
        }
        for (auto& [row, facts] : songs_) {
            if (facts.holds != RowFacts::othersOnly || !folders[folderOf(row)].tellFolder())
                continue;
            lost_.erase(asLost(rows_[row]));
            renewFolder(row, facts);
        }
    }

    /// The one around a song is that in which it was, and has another file of its name.
    void renewFolder(std::size_t row, RowFacts& facts) {
        Track& song = rows_[row];
        song.file.mark.folder = markOfFolder(parentFolder(song.path)).sample;
        song.state = SongState::replaced;
        facts.holds = RowFacts::another;
        moved.insert(row);
    }

    static bool isFound(const RowFacts& row) {
        return !row.movedPlace.empty() || row.isAtLast || !row.itself.empty();
    }

    static bool isMissing(const RowFacts& row) {
        const bool hasPlace =
            row.holds == RowFacts::theSame || (row.holds == RowFacts::another && row.last.empty());
        return !hasPlace && !isFound(row);
    }

    /// By their rows, as far as is known by now.
    std::map<std::size_t, RowToday> songsToday() const {
        std::vector<RowFacts> songs;
        for (const auto& [row, facts] : songs_) songs.push_back(facts);
        const std::vector<RowToday> today = rowsToday(std::move(songs));
        std::map<std::size_t, RowToday> byRow;
        auto next = today.begin();
        for (const auto& [row, facts] : songs_) byRow.emplace(row, *next++);
        return byRow;
    }

    /// Whatever copies there are.
    void lookForSong(std::size_t row, const RowToday& now) {
        const RowFacts& facts = songs_.at(row);
        const SongMark mark = markAtPlace(rows_[row]);
        if ((isMissing(facts) || now.isTaken) && mark)
            miss(row, {parentFolder(facts.place), mark.folder}, {{fileName(facts.place), mark}});
    }

    void lookForFolder(std::size_t row) {
        Track& folder = rows_[row];
        lost_.insert(asLost(folder));
        std::map<std::u16string, SongMark> songs;
        for (const Track::Content& file : folder.contents) {
            if (isSong(file) && file.mark && !placeIn(folder.path, file.source).empty())
                songs.emplace(file.place, file.mark);
        }
        miss(row, {folder.path, folder.file.mark.sample}, songs);
        lookAtContents(folder);
        if (!folder.chosenPath.empty() || !exists(folder.path)) return;
        // That is another folder, whatever both have.
        for (Track::Content& file : folder.contents) {
            if (isFile(file) && !placeIn(folder.path, file.source).empty())
                file.state = isOfAnotherRow(folder.path) ? SongState::gone : SongState::replaced;
        }
    }

    /// Sticks of one name have theirs at one path. Where the list has what lies there now, the row
    /// that had it before waits for its own. Elsewhere nothing tells such a stick from a folder
    /// that was restored, so its user is asked.
    bool isOfAnotherRow(const std::u16string& path) const { return taken_.contains(path); }

    void noteAway(std::size_t row, const RowFacts& facts) {
        const bool isAway = facts.holds == RowFacts::othersOnly && isOfAnotherRow(facts.place);
        if (std::exchange(rows_[row].file.mark.isAway, isAway) != isAway) moved.insert(row);
    }

    /// Copies of these songs of a row are looked for together with all else that is missing from
    /// their folder. Where nothing tells two folders of one path apart, their songs do.
    void miss(std::size_t row, LostFolder folder, const std::map<std::u16string, SongMark>& songs) {
        if (songs.empty()) return;
        const auto isAnother = [&](const auto& song) {
            const auto& known = lostFrom_[folder];
            const auto other = known.find(song.first);
            return other != known.end() && other->second.sample != song.second.sample;
        };
        while (std::ranges::any_of(songs, isAnother)) ++folder.number;
        lostFrom_[folder].insert(songs.begin(), songs.end());
        missingFrom_[row] = folder;
    }

    void lookAtContents(Track& folder) {
        LostFiles unused;
        for (Track::Content& file : folder.contents) {
            if (!isFile(file)) continue;
            file.state = states_.look(file.source, file.mark, unused);
            noteWhatIsThere(file);
        }
    }

    /// From now on, the row is the folder that is there.
    void become(std::size_t row, const RowToday& now) {
        Track& folder = rows_[row];
        const std::u16string& path = now.path;
        const std::u16string chosen = chosenPathOf(folder);
        const SongMark before = folder.file.mark;
        const bool isOther = path != folder.path || folder.isMissing() || folder.hasCopy() ||
                             !folder.silentDisk.empty() || hasSubstitutes(folder);
        if (path == folder.path && isExchanged(folder)) folder.added.isLost = true;
        takeContents(path, folder);
        const std::u16string chosenNow = now.isSettled || path == chosen ? u"" : chosen;
        const bool hasOtherPlace = std::exchange(folder.chosenPath, chosenNow) != chosenNow;
        if (isOther || hasOtherPlace || (before && before.sample != folder.file.mark.sample))
            moved.insert(row);
        noteExchange(row, before);
        placed_.push_back({chosen, path});
        taken_.insert(path);
    }

    /// Which folder the row was `before`, may have another place and be the one that is meant.
    void noteExchange(std::size_t row, const SongMark& before) {
        Track& track = rows_[row];
        if (!track.added.mark) track.added.mark = before;
        if (track.added.mark && track.file.mark &&
            track.added.mark.sample != track.file.mark.sample) {
            lost_.insert({track.path, track.added.mark});
            exchanged_.push_back(row);
        } else {
            track.added = {};
        }
    }

    /// All that lies in that folder now. What has left it since is `takenOut`.
    static void takeContents(const std::u16string& path, Track& folder) {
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
        const std::set<std::u16string> named = namedByPlaylists(present.contents);
        std::vector<Track::Content> left;
        for (Track::Content& file : folder.contents) {
            if (file.isFolder) continue;
            // Older programs have taken some from elsewhere while the folder was gone.
            if (placeIn(path, file.source).empty() && !named.contains(file.source))
                file.source = joinPath(path, file.place);
            if (added.erase(file.source) == 0) left.push_back(std::move(file));
        }
        std::set<std::uint64_t> newSounds;
        for (const auto& [file, sample] : added) newSounds.insert(sample);
        for (Track::Content& file : left) {
            // It only has another name.
            if (file.mark && newSounds.contains(file.mark.sample)) continue;
            if (isNoLongerWanted(file)) continue;
            lookInFolder(file);
            present.contents.push_back(std::move(file));
        }
        folder.state = SongState::there;
        folder.contents = std::move(present.contents);
        folder.origin.clear();
        folder.foundAt.clear();
        folder.silentDisk.clear();
        folder.isUnplugged = false;
        folder.file.mark = markOfFolder(path, folder.file.mark);
    }

    /// Whether a row that is at that place now has gone into the folder of another, and is on the
    /// disc with that. One that was there twice stays so, wherever both go.
    bool joins(std::size_t row, const std::u16string& place) const {
        const Track& track = rows_[row];
        const bool hasStayed = !track.isFolder && isInVeryFolder(track.file.mark, place);
        return hasJoined(place, chosenPathOf(track), placed_) && !hasStayed && !wasInAnother(row) &&
               isInFolderOnDisc(place);
    }

    /// Its user may have removed it from that folder.
    bool isInFolderOnDisc(const std::u16string& place) const {
        const auto isIt = [&, inside = joinPath(place, {})](const Track::Content& file) {
            return isFile(file) && file.state == SongState::there &&
                   (file.source == place || file.source.starts_with(inside));
        };
        return std::ranges::any_of(rows_, [&](const Track& other) {
            return other.isFolder && !other.isMissing() &&
                   std::ranges::any_of(other.contents, isIt);
        });
    }

    /// Some disks tell no folder from another.
    bool wasInAnother(std::size_t row) const {
        for (std::size_t other = 0; other < rows_.size(); ++other) {
            const auto wasIn = [&](std::u16string PlacedFolder::*place) {
                return !placeIn(known_[other].*place, known_[row].*place).empty();
            };
            if (rows_[other].isFolder &&
                (wasIn(&PlacedFolder::chosen) || wasIn(&PlacedFolder::path)))
                return true;
        }
        return false;
    }

    /// Adds what was found of a row that was at `path`. Where that has joined the folder of another
    /// row, it tells that place and leaves it out. That counts only for what is missing.
    std::u16string addFound(RowFacts& facts, const std::u16string& path, std::size_t number) const {
        const Track& row = rows_[number];
        const LostFile lost = asLost(row);
        std::u16string joined;
        const auto free = [&](const std::u16string& place) {
            if (place.empty() || !joins(number, place)) return place;
            joined = place;
            return std::u16string();
        };
        if (facts.itself.empty()) facts.itself = free(pathNow(found_.moved, lost));
        // The folder around it may have another path: that of its place, or where it was last.
        std::u16string& inMovedFolder = row.chosenPath.empty() ? facts.movedPlace : facts.itself;
        if (inMovedFolder.empty()) inMovedFolder = free(pathNow(found_.places, lost));
        const std::u16string folder = row.isFolder ? path : parentFolder(path);
        const auto inCopy = [&](const std::u16string& copy) {
            return row.isFolder || copy.empty() ? copy : joinPath(copy, fileName(path));
        };
        std::vector<std::u16string> copies;
        const auto group = missingFrom_.find(number);
        const auto found =
            group == missingFrom_.end() ? found_.copies.end() : found_.copies.find(group->second);
        if (found != found_.copies.end()) {
            for (const std::u16string& copy : found->second.folders) {
                if (!hasJoined(inCopy(copy), facts.place, placed_)) {
                    copies.push_back(copy);
                } else if (found->second.areExact && isInFolderOnDisc(inCopy(copy))) {
                    joined = inCopy(copy);
                }
            }
        }
        if (row.isFolder) {
            std::erase_if(copies, [&](const std::u16string& copy) {
                return fileName(copy) != fileName(path) || takesInWhateverComes(copy, today_);
            });
        }
        facts.copy = inCopy(nearestCopy(folder, copies));
        if (exists(row.followed.path)) facts.followed = row.followed;
        // What an earlier search has found may still be there.
        if (!found_.isComplete && exists(row.foundAt)) facts.copy = row.foundAt;
        return joined;
    }

    void followFolder(std::size_t row) {
        Track& folder = rows_[row];
        RowFacts facts{.place = chosenPathOf(folder)};
        if (folder.path != facts.place) facts.last = folder.path;
        if (isThere(facts.place)) facts.holds = RowFacts::othersOnly;
        std::u16string joined = addFound(facts, folder.path, row);
        if (!isMissing(facts)) joined.clear();
        const RowToday now = rowToday(facts);
        if (now.path != folder.path) return become(row, now);
        noteAway(row, facts);
        const bool isReplaced = facts.holds == RowFacts::othersOnly && !folder.file.mark.isAway;
        const SongState state = !joined.empty() ? SongState::merged
                                : isReplaced    ? SongState::replaced
                                                : SongState::there;
        const std::u16string foundAt = joined.empty() ? now.foundAt : u"";
        if (state != before_[row] || foundAt != folder.foundAt || joined != folder.origin)
            moved.insert(row);
        noteDisk(row, true);
        folder.state = state;
        folder.foundAt = foundAt;
        folder.origin = joined;
        if (joined.empty()) return;
        folder.file.stamp = {};
        for (Track::Content& file : folder.contents) {
            if (isFile(file)) file.state = SongState::merged;
        }
    }

    /// The same for a song.
    std::u16string addFoundSong(std::size_t row, RowFacts& facts) const {
        const Track& song = rows_[row];
        const SongMark& mark = song.file.mark;
        std::u16string joined = addFound(facts, facts.place, row);
        // What lies at its place in a folder that was renamed may be the song of another row.
        const std::u16string& inMovedFolder = facts.movedPlace;
        if (facts.itself.empty() && !inMovedFolder.empty() &&
            (isVeryFile(mark, inMovedFolder) || hasSoundOf(mark, inMovedFolder)))
            facts.itself = inMovedFolder;
        if (!song.origin.empty() && joined.empty() && isMissing(facts)) {
            // It has got other tags there, and some disks have nothing else that tells a file.
            const std::u16string place = joinPath(song.origin, fileName(facts.place));
            if (isFileLike(mark, place)) (joins(row, place) ? joined : facts.itself) = place;
        }
        return joined;
    }

    void followSong(std::size_t row, const RowToday& now, const std::u16string& joined) {
        Track& song = rows_[row];
        const RowFacts& facts = songs_.at(row);
        if (!joined.empty() && (isMissing(facts) || now.isTaken)) {
            song.file.mark.isAway = false;
            song.state = SongState::merged;
            const std::u16string origin = parentFolder(joined);
            if (std::exchange(song.origin, origin) != origin) moved.insert(row);
            song.foundAt.clear();
        } else if (takePlace(song, facts, now)) {
            moved.insert(row);
            const bool isUnknown = song.state == SongState::replaced || now.isTaken;
            hasUnknownSongs |= isUnknown && song.foundAt.empty();
        }
        noteDisk(row, isGone(song.state));
        if ((song.state == SongState::merged) != (before_[row] == SongState::merged))
            moved.insert(row);
    }

    /// Its user may be asked about these.
    static void noteOthers(Track& row) {
        const auto markAt = [&](const std::u16string& path) {
            if (path.empty()) return SongMark();
            return row.isFolder ? markOfFolder(path) : markOf(path);
        };
        row.markThere = markAt(row.state == SongState::replaced ? row.path : u"");
        row.markFound = markAt(row.foundAt);
    }

    /// One that may have what was found on no other. What nobody would know again, none has.
    std::u16string silentDiskWith(const LostFile& lost) {
        const bool isUnplugged = unplugged_.haveThat(lost);
        const auto disk = std::ranges::find_if(found_.silentDisks, [&](const std::u16string& each) {
            return !isUnplugged || mayBeRenamed(toHostPath(each), lost);
        });
        return lost.mark && disk != found_.silentDisks.end() ? *disk : u"";
    }

    /// What is known of the disk that has a row, which nobody has found.
    void noteDisk(std::size_t row, bool isLost) {
        Track& track = rows_[row];
        const std::u16string silentDisk = isLost ? silentDiskWith(asLost(track)) : u"";
        const bool isUnplugged = isLost && silentDisk.empty() && unplugged_.haveThat(asLost(track));
        if (std::exchange(track.silentDisk, silentDisk) != silentDisk) moved.insert(row);
        if (std::exchange(track.isUnplugged, isUnplugged) != isUnplugged) moved.insert(row);
    }

    /// Whether it is at another path than before, or its user may mean another one.
    static bool takePlace(Track& song, const RowFacts& facts, const RowToday& now) {
        song.origin.clear();
        const bool hasMoved = now.path != song.path || now.foundAt != song.foundAt ||
                              now.isTaken != song.file.mark.isAway;
        if (now.path != song.path) moveTo(now.path, song);
        song.chosenPath = now.isSettled || now.path == facts.place ? u"" : facts.place;
        song.foundAt = now.foundAt;
        song.file.mark.isAway = now.isTaken;
        song.file.mark.isElsewhere = !now.foundAt.empty() && now.foundAt == facts.itself;
        song.state = stateOf(now.path, song.file.mark);
        return hasMoved;
    }

    const std::span<Track> rows_;
    const SongPlaces& today_;
    FileStates states_;
    LostFiles lost_;
    LostFolders lostFrom_;
    /// By the rows.
    std::map<std::size_t, LostFolder> missingFrom_;
    FoundFiles found_;
    UnpluggedFolders unplugged_;
    std::map<std::size_t, RowFacts> songs_;
    /// Folders with nothing at their places.
    std::vector<std::size_t> missing_;
    std::vector<PlacedFolder> placed_;
    /// Where all rows were before.
    std::vector<PlacedFolder> known_;
    /// Paths of folders that are there.
    std::set<std::u16string> taken_;
    /// Those that have become another folder than the one that was added.
    std::vector<std::size_t> exchanged_;
    /// What was known of the rows.
    std::vector<SongState> before_;
};

}  // namespace

std::vector<std::size_t> findMovedFiles(std::span<Track> rows, const SongPlaces& today,
                                        std::chrono::seconds longest, const std::stop_token& stop,
                                        std::chrono::seconds longestSilence) {
    AnsweringRows answering(rows);
    std::set<std::size_t> moved;
    const auto look = [&] {
        RowSearch search(answering.rows(), today);
        if (!search.lookAtRows(stop)) return false;
        search.follow(longest, longestSilence, stop);
        moved.merge(search.moved);
        return search.hasUnknownSongs;
    };
    // Where a folder is by now, others may have the names of its songs.
    if (look()) look();
    std::vector<std::size_t> numbers;
    for (const std::size_t row : moved) numbers.push_back(answering.numberOf(row));
    return numbers;
}

bool isOthersFolder(const Track& row) {
    return row.chosenPath.empty() && isInOtherFolder(row.file.mark, row.path) && isExchanged(row);
}

void lookInFolder(Track::Content& file) {
    SongMark present;
    file.state = stateOf(file.source, present);
    if (file.state == SongState::there) file.mark = present;
    if (file.state == SongState::gone && !isAway(parentFolder(file.source)))
        file.state = SongState::takenOut;
}

void noteWhatIsThere(Track::Content& file) {
    file.there = file.state == SongState::replaced ? markOf(file.source) : SongMark();
}

void noteDisksOf(std::span<const Track::Content> files) {
    std::set<std::u16string> folders;
    for (const Track::Content& file : files) {
        if (isFile(file) && file.state == SongState::there)
            folders.insert(parentFolder(file.source));
    }
    for (const std::u16string& folder : folders) stateOfFolder(folder);
}

bool isBack(const Track& row) {
    if (!row.isFolder) {
        if (row.chosenPath.empty()) return false;
        plugin::lookAt(row.chosenPath);
        return exists(row.chosenPath);
    }
    const auto isAnywhere = [&] {
        return isThere(chosenPathOf(row)) || (row.hasCopy() && isThere(row.path));
    };
    if (row.path.empty()) return false;
    if (row.state == SongState::replaced) return !isThere(row.path) || !isOthersFolder(row);
    if (!isAnywhere() || isOthersFolder(row)) return false;
    if (!row.chosenPath.empty() || row.hasCopy() || row.state == SongState::gone) return true;
    const SongMark present = markOfFolder(row.path, row.file.mark);
    const bool isAnother = row.file.mark && present && present.sample != row.file.mark.sample;
    return isAnother || hasSubstitutes(row);
}

void moveTo(const std::u16string& path, Track& row) {
    if (isUsualName(row.name, row.path, row.isFolder)) row.name = fileName(path);
    const auto now = [&](const std::u16string& file) {
        const std::u16string place = placeIn(row.path, file);
        return place.empty() ? file : joinPath(path, place);
    };
    for (auto* files : {&row.contents, &row.missing}) {
        for (Track::Content& file : *files) file.source = now(file.source);
    }
    for (const auto& [file, stamp] : std::exchange(row.leftOut, {})) {
        // A copy may have another time.
        const std::u16string other = now(file);
        const FileStamp present = other == file ? stamp : stampOf(other).value_or(stamp);
        row.leftOut.emplace(other, present.bytes == stamp.bytes ? present : stamp);
    }
    row.path = path;
}

bool hasLostSongs(const Track& folder) {
    return std::ranges::count(folder.contents, SongState::takenOut, &Track::Content::state) > 0;
}

}  // namespace tovan::brantor
