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
    int answers = 0;
    FolderSpace room([&] { ++answers; });
    const auto measured = [&] {
        const int before = answers;
        room.at(home.path(u"Nas"));
        EXPECT_TRUE(waitUntil([&] { return MessageLoop::pump(0) && answers > before; }));
        return room.at(home.path(u"Nas"));
    };
    EXPECT_TRUE(measured());
    for (const bool leavesFolder : {true, false}) {
        nas.unplug(leavesFolder);
        EXPECT_FALSE(measured());
        nas.plugIn();
        EXPECT_TRUE(measured());
    }
}

}  // namespace
}  // namespace tovan::launcher
