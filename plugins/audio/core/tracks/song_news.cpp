/*
 * Compares what a list knows of its songs and folders with what the disks hold now, and returns
 * the differences as SongNews; the rows themselves come in as const and stay as they are. newsOf()
 * gathers the news row by row through SongLook and skips rows on silent disks, which
 * leaveOutSilent() can add. followMovedFiles() takes the news of newsOf(), searches for files that
 * lie elsewhere, and replaces a row's entries in `songs` and `folders` by one in `moved`.
 * hasLostItsPlace() and searchGroundOf() return no news, but tell whether rows depend on something
 * that has changed and where a search would look.
 */
#include "plugins/audio/core/tracks/song_news.h"

#include <sys/stat.h>

#include <algorithm>
#include <ranges>
#include <set>
#include <tuple>

#include "codec/audio.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/core/tracks/silent_songs.h"
#include "plugins/audio/core/tracks/track_texts.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// Nobody can set it. 0 where there is no file.
FILETIME lastChangeOf(const std::u16string& path) {
    struct stat file {};
    if (stat(findHostPath(path).c_str(), &file) != 0) return 0;
    return fromUnixTime(file.st_ctim.tv_sec, static_cast<std::uint32_t>(file.st_ctim.tv_nsec));
}

/// So it is as it was as long as the file is the same. Another one may lie where a song is gone.
bool wasOpened(SongState state) {
    // Access can be granted without a change of the content, so a forbidden file is looked at
    // again even when its stamp is equal.
    return state != SongState::forbidden;
}

/// Another program may not have finished it.
bool isUnfinished(SongState before, SongState now, const FileStamp& stamp) {
    // Just the step into `unplayable` is held back. As nothing is reported, the list keeps the old
    // stamp and the next look finds the difference again; once the stamp is no longer fresh, the
    // file is reported if it is still unplayable.
    return before != SongState::unplayable && now == SongState::unplayable && isFresh(stamp);
}

// Looks at one row at a time and collects what differs in `news`. Rows whose own place is silent
// have to be skipped by the caller: in here, silence is checked for the files of a folder alone.
class SongLook {
  public:
    SongLook(bool readsTags, const SilentSongs& silent) : readsTags_(readsTags), silent_(silent) {}

    void lookAtFile(int row, const Track& known) {
        const auto stamp = stampOf(known.path);
        // A program can set a file's write time back after it has edited the tags, but not the
        // change time, so that counts too where tags are read. An absent file has no stamp, which
        // equals no known one, so it gets past this line each time.
        const bool isSame = stamp == known.file.stamp &&
                            (!readsTags_ || lastChangeOf(known.path) == known.file.lastChange);
        if (isSame && wasOpened(known.state)) return;

        const Track track = asItIsNow(known);
        // What its other place loses is looked for.
        if (known.state == SongState::merged && track.state == SongState::gone) return;
        // A file that was gone before and still is ends here: state and file data are equal, so
        // there is no news.
        if (isUnfinished(known.state, track.state, track.file.stamp) ||
            (track.state == known.state && track.file == known.file)) {
            return;
        }
        news.songs.emplace(row, track);
    }

    void lookAtFolder(int row, const Track& folder) {
        FolderNews found;
        Track present{.path = folder.path, .isFolder = true};
        const bool isOthers = !folder.path.empty() && isOthersFolder(folder);
        const bool isThere =
            !folder.path.empty() && !isOthers && stateOfFolder(folder.path) == FolderState::there;
        Problems toldLater;
        if (isThere) listContents(present, toldLater);
        // The listing has brought the stamps along, which spares a stampOf() for each listed file.
        // The keys point into present.contents, so that must not change from here on.
        std::map<std::u16string_view, FileStamp> stamps;
        for (const Track::Content& file : present.contents) stamps[file.source] = file.stamp;

        const auto lookAtContent = [&](const Track::Content& file) {
            if (silent_.has(file.source)) return;
            // When another folder has taken the path, the row's files under it count as `gone`,
            // even if a file of the same name lies there. Files that come from elsewhere are
            // looked at as usual.
            if (isOthers && overlap(file.source, folder.path)) {
                if (file.state == SongState::gone) return;
                found.gone.push_back(file);
                found.gone.back().state = SongState::gone;
                found.gone.back().stamp = {};
                return;
            }
            const auto listed = stamps.find(file.source);
            // Being absent from the listing is not enough for this: a source outside of the folder
            // is not listed either.
            if (isThere && listed == stamps.end() && isNoLongerWanted(file)) {
                found.unwanted.push_back(file);
                return;
            }
            const auto stamp =
                listed == stamps.end() ? stampOf(file.source) : std::optional(listed->second);
            // A file known as `gone` that is still absent has no stamp, and that differs from the
            // empty one kept for it. It goes on from here and is dropped at the end, where state
            // and stamp prove unchanged.
            if (stamp == file.stamp && wasOpened(file.state)) return;
            Track::Content now = file;
            if (isThere) {
                lookInFolder(now);
            } else {
                now.state = stateOf(file.source, now.mark);
                noteWhatIsThere(now);
            }
            now.stamp = stamp.value_or(FileStamp());
            if (isUnfinished(file.state, now.state, now.stamp)) return;
            const bool isThere = now.state == SongState::there;
            // A file that was `there` before has been written anew; with any other earlier state
            // it has come. A file that is not there is news if its state or its stamp differs, so
            // a step from `gone` to `takenOut` is told as well.
            if (isThere) {
                (file.state == now.state ? found.changed : found.come).push_back(std::move(now));
            } else if (now.state != file.state || now.stamp != file.stamp) {
                found.gone.push_back(std::move(now));
            }
        };
        for (const Track::Content& file : folder.contents) lookAtContent(file);
        for (const Track::Content& file : folder.missing) {
            if (!file.isFolder) lookAtContent(file);
        }
        addNewFiles(folder, present.contents, found.come);
        // Without any song left or come, files such as a new picture are no reason to bring the
        // folder back to the disc, so they are dropped. What is gone is still told.
        if (!hasSongs(folder, found)) found.come.clear();
        if (!found.empty()) news.folders.emplace(row, std::move(found));
    }

