#include <gtest/gtest.h>

#include "platform/base/path_text.h"
#include "platform/testing/sleeping_disk.h"
#include "plugins/audio/project/project_places.h"
#include "plugins/audio/project/song_search.h"

namespace tovan::brantor {
namespace {

/// A project was saved in a folder that keeps silent now, and its song lies elsewhere.
struct AwaitedFolder : testing::Test {
    AwaitedFolder() {
        for (const char* folder : {"home/Nas/Projects", "home/Music", "stick"})
            std::filesystem::create_directories(disk.host() / folder);
    }
    Track makeSong(const std::string& file) const {
        const std::u16string path = fromHostPath(disk.write(file, "a song").native());
        return {.path = path, .file = {.mark = markOf(path)}};
    }

    const TemporaryFolder disk;
    const SongPlaces today{disk.path(u"home\\Nas\\Projects"), disk.path(u"home"),
                           disk.path(u"home\\Music")};
};

TEST_F(AwaitedFolder, KeepsNobodyFromFindingASongElsewhere) {
    Track song = makeSong("stick/a.mp3");
    if (song.file.mark.file == 0) GTEST_SKIP() << "this disk does not tell its files apart";
    std::filesystem::rename(disk.host() / "stick/a.mp3", disk.host() / "home/Music/a.mp3");
    const SleepingDisk nas(disk.host() / "home/Nas");
    // No table of mounts tells that it is one.
    const PluggedDisks none;
    findMovedFiles({&song, 1}, today);
    EXPECT_EQ(song.path, disk.path(u"home\\Music\\a.mp3"));
    EXPECT_TRUE(nas.isAwaited());
}

TEST_F(AwaitedFolder, HasNoMusicThatCameAlongWithItsProject) {
    Track song = makeSong("home/Music/Party/a.mp3");
    const std::u16string before = song.path;
    const SongPlaces then{disk.path(u"home\\Music\\Party"), today.home, today.music};
    const SleepingDisk nas(disk.host() / "home/Nas");
    followProject({&song, 1}, then, today, [] { return true; }, {});
    EXPECT_TRUE(song.followed.path.empty());
    EXPECT_EQ(song.path, before);
}

}  // namespace
}  // namespace tovan::brantor
