/*
 * Tests the watch against faked mounts and a desktop whose clock the test moves by hand. Each step
 * plugs in a list, lets five seconds pass and counts the calls of the callback.
 */
#include "launcher/frames/media/disk_watch.h"

#include <gtest/gtest.h>

#include "platform/testing/plugged_disks.h"
#include "platform/window/memory_desktop.h"

namespace tovan::launcher {
namespace {

TEST(DiskWatch, HearsOfThoseThatComeAndGoWhileSomebodyWantsToKnow) {
    MemoryDesktop desktop;
    const PluggedDisks disks;
    int changes = 0;
    DiskWatch watch([&] { ++changes; });
    const auto hears = [&](const std::vector<PluggedDisks::Mount>& mounts) {
        const int before = changes;
        disks.plugIn(mounts);
        desktop.passTime(5'000);
        return changes - before;
    };
    desktop.passTime(0);
    watch.follow(true);
    EXPECT_EQ(hears({{"A", "/media/ann/STICK"}}), 1);
    EXPECT_EQ(hears({{"B", "/media/ann/STICK"}}), 1) << "another of that name";
    EXPECT_EQ(hears({{"B", "/media/ann/STICK"}}), 0);
    watch.follow(false);
    EXPECT_EQ(hears({}), 0);
    watch.follow(true);
    // Exactly one call, though the stick also went away unheard while the watch rested.
    EXPECT_EQ(hears({{"A", "/media/ann/STICK"}}), 1);
}

}  // namespace
}  // namespace tovan::launcher
