#include "engine/disclib/write_progress.h"

#include <gtest/gtest.h>

namespace tovan::engine {
namespace {

/// A disc that takes 100 seconds to write, at twice the speed that was promised, and 20 to end.
TEST(WriteProgress, OnlyGrowsAndEndsWithTheDisc) {
    constexpr std::uint32_t kTotal = 100'000;
    WriteProgress progress(500, 20);
    JobStatus status;
    for (int second = 0; second <= 120; ++second) {
        const JobStatus before = status;
        progress.update(std::min<std::uint32_t>(kTotal, second * 1000), kTotal, second, status);
        EXPECT_GE(status.percent, before.percent) << second;
        EXPECT_LE(status.percent, 98) << second;
        EXPECT_GE(status.phase, before.phase) << second;
        if (second == 60) {
            // By now it has seen how fast the drive really is.
            EXPECT_NEAR(status.timeLeft, 60, 10);
            EXPECT_EQ(status.phase, JobPhase::writing);
        }
    }
    EXPECT_EQ(status.phase, JobPhase::leadOut);
    EXPECT_GE(status.percent, 90);
}

TEST(WriteProgress, KnowsNothingOfADriveThatTellsNothing) {
    WriteProgress progress;
    JobStatus status;
    for (int second = 0; second < 1000; ++second) progress.update(0, 0, second, status);
    EXPECT_LE(status.percent, 98);
}

/// A used DVD+RW is formatted, of which its drive says nothing, and then overwritten.
TEST(EraseProgress, TellsNoTimeByTheRoundBefore) {
    EraseProgress progress({.medium = recorder::Medium::dvdPlusRw}, true, 100);
    JobStatus status;
    for (int second = 0; second <= 12; ++second) {
        progress.update(0, second, status);
        EXPECT_LE(status.timeLeft, 9) << second;
    }
    for (int second = 13; second <= 17; ++second) {
        progress.update((second - 12) * 100 - 99, second, status);
        EXPECT_LE(status.timeLeft, 10) << second;
    }
    EXPECT_EQ(status.timeLeft, 5);
}

}  // namespace
}  // namespace tovan::engine
