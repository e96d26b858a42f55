#include "launcher/controls/digit_edit.h"

#include <gmock/gmock.h>

#include "platform/base/text.h"
#include "platform/controls/edit.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan::launcher {
namespace {

struct Field {
    explicit Field(bool hasRange) : number(hasRange) {
        CREATESTRUCT edit = child(frame, {0, 0, 80, 24});
        edit.className = u"EDIT";
        window = CreateWindowEx(edit);
        number.subclass(window);
        SetFocus(window);
    }
    std::string text() const { return toUtf8(GetWindowText(window)); }

    MemoryDesktop desktop;
    TestWindow frame{popup({0, 0, 100, 100})};
    DigitEdit number;
    HWND window;
};

TEST(DigitEdit, TakesOnlyNumbersOfItsRange) {
    // "<" is Backspace, "^" and "v" are the arrow keys, "x" is Delete.
    struct Case {
        int minimum;
        int maximum;
        int before;
        std::u16string_view typed;
        std::string_view after;
        int beeps;
    };
    const Case cases[] = {
        {0, 99, 0, u"<12", "12", 0}, {0, 99, 7, u"a&-.", "7", 0},    {1, 10, 10, u"0", "10", 1},
        {5, 50, 5, u"<", "", 0},     {1, 999, 80, u"<<25", "25", 0}, {0, 99, 50, u"<^", "6", 0},
        {5, 50, 5, u"v", "5", 1},    {0, 99, 4, u"５", "45", 0},     {0, 999, 99, u"999", "999", 2},
        {5, 50, 9, u"x", "9", 0},    {0, 99, 3, u"<<", "", 1},       {0, 99, 0, u"7", "7", 0},
    };
    for (const auto& [minimum, maximum, before, typed, after, beeps] : cases) {
        SCOPED_TRACE(toUtf8(typed) + " after " + std::to_string(before));
        Field field(true);
        field.number.SetRange(minimum, maximum);
        field.number.SetValue(before);
        Edit(field.window).select(9, 9);
        for (const char16_t key : typed) {
            if (key == u'<') {
                field.desktop.tap(VK_BACK);
            } else if (key == u'^' || key == u'v' || key == u'x') {
                field.desktop.tap(key == u'^' ? VK_UP : key == u'v' ? VK_DOWN : VK_DELETE);
            } else {
                field.desktop.type({&key, 1});
            }
        }
        EXPECT_EQ(field.text(), after);
        EXPECT_EQ(field.desktop.beeps(), beeps);
    }
}

TEST(DigitEdit, ReplacesWhatIsSelected) {
    Field field(true);
    field.number.SetValue(1234);
    Edit(field.window).select(1, 3);
    field.desktop.type(u"9");
    EXPECT_EQ(field.text(), "194");
    EXPECT_EQ(Edit(field.window).selection(), (TextRange{2, 2}));
    Edit(field.window).selectAll();
    field.desktop.tap(VK_DELETE);
    EXPECT_EQ(field.text(), "");
    EXPECT_EQ(field.number.GetValue(), 0);
}

TEST(DigitEdit, LetsNumbersGrowIntoTheirRange) {
    Field field(true);
    field.number.SetRange(10, 80);
    field.number.SetValue(50);
    Edit(field.window).selectAll();
    field.desktop.type(u"75");
    EXPECT_EQ(field.text(), "75");
    Edit(field.window).selectAll();
    field.desktop.type(u"97");
    EXPECT_EQ(field.text(), "7");
    EXPECT_EQ(field.number.GetValue(), 10);
    SetFocus(field.frame);
    EXPECT_EQ(field.text(), "10");
    EXPECT_EQ(field.desktop.beeps(), 2);
}

TEST(DigitEdit, ReadsNumbersWithSignsAndBlanks) {
    Field field(true);
    field.number.SetRange(-20, 20);
    EXPECT_EQ(field.number.ValueFromText(u"- 1 2"), -12);
    EXPECT_EQ(field.number.ValueFromText(u"+7"), 7);
    EXPECT_EQ(field.number.ValueFromText(u"7 km"), 0);
    EXPECT_EQ(field.number.ValueFromText(u"99999999999999999999999"), 20);
}

TEST(DigitEdit, LimitsTextsButNotItsValueWithoutARange) {
    Field field(false);
    EXPECT_EQ(field.number.ValueFromText(u"-5"), 0);
    field.number.SetValue(-5);
    EXPECT_EQ(field.number.GetValue(), -5);
}

}  // namespace
}  // namespace tovan::launcher
