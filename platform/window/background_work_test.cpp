/*
 * Checks work that runs on a thread of its own and reports back to the window's thread. start()
 * sets a job going, its callbacks write to `heard` on the test's thread, and finish() pumps
 * messages until a callback has emptied `work`. As callbacks wait for a pump, a test can let the
 * job run ahead before anything is heard.
 */
#include "platform/window/background_work.h"

#include <gmock/gmock.h>

#include <atomic>
#include <latch>

#include "platform/testing/wait_until.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using Owner = BackgroundWork::Owner;

class Background : public testing::Test {
  protected:
    void start(BackgroundWork::Work job) {
        work.emplace(std::move(job), [this](const BackgroundWork::Outcome& outcome) {
            // completed() throws the error that ended the job, so even asking for the outcome
            // needs the try.
            try {
                hear(outcome.completed() ? "completed" : "cancelled");
            } catch (const std::runtime_error& error) {
                hear(error.what());
            }
            work.reset();
        });
    }
    void hear(std::string what) {
        EXPECT_EQ(std::this_thread::get_id(), thread);
        heard.push_back(std::move(what));
    }
    bool finish() {
        return waitUntil([&] { return MessageLoop::pump(0) && !work; });
    }

    MemoryDesktop desktop;
    const std::thread::id thread = std::this_thread::get_id();
    std::vector<std::string> heard;
    std::atomic<bool> returned = false;
    // Declared last so that it is destroyed first, while the members that jobs and callbacks use
    // still exist.
    std::optional<BackgroundWork> work;
};

TEST_F(Background, TellsAllNewsAndTheLatestProgressBeforeItsEnd) {
    start([&](Owner& owner) {
        for (const std::string step : {"1", "2", "3"}) {
            owner.tell([=, this] { hear("news " + step); });
            owner.progress([=, this] { hear("at " + step); });
        }
        returned = true;
    });
    // The job is through all three steps before the test first pumps, so "at 1" and "at 2" have
    // given way to "at 3", which comes after the news.
    ASSERT_TRUE(waitUntil([&] { return returned.load(); }));
    EXPECT_TRUE(work->running());
    ASSERT_TRUE(finish());
    EXPECT_THAT(heard, ElementsAre("news 1", "news 2", "news 3", "at 3", "completed"));
}

TEST_F(Background, ShowsProgressWhileItWorks) {
    start([&](Owner& owner) {
        owner.progress([&] { work->cancel(); });
        EXPECT_TRUE(waitUntil([&] { return owner.cancelled(); }));
        owner.tell([&] { hear("too late"); });
    });
    ASSERT_TRUE(finish());
    EXPECT_THAT(heard, ElementsAre("cancelled"));
}

TEST_F(Background, HandsAnswersAndErrorsOver) {
    start([&](Owner& owner) {
        EXPECT_EQ(owner.ask([] { return 7; }), 7);
        owner.ask([]() -> int { throw std::runtime_error("no answer"); });
    });
    ASSERT_TRUE(finish());
    EXPECT_THAT(heard, ElementsAre("no answer"));
}

TEST_F(Background, StopsWaitingForAnOpenQuestionButEndsAfterIt) {
    start([&](Owner& owner) {
        EXPECT_FALSE(owner.ask([&] {
            // Frees the waiting job at once: its ask() gives false, although this question goes on
            // and later returns true.
            work->cancel();
            EXPECT_TRUE(waitUntil([&] { return returned.load(); }));
            // As a dialog does.
            MessageLoop::pump(20);
            // Had the pump above told the end, "cancelled" would come first and `work` would be
            // gone under this callback.
            hear("answered");
            return true;
        }));
        returned = true;
    });
    ASSERT_TRUE(finish());
    EXPECT_THAT(heard, ElementsAre("answered", "cancelled"));
}

TEST_F(Background, MayBeDestroyedByACallback) {
    start([&](Owner& owner) {
        owner.tell([&] {
            // Returns only after the job has, which is possible because the job's open ask() gives
            // false. Neither later news nor the end is told then.
            work.reset();
            EXPECT_TRUE(returned);
            MessageLoop::pump(0);
        });
        owner.tell([&] { hear("too late"); });
        EXPECT_FALSE(owner.ask([] { return true; }));
        returned = true;
    });
    ASSERT_TRUE(finish());
    EXPECT_THAT(heard, ElementsAre());
}

TEST_F(Background, EndsOnceItIsStoppedThoughADiskHoldsTheWork) {
    const auto awake = std::make_shared<std::latch>(1);
    const auto gone = std::make_shared<std::latch>(1);
    work.emplace(
        [=, this](Owner& owner) {
            awake->wait();
            owner.tell([this] { hear("too late"); });
            EXPECT_FALSE(owner.ask([] { return true; }));
            gone->count_down();
        },
        [this](const BackgroundWork::Outcome& outcome) {
            hear(outcome.completed() ? "completed" : "cancelled");
            work.reset();
        });
    work->cancel();
    // Has to succeed while the job still hangs on `awake`, so here reset() must not wait for it.
    ASSERT_TRUE(finish());
    awake->count_down();
    // The job has made its last calls by then, and one more pump would bring out any that still
    // got through.
    gone->wait();
    MessageLoop::pump(0);
    EXPECT_THAT(heard, ElementsAre("cancelled"));
}

}  // namespace
}  // namespace tovan
