#include "plugins/audio/project/project_places.h"

#include <gtest/gtest.h>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/testing/temporary_folder.h"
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
        /// Of the song as it was, and of another one.
        std::vector<std::string> songs;
        std::vector<std::string> others;
        SongPlaces today;
        /// From here on, what was "ida/Musik/Fest/Ball/a.mp3".
        const char* now;
    } const cases[] = {
        {"as it was", {"ida/Musik/Fest/Ball"}, {}, then, "ida/Musik/Fest/Ball"},
        {"copied with its music, beside older takes",
         {"Stick/Fest/Ball"},
         {"ida/Musik/Fest/Ball"},
         {disk.path(u"Stick\\Fest"), then.home, then.music},
         "Stick/Fest/Ball"},
        {"copied with its music, which is still there",
         {"Stick/Fest/Ball", "ida/Musik/Fest/Ball"},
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
         "ida/Musik/Fest/Ball"},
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
        followProject(rows, then, each.today);
        const std::u16string songNow = fromHostPath((disk.host() / each.now / "a.mp3").native());
        EXPECT_EQ(toUtf8(rows[0].path), toUtf8(songNow));
        EXPECT_EQ(toUtf8(rows[1].path), toUtf8(parentFolder(songNow)));
        EXPECT_EQ(toUtf8(rows[1].contents[0].source), toUtf8(songNow));
        EXPECT_EQ(toUtf8(rows[2].contents[0].source), toUtf8(songNow));
    }
}

TEST(ProjectPlaces, NoBackupTakesThePlaceOfADiskThatIsThere) {
    const TemporaryFolder disk;
    for (const char* file : {"Stick/Listen/mix.zembo", "Kopie/Listen/mix.zembo", "Kopie/a.mp3"})
        disk.write(file, "some bytes");
    const std::u16string song = disk.path(u"Stick\\a.mp3");
    std::vector<Track> rows{{.path = song, .file = {.mark = markOf(disk.path(u"Kopie\\a.mp3"))}}};
    const auto open = [&] {
        followProject(rows, {disk.path(u"Stick\\Listen")}, {disk.path(u"Kopie\\Listen")});
        return rows[0].path;
    };
    EXPECT_EQ(open(), song) << "it was deleted";
    removeTree(disk.host() / "Stick");
    EXPECT_EQ(open(), disk.path(u"Kopie\\a.mp3"));
}

}  // namespace
}  // namespace tovan::brantor
