/*
 * Lets a second process take a drive letter and hold it until it is killed, and checks what this
 * process sees before and after.
 */
#include "engine/disclib/drive_locks.h"

#include <gtest/gtest.h>

#include <atomic>

#include "platform/system/shared_objects.h"
#include "platform/testing/other_process.h"
#include "platform/testing/wait_until.h"

namespace tovan::engine {
namespace {

TEST(DriveLocks, TellWhichProgramHasADriveUntilItEnds) {
    const DriveLocks& locks = DriveLocks::library();
    ASSERT_TRUE(locks);
    {
        // Here the other process says whether it has got the drive.
        SharedMemory told(u"drive locks test", 1);
        // Zero means no answer yet, which is why both answers below differ from it.
        const std::atomic_ref<std::byte> state(told.bytes()[0]);
        constexpr std::byte kLocked{1}, kRefused{2};
        OtherProcess other([&] {
            state = locks.lock(u'R', u"Other program") ? kLocked : kRefused;
            while (true) std::this_thread::sleep_for(std::chrono::seconds(1));
            return true;
        });
        ASSERT_TRUE(waitUntil([&] { return state != std::byte(); }));
        ASSERT_EQ(state, kLocked);
        EXPECT_EQ(locks.holder(u'R'), u"Other program");
        EXPECT_FALSE(locks.lock(u'R', u"Mine"));
        // A killed process never gets to unlock, so what follows shows that its end alone frees
        // the drive.
        other.kill();
    }
    EXPECT_EQ(locks.holder(u'R'), std::nullopt);
    EXPECT_TRUE(locks.lock(u'R', u"Mine"));
    // A lock of one's own names no holder.
    EXPECT_EQ(locks.holder(u'R'), std::nullopt);
    locks.unlock(u'R');
}

}  // namespace
}  // namespace tovan::engine
