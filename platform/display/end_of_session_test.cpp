#include "platform/display/end_of_session.h"

#include <gmock/gmock.h>

#include <csignal>

#include "platform/window/internal/window_thread.h"
#include "platform/window/testing/test_window.h"

namespace tovan::display {
namespace {

using testing::ElementsAre;

TEST(EndOfSession, AsksEveryWindowBeforeTheProgramEnds) {
    const EndSignals ending(WindowThread::current().queue().shared_from_this());
    bool busy = true;
    bool told = false;
    TestWindow other;
    TestWindow recorder({}, [&](const MSG& message) -> Answer {
        if (message.message == WM_ENDSESSION) told = true;
        return message.message == WM_QUERYENDSESSION ? Answer(!busy) : passOn();
    });
    raise(SIGTERM);
    ASSERT_TRUE(MessageLoop::runUntil([&] { return told; }));
    busy = false;
    raise(SIGINT);
    EXPECT_EQ(MessageLoop::run(), 0);
    EXPECT_EQ(other.messages.back().message, WM_ENDSESSION);
    EXPECT_EQ(other.messages.back().wparam, 1U);
    EXPECT_THAT(recorder.taken({WM_QUERYENDSESSION, WM_ENDSESSION}),
                ElementsAre(WM_QUERYENDSESSION, WM_ENDSESSION, WM_QUERYENDSESSION, WM_ENDSESSION));
}

}  // namespace
}  // namespace tovan::display
