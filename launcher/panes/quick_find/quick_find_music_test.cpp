/*
 * Checks that songs found by an unfinished scan are still known after the launcher has been closed
 * and started again. A file that cannot be opened for a while keeps the scan from ending.
 */
#include "launcher/panes/quick_find/quick_find_music.h"

#include <fcntl.h>
#include <gtest/gtest.h>

#include <csignal>

#include "launcher/foundation/places.h"
#include "launcher/panes/quick_find/task_quick_find.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/song_files.h"
#include "platform/system/paths.h"
#include "platform/testing/wait_until.h"

namespace tovan::launcher {
namespace {

CAudioListCtrl& musicList() {
    return dynamic_cast<TaskQuickFind&>(*findQuickFindPane()).finder().list();
}

std::size_t knownSongs() {
    return musicList().library().cache().files().size();
}

/// Whoever opens the file waits, as for a disk that sleeps: a lease lets nobody else in.
class SleepingFile {
  public:
    explicit SleepingFile(const std::filesystem::path& path) : file_(open(path.c_str(), O_RDWR)) {
        // The system signals the holder of a lease when somebody else opens the file, and SIGIO
        // would end the process by default.
        std::signal(SIGIO, SIG_IGN);
        EXPECT_EQ(fcntl(file_, F_SETLEASE, F_WRLCK), 0);
    }
    SleepingFile(const SleepingFile&) = delete;
    ~SleepingFile() { close(file_); }

  private:
    const int file_;
};

TEST(QuickFindMusic, WhatASearchHasFoundOutlastsAProgramThatIsClosedBeforeItsEnd) {
    constexpr std::size_t kSongs = 20;
    const TemporaryFolder music;
    const auto write = [&](const std::string& name) {
        return music.write(name, id3v2({name}) + mp3Frames(0.1));
    };
    // Each song lies in a folder of its own, 0 to 19. The sleeping file in nas is one more and is
    // not counted in kSongs.
    for (std::size_t song = 0; song < kSongs; ++song) write(std::to_string(song) + "/1.mp3");
    {
        // Declared before the launcher, so that it is destroyed after it and the file still sleeps
        // while the launcher closes.
        const SleepingFile sleeping(write("nas/1.mp3"));
        RunningLauncher launcher;
        auto& pane = dynamic_cast<TaskQuickFind&>(*findQuickFindPane());
        pane.setScanEntireSystem(false);
        pane.SetScanPath(music.path(u""));
        pane.ShowSettings();
        ASSERT_TRUE(
            waitUntil([&] { return launcher.desktop.passTime(5), knownSongs() == kSongs; }));
        // All 20 songs are known and the search still runs, so closing now interrupts it.
        ASSERT_TRUE(musicList().IsScanRunning());
    }
    {
        RunningLauncher launcher;
        // Nothing starts a scan here, so the songs come from the cache. There may be more than 20
        // if the sleeping file got in too.
        EXPECT_TRUE(
            waitUntil([&] { return launcher.desktop.passTime(5), knownSongs() >= kSongs; }));
    }
    // Otherwise the next launcher to start with this folder would load these songs.
    std::filesystem::remove(toHostPath(GetAppDataFolder() + u"\\sndfind.dat"));
}

}  // namespace
}  // namespace tovan::launcher
