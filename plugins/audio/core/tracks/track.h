#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/interfaces/file_sources.h"
#include "platform/base/hresult.h"
#include "platform/base/path_text.h"
#include "platform/system/file_stamp.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/song_state.h"
#include "plugins/audio/project/place_rule.h"
#include "plugins/audio/project/song_marks.h"

namespace tovan::brantor {

struct CdText {
    std::u16string title;
    std::u16string performer;
    std::u16string composer;

    bool empty() const { return *this == CdText(); }
    /// With the other's fields in place of its empty ones.
    CdText orElse(const CdText& other) const {
        return {title.empty() ? other.title : title,
                performer.empty() ? other.performer : performer,
                composer.empty() ? other.composer : composer};
    }
    friend bool operator==(const CdText&, const CdText&) = default;
};

/// A set of those fields. Projects keep these numbers.
using TextFields = std::uint32_t;
inline constexpr TextFields kTitleField = 1;
inline constexpr TextFields kAllTexts = 7;
struct TextField {
    std::u16string CdText::*text;
    TextFields bit;
};
inline constexpr TextField kTextFields[] = {
    {&CdText::title, kTitleField}, {&CdText::performer, 2}, {&CdText::composer, 4}};

/// The two blocks of CD-Text that a disc or a track has.
struct CdTexts {
    CdText western;
    CdText japanese;

    CdText shown(bool preferDoubleByte) const {
        return preferDoubleByte ? japanese.orElse(western) : western.orElse(japanese);
    }
    friend bool operator==(const CdTexts&, const CdTexts&) = default;
};

struct AudioTrackItem;

/// Which song or folder somebody has chosen. A path alone does not tell: many sticks have one name,
/// and recorders use theirs again.
struct ChosenSong {
    std::u16string path;
    /// Of its mark.
    std::uint64_t sample = 0;

    friend auto operator<=>(const ChosenSong&, const ChosenSong&) = default;
};
using ChosenSongs = std::set<ChosenSong>;

/// What has become of one, as its user is asked about it. The answer holds only for these very
/// files.
struct FoundSong {
    ChosenSong song;
    /// Where they may mean it to be instead.
    std::u16string foundAt{};
    SongMark there{};
    SongMark found{};

    friend auto operator<=>(const FoundSong&, const FoundSong&) = default;
};
using FoundSongs = std::set<FoundSong>;

/// What the list knows of a song's file: as it was when it was looked at last. Nobody edits this.
struct SongFile {
    FileStamp stamp;
    /// Nobody can set this one, while tag editors may leave size and time as they were.
    FILETIME lastChange = 0;
    /// In CD frames, on an audio CD.
    LONG length = 0;
    /// From its tags, also those that it has lost since. Its name is none of them.
    CdTexts texts;
    std::u16string album;
    /// Of the song that was chosen. Its path may lead to another one by now.
    SongMark mark;

    friend bool operator==(const SongFile&, const SongFile&) = default;
};

/// What tells whether a file has another song than a row.
struct SongThere {
    /// By its tags.
    std::u16string title{};
    /// In CD frames.
    LONG length = 0;
    /// It is the row's song, from which somebody may have cut something, whatever its tags say.
    bool soundsTheSame = false;
};

/// A row of the list: a track of an audio CD, or a file or folder at the top of a jukebox disc.
struct Track {
    /// Something inside a folder of a jukebox disc.
    struct Content {
        /// Below the row's folder: "Live\a.mp3".
        std::u16string place;
        std::u16string source;
        bool isFolder = false;
        /// Of a file as the disc knows it. A folder has only its time, 0 for now.
        FileStamp stamp{};
        /// As it was when somebody looked for it.
        SongState state = SongState::there;
        /// As that of a SongFile. For what is on the disc, the list keeps it.
        SongMark mark{};
        /// Of what has its place while it is `replaced`.
        SongMark there{};
        /// Of a file that a disc is about to get; see findForDisc().
        FoundFile found{};

        ChosenSong chosen() const { return {source, mark.sample}; }
    };

    /// Empty for a folder that exists only on the disc.
    std::u16string path;
    bool isFolder = false;
    /// The disc has only what is there. The others stay rows: a project names them, or the drive
    /// may not be plugged in.
    SongState state = SongState::there;
    /// Until a jukebox disc has got its song; see findForDisc().
    FoundFile found;
    /// For a track from a CD. Its file lives as long as a row uses it.
    std::shared_ptr<const AudioTrackItem> staged;
    SongFile file;
    /// Where its user has chosen what is elsewhere by now. Else empty.
    std::u16string chosenPath;
    /// By followProject(), now or before, and only as long as nothing has settled where the row is.
    FollowedPlace followed;
    /// Where a song or a folder may be that is not at its place: the very file of a song, while
    /// another one has that, or else a copy. Only its user puts that in its place.
    std::u16string foundAt;
    /// Of what has its place while it is `replaced`, and of what is at `foundAt`. Who chooses one
    /// of them has chosen that very file or folder, wherever it goes next.
    SongMark markThere;
    SongMark markFound;
    /// The mount point of a disk that may have what is gone, and has not answered.
    std::u16string silentDisk;
    /// That of what is gone is not connected.
    bool isUnplugged = false;
    /// What has the place of a song that is `replaced`.
    SongThere songThere;
    /// Its user has chosen its place in the list.
    bool isMoved = false;

