/*
 * Opens projects whose folders have moved, with real files in temporary folders, and checks which
 * songs their rows lead to afterwards. Marks are read from files on the disk, which may then be
 * renamed, deleted or rewritten before followProject() gets the folders of then and of today. Its
 * findings go into `followed` or, for rows without a path, into the sources of their contents.
 * Where the path of a row is checked, findMovedFiles() has to run after it, since followProject()
 * itself leaves that path as it was. The callback plays the user, and in several tests it also
 * records that there was a question.
 */
#include "plugins/audio/project/project_places.h"

#include <gtest/gtest.h>

#include <chrono>
#include <map>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/testing/second_disk.h"
#include "plugins/audio/project/song_search.h"

namespace tovan::brantor {
namespace {

/// A project beside its music, both as a folder and as songs of their own, is opened elsewhere.
TEST(ProjectPlaces, AreThoseOfTodayWhereverTheProjectHasCome) {
    const TemporaryFolder disk;
    const SongPlaces then{disk.path(u"ida\\Musik\\Fest"), disk.path(u"ida"),
                          disk.path(u"ida\\Musik")};
    struct Case {
        const char* name;
        /// Of the song as it was, in the order in which it was copied, and of another one.
        std::vector<std::string> songs;
        // These hold "old" instead of "the song" under the same name, a.mp3, so a place that is
        // right by its name alone can still be told from one that has the song.
        std::vector<std::string> others;
        SongPlaces today;
        /// From here on, what was "ida/Musik/Fest/Ball/a.mp3".
        const char* now;
        /// Which one is meant, where its user is asked.
        enum { notAsked, beside, before } answer = notAsked;
    } const cases[] = {
        {"as it was", {"ida/Musik/Fest/Ball"}, {}, then, "ida/Musik/Fest/Ball"},
        {"copied with its music, which was edited there or here",
         {"Stick/Fest/Ball"},
         {"ida/Musik/Fest/Ball"},
         {disk.path(u"Stick\\Fest"), then.home, then.music},
         "Stick/Fest/Ball",
         Case::beside},
        {"opened in a backup, and edited since that",
         {"Stick/Fest/Ball"},
         {"ida/Musik/Fest/Ball"},
         {disk.path(u"Stick\\Fest"), then.home, then.music},
         "ida/Musik/Fest/Ball",
         Case::before},
        {"copied with its music, which is still there",
         {"ida/Musik/Fest/Ball", "Stick/Fest/Ball"},
         {},
         {disk.path(u"Stick\\Fest"), then.home, then.music},
         "Stick/Fest/Ball"},
        {"copied alone",
         {"ida/Musik/Fest/Ball"},
         {},
         {disk.path(u"Stick\\Fest"), then.home, then.music},
         "ida/Musik/Fest/Ball"},
        {"copied to a folder with other music",
         {"ida/Musik/Fest/Ball"},
         {"Stick/Fest/Ball"},
         {disk.path(u"Stick\\Fest"), then.home, then.music},
         "ida/Musik/Fest/Ball",
         Case::before},
        {"its folder was renamed",
         {"ida/Musik/Fest 2026/Ball"},
         {},
         {disk.path(u"ida\\Musik\\Fest 2026"), then.home, then.music},
         "ida/Musik/Fest 2026/Ball"},
        {"the music folder has another name",
         {"ida/Music/Fest/Ball"},
         {},
         {then.project, then.home, disk.path(u"ida\\Music")},
         "ida/Music/Fest/Ball"},
        {"the home was moved",
         {"eva/Musik/Fest/Ball"},
         {},
         {{}, disk.path(u"eva"), disk.path(u"eva\\Musik")},
         "eva/Musik/Fest/Ball"},
        {"opened by somebody who has another folder of that name",
         {},
         {"eva/Musik/Fest/Ball"},
         {{}, disk.path(u"eva"), disk.path(u"eva\\Musik")},
         "ida/Musik/Fest/Ball"},
        {"nowhere", {}, {}, then, "ida/Musik/Fest/Ball"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        // One temporary folder serves all cases, so what the last one wrote has to go first.
        // Otherwise its copies would count as music that has come along.
        for (const char* top : {"ida", "eva", "Stick"}) removeTree(disk.host() / top);
        disk.write("song.mp3", "the song");
        // The mark can only be read from a file that exists, so the song is written once at the
        // top of the disk, under a name that no case uses, and is deleted before the copies are
        // made.
        SongMark mark = markOf(disk.path(u"song.mp3"));
        // It was in none that is there.
        mark.folder = 0;
        std::filesystem::remove(disk.host() / "song.mp3");
        for (const std::string& folder : each.songs) disk.write(folder + "/a.mp3", "the song");
        for (const std::string& folder : each.others) disk.write(folder + "/a.mp3", "old");
        const std::u16string before = disk.path(u"ida\\Musik\\Fest\\Ball");
        const std::u16string song = joinPath(before, u"a.mp3");
        // The same song in the three ways in which a project can know it: as a row of its own, in
        // a folder that has a path, and in one without a path. The last takes another way through
        // the code, as followContents() looks for its songs one by one, while the other two are
        // followed as rows.
        std::vector<Track> rows{
            {.path = song, .file = {.mark = mark}, .name = u"a.mp3"},
            {.path = before,
             .isFolder = true,
             .name = u"Ball",
             .contents = {{.place = u"a.mp3", .source = song, .mark = mark}}},
            {.isFolder = true, .contents = {{.place = u"a.mp3", .source = song, .mark = mark}}}};
        int questions = 0;
        followProject(rows, then, each.today, [&] {
            ++questions;
            return each.answer == Case::beside;
        });
        findMovedFiles(rows, each.today);
        // A question needs music in both places that differs. "Copied alone" has nothing beside
        // the project, and in "the home was moved" today's project folder is empty, so that
        // placeOf() finds no place there and the music folder decides instead: Musik has the same
        // name in both, so withAllAround() goes up to "ida" and "eva".
        EXPECT_EQ(questions, each.answer == Case::notAsked ? 0 : 1);
        const std::u16string songNow = fromHostPath((disk.host() / each.now / "a.mp3").native());
        EXPECT_EQ(toUtf8(rows[0].path), toUtf8(songNow));
        EXPECT_EQ(toUtf8(rows[1].path), toUtf8(parentFolder(songNow)));
        EXPECT_EQ(toUtf8(rows[1].contents[0].source), toUtf8(songNow));
        EXPECT_EQ(toUtf8(rows[2].contents[0].source), toUtf8(songNow));
        // After an answer, choosePresent() replaces the mark by that of the file that is meant. If
        // the old mark stayed, the two folders would still differ from it when the project is
        // opened next.
        EXPECT_TRUE(questions == 0 || isFileOf(rows[0].file.mark, songNow)) << "nobody asks again";
    }
}

/// Two songs, and a folder that has both. The first is as it was in the folder of today, so only
/// the second tells whether that has the music that is meant.
TEST(ProjectPlaces, NoOtherVersionOfASongIsTakenUnasked) {
    enum Before { isThere, isAway, isGone, isRenamed };
    // What becomes of a song: `before` leaves it at its old path with nothing offered, `today`
    // takes it from the new folder, `offered` keeps the old path but names a copy, and `asked`
    // means that the callback was called and the path has not changed.
    enum Outcome { before, today, offered, asked };
    const struct Row {
        const char* name;
        bool isBesideProject;
        Before folder;
        // By what has the second song's name today
        Outcome itself;
        Outcome another;
        Outcome nothing;
    } table[] = {
        {"beside the project, as before", true, isThere, today, asked, asked},
        {"beside the project, the disk from before is away", true, isAway, today, offered, before},
        {"beside the project alone", true, isGone, today, offered, before},
        {"beside the project, in the very folder", true, isRenamed, today, today, before},
        {"in the music folder, as before", false, isThere, before, before, before},
        // It may be a backup.
        {"in the music folder, the disk from before is away", false, isAway, offered, before,
         before},
        {"in the music folder alone", false, isGone, today, offered, before},
    };
    std::string sound;
    // Gives 8192 bytes that follow from their position, with just the low eight bits kept: place
    // 100 gives 10000 >> 4 = 625, which becomes 113. The versions below are made from it, so that
    // they share much of their content: one lacks the last 1192 bytes, another has ten more in
    // front.
    for (unsigned place = 0; place < 8192; ++place) sound += static_cast<char>(place * place >> 4);
    const struct {
        const char* name;
        Outcome Row::*outcome;
        std::string content;
        std::chrono::hours age{0};
    } versions[] = {{"itself", &Row::itself, sound},
                    {"older", &Row::another, sound, std::chrono::hours(30)},
                    {"cut", &Row::another, sound.substr(0, 7000)},
                    {"with other tags", &Row::another, "Other tags" + sound},
                    {"another song", &Row::another, "another song"},
                    {"nothing", &Row::nothing, ""}};
    for (const auto& row : table) {
        for (const auto& version : versions) {
            SCOPED_TRACE(std::string(row.name) + ": " + version.name);
            const TemporaryFolder disk;
            disk.write("Old/Fest/Ball/a.mp3", "the first");
            disk.write("Old/Fest/Ball/b.mp3", sound);
            // Has to come before the folder is renamed or removed below, while the files that the
            // project knew are still there to be read.
            const SongMark marks[] = {markOf(disk.path(u"Old\\Fest\\Ball\\a.mp3")),
                                      markOf(disk.path(u"Old\\Fest\\Ball\\b.mp3"))};
            if (row.folder == isRenamed) {
                // Some disks don't tell it from others.
                if (marks[0].folder == 0) continue;
                // A renamed folder remains the very folder, where a song is known by its name
                // whatever it holds. So b.mp3 is removed and written anew below: this is the one
                // row of the table in which another version is taken without a question.
                std::filesystem::rename(disk.host() / "Old", disk.host() / "New");
                std::filesystem::remove(disk.host() / "New/Fest/Ball/b.mp3");
            } else if (row.folder != isThere) {
                removeTree(disk.host() / "Old");
            }
            // The first song is the same in all versions, so hasMusic() finds something of the
            // project in the new folder even if the second is missing or different. What happens
            // to the second is then decided by its own mark.
            disk.write("New/Fest/Ball/a.mp3", "the first");
            if (!version.content.empty()) {
                const std::filesystem::path song =
                    disk.write("New/Fest/Ball/b.mp3", version.content);
                const auto now = std::filesystem::last_write_time(song);
                // Sets "older" 30 hours back and leaves the time of the others as it is. Its bytes
                // are those of "itself", so the time is all that tells these two apart.
                std::filesystem::last_write_time(song, now - version.age);
            }
            // The path from before then names a mount that isn't there, which isReplaced() has to
            // take for an unplugged disk and not for a deleted folder. The marks are still those
            // of the real files in "Old".
            const std::u16string then =
                row.folder == isAway ? fromHostPath("/media/nobody/ABSENT") : disk.path(u"Old");
            const std::u16string now = disk.path(u"New");
            const std::u16string ball = joinPath(then, u"Fest\\Ball");
            const std::u16string a = joinPath(ball, u"a.mp3");
            const std::u16string b = joinPath(ball, u"b.mp3");
            const std::vector<Track::Content> songs{
                {.place = u"a.mp3", .source = a, .mark = marks[0]},
                {.place = u"b.mp3", .source = b, .mark = marks[1]}};
            std::vector<Track> rows{{.path = b, .file = {.mark = marks[1]}, .name = u"b.mp3"},
                                    {.path = ball, .isFolder = true, .contents = songs},
                                    {.isFolder = true, .contents = songs}};
            // Fills either the project's folder or the music folder and leaves the other empty on
            // both sides. The home is the same then and today, so placeOf() finds nothing by it.
            // Without a project folder, songsBefore() is empty, and no question can come up in
            // those rows of the table.
            const auto placesIn = [&](const std::u16string& top) {
                SongPlaces places{.home = disk.path(u"ida")};
                (row.isBesideProject ? places.project : places.music) = joinPath(top, u"Fest");
                return places;
            };
            bool isAsked = false;
            followProject(rows, placesIn(then), placesIn(now), [&] {
                isAsked = true;
                return false;
            });
            // The path is looked at first, since a song that has been taken from the new folder
            // counts as `today` in any case. The callback answers false, so after a question the
            // old place is the one that is meant.
            const auto outcomeOf = [&](const Track& each) {
                if (each.path.starts_with(now)) return today;
                if (isAsked) return asked;
                return each.hasCopy() ? offered : before;
            };
            const Outcome expected = row.*version.outcome;
            // It stays so, whoever looks again.
            for (int look = 0; look < 2; ++look) {
                findMovedFiles(rows, placesIn(now));
                EXPECT_EQ(outcomeOf(rows[0]), expected);
                // A folder without one of its songs is another version of that.
                EXPECT_EQ(outcomeOf(rows[1]), version.content.empty() ? row.another : expected);
                EXPECT_EQ(rows[2].contents[1].source.starts_with(now), expected == today);
            }
            // Its user has put that off, and saved the project here.
            std::vector<Track> saved{rows[0]};
            // Then and today are the same folder in this second opening, so there is nothing to
            // follow, and followRow() falls through to its last line, which hands back
            // `followed.path`. With `foundAt` cleared, the offer can only come from there.
            saved[0].followed = {rows[0].offeredPath()};
            saved[0].foundAt.clear();
            followProject(saved, placesIn(now), placesIn(now), [] { return false; });
            findMovedFiles(saved, placesIn(now));
            EXPECT_EQ(saved[0].foundAt, rows[0].foundAt);
        }
    }
}

/// In one of the folders, another song was put in between them, and those behind it renumbered.
TEST(ProjectPlaces, RenumberedSongsAreKnownByTheirSound) {
    using Files = std::map<std::string, std::string>;
    // In `renumbered`, "second" has gone from 2.wav to 3.wav because "another" took its number.
    // Going by names, Old/2.wav would lead to New/2.wav and so to the wrong song; by its sound, it
    // has to lead to New/3.wav.
    const Files asAdded{{"1.wav", "first"}, {"2.wav", "second"}, {"3.wav", "third"}};
    const Files renumbered{
        {"1.wav", "first"}, {"2.wav", "another"}, {"3.wav", "second"}, {"4.wav", "third"}};
    Files edited = renumbered;
    edited["1.wav"] = "louder";
    Files withBackup = edited;
    withBackup["1 old.wav"] = "first";
    enum Meant { notAsked, before, beside };
    const struct {
        const char* name;
        Files before;
        Files beside;
        Meant meant;
        std::vector<const char*> now;
        /// Where they are that others have displaced, of which their user is asked.
        std::vector<const char*> foundAt{"", "", ""};
    } cases[] = {
        {"in the copy", asAdded, renumbered, notAsked, {"New/1.wav", "New/3.wav", "New/4.wav"}},
        {"in the copy alone", {}, renumbered, notAsked, {"New/1.wav", "New/3.wav", "New/4.wav"}},
        {"in both", renumbered, renumbered, notAsked, {"New/1.wav", "New/3.wav", "New/4.wav"}},
        {"where one was edited", asAdded, edited, beside, {"New/1.wav", "New/3.wav", "New/4.wav"}},
        {"where one was edited beside its backup",
         asAdded,
         withBackup,
         beside,
         {"New/1.wav", "New/3.wav", "New/4.wav"},
         {"New/1 old.wav", "", ""}},
        {"in the old folder, which is meant",
         edited,
         asAdded,
         before,
         {"Old/1.wav", "Old/2.wav", "Old/3.wav"},
         {"", "Old/3.wav", "Old/4.wav"}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const TemporaryFolder disk;
        const auto put = [&](const std::string& folder, const Files& files) {
            for (const auto& [name, content] : files) disk.write(folder + "/" + name, content);
        };
        put("Old", asAdded);
        std::vector<Track> rows;
        Track folder{.isFolder = true};
        for (const auto& [name, content] : asAdded) {
            const std::u16string path = joinPath(disk.path(u"Old"), fromUtf8(name));
            rows.push_back({.path = path, .file = {.mark = markOf(path)}});
            folder.contents.push_back({.source = path, .mark = markOf(path)});
        }
        rows.push_back(folder);
        // The marks have been read by now, so the old folder is made anew with what it holds
        // today. With no files in `before`, it isn't made at all, and the music can only have come
        // along.
        removeTree(disk.host() / "Old");
        put("Old", each.before);
        put("New", each.beside);
        const SongPlaces today{disk.path(u"New")};
        Meant asked = notAsked;
        followProject(rows, {disk.path(u"Old")}, today, [&] {
            asked = each.meant;
            return each.meant == beside;
        });
        findMovedFiles(rows, today);
        EXPECT_EQ(asked, each.meant);
        for (std::size_t song = 0; song < asAdded.size(); ++song) {
            const auto pathOf = [&](const char* file) { return (disk.host() / file).native(); };
            EXPECT_EQ(toHostPath(rows[song].path), pathOf(each.now[song]));
            EXPECT_EQ(toHostPath(rows[song].foundAt),
                      *each.foundAt[song] ? pathOf(each.foundAt[song]) : "");
            EXPECT_EQ(toHostPath(rows.back().contents[song].source), pathOf(each.now[song]));
        }
    }
}

TEST(ProjectPlaces, NoBackupTakesThePlaceOfADiskThatIsThere) {
    const TemporaryFolder disk;
    for (const char* file : {"Stick/Listen/mix.zembo", "Kopie/Listen/mix.zembo", "Kopie/a.mp3"})
        disk.write(file, "some bytes");
    const std::u16string song = disk.path(u"Stick\\a.mp3");
    std::vector<Track> rows{{.path = song, .file = {.mark = markOf(disk.path(u"Kopie\\a.mp3"))}}};
    // A copy is another file in another folder.
    rows[0].file.mark.file = rows[0].file.mark.folder = 0;
    // The song lies beside "Listen", not in it, so it is found by way of the disk: both paths end
    // in "Listen", and withAllAround() goes up to "Stick" and "Kopie". The first time,
    // "Stick/Listen" is still there, and isReplaced() refuses the copy. No song is in the
    // project's folder, so the empty callback is never called.
    const auto open = [&] {
        followProject(rows, {disk.path(u"Stick\\Listen")}, {disk.path(u"Kopie\\Listen")}, {});
        findMovedFiles(rows, {disk.path(u"Kopie\\Listen")});
        return rows[0].path;
    };
    EXPECT_EQ(open(), song) << "it was deleted";
    removeTree(disk.host() / "Stick");
    EXPECT_EQ(open(), disk.path(u"Kopie\\a.mp3"));
}

TEST(ProjectPlaces, AnOlderFileOfTheSameSizeIsNoCopy) {
    using std::chrono::hours;
    const TemporaryFolder disk;
    // Makes both files anew and sets the backup `age` before the other, or after it if `age` is
    // negative. Content and size are equal, so the question depends on the time alone.
    const auto isAskedAfter = [&](hours age) {
        for (const char* song : {"Music/a.mp3", "Backup/a.mp3"}) disk.write(song, "the song");
        const auto saved = std::filesystem::last_write_time(disk.host() / "Music/a.mp3");
        std::filesystem::last_write_time(disk.host() / "Backup/a.mp3", saved - age);
        const std::u16string song = disk.path(u"Music\\a.mp3");
        std::vector<Track> rows{{.path = song, .file = {.mark = markOf(song)}}};
        bool isAsked = false;
        followProject(rows, {disk.path(u"Music")}, {disk.path(u"Backup")},
                      [&] { return isAsked = true; });
        return isAsked;
    };
    EXPECT_FALSE(isAskedAfter(hours(0)));
    EXPECT_FALSE(isAskedAfter(hours(-30))) << "it was copied without its time";
    EXPECT_TRUE(isAskedAfter(hours(30)));
}

TEST(ProjectPlaces, AnUnpluggedDiskIsMissedUnlessItIsMountedElsewhere) {
    const TemporaryFolder home;
    const SecondDisk stick(home.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    home.write("Copy/a.mp3", "the song");
    // The stream is a temporary, so it is closed at the end of this statement, and the song is
    // written before anything looks at it.
    std::ofstream(stick.content() / "a.mp3") << "the song";
    SongMark mark = markOf(home.path(u"Copy\\a.mp3"));
    mark.file = mark.folder = 0;
    // Puts the part after "/dev" below a mount that isn't there: "/dev/shm/x" would become
    // "/media/nobody/shm/x". As the names at the end stay the same, withAllAround() can go up to
    // "/dev", above the mount point "/dev/shm", which tells isReplaced() that the whole disk is
    // mounted elsewhere. "Copy" contains no mount point, so there the song stays missed.
    const std::u16string before =
        fromHostPath("/media/nobody" + stick.content().native().substr(sizeof("/dev") - 1));
    const auto placeWith = [&](const std::u16string& now) {
        std::vector<Track> rows{{.path = joinPath(before, u"a.mp3"), .file = {.mark = mark}}};
        followProject(rows, {joinPath(before, u"Lists")}, {joinPath(now, u"Lists")}, {});
        findMovedFiles(rows, {joinPath(now, u"Lists")});
        return parentFolder(rows[0].path);
    };
    EXPECT_EQ(placeWith(home.path(u"Copy")), before);
    const std::u16string elsewhere = fromHostPath(stick.content().native());
    EXPECT_EQ(placeWith(elsewhere), elsewhere);
}

}  // namespace
}  // namespace tovan::brantor
