#include "platform/display/sleep_watch.h"

#include <gtest/gtest.h>

#include "platform/testing/login_manager.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/session_change.h"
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

TEST(SleepWatch, TellsWindowsWhenTheScreenGoesToAnotherSession) {
    const SystemBusStandIn bus([toTell = 2](sd_bus_message* call) mutable {
        constexpr char kPath[] = "/org/freedesktop/login1/session/_32";
        if (sd_bus_message_is_method_call(call, nullptr, "GetSession")) {
            sd_bus_reply_method_return(call, "o", kPath);
            return;
        }
        // The watch asks for its delay again after each message, so also once it listens.
        sd_bus_reply_method_errno(call, EPERM, nullptr);
        if (toTell-- > 0) {
            sd_bus_emit_signal(sd_bus_message_get_bus(call), kPath,
                               "org.freedesktop.DBus.Properties", "PropertiesChanged", "sa{sv}as",
                               "org.freedesktop.login1.Session", 2, "State", "s", "online",
                               "Active", "b", 0, 0);
        }
    });
    bool left = false;
    TestWindow window({}, [&](const MSG& message) -> Answer {
        left |= message.message == WM_WTSSESSION_CHANGE && message.wparam == WTS_CONSOLE_DISCONNECT;
        return passOn();
    });
    const SleepWatch watch(WindowThread::current().queue().shared_from_this());
    EXPECT_TRUE(MessageLoop::runUntil([&] { return left; }));
}

}  // namespace
}  // namespace tovan::display