    // On an audio CD
    CdTexts texts;
    /// Which of them its user has typed. The others are those of the song's tags, whatever these
    /// say by now, and a title that is in neither is the name of the file. Nothing until somebody
    /// has read them: older projects don't tell.
    std::optional<TextFields> typed;
    /// Of what had the place of the song when its user typed, by the sample of its mark: they knew
    /// that something else is there, and mean that. 0 where the song itself was.
    std::uint64_t songOfTexts = 0;
    /// It is from such a project, whose file would bring back what the tags said then.
    bool isOfOlderProject = false;
    std::u16string isrc;
    /// In frames: the pause before the track. With 0 it follows gapless.
    LONG pregap = 150;

    // On a jukebox disc
    std::u16string name;
    /// The very folder that its user has added, as long as they do not know that another one has
    /// its place. A project keeps that mark, so the next session tells them.
    struct {
        std::u16string path;
        SongMark mark;
        /// It may be on a disk that is away: the other one has few of its songs.
        bool isLost = false;

        bool isAskedFor() const { return !path.empty() || (mark && isLost); }
    } added;
    /// Where the files of a folder lie that exists only on the disc. Also where another row has
    /// what is merged with it.
    std::u16string origin;
    /// What goes into the folder when it is added. Without any, all that `path` holds does.
    std::vector<Content> contents;
    /// Of the files that the disc has in the folder.
    std::map<std::u16string, SongMark> marks;
    /// What the folder holds and the disc lacks, as the user was told when it was added. Recordings
    /// name it without asking.
    std::set<std::u16string> refused;
    /// What its project holds in it, or it held itself, and the disc lacks. What was taken out of
    /// the folder stays here, and in its project, until that has been told.
    std::vector<Content> missing;
    /// What its user has removed from it, as these files were then: they stay in the folder.
    std::map<std::u16string, FileStamp> leftOut;
    /// What has come into the folder since it was added. Other programs keep unfinished files there
    /// for a while, so nobody misses what goes again.
    std::set<std::u16string> joined;
    /// Whether the disc has any song of the folder.
    bool hasSongs = false;

    bool leavesOut(const Content& file) const {
        const auto found = leftOut.find(file.source);
        // Of one that could not be read, nothing is known.
        return found != leftOut.end() &&
               (found->second == file.stamp || found->second == FileStamp());
    }
    SongMark markOf(const std::u16string& source) const {
        const auto known = marks.find(source);
        return known == marks.end() ? SongMark() : known->second;
    }
    bool isMissing() const { return state != SongState::there; }
    /// Nothing is at its place, and its user may mean a copy. Folders tell by their files that they
    /// are gone.
    bool hasCopy() const { return !foundAt.empty() && (isFolder ? !isMissing() : isGone(state)); }
    /// For the next session, which can no longer work it out once the project is saved here.
    std::u16string offeredPath() const { return isMissing() || hasCopy() ? followed.path : u""; }
    /// What has its place is older than the song that was chosen, as that of a backup is, and where
    /// that song is now, nobody knows.
    bool hasOlderFile() const {
        // Disks keep times as they can, and some by the local time.
        constexpr FILETIME kMostApart = 2 * 3600 * kFileTimeStepsPerSecond;
        const FILETIME now = file.stamp.lastWrite;
        return state == SongState::replaced && !isDisplaced() && now != 0 &&
               now + kMostApart < file.mark.lastWrite;
    }
    /// Something else has its place, and its user may mean either.
    bool isDisplaced() const { return state == SongState::replaced && !foundAt.empty(); }
    /// For a folder of which nothing is left, that of its songs.
    SongState stateOfAll() const {
        if (!isFolder || isMissing() || hasSongs) return state;
        const auto expected = std::ranges::find_if(
            missing, [](const Content& file) { return file.state != SongState::takenOut; });
        return expected == missing.end() ? SongState::emptied : expected->state;
    }
    /// Whether its texts were typed for what has its place while it is `replaced`.
    bool hasTextsOf(const SongMark& there) const { return there && songOfTexts == there.sample; }
    /// Empty where that is only the name of its file.
    std::u16string ownTitle() const {
        const std::u16string title = texts.shown(false).title;
        return title == shownName(withExtension(path, u"")) ? u"" : title;
    }
    /// For a file of the row in that state, or for the row itself.
    MissingSong missingSong(const std::u16string& song, SongState songState) const {
        return {song, songState, isGone(songState) ? silentDisk : u"",
                songState == SongState::taken ? ownTitle() : u"",
                songState == SongState::gone && isUnplugged};
    }
    ChosenSong chosen() const { return {path, file.mark.sample}; }
    FoundSong asFound() const { return {chosen(), foundAt, markThere, markFound}; }
    /// For the question about the folder that was added.
    FoundSong asExchanged() const { return {chosen(), added.path, file.mark, added.mark}; }
    /// Those whose places hold something else by now: its own, or some in its folder.
    FoundSongs replacedSongs() const {
        if (state == SongState::replaced) return {asFound()};
        FoundSongs songs;
        for (const Content& song : missing) {
            if (song.state == SongState::replaced)
                songs.insert({.song = song.chosen(), .there = song.there});
        }
        return songs;
    }
    bool isReady() const { return stateOfAll() == SongState::there; }
    bool hasFile() const { return !path.empty() && !isFolder && !isMissing(); }
};

/// Why a file is not in the list.
struct Problem {
    std::u16string path;
    HRESULT code;
    // As those of a MissingSong
    std::u16string silentDisk{};
    std::u16string title{};
    bool isUnplugged = false;

    friend bool operator==(const Problem&, const Problem&) = default;
};
using Problems = std::vector<Problem>;

}  // namespace tovan::brantor
