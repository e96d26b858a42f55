#include "launcher/core/tasks/task_news.h"

#include <gtest/gtest.h>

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
    Subscription listening = news.add(*this);
};

TEST_F(News, StayUntilTheyAreReadInWhateverOrder) {
    news.tell(kRip, Kind::result, u"done");
    news.tell(kBurn, Kind::error, u"failed");
    news.tell(kBackup, Kind::error, u"failed too");
    news.tell(kBackup, Kind::call);
    EXPECT_EQ(news.mostPressing(), kBurn);

    news.setRead(kBackup);
    EXPECT_TRUE(news.hasUnread(kBurn) && news.hasUnread(kRip) && !news.hasUnread(kBackup));
    news.takeBack(kBurn, Kind::error);
    EXPECT_EQ(news.mostPressing(), kRip);
    news.tell(kRip, Kind::result, u"done again");
    EXPECT_EQ(news.items().size(), 1U);
    news.setRead(kRip);
    EXPECT_FALSE(news.mostPressing());
    EXPECT_EQ(changes, 8);
    news.setRead(kRip);
    EXPECT_EQ(changes, 8) << "nothing is new";
}

TEST_F(News, TellOfEveryRunThatNobodyHasWatched) {
    for (const auto* text : {u"monday", u"tuesday"}) {
        news.tell(kBackup, Kind::error, text);
        news.leaveOver(kBackup, Kind::error);
    }
    EXPECT_FALSE(news.isPageUnread(kBackup)) << "they are no longer on its page";
    news.tell(kBackup, Kind::result, u"wednesday");
    EXPECT_TRUE(news.isPageUnread(kBackup));
    news.setRead(kBackup);
    EXPECT_FALSE(news.isPageUnread(kBackup));
    ASSERT_TRUE(news.firstLeftOver(kBackup));
    EXPECT_EQ(news.firstLeftOver(kBackup)->text, u"monday");

    news.tell(kBackup, Kind::error, u"monday");
    news.setRead(kBackup);
    EXPECT_EQ(news.firstLeftOver(kBackup)->text, u"tuesday");
    news.tell(kBackup, Kind::error, u"It failed on tuesday.");
    news.setRead(kBackup);
    EXPECT_FALSE(news.hasUnread(kBackup)) << "nothing is told twice";
}

TEST_F(News, SayWhetherTasksWorkOrWaitForAnAnswer) {
    EXPECT_EQ(news.activity(), Activity::rests);
    news.setRunning(kBurn, true);
    news.setRunning(kRip, true);
    std::optional<TaskNews::Asking> first;
    std::optional<TaskNews::Asking> second;
    first.emplace(news, kBurn, Kind::question);
    EXPECT_EQ(news.activity(kBurn), Activity::waits);
    EXPECT_EQ(news.activity(), Activity::works) << "the other one goes on";

    second.emplace(news, kRip, Kind::notice);
    EXPECT_EQ(news.activity(), Activity::waits);
    EXPECT_EQ(news.runningTasks().size(), 2u);
    first->setShown(true);
    EXPECT_EQ(news.mostPressing(), kRip);
    news.setRead(kRip);
    EXPECT_EQ(news.mostPressing(), kRip) << "nobody has seen its dialog";

    first.reset();
    EXPECT_EQ(news.activity(kBurn), Activity::works);
    news.setStopCost(kBurn, StopCost::disc);
    EXPECT_EQ(news.activity(), Activity::writesDisc);
    news.setStopCost(kBurn, StopCost::notBegun);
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
    EXPECT_EQ(news.holdsUpTheEnd(), kRip);

    news.setRunning(kBurn, true);
    TaskNews::Asking nextDisc(news, kBurn, Kind::question);
    nextDisc.setShown(true);
    EXPECT_EQ(news.holdsUpTheEnd(), kBurn);
}

TEST_F(News, OfTheLauncherItselfHoldUpNothing) {
    const TaskNews::Asking skippedSongs(news, kLauncherItself, Kind::notice);
    EXPECT_EQ(news.mostPressing(), kLauncherItself);
    EXPECT_FALSE(news.holdsUpTheEnd());
    EXPECT_EQ(news.activity(), Activity::rests);
}

}  // namespace
}  // namespace tovan::launcher
