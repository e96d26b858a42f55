/*
 * Checks with latches instead of real disks that a question which hangs delays neither later
 * questions nor its owner's end. The desktop's time must be passed for answers to arrive, as they
 * come by messages on this thread.
 */
#include "platform/window/background_question.h"

#include <gmock/gmock.h>

#include <latch>

#include "platform/testing/wait_until.h"
#include "platform/window/memory_desktop.h"

namespace tovan {
namespace {

TEST(BackgroundQuestion, ASlowOneNeitherHoldsUpTheNextNorIsAnswered) {
    MemoryDesktop desktop;
    std::latch awake(1);
    std::vector<int> answers;
    const auto hear = [&](int answer) { answers.push_back(answer); };
    BackgroundQuestion disk;
    disk.ask([&] { return awake.wait(), 1; }, hear);
    disk.ask([] { return 2; }, hear);
    const auto isAnswered = [&] { return desktop.passTime(10), !disk.running(); };
    EXPECT_TRUE(waitUntil(isAnswered));
    // The first question returns only now, but the second ask() has cancelled it, so its 1 is
    // missing below.
    awake.count_down();
    disk.ask([] { return 3; }, hear);
    EXPECT_TRUE(waitUntil(isAnswered));
    EXPECT_THAT(answers, testing::ElementsAre(2, 3));
}

TEST(BackgroundQuestion, ASlowOneDoesNotHoldUpTheEndOfWhoAsked) {
    MemoryDesktop desktop;
    // Shared and captured by value, since the question's thread may outlive the test's variables.
    const auto awake = std::make_shared<std::latch>(1);
    const auto answered = std::make_shared<std::latch>(1);
    bool isHeard = false;
    std::optional<BackgroundQuestion> disk(std::in_place);
    disk->ask([=] { return awake->wait(), answered->count_down(), 1; },
              [&](int) { isHeard = true; });
    disk.reset();
    awake->count_down();
    // Makes sure that the question got as far as its answer before the silence is checked.
    answered->wait();
    desktop.passTime(100);
    EXPECT_FALSE(isHeard);
}

TEST(BackgroundQuestion, WhatMustBeKnownAtOnceIsAnsweredOnlyByADiskThatIsAwake) {
    const auto awake = std::make_shared<std::latch>(1);
    EXPECT_EQ(askAwakeDisk([] { return 1; }), 1);
    EXPECT_EQ(askAwakeDisk([=] { return awake->wait(), 1; }), std::nullopt);
    awake->count_down();
}

}  // namespace
}  // namespace tovan
