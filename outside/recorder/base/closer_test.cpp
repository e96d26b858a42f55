/*
 * Checks that letting go of an object that hangs does not block, and that await() also covers what
 * such an object held.
 */
#include "outside/recorder/base/closer.h"

#include <gtest/gtest.h>

#include <future>

namespace tovan::recorder {
namespace {

using namespace std::chrono_literals;

/// Closes only once its disk has answered.
struct Hanging {
    ~Hanging() { answer.wait(); }
    std::shared_future<void> answer;
    /// Goes with it.
    std::shared_ptr<Hanging> part;
};

TEST(Closer, HasNobodyWaitForAUnitThatHangs) {
    std::promise<void> disk;
    const std::shared_future<void> answer = disk.get_future().share();
    const auto closer = std::make_shared<Closer>();
    const auto hanging = [&](std::shared_ptr<Hanging> part) {
        return closer->own(std::make_unique<Hanging>(answer, std::move(part)));
    };
    // The end of `outer` now waits for the disk on another thread and still holds its part, so the
    // part is alive after this returns.
    const std::weak_ptr<Hanging> part = [&] {
        auto inner = hanging(nullptr);
        const auto outer = hanging(inner);
        return std::weak_ptr(inner);
    }();
    EXPECT_FALSE(part.expired());
    disk.set_value();
    // The part is closed only after `outer` has ended, possibly while this is already waiting.
    EXPECT_TRUE(closer->await(10s));
    EXPECT_TRUE(part.expired());
}

}  // namespace
}  // namespace tovan::recorder
