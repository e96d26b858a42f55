#include "platform/window/message_loop.h"

#include <gmock/gmock.h>

#include <atomic>
#include <stdexcept>
#include <thread>

#include "platform/base/hresult.h"
#include "platform/base/text.h"
#include "platform/window/error_guard.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"
#include "platform/window/window_object.h"

namespace tovan {
namespace {

using testing::ElementsAre;

constexpr UINT WM_ASK = WM_USER + 1;
constexpr UINT WM_ASK_BACK = WM_USER + 2;

TEST(SendMessage, OfAnotherThreadIsAnsweredInsideOfANestedLoop) {
    std::thread::id answering;
    TestWindow window({}, [&](const MSG& m) {
        answering = std::this_thread::get_id();
        return m.message == WM_ASK ? Answer(m.wparam + 1) : passOn();
    });
    std::atomic<LRESULT> answer = 0;
    std::thread worker([&] {
        answer = SendMessage(window, WM_ASK, 41);
        PostMessage(window, WM_NULL);
    });
    // As a modal dialog does, inside of a handler.
    MessageLoop::runUntil([&] { return answer != 0; });
    worker.join();
    EXPECT_EQ(answer, 42);
    EXPECT_EQ(answering, std::this_thread::get_id());
}

TEST(SendMessage, IsAnsweredByAThreadThatItselfWaitsForAnAnswer) {
    TestWindow here({},
                    [](const MSG& m) { return m.message == WM_ASK_BACK ? Answer(7) : passOn(); });
    std::atomic<HWND> there;
    std::thread worker([&] {
        TestWindow window({}, [&](const MSG& m) {
            if (m.message == WM_ASK) return Answer(SendMessage(here, WM_ASK_BACK) + 1);
            if (m.message == WM_CLOSE) PostQuitMessage(0);
            return passOn();
        });
        there = window;
        EXPECT_EQ(MessageLoop::run(), 0);
    });
    while (!there.load()) std::this_thread::yield();
    EXPECT_EQ(SendMessage(there, WM_ASK), 8);
    // State of windows is read on their own thread as well.
    EXPECT_EQ(GetClassName(there), u"Test window");
    PostMessage(there, WM_CLOSE);
    worker.join();
    EXPECT_FALSE(IsWindow(there));
    EXPECT_EQ(SendMessage(there, WM_ASK), 0);
}

TEST(SendMessage, GetsNoAnswerFromAThreadThatEnds) {
    std::atomic<HWND> there;
    std::atomic<bool> over = false;
    std::thread worker([&] {
        static TestWindow* const left = new TestWindow;
        there = left->window;
        while (!over) std::this_thread::yield();
    });
    while (!there.load()) std::this_thread::yield();
    std::thread sender([&] { EXPECT_EQ(SendMessage(there, WM_GETTEXTLENGTH), 0); });
    over = true;
    sender.join();
    worker.join();
    EXPECT_FALSE(IsWindow(there));
}

TEST(Quit, InANestedLoopEndsTheLoopAroundItToo) {
    TestWindow window({}, [](const MSG& m) {
        if (m.message == WM_ASK) {
            PostQuitMessage(5);
            EXPECT_FALSE(MessageLoop::runUntil([] { return false; }));
            EXPECT_FALSE(MessageLoop::pump(1000));
        }
        return passOn();
    });
    PostMessage(window, WM_ASK);
    EXPECT_EQ(MessageLoop::run(), 5);
}

/// Work on stacks of their own that notes how it goes on.
class OwnStacks : public testing::Test {
  protected:
    /// Waits for `end`, and says how that ended.
    void begin(const std::string& name, const bool& end) {
        runOnOwnStack([this, name, &end] {
            heard.push_back(name + " begins");
            const bool ended = MessageLoop::runUntil([&] { return end; });
            heard.push_back(name + (ended ? " ends" : " is cut off"));
        });
    }
    /// Has a loop that nests in others see what has changed.
    static void look() { MessageLoop::pump(0); }

