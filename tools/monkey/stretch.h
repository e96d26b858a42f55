#pragma once

#include <atomic>
#include <map>

#include "tools/monkey/belongings.h"
#include "tools/monkey/tally.h"

namespace tovan::monkey {

/// Says what is wrong and aborts, so that a debugger shows where the program stands.
[[noreturn]] void fail(const std::string& finding);

/// What lasts from one start of the launcher to the next.
struct Stretch {
    /// A line on the standard output, after the number of the step.
    void say(const std::string& what) const;

    Dice dice;
    Belongings belongings;
    /// Of a hundred steps, so many more open a damaged file.
    int damage = 0;
    int steps = 0;
    /// How often each control has been aimed at.
    std::map<std::string, int> tries;
    std::string lastTried;
    Tally tally;
    std::atomic<int> stepsTaken = 0;
    /// Counts up whenever the program waits for its user.
    std::atomic<unsigned> pulse = 0;
};

}  // namespace tovan::monkey
