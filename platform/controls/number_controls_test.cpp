/*
 * Tests the up-down control and the date picker through a dialog: clicks, keys and passing time
 * come from the fixture's desktop, and the results are read back from the controls. The user's
 * locale is set only while a picker is created, so the later typing also shows that the picker
 * keeps the order it started with.
 */
#include "platform/base/locale.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/testing/test_dialog.h"
#include "platform/controls/up_down.h"
#include "platform/window/keys.h"

namespace tovan {
namespace {

using NumberControls = TestDialog;

TEST_F(NumberControls, ArrowsCountFromWhatWasTypedAndStayInTheirRange) {
    const HWND field = add(u"EDIT", {0, 0, 60, 30});
    const UpDown arrows(
        add(u"msctls_updown32", {60, 0, 80, 30}, UDS_SETBUDDYINT | UDS_ARROWKEYS, 2));
    arrows.setBuddy(field);
    arrows.setRange(1, 20);
    SetWindowText(field, u"7");
    // The arrows reach from 0 to 30 downwards, so a click at 5 hits the upper one, which counts
    // up.
    desktop.click({70, 5});
    EXPECT_EQ(GetWindowText(field), u"8");
    desktop.tap(VK_DOWN);
    EXPECT_EQ(arrows.pos(), 7);

    // From 7 it takes 13 counts to reach 20. The held button gets far more time than that, so the
    // range has to stop it.
    desktop.press();
    for (int tick = 0; tick < 30; ++tick) desktop.passTime(100);
    desktop.release();
    EXPECT_EQ(GetWindowText(field), u"20");

    // A parent that answers WM_NOTIFY with true refuses the step, so the position stays.
    dialog.answer = [](const MSG& m) { return m.message == WM_NOTIFY ? Answer(true) : passOn(); };
    desktop.tap(VK_DOWN);
    EXPECT_EQ(arrows.pos(), 20);
}

TEST_F(NumberControls, ADateIsTypedInTheUsersOrderAndAlwaysExists) {
    setUserLocale("de_DE");
    const DatePicker picker(add(u"SysDateTimePick32", {0, 0, 140, 30}));
    setUserLocale("");
    const auto shown = [&] {
        const SYSTEMTIME date = picker.date();
        return std::vector<int>{date.year, date.month, date.day, date.hour};
    };
    EXPECT_TRUE(picker.setDate({.year = 2020, .month = 3, .day = 5, .hour = 9}));
    // 2021 is no leap year. Had this date been taken, the hour below would be 0 and not 9.
    EXPECT_FALSE(picker.setDate({.year = 2021, .month = 2, .day = 29}));
    SetFocus(picker);
    desktop.type(u"31.1.2024");
    EXPECT_THAT(shown(), testing::ElementsAre(2024, 1, 31, 9));
    // Left goes from the year, which was typed last, to the month. Up makes it February, and as
    // that has no 31st, the day falls to 29, the last one in 2024.
    desktop.tap(VK_LEFT);
    desktop.tap(VK_UP);
    EXPECT_THAT(shown(), testing::ElementsAre(2024, 2, 29, 9));
    desktop.type(u"13");
    EXPECT_THAT(shown(), testing::ElementsAre(2024, 2, 29, 9));
}

TEST_F(NumberControls, ADateCanHaveATime) {
    setUserLocale("en_US");
    const DatePicker picker(add(u"SysDateTimePick32", {0, 0, 200, 30}, kDateWithTime));
    setUserLocale("");
    picker.setDate({.year = 2020, .month = 3, .day = 5});
    SetFocus(picker);
    desktop.type(u"1/31/2024 9:05");
    const SYSTEMTIME date = picker.date();
    EXPECT_EQ(std::tuple(date.year, date.month, date.day, date.hour, date.minute),
              std::tuple(2024, 1, 31, 9, 5));
    desktop.type(u"p");
    EXPECT_EQ(picker.date().hour, 21);
    // Two steps lead from the half of the day over the minute to the hour. In the afternoon a
    // typed 12 stays hour 12.
    for (const int key : {VK_LEFT, VK_LEFT}) desktop.tap(key);
    desktop.type(u"12:");
    EXPECT_EQ(picker.date().hour, 12);
    desktop.tap(VK_RIGHT);
    // Changes 12 in the afternoon to 12 at night, which is hour 0.
    desktop.tap(VK_DOWN);
    EXPECT_EQ(picker.date().hour, 0);
}

}  // namespace
}  // namespace tovan
