#include "plugins/audio/project/song_search.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::brantor {
namespace {

using Signature = AudioProjectFile::Signature;

struct SongSearch : testing::Test {
    /// Where a song is found that had this content.
    std::u16string found(std::u16string_view path, const std::string& content) const {
        disk.write("original", content);
        const SongMark mark = content.empty() ? SongMark() : markOf(disk.path(u"original"));
        return withPresentPaths({Signature::jukebox, {{disk.path(path), u"\\a", mark}}}, today)
            .entries.front()
            .first;
    }

    const TemporaryFolder disk;
    const SongPlaces today{disk.path(u"stick 2\\Anna 2026"), disk.path(u"homes\\ida"),
                           disk.path(u"homes\\ida\\Musik")};
};

TEST_F(SongSearch, FindsTheVeryFileAtItsPlaceInTodaysFolders) {
    for (const char* song :
         {"homes/ida/Musik/Pop/a.mp3", "homes/ida/Musik/b.mp3", "homes/ida/Downloads/c.mp3",
          "homes/ida/Musik/Track 01.mp3", "stick/b.mp3", "stick 2/Anna 2026/Live/d.mp3",
          "stick 2/Songs/e.mp3", "homes/ida/Musik/Lanterns/Live 2020/f.mp3",
          "homes/ida/Musik/Lanterns/Live/f.mp3", "homes/ida/Musik/Lanterns/Live/g.mp3"}) {
        disk.write(song, song);
    }
    disk.write("stick 2/Anna 2026/Track 01.mp3", "Anna's");
    struct {
        std::u16string_view named;
        std::string content;
        std::u16string_view found;
    } const cases[] = {
        // Still there, whatever its user has made of it
        {u"stick\\b.mp3", "before it was edited", u"stick\\b.mp3"},
        // The music folder has another name
        {u"homes\\ida\\Music\\Pop\\a.mp3", "homes/ida/Musik/Pop/a.mp3",
         u"homes\\ida\\Musik\\Pop\\a.mp3"},
        // and the home, or its place, too
        {u"homes\\ida.old\\Music\\b.mp3", "homes/ida/Musik/b.mp3", u"homes\\ida\\Musik\\b.mp3"},
        {u"old disk\\ida\\Downloads\\c.mp3", "homes/ida/Downloads/c.mp3",
         u"homes\\ida\\Downloads\\c.mp3"},
        // The project's folder, or the disk that it is on
        {u"homes\\ida\\Anna\\Track 01.mp3", "Anna's", u"stick 2\\Anna 2026\\Track 01.mp3"},
        {u"stick 1\\Anna\\Live\\d.mp3", "stick 2/Anna 2026/Live/d.mp3",
         u"stick 2\\Anna 2026\\Live\\d.mp3"},
        {u"stick 1\\Songs\\e.mp3", "stick 2/Songs/e.mp3", u"stick 2\\Songs\\e.mp3"},
        // Its album or its artist, and another album has that name now
        {u"homes\\ida\\Musik\\Lanterns\\Live\\f.mp3", "homes/ida/Musik/Lanterns/Live 2020/f.mp3",
         u"homes\\ida\\Musik\\Lanterns\\Live 2020\\f.mp3"},
        {u"homes\\ida\\Musik\\The Lanterns\\Live\\g.mp3", "homes/ida/Musik/Lanterns/Live/g.mp3",
         u"homes\\ida\\Musik\\Lanterns\\Live\\g.mp3"},
        // Another song of that name, and one that could be any
        {u"homes\\ida\\Berta\\Track 01.mp3", "Berta's", u"homes\\ida\\Berta\\Track 01.mp3"},
        {u"homes\\ida\\Music\\b.mp3", "", u"homes\\ida\\Music\\b.mp3"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(found(each.named, each.content), disk.path(each.found)) << toUtf8(each.named);
    }
}

TEST_F(SongSearch, LetsFoldersGoWithTheirSongs) {
    disk.write("stick 2/Anna 2026/Live/a.mp3", "a");
    disk.write("stick 2/Berta/b.mp3", "another");
    const SongMark mark = markOf(disk.path(u"stick 2\\Anna 2026\\Live\\a.mp3"));
    const AudioProjectFile present =
        withPresentPaths({Signature::jukebox,
                          {{disk.path(u"Anna"), u"\\Anna"},
                           {u"", u"\\Anna\\Live"},
                           {disk.path(u"Anna\\Live\\a.mp3"), u"\\Anna\\Live\\a.mp3", mark},
                           {disk.path(u"Berta"), u"\\Berta"},
                           {disk.path(u"Berta\\b.mp3"),
                            u"\\Berta\\b.mp3",
                            {mark.bytes, mark.sampleEnd, mark.sample + 1}}}},
                         today);
    EXPECT_EQ(present.entries[0].first, disk.path(u"stick 2\\Anna 2026"));
    EXPECT_EQ(present.entries[1].first, u"");
    EXPECT_EQ(present.entries[2].first, disk.path(u"stick 2\\Anna 2026\\Live\\a.mp3"));
    EXPECT_EQ(present.entries[3].first, disk.path(u"Berta"));
    EXPECT_EQ(present.entries[4].first, disk.path(u"Berta\\b.mp3"));
}

}  // namespace
}  // namespace tovan::brantor
