/*
 * Checks the tasks that erase or test a disc, against a test engine whose discs and faults the
 * tests set themselves. Typically a test starts a task, lets its TaskClient wait for the last
 * event and compares the events it heard. The handlers onEvent, onCheckMedia and onInsertMedia are
 * where a test interferes with a run: they start tasks, cancel them or change the disc in the
 * midst of it.
 */
#include "engine/interfaces/failure_report.h"
#include "engine/testing/test_engine.h"
#include "platform/window/message_window.h"

namespace tovan::engine {
namespace {

using recorder::Medium;
using testing::Contains;
using testing::ElementsAre;

/// A client that looks after a rewritable disc.
template <class Engine>
class DiscTools : public testing::Test {
  protected:
    using Tool = ComPtr<typename Engine::IDiscToolTaskQv>;
    using Task = ComPtr<typename Engine::IDiscTaskQv>;

    DiscTools() { engine.insert({Medium::dvdMinusRw}); }

    // Each call makes a separate task on the same drive, which lets a test have two tasks compete
    // for it.
    Task makeTask(ToolTaskType type = TTT_QuickErase) {
        Tool tool;
        CheckError(CoCreateInstance(Engine::kDiscToolTaskQv, &tool));
        tool->put_TaskType(type);
        auto task = tool.template query<typename Engine::IDiscTaskQv>();
        task->put_Drive(engine.drive.get());
        return task;
    }
    // Asks the engine and not the task, so it also tells of a run that another task has begun.
    bool isBusy() const {
        VARIANT_BOOL busy = false;
        engine.engine->get_TaskBusy(&busy);
        return busy;
    }

    // The order of these members matters: makeTask() takes the drive out of `engine`, and `client`
    // listens to `task`.
    TestEngine<Engine> engine;
    const Task task = makeTask();
    TaskClient<Engine> client{task.get()};
};
TYPED_TEST_SUITE(DiscTools, BothEngines);

const auto kWholeRun = ElementsAre("start", "progress", "before end", "complete", "end");

TYPED_TEST(DiscTools, TellTheirEventsInOrderAndLetTheDriveGoBeforeTheLast) {
    this->client.onEvent = [&](const std::string& event) {
        // The engine is still busy at "before end" and free at "complete", so a handler of
        // "complete" can begin the next run.
        EXPECT_EQ(this->isBusy(), event != "complete" && event != "end") << event;
    };
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    // Start() returns before any event is told; they come while waitForEnd() waits.
    EXPECT_THAT(this->client.heard, ElementsAre());
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002003));
    this->client.waitForEnd();
    EXPECT_THAT(this->client.heard, kWholeRun);
}

TYPED_TEST(DiscTools, StartAgainInsideTheirEvents) {
    int runs = 1;
    this->client.onEvent = [&](const std::string& event) {
        // Counts the runs begun: at the first "complete" `runs` becomes 2 and at the second 3,
        // each with a new start; at the third it becomes 4 and nothing more is started.
        if (event != "complete" || ++runs > 3) return;
        EXPECT_EQ(this->task->Start(SDTT_Write), S_OK);
    };
    this->task->Start(SDTT_Write);
    this->client.waitForEnd(3);
    EXPECT_EQ(std::ranges::count(this->client.heard, "complete"), 3);
    EXPECT_FALSE(this->isBusy());
}

TYPED_TEST(DiscTools, KnowWhyTheyCouldNotBegin) {
    // The disc is exchanged while the client is still being asked about the old one. Although the
    // new disc is of the same kind, it is not the one that was asked about.
    this->client.onCheckMedia = [&] {
        this->engine.insert({Medium::dvdMinusRw});
        return false;
    };
    EXPECT_TRUE(FAILED(this->task->Start(SDTT_Write)));
    FailureReport report;
    this->task.template query<IFailureReportQv>()->GetReport(&report);
    EXPECT_EQ(report.why, recorder::Result::discGone);
    EXPECT_THAT(this->client.heard, ElementsAre()) << "no event tells it";
}

TYPED_TEST(DiscTools, LeaveTheDriveToATaskThatBeganInsideTheirStart) {
    const auto other = this->makeTask();
    TaskClient<TypeParam> otherClient(other.get());
    // The other task takes the drive while this one is still inside Start(). This one must then
    // fail without an event, and must not end the other's run.
    this->client.onCheckMedia = [&] {
        EXPECT_EQ(other->Start(SDTT_Write), S_OK);
        return true;
    };
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002024));
    EXPECT_TRUE(this->isBusy());
    otherClient.waitForEnd();
    EXPECT_THAT(otherClient.heard, kWholeRun);
    EXPECT_THAT(this->client.heard, ElementsAre());
}

