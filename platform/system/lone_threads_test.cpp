/*
 * Blocks a question to a disk on a promise, so that its thread outlives the answer, then checks
 * that waiting fails until the promise is kept.
 */
#include "platform/system/lone_threads.h"

#include <gtest/gtest.h>

#include <future>

#include "platform/system/pending_answer.h"

namespace tovan {
namespace {

using namespace std::chrono_literals;

TEST(LoneThreads, AreWaitedForAtTheEndOfATestProgram) {
    std::promise<void> disk;
    EXPECT_EQ(askAwakeDisk([awake = disk.get_future().share()] { return awake.wait(), 1; }),
              std::nullopt);
    EXPECT_FALSE(awaitLoneThreads(10ms));
    disk.set_value();
    EXPECT_TRUE(awaitLoneThreads(30s));
}

}  // namespace
}  // namespace tovan
