#include "platform/display/end_of_session.h"

#include <gmock/gmock.h>

#include <csignal>

#include "platform/dialogs/message_box.h"
#include "platform/testing/wait_until.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/keys.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan::display {
namespace {

TEST(EndOfSession, WaitsForABusyWindowHoweverOftenTheSystemAsks) {
    const EndSignals ending(WindowThread::current().queue().shared_from_this());
    bool busy = true;
    int refusals = 0;
    std::vector<WPARAM> told;
    TestWindow other({}, [&](const MSG& message) -> Answer {
        if (message.message == WM_ENDSESSION) told.push_back(message.wparam);
        return passOn();
    });
    TestWindow recorder({}, [&](const MSG& message) -> Answer {
        if (message.message != WM_QUERYENDSESSION) return passOn();
        refusals += busy;
        return !busy;
    });
    raise(SIGTERM);
    raise(SIGTERM);
    ASSERT_TRUE(waitUntil([&] { return MessageLoop::pump(0) && refusals >= 2; }));
    busy = false;
    EXPECT_EQ(MessageLoop::run(), 0);
    EXPECT_THAT(told, testing::ElementsAre(true)) << "Before, nobody was told that it goes on.";
}

TEST(EndOfSession, LeavesTimeForAnAnswerAndThenCancelsTheQuestion) {
    MemoryDesktop desktop;
    InsistentEnd end(WindowThread::current().queue().shared_from_this());
    const TestWindow busy({}, [](const MSG& message) -> Answer {
        return message.message == WM_QUERYENDSESSION ? Answer(false) : passOn();
    });
    const auto answerAfter = [&](std::chrono::milliseconds wait) {
        desktop.then([&] {
            for (auto round = wait / InsistentEnd::kInterval; round > 0; --round) {
                end.ask();
                MessageLoop::pump(0);
            }
            if (wait <= InsistentEnd::kPatience) desktop.tap(VK_RETURN);
        });
        return MessageBox(busy, u"Insert the next disc.", {}, MB_OKCANCEL);
    };
    // Each question has its own time.
    EXPECT_EQ(answerAfter(InsistentEnd::kPatience), IDOK);
    EXPECT_EQ(answerAfter(InsistentEnd::kPatience), IDOK);
    EXPECT_EQ(answerAfter(InsistentEnd::kPatience + InsistentEnd::kInterval), IDCANCEL);
}

}  // namespace
}  // namespace tovan::display
