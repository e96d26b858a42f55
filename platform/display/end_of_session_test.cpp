/*
 * Checks how a request to end deals with busy windows, open dialogs and a user who comes back. The
 * first test goes the whole way from a signal through the listening thread. The others call
 * EndRequest themselves and handle the messages after each call, so that many intervals pass
 * without real time.
 */
#include "platform/display/end_of_session.h"

#include <gmock/gmock.h>

#include <csignal>

#include "platform/dialogs/dialog.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/modal_run.h"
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
        // Counts refusals only, so that the wait below is over once the window has refused twice.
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

/// A window that is at work, and a request to end that it has refused.
struct RefusedEnd : testing::Test {
    // One call and one pump stand for one interval: 15 s are 30 rounds.
    void goOn(std::chrono::milliseconds time) {
        for (auto round = time / EndRequest::kInterval; round > 0; --round) {
            request.goOn();
            MessageLoop::pump(0);
        }
    }
    // MessageBox returns only when the box is closed, so both steps are handed over before it. If
    // the box is still open after `wait`, the second step answers IDOK; if the request has
    // cancelled it, the result is IDCANCEL.
    int answerAfter(std::chrono::milliseconds wait) {
        desktop.then([=, this] { goOn(wait); });
        desktop.then([] {
            if (const HWND box = ModalRun::openDialog()) EndDialog(box, IDOK);
        });
        return MessageBox(recorder, u"Insert the next disc.", {}, MB_OKCANCEL);
    }

    MemoryDesktop desktop;
    bool busy = true;
    std::vector<WPARAM> told;
    TestWindow recorder{{}, [this](const MSG& message) -> Answer {
                            if (message.message == WM_ENDSESSION) told.push_back(message.wparam);
                            return message.message == WM_QUERYENDSESSION ? Answer(!busy) : passOn();
                        }};
    EndRequest request{WindowThread::current().queue().shared_from_this()};
};

TEST_F(RefusedEnd, LeavesTimeForEachAnswerAndThenCancelsTheQuestion) {
    EXPECT_EQ(answerAfter(EndRequest::kTimeout), IDOK);
    // The second box gets its full time, though the request is old by now.
    EXPECT_EQ(answerAfter(EndRequest::kTimeout), IDOK);
    // The 31st round is the first to exceed the limit of 30.
    EXPECT_EQ(answerAfter(EndRequest::kTimeout + EndRequest::kInterval), IDCANCEL);
    busy = false;
    request.goOn();
    EXPECT_EQ(MessageLoop::run(), 0);
}

TEST_F(RefusedEnd, IsForgottenOnceSomebodyWhoKnowsOfItGoesOnWorking) {
    desktop.tap(u'A');
    // Four rounds, in which the user is not yet told; the key after them does not end the request.
    goOn(EndRequest::kTimeToFinish);
    desktop.tap(u'A');
    // The fifth round tells the user and notes the count of acts, so only the next key counts.
    goOn(EndRequest::kInterval);
    EXPECT_THAT(told, testing::IsEmpty());
    desktop.tap(u'A');
    // Twice the timeout no longer cancels the box, because the first round here ends the request.
    EXPECT_EQ(answerAfter(2 * EndRequest::kTimeout), IDOK);
    busy = false;
    goOn(EndRequest::kTimeout);
    EXPECT_FALSE(request.goOn());
    EXPECT_THAT(told, testing::ElementsAre(false));
}

}  // namespace
}  // namespace tovan::display
