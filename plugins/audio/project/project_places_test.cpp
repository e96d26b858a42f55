#include "plugins/audio/project/project_places.h"

#include <gtest/gtest.h>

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
        for (const char* top : {"ida", "eva", "Stick"}) removeTree(disk.host() / top);
        disk.write("song.mp3", "the song");
        const SongMark mark = markOf(disk.path(u"song.mp3"));
        for (const std::string& folder : each.songs) disk.write(folder + "/a.mp3", "the song");
        for (const std::string& folder : each.others) disk.write(folder + "/a.mp3", "old");
        const std::u16string before = disk.path(u"ida\\Musik\\Fest\\Ball");
        const std::u16string song = joinPath(before, u"a.mp3");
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
        EXPECT_EQ(questions, each.answer == Case::notAsked ? 0 : 1);
        const std::u16string songNow = fromHostPath((disk.host() / each.now / "a.mp3").native());
        EXPECT_EQ(toUtf8(rows[0].path), toUtf8(songNow));
        EXPECT_EQ(toUtf8(rows[1].path), toUtf8(parentFolder(songNow)));
        EXPECT_EQ(toUtf8(rows[1].contents[0].source), toUtf8(songNow));
        EXPECT_EQ(toUtf8(rows[2].contents[0].source), toUtf8(songNow));
        EXPECT_TRUE(questions == 0 || isFileOf(rows[0].file.mark, songNow)) << "nobody asks again";
    }
}

TEST(ProjectPlaces, NoBackupTakesThePlaceOfADiskThatIsThere) {
    const TemporaryFolder disk;
    for (const char* file : {"Stick/Listen/mix.zembo", "Kopie/Listen/mix.zembo", "Kopie/a.mp3"})
        disk.write(file, "some bytes");
    const std::u16string song = disk.path(u"Stick\\a.mp3");
    std::vector<Track> rows{{.path = song, .file = {.mark = markOf(disk.path(u"Kopie\\a.mp3"))}}};
    const auto open = [&] {
        followProject(rows, {disk.path(u"Stick\\Listen")}, {disk.path(u"Kopie\\Listen")}, {});
        return rows[0].path;
    };
    EXPECT_EQ(open(), song) << "it was deleted";
    removeTree(disk.host() / "Stick");
    EXPECT_EQ(open(), disk.path(u"Kopie\\a.mp3"));
}

TEST(ProjectPlaces, AnOlderFileOfTheSameSizeIsNoCopy) {
    using std::chrono::hours;
    const TemporaryFolder disk;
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
    std::ofstream(stick.content() / "a.mp3") << "the song";
    const SongMark mark = markOf(home.path(u"Copy\\a.mp3"));
    const std::u16string before =
        fromHostPath("/media/nobody" + stick.content().native().substr(sizeof("/dev") - 1));
    const auto placeWith = [&](const std::u16string& now) {
        std::vector<Track> rows{{.path = joinPath(before, u"a.mp3"), .file = {.mark = mark}}};
        followProject(rows, {joinPath(before, u"Lists")}, {joinPath(now, u"Lists")}, {});
        return parentFolder(rows[0].path);
    };
    EXPECT_EQ(placeWith(home.path(u"Copy")), before);
    const std::u16string elsewhere = fromHostPath(stick.content().native());
    EXPECT_EQ(placeWith(elsewhere), elsewhere);
}

}  // namespace
}  // namespace tovan::brantor
