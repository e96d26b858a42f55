/*
 * Checks what TaskNews keeps unread, which task it calls most pressing, and what may hold up the
 * end of the program. The tests make the calls that a task would make, then read the answers back.
 * A question, a notice or a command lasts as long as its Asking or Command object, so scopes and
 * resets decide when it ends. The fixture is itself the listener and counts the changes.
 */
#include "launcher/core/tasks/task_news.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/testing/late_news.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

using Activity = TaskNews::Activity;
using Kind = TaskNews::Kind;

constexpr GUID kBurn = "{1027424E-DBC9-408F-ABBD-EAFE2A60C7B3}"_guid;
constexpr GUID kRip = "{16DB5A7B-8705-4BDC-8F22-0A54385A1284}"_guid;
constexpr GUID kBackup = "{ED4BAA5E-6B20-4724-BE60-50510F2DA981}"_guid;

struct News : testing::Test, TaskNews::Listener {
    void OnNewsChange() override { ++changes; }

    TaskNews news;
    int changes = 0;
    // Declared last, so it is made when the news and the counter exist, and is gone before either
    // of them.
    Subscription listening = news.add(*this);
};

TEST_F(News, StayUntilTheyAreReadInWhateverOrder) {
    news.tell(kRip, Kind::result, u"done");
    news.tell(kBurn, Kind::error, u"failed");
    news.tell(kBackup, Kind::error, u"failed too");
    news.tell(kBackup, Kind::call);
    // Both errors press equally, so the older one wins, although kBackup also has a call.
    EXPECT_EQ(news.mostPressing(), kBurn);

    news.setRead(kBackup);
    EXPECT_TRUE(news.hasUnread(kBurn) && news.hasUnread(kRip) && !news.hasUnread(kBackup));
    news.takeBack(kBurn, Kind::error);
    EXPECT_EQ(news.mostPressing(), kRip);
    news.tell(kRip, Kind::result, u"done again");
    // Reading has removed both items of kBackup, takeBack that of kBurn, and "done again" has
    // replaced "done" instead of joining it.
    EXPECT_EQ(news.items().size(), 1U);
    news.setRead(kRip);
    EXPECT_FALSE(news.mostPressing());
    // Five times tell, twice setRead and once takeBack make 8. Reading again what is already read
    // must not add a ninth.
    EXPECT_EQ(changes, 8);
    news.setRead(kRip);
    EXPECT_EQ(changes, 8) << "nothing is new";
}

