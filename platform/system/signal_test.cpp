#include "platform/system/signal.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

namespace tovan {
namespace {

using namespace std::chrono_literals;

TEST(Signal, LetsOneOrAllPass) {
    Signal automatic(Signal::Reset::automatic, true);
    EXPECT_TRUE(automatic.wait(0ms));
    EXPECT_FALSE(automatic.wait(0ms));

    Signal manual(Signal::Reset::manual);
    std::atomic<int> passed = 0;
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i) {
            threads.emplace_back([&] {
                manual.wait();
                ++passed;
            });
        }
        manual.set();
    }
    EXPECT_EQ(passed, 4);
    EXPECT_TRUE(manual.wait(0ms));
    manual.reset();
    EXPECT_FALSE(manual.wait(0ms));
}

}  // namespace
}  // namespace tovan
