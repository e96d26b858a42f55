#include "platform/display/sleep_watch.h"

#include <gtest/gtest.h>

#include "platform/testing/login_manager.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/testing/test_window.h"

namespace tovan::display {
namespace {

TEST(SleepWatch, TellsWindowsBeforeTheMachineSleeps) {
    LoginManager manager;
    std::vector<WPARAM> events;
    TestWindow window({}, [&](const MSG& message) -> Answer {
        if (message.message == WM_POWERBROADCAST) events.push_back(message.wparam);
        return passOn();
    });
    {
        const SleepWatch watch(WindowThread::current().queue().shared_from_this());
        ASSERT_TRUE(MessageLoop::runUntil([&] { return events.size() == 2; }));
    }
    EXPECT_EQ(events, (std::vector<WPARAM>{PBT_APMSUSPEND, PBT_APMRESUMEAUTOMATIC}));
    EXPECT_TRUE(manager.released());
}

}  // namespace
}  // namespace tovan::display
