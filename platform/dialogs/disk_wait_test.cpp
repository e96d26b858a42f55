#include "platform/dialogs/disk_wait.h"

#include <future>
#include <latch>

#include "platform/controls/testing/test_dialog.h"
#include "platform/dialogs/message_box.h"

namespace tovan {
namespace {

struct SleepingDisk : TestDialog {
    std::optional<int> ask(auto question) {
        return awaitDisk(std::move(question), [this] {
            return DiskWaitBox{dialog, u"Reaching your files.", u"Suite", u"Cancel"};
        });
    }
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
    desktop.then([&] { click(GetDlgItem(GetActiveWindow(), IDOK)); });
    const auto isWritten = std::make_shared<std::promise<bool>>();
    const auto write = [awake = awake, isWritten](const std::function<bool()>& isWanted) {
        awake->wait();
        isWritten->set_value(isWanted());
        return 2;
    };
    EXPECT_EQ(ask(write), std::nullopt);
    awake->count_down();
    EXPECT_FALSE(isWritten->get_future().get());
}

TEST_F(SleepingDisk, IsNotGivenUpByWhoGoesOnTyping) {
    desktop.tap('S', {VK_CONTROL});
    desktop.then([&] { desktop.typeBlindly(u" "); });
    desktop.then([&] { awake->count_down(); });
    EXPECT_EQ(ask([awake = awake] { return awake->wait(), 2; }), 2);
}

}  // namespace
}  // namespace tovan