    Track asItIsNow(Track track) const {
        if (readsTags_) {
            lookAtSong(codecs_, track);
        } else {
            track.file.stamp = stampOf(track.path).value_or(FileStamp());
            track.state =
                track.isFolder ? stateOf(track.path) : stateOf(track.path, track.file.mark);
        }
        return track;
    }

    SongNews news;

  private:
    /// Whether the disc has any song of the folder by these news.
    static bool hasSongs(const Track& folder, const FolderNews& news) {
        std::set<std::u16string_view> gone;
        for (const Track::Content& file : news.gone) gone.insert(file.source);
        return std::ranges::any_of(news.come, isSong) ||
               std::ranges::any_of(folder.contents, [&](const Track::Content& file) {
                   return isSong(file) && !gone.contains(file.source);
               });
    }

    /// With the folders that they are in.
    static void addNewFiles(const Track& folder, const std::vector<Track::Content>& present,
                            std::vector<Track::Content>& come) {
        // The disc may have another name for a file, and a project another path.
        std::set<std::u16string_view> known;
        for (const auto* files : {&folder.contents, &folder.missing}) {
            for (const Track::Content& file : *files) known.insert({file.source, file.place});
        }
        std::vector<const Track::Content*> around;
        // Relies on a folder being listed before what is in it. `around` holds the enclosing
        // folders not reported yet. With `A`, `A\B`, `A\B\x.mp3` and `A\B\y.mp3`, all new, x.mp3
        // brings A and A\B along and empties `around`, so y.mp3 comes alone. A folder without new
        // files is not reported. The backslash keeps `Mix` from passing for the parent of `Mix
        // new\b.mp3`.
        for (const Track::Content& entry : present) {
            while (!around.empty() && !entry.place.starts_with(around.back()->place + u'\\'))
                around.pop_back();
            if (entry.isFolder) {
                around.push_back(&entry);
            } else if (!known.contains(entry.source) && !known.contains(entry.place) &&
                       !folder.leavesOut(entry) && isReadable(entry.source)) {
                for (const Track::Content* each : around) come.push_back(*each);
                around.clear();
                come.push_back(entry);
                come.back().mark = markOf(entry.source);
            }
        }
    }

    const bool readsTags_;
    const SilentSongs& silent_;
    const AudioCodecs codecs_;
};

/// Whether the list has got what lies at the path of a row that waits for its own stick, or has it
/// no longer.
bool isAwayAnew(const Compilation::Rows& rows) {
    // Holds the paths of the rows that have their file or folder, with the mark of the folder
    // there. A row that is away has lost its place when no such row has its path any more; a
    // replaced one, when a row at its path has another mark than its own. Several rows may share a
    // path, hence the multimap.
    std::multimap<std::u16string_view, std::uint64_t> present;
    for (const auto& [row, track] : rows) {
        if (!track.isMissing() && !track.file.mark.isAway)
            present.emplace(track.path, track.file.mark.folder);
    }
    return std::ranges::any_of(rows | std::views::values, [&](const Track& track) {
        if (track.state != SongState::replaced && !track.file.mark.isAway) return false;
        const auto [first, last] = present.equal_range(track.path);
        if (track.file.mark.isAway) return first == last;
        return std::any_of(
            first, last, [&](const auto& other) { return other.second != track.file.mark.folder; });
    });
}

