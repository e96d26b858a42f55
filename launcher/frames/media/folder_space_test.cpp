/*
 * Checks that the room reported for a folder is that of the disk mounted there, and that it
 * vanishes and returns with that disk. Skipped where no second disk exists.
 */
#include "launcher/frames/media/folder_space.h"

#include <gtest/gtest.h>

#include "platform/testing/second_disk.h"
#include "platform/testing/wait_until.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

TEST(FolderSpace, IsThatOfTheChosenDiskAlone) {
    const MemoryDesktop desktop;
    const TemporaryFolder home;
    const SecondDisk nas(home.host() / "Nas");
    if (!nas.isAnother()) GTEST_SKIP() << "there is no second disk";
    FolderSpace room([] {});
    // An answer may still be of what was there before.
    const auto becomes = [&](const bool known) {
        return waitUntil([&] {
            // Answers come through the message loop, so each try pumps it before asking again.
            MessageLoop::pump(0);
            return room.at(home.path(u"Nas")).has_value() == known;
        });
    };
    EXPECT_TRUE(becomes(true));
    // Once the empty mount folder stays behind, once it goes too; neither may yield the space of
    // the disk below.
    for (const bool leavesFolder : {true, false}) {
        nas.unplug(leavesFolder);
        EXPECT_TRUE(becomes(false));
        nas.plugIn();
        EXPECT_TRUE(becomes(true));
    }
}

}  // namespace
}  // namespace tovan::launcher