TYPED_TEST(DiscTools, SurviveDialogsInEveryEvent) {
    // Runs the message loop inside each event, as a dialog would, so that the task's next steps
    // may come due before the handler has returned.
    this->client.onEvent = [&](const std::string&) { MessageLoop::pump(10'000); };
    this->client.onCheckMedia = [&] { return !MessageLoop::pump(10'000); };
    this->task->Start(SDTT_Write);
    this->client.waitForEnd();
    EXPECT_THAT(this->client.heard, kWholeRun);
}

TYPED_TEST(DiscTools, AskForAnotherDisc) {
    // A DVD-R cannot be erased. Without a handler that brings another disc, Start() fails; with
    // one, the same task goes on with the DVD+RW.
    this->engine.insert({Medium::dvdMinusR});
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002025));
    this->client.onInsertMedia = [&] {
        this->engine.insert({Medium::dvdPlusRw});
        return false;
    };
    EXPECT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client.waitForEnd();
    EXPECT_EQ(this->client.heard.front(), "insert media");
}

TYPED_TEST(DiscTools, TellWhyTheyCannotStart) {
    this->engine.setFaults({.heldByOther = true});
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002026));
    this->engine.setFaults({});
    // Each refusal has a code of its own: a tool without a row in the table, a trial run of an
    // erase, and a task without a drive.
    EXPECT_EQ(this->makeTask(TTT_None)->Start(SDTT_Write), makeResult(0xE0002501));
    EXPECT_EQ(this->task->Start(SDTT_Test), makeResult(0xE0002103));
    this->task->put_Drive(nullptr);
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002022));
    EXPECT_FALSE(this->isBusy());
}

TYPED_TEST(DiscTools, AreCancelled) {
    const auto erase = this->makeTask(TTT_FullErase);
    TaskClient<TypeParam> eraser(erase.get());
    eraser.onEvent = [&](const std::string& event) {
        if (event == "start") erase->Cancel();
    };
    this->engine.setFaults({.stallsAfter = 0});
    ASSERT_EQ(erase->Start(SDTT_Write), S_OK);
    eraser.waitForEnd();
    EXPECT_THAT(eraser.heard, ElementsAre("start", "progress", "before end", "cancelled", "end"));
    // The second task uses the same drive after the cancelled run, which shows that cancelling has
    // let go of it.
    this->engine.setFaults({});
    EXPECT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client.waitForEnd();
    EXPECT_THAT(this->client.heard, kWholeRun);
}

TYPED_TEST(DiscTools, LeaveTheDiscAloneWhenCancelledWhileItStartsUp) {
    MessageWindow user;
    this->client.onCheckMedia = [&] {
        this->engine.setFaults({.slowStarts = 1});
        // Puts the cancel off until after this handler, so that it meets the run while the disc is
        // slow to start and not the question about the disc.
        user.later(0, [&] { this->task->Cancel(); });
        return false;
    };
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client.waitForEnd();
    EXPECT_THAT(this->client.heard, Contains("cancelled"));
}

/// Only one engine tests discs.
using MediaTests = DiscTools<Ostrel>;

TEST_F(MediaTests, AreCancelledAndRunAgain) {
    const auto test = makeTask(TTT_MediaTest);
    TaskClient<Ostrel> tester(test.get());
    tester.onEvent = [&](const std::string& event) {
        if (event == "start") test->Cancel();
    };
    engine.setFaults({.stallsAfter = 0});
    // Unlike an erase, a media test may be started with SDTT_Test.
    ASSERT_EQ(test->Start(SDTT_Test), S_OK);
    tester.waitForEnd();
    EXPECT_THAT(tester.heard, ElementsAre("start", "progress", "before end", "cancelled", "end"));

    engine.setFaults({.writeErrorAfter = 100});
    // Replaces the handler that cancels, so that the second run gets as far as the write error.
    tester.onEvent = [](const std::string&) {};
    test->Start(SDTT_Test);
    // The count includes the end of the cancelled run, so the second run ends with number 2.
    tester.waitForEnd(2);
    MediaTestResult result = MTR_Unknown;
    test.query<Ostrel::IDiscToolTaskQv2>()->get_MediaTestResult(&result);
    // The write error is a finding of the test, so it is read from the task's result and not from
    // a failed run.
    EXPECT_EQ(result, MTR_Bad);
    EXPECT_FALSE(isBusy());
}

}  // namespace
}  // namespace tovan::engine
