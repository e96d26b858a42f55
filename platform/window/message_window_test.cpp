/*
 * Checks that delayed work runs in order of its delay, that posted work runs on the window's
 * thread, and that a piece may destroy the window which runs it.
 */
#include "platform/window/message_window.h"

#include <gmock/gmock.h>

#include <thread>

#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"

namespace tovan {
namespace {

TEST(MessageWindow, RunsWorkOfOtherThreadsAndForLater) {
    MemoryDesktop desktop;
    desktop.stopClock();
    auto window = std::make_unique<MessageWindow>();
    std::vector<int> ran;
    window->later(1000, [&] {
        ran.push_back(1000);
        // Whoever is done lets the window go.
        window.reset();
    });
    // Asked for second but due first, so the expected order is 0, 1000.
    window->later(0, [&] { ran.push_back(0); });
    std::thread::id thread;
    // Joining before the loop starts makes sure that the piece has been posted before the window
    // can go.
    std::thread([&] { window->post([&] { thread = std::this_thread::get_id(); }); }).join();
    MessageLoop::runUntil([&] { return !window; });
    EXPECT_THAT(ran, testing::ElementsAre(0, 1000));
    EXPECT_EQ(thread, std::this_thread::get_id());
}

}  // namespace
}  // namespace tovan
