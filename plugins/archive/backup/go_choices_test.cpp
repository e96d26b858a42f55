/*
 * Runs a table of page states through GoChoices::action(). Several rows come in pairs that differ
 * in the panel being open or closed, since a choice counts only while it can be seen.
 */
#include "plugins/archive/backup/go_choices.h"

#include <gtest/gtest.h>

namespace tovan::ferrow {
namespace {

TEST(GoChoices, DecideByWhatIsOnTheScreen) {
    using enum GoAction;
    // A Repeat without values is one made by hand, which action() answers with makeOnce.
    constexpr Repeat byHand, daily{ST_Daily}, often{ST_EveryXXMinutes, 5};
    constexpr auto closed = false, open = true, same = false, other = true;
    constexpr auto toFolder = false, toDisc = true;
    // An empty first value means that no schedule is shown. With daily saved, a choice of every 5
    // minutes and the panel closed, repeat() is daily, which equals what is saved: makeSchedule.
    const struct {
        const char* when;
        GoChoices choices;
        GoAction action;
    } cases[] = {
        {"a choice to be saved", {{}, daily, open, other, toDisc}, saveSchedule},
        {"that nobody sees any more", {{}, daily, closed, other, toDisc}, makeOnce},
        {"a choice that no disc can follow", {{}, often, open, other, toDisc}, needFolder},
        {"that nobody sees any more", {{}, often, closed, other, toDisc}, makeOnce},
        {"a schedule", {daily, daily, open, same, toDisc}, makeSchedule},
        {"a schedule that is to run otherwise", {byHand, daily, open, same, toFolder}, saveChanges},
        {"which nobody sees any more", {daily, often, closed, same, toFolder}, makeSchedule},
        {"a schedule of other files", {daily, daily, closed, other, toFolder}, saveChanges},
        {"a schedule that no disc can follow", {often, often, closed, other, toDisc}, makeOnce},
        {"a schedule that is made by hand now", {daily, byHand, open, same, toFolder}, makeOnce},
    };
    for (const auto& [when, choices, action] : cases) EXPECT_EQ(choices.action(), action) << when;
}

}  // namespace
}  // namespace tovan::ferrow
