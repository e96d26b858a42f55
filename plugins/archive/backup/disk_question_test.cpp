/*
 * Checks what a user sees while a question to a disk hangs, and how the wait ends: by the cancel
 * button, by closing the window or by a time limit. A latch holds the question back until the test
 * counts it down, so the disk sleeps for just as long as a case needs. Two of the cases then wake
 * it and check that its late answer changes nothing.
 */
#include "plugins/framework/disk_question.h"

#include <latch>

#include "plugins/archive/testing/backup_scene.h"

namespace tovan::ferrow {
namespace {

using namespace testing;

struct DisksOfABackup : BackupScene {
    const plugin::TaskHost host = taskHost(kArchiveWindow);
    plugin::DiskQuestion disks{host};
};

TEST_F(DisksOfABackup, CanBeGivenUpWhenTheyDoNotAnswer) {
    // The question holds its own share of the latch, which therefore outlives whoever still waits
    // for it.
    const auto awake = std::make_shared<std::latch>(1);
    std::vector<std::optional<int>> answers;
    const auto hear = [&](std::optional<int> answer) { answers.push_back(answer); };
    disks.ask([=] { return awake->wait(), 1; }, hear);
    ASSERT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
    keep("backup-sleeping-disk");
    EXPECT_THAT(paneText(), StartsWith("Waiting for your files"));
    click(u"actionCancel.btn");
    ASSERT_TRUE(comesTo([&] { return answers.size() == 1; }));
    EXPECT_EQ(pane(), DLG_None);

    disks.ask([] { return 2; }, hear);
    ASSERT_TRUE(comesTo([&] { return answers.size() == 2; }));
    // Lets the given-up question return its 1. The list has to stay at the empty answer and the 2.
    awake->count_down();
    settle();
    EXPECT_THAT(answers, ElementsAre(std::nullopt, 2));
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(DisksOfABackup, AreAwaitedUntilItsUserGivesItUpOnPurpose) {
    const auto awake = std::make_shared<std::latch>(1);
    const auto closing = [&](ProgressScreenFlagType rule) {
        host.panes().setStopRule(rule);
        plugin::DiskQuestion own(host);
        own.ask([=] { return awake->wait(), 1; }, [](std::optional<int>) {});
        EXPECT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
        // Has to come before the close: SendMessage returns only after the window has handled it,
        // so a box that asks meanwhile needs its answer ready.
        boxes.willPress({IDNO});
        SendMessage(launcher.suite().GetMainWindow(), WM_CLOSE);
        return boxes.take();
    };
    host.set(TPBT_Running, true);
    EXPECT_THAT(closing(PSFT_Default),
                ElementsAre(HasSubstr("is still waiting and has not begun")));
    EXPECT_THAT(closing(PSFT_KeepsFinished), ElementsAre(HasSubstr("finished by then is kept")))
        << "in the middle of the work";
    host.set(TPBT_Running, false);
    awake->count_down();
    settle();
}

TEST_F(DisksOfABackup, AreAwaitedNoLongerThanAllowed) {
    constexpr DWORD kTimeout = 90'000;
    const auto awake = std::make_shared<std::latch>(1);
    int answers = 0, givenUp = 0;
    const auto ask = [&](auto question) {
        disks.ask(question, [&](std::optional<int>) { ++answers; });
        disks.giveUpAfter(kTimeout, [&] { ++givenUp; });
    };
    ask([=] { return awake->wait(), 1; });
    // 89 seconds are too few; the next one completes the 90.
    launcher.desktop.passTime(kTimeout - 1000);
    EXPECT_EQ(pane(), DLG_Progress);
    EXPECT_EQ(givenUp, 0);
    launcher.desktop.passTime(1000);
    EXPECT_EQ(givenUp, 1);
    EXPECT_EQ(pane(), DLG_None);

    ask([] { return 2; });
    ASSERT_TRUE(comesTo([&] { return answers == 1; }));
    awake->count_down();
    launcher.desktop.passTime(kTimeout);
    // One answer and one giving up: neither the late 1 nor the limit of the question already
    // answered is added.
    EXPECT_EQ(answers + givenUp, 2);
}

}  // namespace
}  // namespace tovan::ferrow
