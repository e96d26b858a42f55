/*
 * Checks on a stopped clock that a DiskLook held for five seconds puts its path into its own job's
 * awaited state, and that the path goes again once the look is destroyed.
 */
#include "outside/recorder/base/progress.h"

#include <gtest/gtest.h>

#include "platform/window/memory_desktop.h"

namespace tovan::recorder {
namespace {

TEST(Progress, NamesTheFileWhoseDiskKeepsThisJobWaitingAndNoOther) {
    MemoryDesktop desktop;
    desktop.stopClock();
    const Progress recording;
    const Progress other;
    {
        const DiskLook asleep(recording.looks(), "/srv/nas/song.flac");
        EXPECT_EQ(recording.state().awaited, u"") << "any disk may take a moment";
        desktop.passTime(5000);
        // Begun after the clock moved, so it has waited no time yet.
        const DiskLook quick(other.looks(), "/srv/nas/other.flac");
        EXPECT_EQ(recording.state().awaited, u"C:\\srv\\nas\\song.flac");
        EXPECT_EQ(other.state().awaited, u"");
    }
    EXPECT_EQ(recording.state().awaited, u"");
}

}  // namespace
}  // namespace tovan::recorder
