/*
 * Keeps the rows of tracks, the list view and the disc compilation in step. The disc has an entry
 * for just those rows that are not missing, in the same order, so a row number goes through
 * rowOnDisc() before it is used there. What a look at the files has found comes in through
 * follow(), which settles songs, then folders, then moved rows; files that a recording had to give
 * up take the same way. The choose methods mostly note a decision in the rows, and the next look
 * carries it out. Changes to the rows also advance revision_.
 */
#include "plugins/audio/core/tracks/track_list.h"

#include "platform/base/path_text.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/project/place_rule.h"
#include "plugins/audio/project/project_places.h"

namespace tovan::brantor {
namespace {

/// The row whose song has the place of this replaced one, if any has. Its texts come along, unless
/// they or those of the replaced one were typed for what is there now.
const Track* ownerOfPlace(const Track& replaced, const std::vector<Track>& tracks) {
    if (replaced.hasTextsOf(replaced.markThere)) return nullptr;
    // The result points into `tracks`, so that vector must stay unchanged for as long as the
    // result is used.
    const auto owner = std::ranges::find_if(tracks, [&](const Track& each) {
        return each.isDisplaced() && each.file.mark.isElsewhere && each.foundAt == replaced.path &&
               !each.hasTextsOf(each.markThere);
    });
    return owner == tracks.end() ? nullptr : &*owner;
}

/// For a replaced song whose user takes what has its place.
void takePresentFile(const Track* owner, Track& track) {
    // The owner's texts have to be in place before takeFile(), and soundsTheSame has to be set by
    // then: it makes bringsItsTexts() answer no, so takeFile() leaves the texts alone instead of
    // replacing them with the bare title of the file.
    if (owner) {
        takeTexts(*owner, track);
        track.songThere.soundsTheSame = true;
    }
    takeFile(std::exchange(track.markThere, {}), track.songThere, track);
}

// A folder misses all of its songs at once, thousands of them, while their disk is away.

/// Whether a song that was taken out of its folder has one of these sounds.
bool wasRenamed(const Track::Content& missing, const Samples& samples) {
    return missing.state == SongState::takenOut && missing.mark &&
           samples.contains(missing.mark.sample);
}

/// Those in the places of others, and those that were renamed to what has these samples.
void dropMissing(Track& folder, const std::vector<Track::Content>& others, const Samples& samples) {
    // These are views of the strings in `others`, which must not change before the set is gone.
    // With empty samples, only the places count.
    std::set<std::u16string_view> places;
    for (const Track::Content& entry : others) places.insert(entry.place);
    std::erase_if(folder.missing, [&](const Track::Content& missing) {
        return places.contains(missing.place) || wasRenamed(missing, samples);
    });
}

/// What is there again is missing no more, and all else has joined the folder.
void noteJoined(Track& folder, const std::vector<Track::Content>& come) {
    Samples samples;
    for (const Track::Content& entry : come) samples.insert(entry.mark.sample);
    std::set<std::u16string_view> places;
    Samples renamed;
    for (const Track::Content& missing : folder.missing) {
        places.insert(missing.place);
        // Just the samples that a taken-out song really had are kept, as each may explain one
        // newcomer.
        if (wasRenamed(missing, samples)) renamed.insert(missing.mark.sample);
    }
    for (const Track::Content& entry : come) {
        // Erasing uses the sample up. If one song with sample 7 was taken out and two files with
        // sample 7 come to new places, the first is the renamed song and the second has joined. A
        // file that is back at its old place is matched by that alone and uses up no sample.
        const bool wasMissing = places.contains(entry.place) || renamed.erase(entry.mark.sample);
        if (!wasMissing) folder.joined.insert(entry.source);
    }
    // This has to come last: `places` views strings in folder.missing, and the loop above needs
    // the entries that are erased here.
    dropMissing(folder, come, samples);
}

}  // namespace

std::vector<Track> TrackList::savableTracks(const Compilation::Rows& changed) const {
    std::vector<Track> savable;
    for (int row = 0; row < count(); ++row) {
        const auto other = changed.find(row);
        // A changed row is judged by its new track, so that one's `staged` decides whether it is
        // left out.
        const Track& track = other == changed.end() ? tracks_[row] : other->second;
        if (!track.staged) savable.push_back(track);
    }
    return savable;
}

std::vector<Track> TrackList::tracksOnDisc() const {
    std::vector<Track> present;
    std::ranges::copy_if(tracks_, std::back_inserter(present),
                         [](const Track& each) { return !each.isMissing(); });
    return present;
}

std::vector<MissingSong> TrackList::missingSongs() const {
    std::vector<MissingSong> songs;
    for (const Track& track : tracks_) {
        const SongState state = track.stateOfAll();
        // A merged track is on the disc as part of a folder, so the disc does not lack it.
        if (state == SongState::merged) continue;
        // A folder that is missing or emptied as a whole is told as one entry with its own path,
        // not song by song.
        if (track.isMissing() || state == SongState::emptied) {
            songs.push_back(track.missingSong(track.path, state));
            continue;
        }
        for (const Track::Content& song : track.missing)
            songs.push_back(track.missingSong(song.source, song.state));
    }
    return songs;
}

Compilation::Rows TrackList::rowsWithFiles() const {
    Compilation::Rows rows;
    for (int row = 0; row < count(); ++row) {
        // A track from a CD has a file of our own, which must not outlive its row.
        if (tracks_[row].staged) continue;
        Track& track = rows[row] = tracks_[row];
        if (track.isFolder) track.contents = disc_.filesIn(track);
    }
    return rows;
}

bool TrackList::follow(const SongNews& news) {
    ++revision_;
    bool isAnother = false;
    for (const auto& [row, song] : news.songs) {
        // Both comparisons need the row as it was, so they come before follow() overwrites it.
        // None of the steps here adds or removes rows, which keeps the row numbers in the news
        // valid throughout.
        isAnother |= song.isOfOlderProject && song.texts != tracks_[row].texts;
        isAnother |= isOutdated(tracks_[row].file.mark, song.file.mark);
        follow(row, song);
    }
    for (const auto& [row, files] : news.folders) follow(row, files);
    for (const auto& [row, track] : news.moved) {
        isAnother |= track.path != tracks_[row].path;
        move(row, track);
    }
    return isAnother;
}

void TrackList::leaveOlderProject() {
    // Whoever looks at the songs meanwhile has them as they were.
    ++revision_;
    // A track whose typed fields are still unknown keeps the mark, and so keeps its project
    // counting as changed.
    for (Track& track : tracks_) track.isOfOlderProject = track.isOfOlderProject && !track.typed;
}

void TrackList::giveUp(const std::map<std::u16string, SongState>& refused) {
    const auto isRefused = [&](const std::u16string& path, SongState& state, FileStamp& stamp) {
        const auto found = refused.find(path);
        if (found == refused.end()) return false;
        state = found->second;
        // It may be back as it was.
        if (state == SongState::gone) stamp = {};
        return true;
    };
    SongNews news;
    for (int row = 0; row < count(); ++row) {
        // This is a copy, because follow() finds out what to do on the disc by comparing the new
        // track with the untouched row.
        Track track = tracks_[row];
        // Nobody looks again at the file of a track from a CD.
        if (track.staged || track.isMissing()) continue;
        if (!track.isFolder) {
            if (isRefused(track.path, track.state, track.file.stamp))
                news.songs.emplace(row, std::move(track));
            continue;
        }
        for (Track::Content& file : disc_.filesIn(track)) {
            // The entry for a row comes into being with its first refused file, so folders without
            // any get no news.
            if (isRefused(file.source, file.state, file.stamp))
                news.folders[row].gone.push_back(file);
        }
    }
    follow(news);
}

void TrackList::follow(int row, Track song) {
    // Counts only the rows before this one, so the place holds whether or not the row itself is on
    // the disc.
    const int place = rowOnDisc(row);
    if (!song.isMissing()) {
        song.origin.clear();
        song.silentDisk.clear();
        song.isUnplugged = false;
        std::erase_if(song.missing,
                      [](const auto& file) { return file.state == SongState::merged; });
    }
    // The old and the new state decide together: missing before and present now is an insertion,
    // the reverse an erasure, present both times an update, and missing both times leaves the disc
    // alone. The row is therefore overwritten last. When the disc refuses the insertion,
    // addToDisc() has made the song unplayable by then, and the row is stored that way.
    if (tracks_[row].isMissing()) {
        // The user has been told that the disc lacks it.
        Problems known;
        if (!song.isMissing()) addToDisc(place, song, known);
    } else if (song.isMissing()) {
        disc_.erase(place);
    } else {
        disc_.update(place, song);
    }
    tracks_[row] = std::move(song);
}

void TrackList::follow(int row, const FolderNews& news) {
    Track& folder = tracks_[row];
    if (!news.silentDisk.empty()) folder.silentDisk = news.silentDisk;
    disc_.takeOut(folder, news.gone);
    disc_.takeOut(folder, news.unwanted);
    // Older entries for the same places go first, or a file that is gone once more would be listed
    // twice.
    dropMissing(folder, news.gone, {});
    dropMissing(folder, news.unwanted, {});
    for (const Track::Content& entry : news.gone) {
        // A file that had joined since and has left again is forgotten without a trace, unless it
        // is there but unreadable.
        const bool isNew = folder.joined.erase(entry.source) > 0;
        if (!isNew || entry.state == SongState::unreadable) folder.missing.push_back(entry);
    }
    // Counted anew now that files have left, since fill() can only turn this on, never off.
    folder.hasSongs = std::ranges::any_of(disc_.filesIn(folder), isSong);
    // Stands between two steps for a reason. The gone files are already in `missing`, so one taken
    // out here and come back under another name in the same news is seen as renamed. And fill()
    // has not yet added what the disc refuses: those entries have the places of newcomers and
    // would be dropped again.
    noteJoined(folder, news.come);
    // What the disc refuses is missing from now on.
    Problems known;
    fill(row, news.come, From::project, known);
    for (const Track::Content& file : news.changed) folder.marks[file.source] = file.mark;
    disc_.update(rowOnDisc(row), {.isFolder = true, .name = folder.name, .contents = news.changed});
    leaveOutWithoutSongs(row);
}

void TrackList::leaveOutWithoutSongs(int row) {
    const Track& folder = tracks_[row];
    // Of songs that are merely away, the project keeps all that belongs to them.
    const bool isAway = folder.stateOfAll() == SongState::gone;
    if (folder.isFolder && !folder.isMissing() && !folder.hasSongs && !isAway)
        disc_.takeOut(folder, disc_.filesIn(folder));
}

void TrackList::move(int row, Track track) {
    // The files are taken out of the track and go in through fill() below, which notes their marks
    // and sorts out what is refused.
    const std::vector<Track::Content> contents = std::exchange(track.contents, {});
    const int place = rowOnDisc(row);
    // The user has been told what the disc lacks.
    Problems known;
    // The old entry goes before the new one comes, so both use the same place.
    if (!tracks_[row].isMissing()) disc_.erase(place);
    if (!track.isMissing()) addToDisc(place, track, known);
    // Both belong to the old paths; fill() builds them up again from the contents.
    track.hasSongs = false;
    track.marks.clear();
    tracks_[row] = std::move(track);
    if (!contents.empty()) fill(row, contents, From::project, known);
    leaveOutWithoutSongs(row);
}

void TrackList::addToDisc(int place, Track& track, Problems& problems) {
    if (!disc_.insert(place, track, problems)) track.state = SongState::unplayable;
}

bool TrackList::insert(int row, Track track, From from, Problems& problems) {
    ++revision_;
    if (!track.isMissing()) addToDisc(rowOnDisc(row), track, problems);
    // Asked after addToDisc(), which may have made the track missing just now. Only a project's
    // track gets a row in that case.
    if (track.isMissing() && from == From::user) return false;
    if (from == From::user && track.isFolder) {
        // Whoever adds a folder once more wants both, as they are now.
        for (Track& other : tracks_) {
            if (other.isFolder &&
                (overlap(other.path, track.path) || overlap(other.chosenPath, track.path)))
                other.chosenPath.clear();
        }
    }
    tracks_.insert(tracks_.begin() + row, std::move(track));
    view_.insertRow(row);
    // A preview at 3 goes to 4 when a row comes in at 1 or at 3. The negative values stay, as they
    // are below every row.
    if (preview_ >= row) setPreview(preview_ + 1, playing_);
    return true;
}

void TrackList::fill(int row, std::span<const Track::Content> contents, From from,
                     Problems& problems) {
    ++revision_;
    Track& folder = tracks_[row];
    Problems refused;
    std::vector<Track::Content> present;
    for (const Track::Content& entry : contents) {
        // A folder row without a path gets its origin from the parents of its files. In this block
        // `from` is that parent folder and hides the parameter.
        if (folder.path.empty() && !entry.isFolder) {
            const std::u16string from = parentFolder(entry.source);
            folder.origin = folder.origin.empty() ? from : commonFolder(folder.origin, from);
        }
        // `refused` starts with the entries that are not there, and disc_.fill() gets it to add
        // its own.
        if (entry.state == SongState::there) {
            present.push_back(entry);
            if (entry.mark) folder.marks[entry.source] = entry.mark;
        } else {
            refused.push_back({entry.source, problemOf(entry.state)});
        }
    }
    disc_.fill(folder, present, refused);
    // Earlier fills count as well: a folder that has got a song keeps this when a later batch
    // brings none.
    folder.hasSongs =
        folder.hasSongs || std::ranges::any_of(contents, [&](const auto& entry) {
            return isSong(entry) && !std::ranges::count(refused, entry.source, &Problem::path);
        });
    for (const Problem& each : refused) folder.refused.insert(each.path);
    for (Track::Content entry : contents) {
        // For a user's files the refusal is told in `problems` and kept in folder.refused, but
        // only a project's files become missing entries.
        if (from != From::project || !std::ranges::count(refused, entry.source, &Problem::path))
            continue;
        // It was there and yet refused, so the disc could not use it.
        if (entry.state == SongState::there) entry.state = SongState::unplayable;
        entry.found = {};
        // It may be back as it was.
        if (entry.state == SongState::gone) entry.stamp = {};
        folder.missing.push_back(std::move(entry));
    }
    // Moved away at the end, since the steps above still look paths up in it.
    std::ranges::move(refused, std::back_inserter(problems));
}

void TrackList::forgetMissing(int row) {
    ++revision_;
    Track& folder = tracks_[row];
    for (const Track::Content& file : std::exchange(folder.missing, {})) {
        // In the other states there is still something at that path. It is noted as left out, with
        // the stamp it had.
        const bool isThere = file.state != SongState::gone && file.state != SongState::takenOut;
        if (isThere) folder.leftOut.insert_or_assign(file.source, file.stamp);
    }
}

FoundSongs TrackList::exchangedFolders() const {
    FoundSongs folders;
    for (const Track& track : tracks_) {
        if (track.added.isAskedFor()) folders.insert(track.asExchanged());
    }
    return folders;
}

void TrackList::acceptFolders(const FoundSongs& folders) {
    ++revision_;
    for (Track& track : tracks_) {
        // Matched by the whole exchange that was shown, so a row whose exchange is a different one
        // by now is not accepted along with it.
        if (folders.contains(track.asExchanged())) track.added = {};
    }
}

void TrackList::chooseAddedFolders(const FoundSongs& folders) {
    ++revision_;
    for (Track& track : tracks_) {
        // Without a path, the added folder was found nowhere and there is nothing to choose.
        if (track.added.path.empty() || !folders.contains(track.asExchanged())) continue;
        // Nobody misses what the other one holds.
        disc_.takeOut(track, disc_.filesIn(track));
        track.missing.clear();
        track.chosenPath = std::exchange(track.added.path, {});
    }
}

void TrackList::settleWithProject(const std::u16string& then, const std::u16string& today) {
    if (then == today) return;
    ++revision_;
    // The qualifier is needed, as the member of the same name hides the free function.
    brantor::settleWithProject(tracks_, then, today);
}

void TrackList::forgetTakenOut() {
    ++revision_;
    for (Track& track : tracks_) {
        std::erase_if(track.missing,
                      [](const Track::Content& file) { return file.state == SongState::takenOut; });
    }
}

FoundSongs TrackList::changedSongs() const {
    FoundSongs songs;
    for (const Track& track : tracks_) {
        // Leaves out what displacedSongs() and outdatedSongs() tell, so that no track is asked
        // about twice.
        if (!track.isDisplaced() && !track.hasOlderFile()) songs.merge(track.replacedSongs());
    }
    return songs;
}

FoundSongs TrackList::foundWhere(bool (Track::*isMeant)() const) const {
    FoundSongs songs;
    for (const Track& track : tracks_) {
        if ((track.*isMeant)()) songs.insert(track.asFound());
    }
    return songs;
}

TrackList::Successor TrackList::successorOf(const Track& replaced) const {
    const Track* const owner = ownerOfPlace(replaced, tracks_);
    // A rehearsal of choosePresentFiles() on a copy. Where a row "Swan" faces a file tagged "Swan
    // (live)", it is the same song: the new title is "Swan (live)", but a title that was typed
    // stays. Texts of which nobody knows whether they were typed count as typed.
    Track next = replaced;
    takePresentFile(owner, next);
    const std::u16string& tag = replaced.songThere.title;
    const bool followsTag = !tag.empty() && !(next.typed.value_or(kAllTexts) & kTitleField);
    // Asks about `replaced` and not `next`, whose mark is already that of the present file, so the
    // answer would be no each time.
    return {owner || bringsItsTexts(replaced.markThere, replaced.songThere, replaced),
            followsTag ? tag : next.texts.shown(false).title};
}

void TrackList::chooseFound(const FoundSongs& songs) {
    ++revision_;
    for (Track& track : tracks_) {
        // The key has to be compared before the next line empties foundAt.
        if (!songs.contains(track.asFound())) continue;
        moveTo(std::exchange(track.foundAt, {}), track);
        track.chosenPath.clear();
        track.followed = {};
        // It is the row's song, so that keeps what was typed, whatever its tags have become there.
        track.file.mark = std::exchange(track.markFound, {});
        track.file.stamp = {};
    }
}

void TrackList::choosePresentFiles(const FoundSongs& songs) {
    ++revision_;
    // Owners are looked up in the rows as they were. When two songs have swapped places, the first
    // row takes the texts of the second, and the second must still find the first one's own texts,
    // not those it has just been given.
    const std::vector<Track> before = tracks_;
    for (Track& track : tracks_) {
        if (track.state == SongState::replaced && songs.contains(track.asFound())) {
            takePresentFile(ownerOfPlace(track, before), track);
            // Of another folder, nobody misses what the one before had.
            track.missing.clear();
            track.file.stamp = {};
        }
        for (Track::Content& song : track.missing) {
            const bool isMeant = song.state == SongState::replaced &&
                                 songs.contains({.song = song.chosen(), .there = song.there});
            if (!isMeant) continue;
            song.mark = std::exchange(song.there, {});
            song.stamp = {};
        }
    }
}

void TrackList::replace(int row, Track track) {
    ++revision_;
    // This updates an entry and neither adds nor removes one, so the new track has to be missing
    // exactly if the old one was. Where that may differ, follow() is the way.
    if (!track.isMissing()) disc_.update(rowOnDisc(row), track);
    tracks_[row] = std::move(track);
}

void TrackList::erase(int row) {
    ++revision_;
    if (!tracks_[row].isMissing()) disc_.erase(rowOnDisc(row));
    view_.list().deleteItem(row);
    tracks_.erase(tracks_.begin() + row);
    // Only after the row has left, or a departing folder would still count as holding its songs.
    unsettleMerged();
    // With the preview at 3, erasing row 1 moves it to 2 and it plays on. Erasing row 3 itself
    // also leaves it at 2, but stopped, so the song that moves up to 3 is next. From row 0 it goes
    // to -1.
    if (preview_ >= row) setPreview(preview_ - 1, playing_ && preview_ != row);
}

/// They were on the disc with a folder, which may be the one that has left the list.
void TrackList::unsettleMerged() {
    for (Track& track : tracks_) {
        if (track.state != SongState::merged) continue;
        // Any other present folder around the song's origin is enough to keep it merged.
        const bool isHeld = std::ranges::any_of(tracks_, [&](const Track& other) {
            return other.isFolder && !other.isMissing() && !other.path.empty() &&
                   joinPath(track.origin, {}).starts_with(joinPath(other.path, {}));
        });
        if (!isHeld) track.state = SongState::gone;
    }
}

bool TrackList::hasUnsettled() const {
    return std::ranges::any_of(tracks_, [](const Track& track) {
        // The origin tells these from songs that are simply gone; follow() clears it once the song
        // is present.
        return track.state == SongState::gone && !track.origin.empty();
    });
}

void TrackList::SwapRows(int row, int other) {
    ++revision_;
    // If one of two neighbours is missing, the order of those on the disc stays the same. For rows
    // further apart that would not hold.
    if (!tracks_[row].isMissing() && !tracks_[other].isMissing()) {
        disc_.move(rowOnDisc(row), rowOnDisc(other));
    }
    std::swap(tracks_[row], tracks_[other]);
    tracks_[other].isMoved = true;
    if (row == 0 || other == 0) {
        // The first track has no pause of its own to bring along.
        Track second = tracks_[1];
        // After the swap, row 0 has the former second track. With pregaps of 0 and 300 before, the
        // former first track now follows with 300. replace() brings that to the disc as well.
        second.pregap = tracks_[0].pregap;
        replace(1, second);
    }
    // The sum turns one row into the other: with rows 2 and 3, a preview at 2 goes to 2 + 3 - 2 =
    // 3.
    if (preview_ == row || preview_ == other) setPreview(row + other - preview_, playing_);
}

void TrackList::clear() {
    ++revision_;
    disc_.clear();
    view_.list().deleteAllItems();
    tracks_.clear();
    setPreview(kNoPreview, false);
}

void TrackList::setPreview(int row, bool playing) {
    preview_ = row;
    playing_ = playing;
    // The view marks a row only while it plays; preview_ keeps the position of a stopped one.
    view_.markPlaying(playing ? row : -1);
}

}  // namespace tovan::brantor
