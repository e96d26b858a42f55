/*
 * Measures how the filter changes the level of a tone, and compares this in both directions with
 * the curve that the two time constants give.
 */
#include "outside/recorder/sound/emphasis.h"

#include <gtest/gtest.h>

#include <numbers>

namespace tovan::recorder {
namespace {

/// How much louder a tone becomes, in decibels.
double gainOf(Emphasis emphasis, double frequency) {
    // A tenth of a second, in which the filter settles after its start from silence; only the
    // second tenth is measured. It holds whole periods of all tested frequencies, ten at 100 Hz,
    // so no sum ends within a wave.
    constexpr int kSettled = 4410;
    double before = 0;
    double after = 0;
    for (int i = 0; i < 2 * kSettled; ++i) {
        const double angle = 2 * std::numbers::pi * frequency * i / kSamplesPerSecond;
        const auto sample = static_cast<std::int16_t>(std::lround(9000 * std::sin(angle)));
        const double heard = emphasis({sample, sample}).right;
        if (i < kSettled) continue;
        before += std::pow(sample, 2);
        after += std::pow(heard, 2);
    }
    return 10 * std::log10(after / before);
}

TEST(Emphasis, FollowsTheCurveOfTheStandardInBothDirections) {
    for (const int frequency : {100, 3000, 8000, 12'000, 16'000, 20'000}) {
        const double pulsation = 2 * std::numbers::pi * frequency;
        const double curve = 10 * std::log10((1 + std::pow(pulsation * 50e-6, 2)) /
                                             (1 + std::pow(pulsation * 15e-6, 2)));
        EXPECT_NEAR(gainOf(Emphasis::applied(), frequency), curve, 0.1) << frequency;
        EXPECT_NEAR(gainOf(Emphasis::undone(), frequency), -curve, 0.1) << frequency;
    }
}

}  // namespace
}  // namespace tovan::recorder
