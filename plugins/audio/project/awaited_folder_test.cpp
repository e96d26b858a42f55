/*
 * Lets a folder fall asleep in a temporary tree and checks what findMovedFiles and followProject
 * then write into a track. Each test takes the song's mark while its file can still be read, then
 * moves or deletes the file where the case needs it, and creates the SleepingDisk last. The
 * results are read from the track itself: its path, its state and the disk that may still have it.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "platform/base/path_text.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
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
    // The mark comes from the file as it lies there now, so this has to run before a test renames
    // the file.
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
    // A mark without this number cannot show that the renamed file is the very same one.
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
    // The project lay beside its song in Party and is in the silent folder today, so music that
    // came along would have to be there too.
    const SongPlaces then{disk.path(u"home\\Music\\Party"), today.home, today.music};
    const SleepingDisk nas(disk.host() / "home/Nas");
    followProject({&song, 1}, then, today, [] { return true; }, {});
    EXPECT_TRUE(song.followed.path.empty());
    EXPECT_EQ(song.path, before);
}

/// Beside the place of one that was unplugged.
TEST_F(AwaitedFolder, IsBlamedOnlyForWhatItMayHave) {
    const std::filesystem::path disks = runtimeFolder() / "gvfs";
    // What lies in the home is on no disk that comes and goes.
    const std::string home = std::getenv("HOME");
    setenv("HOME", toHostPath(today.home).c_str(), 1);
    const struct {
        const char* asleep;
        bool mayBeIt;
    } cases[] = {{"NAS", false}, {"STICK1", true}};
    for (const auto& [asleep, mayBeIt] : cases) {
        SCOPED_TRACE(asleep);
        std::filesystem::create_directories(disks / asleep);
        std::filesystem::create_directories(disks / "STICK");
        std::ofstream(disks / "STICK/a.mp3") << "a song";
        const std::u16string path = fromHostPath((disks / "STICK/a.mp3").native());
        Track song{.path = path, .file = {.mark = markOf(path)}};
        std::filesystem::remove_all(disks / "STICK");
        {
            // Gone again before its folder is removed below.
            const SleepingDisk other(disks / asleep);
            findMovedFiles({&song, 1}, today, std::chrono::seconds(1), {}, std::chrono::seconds(1));
        }
        EXPECT_EQ(song.path, path);
        EXPECT_EQ(song.state, SongState::gone);
        EXPECT_EQ(song.isUnplugged, !mayBeIt);
        EXPECT_EQ(song.silentDisk, mayBeIt ? fromHostPath((disks / asleep).native()) : u"");
        std::filesystem::remove_all(disks / asleep);
    }
    // The environment belongs to the whole process, and later tests would otherwise get this home.
    setenv("HOME", home.c_str(), 1);
}

}  // namespace
}  // namespace tovan::brantor
