#include "engine/disclib/pace.h"

#include <gtest/gtest.h>

namespace tovan::engine {
namespace {

TEST(Pace, CountsNoTimeInWhichNothingIsDone) {
    enum State { goesOn, standsStill, isStalled };
    struct Moment {
        int now;
        std::optional<Done> done;
        State state;
        int worked;
    };
    static constexpr Moment kMoments[] = {
        // A drive that prepares its disc doesn't tell how far it is.
        {40, std::nullopt, goesOn, 40},
        {41, Done{0}, goesOn, 41},
        {45, Done{500}, goesOn, 45},
        // Any drive pauses now and then.
        {55, Done{500}, goesOn, 55},
        {56, Done{500}, standsStill, 55},
        {104, Done{500}, standsStill, 55},
        {105, Done{500}, isStalled, 55},
        {600, Done{500}, isStalled, 55},
        // Then it goes on as if nothing had been.
        {601, Done{501}, goesOn, 55},
        {605, Done{900}, goesOn, 59},
        {620, Done{900}, standsStill, 69},
        {621, std::nullopt, goesOn, 69},
    };
    Pace pace;
    for (const Moment& moment : kMoments) {
        pace.update(moment.done, moment.now);
        EXPECT_EQ(pace.standsStill(), moment.state != goesOn) << moment.now;
        EXPECT_EQ(pace.isStalled(), moment.state == isStalled) << moment.now;
        EXPECT_EQ(pace.worked(), moment.worked) << moment.now;
    }
}

TEST(Pace, TellsTheTimeOfThePieceAtWork) {
    struct Moment {
        int now;
        std::optional<Done> done;
        int left;
    };
    static constexpr Moment kMoments[] = {
        // However long the first step takes, it is none to go by.
        {6, Done{0, 1000}, 0},
        {9, Done{100, 1000}, 0},
        {10, Done{200, 1000}, 0},
        {13, Done{500, 1000}, 5},
        {15, Done{500, 1000}, 3},
        {18, Done{900, 1000}, 1},
        // Another round.
        {19, Done{10, 1000}, 0},
        {20, Done{20, 1000}, 0},
        {24, Done{60, 1000}, 94},
        // Another total.
        {25, Done{61, 2000}, 0},
        {30, Done{561, 2000}, 14},
        // Another stage.
        {31, Done{600, 2000, 1}, 0},
        {41, Done{1600, 2000, 1}, 4},
        // Of what nobody can count, nobody knows the end.
        {42, std::nullopt, 0},
        {43, Done{1700, 2000, 1}, 0},
        {53, Done{1800, 2000, 1}, 20},
        // It stands still.
        {64, Done{1800, 2000, 1}, 0},
        {65, Done{1900, 2000, 1}, 10},
    };
    Pace pace;
    for (const Moment& moment : kMoments) {
        pace.update(moment.done, moment.now);
        EXPECT_EQ(pace.secondsLeft(), moment.left) << moment.now;
    }
}

}  // namespace
}  // namespace tovan::engine
