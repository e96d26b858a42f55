/*
 * Checks that askDrive() lets go of a caller who stops while the question still hangs, and that
 * the same question gives its answer once it can.
 */
#include "engine/disclib/ask_drive.h"

#include <gtest/gtest.h>

#include "platform/window/memory_desktop.h"
#include "platform/window/message_window.h"

namespace tovan::engine {
namespace {

TEST(SilentDrive, HoldsNobodyWhoHasGivenUp) {
    const MemoryDesktop desktop;
    std::promise<void> wakes;
    const auto question = [awake = wakes.get_future().share()] { return awake.wait(), true; };
    std::stop_source stop;
    MessageWindow user;
    user.later(200, [&] { stop.request_stop(); });
    const auto asked = std::chrono::steady_clock::now();
    EXPECT_EQ(askDrive(question, stop.get_token()), std::nullopt);
    EXPECT_LT(std::chrono::steady_clock::now() - asked, kLongestAnswer / 2);
    // Lets the question left behind above come to its end too.
    wakes.set_value();
    EXPECT_EQ(askDrive(question, {}), true);
}

}  // namespace
}  // namespace tovan::engine
