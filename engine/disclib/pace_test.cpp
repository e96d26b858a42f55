#include "engine/disclib/pace.h"

#include <gtest/gtest.h>

namespace tovan::engine {
namespace {

TEST(Pace, CountsNoTimeInWhichNothingIsDone) {
    enum State { goesOn, standsStill, isStalled };
    struct Moment {
        int now;
        std::optional<std::uint64_t> done;
        State state;
        int worked;
    };
    static constexpr Moment kMoments[] = {
        // A drive that prepares its disc doesn't tell how far it is.
        {40, std::nullopt, goesOn, 40},
        {41, 0, goesOn, 41},
        {45, 500, goesOn, 45},
        // Any drive pauses now and then.
        {55, 500, goesOn, 55},
        {56, 500, standsStill, 55},
        {104, 500, standsStill, 55},
        {105, 500, isStalled, 55},
        {600, 500, isStalled, 55},
        // Then it goes on as if nothing had been.
        {601, 501, goesOn, 55},
        {605, 900, goesOn, 59},
        {620, 900, standsStill, 69},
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

}  // namespace
}  // namespace tovan::engine