/// Its last second, which a broken download lacks.
bool playsToItsEnd(AudioReader& song) {
    const std::uint64_t samples = song.properties().samples;
    std::vector<StereoSample> last(kSamplesPerSecond);
    // A song of one second or less passes unread, which also keeps the unsigned subtraction from
    // wrapping around.
    return samples <= last.size() || (song.seek(samples - last.size()) && song.read(last));
}

void readTags(AudioReader& song, Track& track) {
    const AudioTags tags = song.tags();
    // Many programs that cut or convert a song write no tags. It is still the same song.
    track.file.texts = inFittingBlock(
        CdText{tags.title, tags.artist, tags.composer}.orElse(track.file.texts.shown(false)));
    if (!tags.album.empty()) track.file.album = tags.album;
}

/// Whatever a disc is to have by these news. An audio CD takes no files.
void findForDisc(SongNews& news) {
    for (Track& song : news.songs | std::views::values) findForDisc(song);
    for (Track& row : news.moved | std::views::values) findForDisc(row);
    for (FolderNews& folder : news.folders | std::views::values)
        for (Track::Content& file : folder.come) findForDisc(file);
}

}  // namespace

void lookAtSong(const AudioCodecs& codecs, Track& track) {
    // Stamp and change time are taken before the file is read. If somebody writes to it meanwhile,
    // the next look finds a different stamp and reads it again.
    track.file.stamp = stampOf(track.path).value_or(FileStamp());
    track.file.lastChange = lastChangeOf(track.path);
    track.state = stateOf(track.path);
    if (track.isMissing()) return;
    AudioReader reader(codecs, track.path, AudioReader::For::information);
    const auto length = static_cast<LONG>(reader.cdFrames());
    // A reader that works but has no frames means `unplayable`. If the reader failed, the last
    // error decides, so no call that may set another one belongs in between.
    if (!reader || length == 0) {
        track.state = reader ? SongState::unplayable : stateAfter(GetLastError());
        return;
    }
    track.state = stateOf(track.path, track.file.mark);
    if (track.state == SongState::replaced && !playsToItsEnd(reader))
        track.state = SongState::unplayable;
    // Cleared first, so that nothing of an earlier find stays when the chosen song is back.
    track.songThere = {};
    if (track.state == SongState::replaced)
        track.songThere = {reader.tags().title, length, holdsSong(track.path, track.file.mark)};
    // Returns before the tags are read, so that the texts and the length of the chosen song are
    // not overwritten by those of whatever lies in its place.
    if (track.isMissing()) return;

    // A track from a CD has brought its texts along.
    if (!track.staged) readTags(reader, track);
    track.file.length = length;
    followTags(track);
}

SongNews newsOf(const Compilation::Rows& rows, bool readsTags) {
    const SilentSongs silent(rows | std::views::values);
    SongLook look(readsTags, silent);
    for (const auto& [row, track] : rows) {
        if (silent.hasPlaceOf(track)) continue;
        const bool isThereAgain = isBack(track);
        if (isThereAgain) look.news.back.insert(row);
        plugin::lookAt(track.path);
        if (track.isFolder) {
            // A missing folder gets no news here, and neither does a file that is back: for the
            // latter, `back` is the sign that followMovedFiles() has to settle it.
            if (!track.isMissing()) look.lookAtFolder(row, track);
        } else if (!isThereAgain) {
            look.lookAtFile(row, track);
        }
    }
    if (!readsTags) findForDisc(look.news);
    // A member of a local object is not moved by a plain return, so the move is spelled out.
    return std::move(look.news);
}

void awaitDisksOf(const Compilation::Rows& rows) {
    SilentSongs(rows | std::views::values).awaitDisks();
}

void leaveOutSilent(SongNews& news, const Compilation::Rows& rows) {
    const SilentSongs silent(rows | std::views::values);
    for (const auto& [row, known] : rows) {
        Track track = known;
        if (!silent.note(track)) continue;
        if (track.isMissing()) {
            news.moved.insert_or_assign(row, std::move(track));
            continue;
        }
        FolderNews& folder = news.folders[row];
        folder.silentDisk = track.silentDisk;
        // note() changes states but not the order, so one index fits both lists. If a.mp3 answers
        // and b.mp3 is on a silent stick, just b.mp3 differs and goes to `gone`, next to any news
        // the folder already has.
        for (std::size_t file = 0; file < track.contents.size(); ++file) {
            if (track.contents[file].state != known.contents[file].state)
                folder.gone.push_back(std::move(track.contents[file]));
        }
    }
}

