#include "launcher/panes/quick_find/quick_find_music.h"

#include <gtest/gtest.h>

#include "launcher/foundation/places.h"
#include "launcher/panes/quick_find/task_quick_find.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/song_files.h"
#include "platform/system/paths.h"
#include "platform/testing/wait_until.h"

namespace tovan::launcher {
namespace {

TaskQuickFind& findPane() {
    return dynamic_cast<TaskQuickFind&>(*findQuickFindPane());
}

std::size_t knownSongs() {
    return findPane().finder().list().library().cache().files().size();
}

TEST(QuickFindMusic, WhatASearchHasFoundOutlastsAProgramThatIsClosedBeforeItsEnd) {
    constexpr int kSongs = 5'000;
    const TemporaryFolder music;
    for (int song = 0; song < kSongs; ++song) {
        const std::string name = std::to_string(song % 50) + '/' + std::to_string(song) + ".mp3";
        music.write(name, id3v2({std::to_string(song)}) + mp3Frames(0.1));
    }
    std::size_t found = 0;
    {
        RunningLauncher launcher;
        findPane().setScanEntireSystem(false);
        findPane().SetScanPath(music.path(u""));
        findPane().ShowSettings();
        ASSERT_TRUE(waitUntil([&] { return launcher.desktop.passTime(1), knownSongs() > 0; }));
        found = knownSongs();
    }
    {
        RunningLauncher launcher;
        EXPECT_TRUE(waitUntil([&] { return launcher.desktop.passTime(5), knownSongs() >= found; }));
    }
    std::filesystem::remove(toHostPath(GetAppDataFolder() + u"\\sndfind.dat"));
}

}  // namespace
}  // namespace tovan::launcher
