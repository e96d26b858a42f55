#include "plugins/audio/project/moved_music.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::brantor {
namespace {

TEST(MovedMusic, IsFoundAtItsPlaceInTodaysFolders) {
    const TemporaryFolder disk;
    for (const char* song : {"homes/ida/Musik/Pop/a.mp3", "homes/ida/Musik/b.mp3",
                             "homes/ida/Downloads/c.mp3", "stick/b.mp3"}) {
        disk.write(song, "");
    }
    const UserFolders today{disk.path(u"homes\\ida"), disk.path(u"homes\\ida\\Musik")};
    const std::u16string_view cases[][2] = {
        // Still there
        {u"stick\\b.mp3", u"stick\\b.mp3"},
        // The music folder has another name
        {u"homes\\ida\\Music\\Pop\\a.mp3", u"homes\\ida\\Musik\\Pop\\a.mp3"},
        // and the home, or its place, too
        {u"homes\\ida.old\\Music\\b.mp3", u"homes\\ida\\Musik\\b.mp3"},
        {u"old disk\\ida\\Downloads\\c.mp3", u"homes\\ida\\Downloads\\c.mp3"},
        // Another song of that name is none that has moved
        {u"homes\\ida\\Downloads\\b.mp3", u"homes\\ida\\Downloads\\b.mp3"},
        {u"other stick\\b.mp3", u"other stick\\b.mp3"},
        {u"homes\\ida\\Music\\gone.mp3", u"homes\\ida\\Music\\gone.mp3"},
    };
    for (const auto& [named, found] : cases) {
        EXPECT_EQ(presentPathOf(disk.path(named), today), disk.path(found)) << toUtf8(named);
    }
}

}  // namespace
}  // namespace tovan::brantor
