/*
 * Puts questions and savings to a disk that sleeps behind a latch, and checks what the caller gets
 * from them. Steps given to desktop.then() play the user while the box is open: they wake the
 * disk, press its button or type. What differs from test to test is the order in which the latch
 * opens, the button is pressed and a saving asks whether it is still wanted.
 */
#include "platform/dialogs/disk_wait.h"

#include <future>
#include <latch>

#include "platform/controls/testing/test_dialog.h"
#include "platform/dialogs/message_box.h"

namespace tovan {
namespace {

struct SleepingDisk : TestDialog {
    std::optional<int> ask(std::function<int()> question) { return awaitDisk(question, box); }
    void cancel() { click(GetDlgItem(GetActiveWindow(), IDOK)); }

    const std::function<DiskWaitBox()> box = [this] {
        return DiskWaitBox{dialog, u"Reaching your files.", u"Suite", u"Cancel"};
    };
    // Shared and captured by value, since a question that was given up still waits on it after
    // ask() has returned.
    const std::shared_ptr<std::latch> awake = std::make_shared<std::latch>(1);
};

TEST_F(SleepingDisk, SaysWhatTheProgramWaitsForUntilItAnswers) {
    EXPECT_EQ(ask([] { return 1; }), 1);
    bool isTold = false;
    desktop.then([&] {
        isTold = true;
        awake->count_down();
    });
    EXPECT_EQ(ask([awake = awake] { return awake->wait(), 2; }), 2);
    EXPECT_TRUE(isTold);
}

TEST_F(SleepingDisk, IsLeftAloneByWhoDoesNotWantToWait) {
    desktop.then([&] { cancel(); });
    EXPECT_EQ(ask([awake = awake] { return awake->wait(), 2; }), std::nullopt);
    awake->count_down();
}

TEST_F(SleepingDisk, HasNoFileOfWhoCancelsBeforeItTakesItsPlace) {
    desktop.then([&] { cancel(); });
    const auto isWritten = std::make_shared<std::promise<bool>>();
    const auto save = [awake = awake, isWritten](const std::function<bool()>& isWanted) {
        awake->wait();
        isWritten->set_value(isWanted());
        return true;
    };
    EXPECT_EQ(awaitSaving(save, box), ERROR_CANCELLED);
    awake->count_down();
    // Blocks until the saving has gone on behind the latch. It asks isWanted() only after the user
    // has cancelled, so it hears a no.
    EXPECT_FALSE(isWritten->get_future().get());
}

TEST_F(SleepingDisk, HasTheFileOfWhoCancelsTooLate) {
    const auto save = [awake = awake](DWORD error) {
        return [=](const std::function<bool()>& isWanted) {
            EXPECT_TRUE(isWanted());
            // The yes came before this wait, so whoever cancels now is too late.
            awake->wait();
            SetLastError(error);
            return error == 0;
        };
    };
    desktop.then([&] { cancel(); });
    EXPECT_EQ(awaitSaving(save(0), box), ERROR_TIMEOUT) << "nobody knows whether it has its place";
    desktop.then([&] {
        cancel();
        awake->count_down();
    });
    EXPECT_EQ(awaitSaving(save(ERROR_DISK_FULL), box), ERROR_DISK_FULL);
}

TEST_F(SleepingDisk, IsNotGivenUpByWhoGoesOnTyping) {
    desktop.tap('S', {VK_CONTROL});
    // A space presses the button that has the focus if it counts; the 2 below shows that it did
    // not.
    desktop.then([&] { desktop.typeBlindly(u" "); });
    desktop.then([&] { awake->count_down(); });
    EXPECT_EQ(ask([awake = awake] { return awake->wait(), 2; }), 2);
}

}  // namespace
}  // namespace tovan