bool hasLostItsPlace(const SongNews& news, const Compilation::Rows& rows) {
    if (isAwayAnew(rows)) return true;
    std::vector<SongMark> merged;
    std::multimap<std::uint64_t, SongMark> held;
    const auto note = [&](const Track::Content& file) {
        // What is merely gone may be on a disk that was unplugged.
        if (file.state == SongState::takenOut) return;
        if (file.state == SongState::merged) {
            merged.push_back(file.mark);
        } else {
            held.emplace(file.mark.sample, file.mark);
        }
    };
    for (const auto& [row, track] : rows) {
        if (!track.isFolder && track.state == SongState::merged) merged.push_back(track.file.mark);
        // Where there is news of a file, the news counts and the row's older entry is passed over.
        // Otherwise a deleted song would still seem to be held by its folder.
        std::set<std::u16string_view> outdated;
        if (const auto folder = news.folders.find(row); folder != news.folders.end()) {
            const FolderNews& found = folder->second;
            for (const auto* files : {&found.come, &found.gone, &found.changed}) {
                for (const Track::Content& file : *files) {
                    outdated.insert(file.source);
                    note(file);
                }
            }
        }
        for (const auto* files : {&track.contents, &track.missing}) {
            for (const Track::Content& file : *files) {
                if (!outdated.contains(file.source)) note(file);
            }
        }
    }
    // Lost is a song with a mark for which no folder holds a file with the same sample that is
    // also the same file or alike. The sample just narrows the search; it does not decide alone.
    // Rows that are single songs hold nothing for others here.
    return std::ranges::any_of(merged, [&](const SongMark& song) {
        const auto [first, last] = held.equal_range(song.sample);
        // Of some files, no sound is known.
        return song && std::none_of(first, last, [&](const auto& each) {
                   return isSameFile(song, each.second) || isAlike(song, each.second);
               });
    });
}

void followMovedFiles(SongNews& news, const Compilation::Rows& rows, bool readsTags,
                      const SongPlaces& today, std::chrono::seconds longest,
                      const std::stop_token& stop) {
    std::vector<int> numbers;
    std::vector<Track> tracks;
    for (const auto& [row, track] : rows) {
        numbers.push_back(row);
        Track& now = tracks.emplace_back(track);
        // The search gets all files of a folder in one list. The exchange empties `missing`, so
        // that no file is in both.
        std::ranges::move(std::exchange(now.missing, {}), std::back_inserter(now.contents));
    }
    const SilentSongs silent(tracks);
    const SongLook look(readsTags, silent);
    const std::vector<std::size_t> found = findMovedFiles(tracks, today, longest, stop);
    std::set<std::size_t> moved(found.begin(), found.end());
    // What its user is asked about has changed.
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        const Track& before = rows.at(numbers[i]);
        if (std::tie(tracks[i].markThere, tracks[i].markFound) !=
            std::tie(before.markThere, before.markFound))
            moved.insert(i);
    }
    // What newsOf() found at the old path no longer fits these rows, so it is erased before the
    // new entry is made. Folders and merged songs are taken as the search left them; other songs
    // are looked at again at their new path.
    for (const std::size_t each : moved) {
        Track& track = tracks[each];
        const int row = numbers[each];
        news.songs.erase(row);
        news.folders.erase(row);
        silent.note(track);
        const bool isKnown = track.isFolder || track.state == SongState::merged;
        news.moved.emplace(row, isKnown ? track : look.asItIsNow(track));
    }
    // What has its old place by now is another one.
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        if (tracks[i].state == SongState::merged) news.songs.erase(numbers[i]);
    }
    if (!readsTags) findForDisc(news);
}

SearchGround searchGroundOf(const Compilation::Rows& rows) {
    std::set<std::u16string> missingFrom;
    for (const auto& [row, track] : rows) {
        if (mayBeElsewhere(track.state)) missingFrom.insert(parentFolder(track.path));
        for (const Track::Content& file : track.missing) {
            if (file.state == SongState::gone) missingFrom.insert(parentFolder(file.source));
        }
    }
    SearchGround ground{.disks = mountedDisks()};
    const SilentSongs silent({missingFrom.begin(), missingFrom.end()});
    for (const std::u16string& path : missingFrom) {
        if (silent.has(path)) continue;
        plugin::lookAt(path);
        std::string folder = toHostPath(path);
        struct stat left {};
        // Climbs to the nearest folder that still exists. If `/home/Music/Live/CD 1` and `Live`
        // are both gone, the path shrinks twice and `/home/Music` is what counts.
        while (!folder.empty() && stat(folder.c_str(), &left) != 0)
            folder.resize(folder.rfind('/'));
        // Device and inode tell folders apart where names cannot: another disk mounted at the same
        // path makes the ground differ, and so a new search worthwhile.
        ground.folders.insert({left.st_dev, left.st_ino});
    }
    return ground;
}

}  // namespace tovan::brantor