TEST_F(News, WithOneAnswerAreReadByWhoClosesTheProgramOverThem) {
    constexpr DWORD kAtOnce = 0;
    constexpr DWORD kLater = 1'000;
    // To be taken, a notice or last word needs its dialog shown, its own task in front and enough
    // time. The fifth row fails only because a question needs a decision, the seventh because
    // another task is in front, the eighth because no time has passed.
    const struct {
        Kind kind;
        bool isShown;
        GUID inFront;
        DWORD passed;
        bool isRead;
    } cases[] = {
        {Kind::notice, true, kRip, kLater, true},    {Kind::notice, false, kRip, kLater, false},
        {Kind::lastWord, true, kRip, kLater, true},  {Kind::lastWord, false, kRip, kLater, false},
        {Kind::question, true, kRip, kLater, false}, {Kind::question, false, kRip, kLater, false},
        {Kind::notice, true, kBurn, kLater, false},  {Kind::notice, true, kRip, kAtOnce, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        news.noteSwitch(each.inFront);
        // Lives for one round only, so nothing is left of it when the next row begins.
        TaskNews::Asking asking(news, kRip, each.kind);
        if (each.isShown) {
            asking.setShown(true);
            // By the click on the close button.
            asking.setShown(false);
        }
        // The clock is moved on by the argument, so the test need not wait.
        EXPECT_EQ(news.takeNotice(GetTickCount() + each.passed), each.isRead);
        EXPECT_EQ(asking.isTaken(), each.isRead);
        EXPECT_EQ(news.hasUnread(kRip), !each.isRead);
    }
    // The end of the Asking also ends the taking, even in the rounds where the notice was taken.
    EXPECT_FALSE(news.isTakingNotice());
}

TEST_F(News, TellOfEveryRunThatNobodyHasWatched) {
    for (const auto* text : {u"monday", u"tuesday"}) {
        news.tell(kBackup, Kind::error, text);
        // Taken down unseen, the error is kept as left over, so the one of tuesday joins that of
        // monday and does not replace it.
        news.takeDown(kBackup, Kind::error, false);
    }
    const auto isPageUnread = [&] {
        // Needs no look at isRead, since news that is no report leaves the list once it is read.
        return std::ranges::any_of(news.items(), &TaskNews::Item::isOnPage);
    };
    EXPECT_FALSE(isPageUnread()) << "they are no longer on its page";
    news.tell(kBackup, Kind::result, u"wednesday");
    EXPECT_TRUE(isPageUnread());
    news.setRead(kBackup);
    EXPECT_FALSE(isPageUnread());
    ASSERT_TRUE(news.firstLeftOver(kBackup));
    // Reading the page removes wednesday alone. What is left over stays, and the oldest comes
    // first.
    EXPECT_EQ(news.firstLeftOver(kBackup)->text, u"monday");

    news.tell(kBackup, Kind::error, u"monday");
    news.setRead(kBackup);
    EXPECT_EQ(news.firstLeftOver(kBackup)->text, u"tuesday");
    // The new text need not be equal to the old one: it contains "tuesday", which is enough to
    // take its place.
    news.tell(kBackup, Kind::error, u"It failed on tuesday.");
    news.setRead(kBackup);
    EXPECT_FALSE(news.hasUnread(kBackup)) << "nothing is told twice";
}

TEST_F(News, HaveEachReportUntilItWasReadOnItsPage) {
    const auto add = [&](Kind kind, std::u16string_view text) {
        return news.addReport(kBackup, kind, text, false, false);
    };
    const int monday = add(Kind::error, u"monday");
    const int tuesday = add(Kind::error, u"tuesday");
    const int wednesday = add(Kind::result, u"wednesday");
    news.putOnPage(monday);
    news.setRead(kBackup);
    // setRead reaches only the report that was put on the page.
    EXPECT_TRUE(news.isReportRead(monday) && !news.isReportRead(tuesday));
    EXPECT_EQ(news.unseen().size(), 2U);
    // The unread error of tuesday does this. The success of wednesday alone would not.
    EXPECT_EQ(news.holdsUpTheEnd(), kBackup);
    news.setRunning(kBackup, true);
    EXPECT_FALSE(news.holdsUpTheEnd()) << "its page is taken";
    news.setRunning(kBackup, false);

    // The page of one gives way to that of another.
    news.takeDown(kBackup, Kind::error, true);
    news.putOnPage(tuesday);
    news.takeDown(kBackup, Kind::error, true);
    // Unlike other news, a report is not marked as read by takeDown, even when told that it was
    // seen.
    EXPECT_FALSE(news.isReportRead(tuesday)) << "its task knows whether it was answered";
    news.putOnPage(monday);
    EXPECT_TRUE(news.isReportRead(monday)) << "once is enough";
    EXPECT_FALSE(news.firstLeftOver(kBackup)) << "its task shows it";

    // Only who can have seen a mark passes over a success.
    news.noteSwitch(kBackup);
    // In the first round kBackup is in front and its report of wednesday lies behind the page, so
    // no mark leads to it and it stays unread. With kRip in front it is marked, and passing over
    // it counts as reading.
    for (const bool isMarked : {false, true}) {
        if (isMarked) news.noteSwitch(kRip);
        news.notePassedOver();
        news.dropPassedOver();
        EXPECT_EQ(news.isReportRead(wednesday), isMarked);
    }
    for (const int report : {monday, tuesday, wednesday}) news.dropReport(report);
    // Reports that were read stay in the list too, until they are dropped.
    EXPECT_TRUE(news.items().empty());
}

TEST_F(News, AreFoundLateOfATaskThatDoesNothing) {
    LateNews late;
    late.follow(news);
    const auto isLate = [&](const GUID& task, std::u16string_view text) {
        news.tell(task, Kind::error, text);
        return !late.take().empty();
    };
    news.setRunning(kBurn, true);
    EXPECT_FALSE(isLate(kBurn, u"failed"));
    news.setRunning(kBurn, false);
    // The run is over by now, but news that comes right after it still belongs to it.
    EXPECT_FALSE(isLate(kBurn, u"failed at its end"));
    EXPECT_TRUE(isLate(kBackup, u"failed long ago"));
    EXPECT_FALSE(isLate(kBackup, u"failed long ago")) << "once is enough";
    for (const CmdType command : {CT_Go, CT_Error_Cancel}) {
        const TaskNews::Command underWay(news, kRip, command);
        // The number of the command makes the text differ in each round, as a repeated text would
        // not count as late. Of the two commands, only CT_Error_Cancel leaves the news late.
        EXPECT_EQ(isLate(kRip, format(u"%d", LONG{command})), command == CT_Error_Cancel);
    }
}

TEST_F(News, SayWhetherTasksWorkOrWaitForAnAnswer) {
    EXPECT_EQ(news.activity(), Activity::rests);
    news.setRunning(kBurn, true);
    news.setRunning(kRip, true);
    // Optional, so that either can be ended at a chosen point, whatever the order in which they
    // began.
    std::optional<TaskNews::Asking> first;
    std::optional<TaskNews::Asking> second;
    first.emplace(news, kBurn, Kind::question);
    EXPECT_EQ(news.activity(kBurn), Activity::waits);
    EXPECT_EQ(news.activity(), Activity::works) << "the other one goes on";

    second.emplace(news, kRip, Kind::notice);
    EXPECT_EQ(news.activity(), Activity::waits);
    EXPECT_EQ(news.runningTasks().size(), 2u);
    first->setShown(true);
    // A question presses more than a notice, but this one is on the screen and so no longer
    // unread.
    EXPECT_EQ(news.mostPressing(), kRip);
    news.setRead(kRip);
    EXPECT_EQ(news.mostPressing(), kRip) << "nobody has seen its dialog";

    first.reset();
    EXPECT_EQ(news.activity(kBurn), Activity::works);
    news.setStopCost(kBurn, StopCost::disc);
    EXPECT_EQ(news.activity(), Activity::writesDisc);
    news.setStopCost(kBurn, StopCost::notBegun);
    // Still set as running, but with nothing begun it counts as waiting.
    EXPECT_EQ(news.activity(kBurn), Activity::waits);
    news.setRunning(kBurn, false);
    news.setRunning(kRip, false);
    EXPECT_EQ(news.activity(), Activity::waits) << "a notice may outlive the run";
    second.reset();
    EXPECT_EQ(news.activity(), Activity::rests);
}

TEST_F(News, HoldUpTheEndOfTheProgramWhereWorkOrWordWouldBeLost) {
    const TaskNews::Asking idle(news, kBackup, Kind::question);
    news.tell(kBackup, Kind::call);
    EXPECT_FALSE(news.holdsUpTheEnd()) << "it can be asked another time";
    news.tell(kRip, Kind::result, u"The disc is ready.");
    EXPECT_FALSE(news.holdsUpTheEnd()) << "it is ready whether or not they know";
    news.tell(kRip, Kind::result, u"One song is missing.", true);
    // The missing song makes the difference: the same kind of news held up nothing while it was
    // complete.
    EXPECT_EQ(news.holdsUpTheEnd(), kRip);

    news.setRunning(kBurn, true);
    TaskNews::Asking nextDisc(news, kBurn, Kind::question);
    nextDisc.setShown(true);
    // Being shown does not release it, since the task is in the middle of its work. It also goes
    // before the unread result of kRip.
    EXPECT_EQ(news.holdsUpTheEnd(), kBurn);
}

TEST_F(News, OfTheLauncherItselfHoldUpNothing) {
    const TaskNews::Asking skippedSongs(news, kLauncherItself, Kind::notice);
    EXPECT_EQ(news.mostPressing(), kLauncherItself);
    EXPECT_FALSE(news.holdsUpTheEnd());
    // For a task, an open notice would give Activity::waits even when nothing runs.
    EXPECT_EQ(news.activity(), Activity::rests);
}

}  // namespace
}  // namespace tovan::launcher