    MemoryDesktop desktop;
    std::vector<std::string> heard;
    bool first = false;
    bool second = false;
};

TEST_F(OwnStacks, EndTheirWaitsInAnyOrder) {
    for (bool* const earlier : {&first, &second}) {
        first = second = false;
        begin("first", first);
        begin("second", second);
        *earlier = true;
        look();
        first = second = true;
        look();
    }
    EXPECT_THAT(heard, ElementsAre("first begins", "second begins", "first ends", "second ends",
                                   "first begins", "second begins", "second ends", "first ends"));
}

TEST_F(OwnStacks, GoOnWithinAnyLoopAndAfterATime) {
    desktop.stopClock();
    begin("first", first);
    runOnOwnStack([&] {
        MessageLoop::pump(300);
        heard.push_back("later");
        first = true;
    });
    MessageLoop::pump(200);
    EXPECT_THAT(heard, ElementsAre("first begins"));
    MessageLoop::runUntil([&] { return heard.size() == 3; });
    EXPECT_THAT(heard, ElementsAre("first begins", "later", "first ends"));
}

TEST_F(OwnStacks, AreUnwoundBeforeTheProgramsLoopReturnsTheNewestFirst) {
    begin("first", first);
    TestWindow window({}, [&](const MSG& m) {
        if (m.message != WM_ASK) return passOn();
        begin("second", second);
        PostQuitMessage(5);
        // The older one may have to outlast whoever has called here.
        EXPECT_FALSE(MessageLoop::runUntil([] { return false; }));
        heard.push_back("handler ends");
        return Answer(0);
    });
    PostMessage(window, WM_ASK);
    EXPECT_EQ(MessageLoop::run(), 5);
    EXPECT_THAT(heard, ElementsAre("first begins", "second begins", "handler ends",
                                   "second is cut off", "first is cut off"));
}

TEST_F(OwnStacks, AreUnwoundAtTheEndOfAThreadWithoutALoop) {
    std::thread([this] { begin("first", first); }).join();
    EXPECT_THAT(heard, ElementsAre("first begins", "first is cut off"));
}

TEST_F(OwnStacks, KeepTheirErrorsApart) {
    const ErrorReporter before = setErrorReporter([&](std::exception_ptr error) {
        MessageLoop::runUntil([&] { return first; });
        heard.push_back(toUtf8(errorText(error)));
        // Of those that are being handled.
        heard.push_back(toUtf8(errorText(std::current_exception())));
    });
    runOnOwnStack([] { throw std::runtime_error("one"); });
    runOnOwnStack([this] {
        MessageLoop::runUntil([&] { return second; });
        throw std::runtime_error("two");
    });
    EXPECT_FALSE(std::current_exception());
    second = true;
    look();
    first = true;
    look();
    EXPECT_THAT(heard, ElementsAre("one", "one", "two", "two"));
    setErrorReporter(before);
}

TEST(Filters, AreAskedFromTheNewestOnAndMayRemoveThemselves) {
    TestWindow window;
    std::vector<int> asked;
    const MessageFilter oldest([&](MSG& m) {
        asked.push_back(1);
        return m.message == WM_ASK;
    });
    std::unique_ptr<MessageFilter> leaving;
    leaving = std::make_unique<MessageFilter>([&](MSG&) {
        asked.push_back(2);
        leaving.reset();
        return false;
    });
    const MessageFilter newest([&](MSG&) {
        asked.push_back(3);
        return false;
    });
    window.messages.clear();
    PostMessage(window, WM_ASK);
    PostMessage(window, WM_ASK_BACK);
    MessageLoop::pump(0);
    EXPECT_THAT(asked, ElementsAre(3, 2, 1, 3, 1));
    EXPECT_THAT(window.taken({WM_ASK, WM_ASK_BACK}), ElementsAre(WM_ASK_BACK));
}

TEST(Timers, TickAfterEverythingElseUntilTheyAreKilled) {
    MemoryDesktop desktop;
    desktop.stopClock();
    std::vector<WPARAM> ticks;
    TestWindow window(popup({0, 0, 10, 10}), [&](const MSG& m) {
        if (m.message == WM_ASK) ticks.push_back(0);
        if (m.message != WM_TIMER) return passOn();
        ticks.push_back(m.wparam);
        if (m.wparam == 1) KillTimer(m.window, 1);
        return Answer(0);
    });
    SetTimer(window, 2, 100);
    SetTimer(window, 1, 0);
    EXPECT_THAT(ticks, ElementsAre());
    PostMessage(window, WM_ASK);
    MessageLoop::pump(250);
    EXPECT_THAT(ticks, ElementsAre(0, 1, 2, 2));
    EXPECT_TRUE(KillTimer(window, 2));
    MessageLoop::pump(250);
    EXPECT_EQ(ticks.size(), 4U);
}

class Thrower : public CWindowImpl {
  public:
    bool refuses = false;

  private:
    const MessageMap& messages() const override {
        static const MessageMap map{
            on<WM_CREATE>(&Thrower::begin),
            onMessage(WM_ASK, &Thrower::ask),
        };
        return map;
    }
    DWORD defaultStyle() const override { return WS_POPUP; }
    Answer begin() {
        if (refuses) throw std::runtime_error("no");
        return passOn();
    }
    void ask() { throw HRESULT{-1}; }
};

TEST(ErrorGuard, GetsWhatIsThrownInAHandlerAndTheProgramLivesOn) {
    int reported = 0;
    const ErrorReporter before = setErrorReporter([&](std::exception_ptr) { ++reported; });
    Thrower window;
    ASSERT_TRUE(window.create({}));
    EXPECT_EQ(SendMessage(window, WM_ASK), 0);
    EXPECT_EQ(reported, 1);
    EXPECT_TRUE(IsWindow(window));

    Thrower refusing;
    refusing.refuses = true;
    EXPECT_FALSE(refusing.create({}));
    EXPECT_EQ(reported, 2);
    setErrorReporter(before);
}

}  // namespace
}  // namespace tovan
