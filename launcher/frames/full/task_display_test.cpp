/*
 * Checks how a task's state turns into what the full-mode view offers: actionDisplay for the
 * shared button and its status, isCommandEnabled for the way to mini mode, and mediaDisplay for
 * the middle of the view. Rows set just the fields they need, so the defaults of TaskState are
 * part of what they expect. The last test covers the shortening of texts that are too long for
 * their room.
 */
#include "launcher/frames/full/task_display.h"

#include <gtest/gtest.h>

#include "launcher/frames/full/media_area.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

using Button = ActionDisplay::Button;
using Symbol = MediaDisplay::Symbol;

TEST(TaskDisplay, OneButtonStartsOrStopsTheTask) {
    // Has to exist before actionDisplay runs, since a status that the task does not supply is
    // loaded by its resource id.
    const SuiteTexts texts;
    // A task in progress loses its own text unless PSFT_HideProgressPane is set, so "Makes a copy"
    // gives an empty status while "Adding" stays. An overfull task with "2 tracks" gets the
    // warning instead, yet its button remains enabled, because canStart alone decides that.
    const struct {
        std::optional<TaskState> task;
        Button button;
        bool enabled;
        std::string status;
    } cases[] = {
        {std::nullopt, Button::none, false, ""},
        {TaskState{}, Button::action, true, "Ready"},
        {TaskState{.actionStatus = u"Add music", .canStart = false}, Button::action, false,
         "Add music"},
        {TaskState{.actionStatus = u"2 tracks", .isOverfull = true}, Button::action, true,
         "Does not fit"},
        {TaskState{.overfullStatus = u"Remove some", .isOverfull = true}, Button::action, true,
         "Remove some"},
        {TaskState{.actionStatus = u"2 tracks", .canStart = false, .isOverfull = true},
         Button::action, false, "Does not fit"},
        {TaskState{.canStart = false, .progress = true}, Button::cancel, true, ""},
        {TaskState{.actionStatus = u"Makes a copy", .progress = true}, Button::cancel, true, ""},
        {TaskState{
             .actionStatus = u"Adding", .progress = true, .progressFlags = PSFT_HideProgressPane},
         Button::cancel, true, "Adding"},
        {TaskState{.progress = true, .mayCancel = false}, Button::cancel, false,
         "This step cannot be stopped"},
        {TaskState{.progress = true, .mayCancel = false, .isStopping = true}, Button::cancel, false,
         ""},
        {TaskState{.canStart = false}, Button::action, false, ""},
        {TaskState{.actionStatus = u"-", .complete = true}, Button::none, false, "-"},
        {TaskState{.actionStatus = u"-", .progress = true, .error = true}, Button::none, false,
         "-"},
        {TaskState{.actionStatus = u"-", .showsAction = false}, Button::none, false, "-"},
    };
    for (int row = 0; const auto& each : cases) {
        SCOPED_TRACE(row++);
        const ActionDisplay display = actionDisplay(each.task);
        EXPECT_EQ(display.button, each.button);
        // Without a button this is false as well, since kAction is enabled for Button::action
        // only.
        EXPECT_EQ(display.enabled, each.enabled);
        EXPECT_EQ(toUtf8(display.status), each.status);
    }
}

TEST(TaskDisplay, AnErrorKeepsTheUserInFullMode) {
    // The button and the menu item have separate ids that must obey one rule.
    for (const int command : {command::kSwitchToMiniMode, menu::kMiniMode}) {
        EXPECT_TRUE(isCommandEnabled(command, std::nullopt));
        EXPECT_FALSE(isCommandEnabled(command, TaskState{.error = true}));
    }
}

TEST(TaskDisplay, TheMediaAreaFollowsTaskAreaAndDestination) {
    using enum AreaKind;
    // AreaKind and DestinationKind both have a "none", so using enum can bring in only one of them
    // here.
    constexpr auto disc = DestinationKind::disc;
    constexpr auto disk = DestinationKind::hardDisk;
    // Most displays are filled by position: symbol, info, box, boxEnabled, eject, progress,
    // playback. Reordering the flags in the struct would still compile but change what the rows
    // mean. In the last row DSST_Browse makes the finished task one that takes folders, so
    // everything is off; the finished row without it keeps its gauge.
    const struct {
        TaskState task;
        AreaKind area;
        DestinationKind destination;
        MediaDisplay display;
    } cases[] = {
        {{}, destination, disc, {Symbol::gauge, true, true, true, true}},
        {{}, destination, DestinationKind::newImage, {Symbol::gauge, true, true, true}},
        {{}, destination, disk, {Symbol::hardDisk, true, true, true, false}},
        {{.complete = true}, destination, disc, {Symbol::gauge, true, true, false, true}},
        {{.destinationStyle = DSST_Disable},
         destination,
         disc,
         {Symbol::gauge, true, true, false, true}},
        {{.destinationStyle = DSST_Hide, .budgetStyle = BBST_Spanning},
         destination,
         DestinationKind::none,
         {Symbol::spanning, true}},
        {{.budgetStyle = BBST_Custom, .customIcon = BBIT_None}, plugin, disc, {Symbol::none, true}},
        {{.destinationStyle = DSST_Browse},
         progress,
         disk,
         {.symbol = Symbol::hardDisk, .info = true, .progress = true}},
        {{}, playback, disc, {.playback = true}},
        {{.complete = true, .destinationStyle = DSST_Browse}, destination, disk, {}},
    };
    // The whole struct is compared, so a flag that a row leaves out is expected to be false.
    for (int row = 0; const auto& each : cases) {
        EXPECT_EQ(mediaDisplay(each.task, each.area, each.destination), each.display) << row++;
    }
}

TEST(TaskDisplay, ATextThatIsTooLongEndsInDotsOrVanishes) {
    // Room is counted in characters here, which makes the result independent of a font.
    const auto shortened = [](std::size_t room) {
        return toUtf8(shortenToFit(u"Writing track 3",
                                   [&](std::u16string_view text) { return text.size() <= room; }));
    };
    EXPECT_EQ(shortened(15), "Writing track 3");
    // "Writing" and four dots make 11 characters; the space before the dots is not kept.
    EXPECT_EQ(shortened(12), "Writing....");
    EXPECT_EQ(shortened(0), "");
}

}  // namespace
}  // namespace tovan::launcher
