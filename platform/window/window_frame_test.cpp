/*
 * Checks how the border of a child window is drawn, by reading single pixels from the picture that
 * a memory desktop keeps of the frame. Frame and field each fill all they can reach with a flat
 * colour, so a pixel tells whether the frame, the border or the field has the last word there.
 */
#include "platform/window/internal/window_frame.h"

#include <gmock/gmock.h>

#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/paint.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

constexpr COLORREF kAround = RGB(1, 2, 3);
constexpr COLORREF kInside = RGB(200, 100, 50);

/// Fills all that it can reach.
std::function<Answer(const MSG&)> filledWith(COLORREF color) {
    return [color](const MSG& m) -> Answer {
        if (m.message != WM_ERASEBKGND) return passOn();
        DC::find(HDC::from(m.wparam))->FillRect({0, 0, 400, 400}, color);
        return true;
    };
}

class Borders : public testing::Test {
  protected:
    COLORREF colorAt(POINT point) {
        UpdateWindow(frame);
        return MemoryDC(desktop.picture(frame)).GetPixel(point);
    }

    // Declared first, so that it outlives both windows; the field likewise goes before its frame.
    MemoryDesktop desktop;
    TestWindow frame{popup({0, 0, 100, 100}), filledWith(kAround)};
    TestWindow field{[this] {
                         CREATESTRUCT description = child(frame, {10, 10, 90, 90});
                         description.style |= WS_BORDER;
                         return description;
                     }(),
                     filledWith(kInside)};
};

TEST_F(Borders, AreRoundWhateverIsPaintedInside) {
    const COLORREF line = GetSysColor(SysColor::buttonShadow);
    EXPECT_EQ(colorAt({10, 10}), kAround);
    // One pixel inwards on both axes still shows the frame: the corner is cut out of the field.
    EXPECT_EQ(colorAt({11, 11}), kAround);
    EXPECT_EQ(colorAt({50, 10}), line);
    EXPECT_EQ(colorAt({50, 11}), kInside);

    // The field is 80 wide and its border takes one pixel on each side, hence 78. Even a
    // grandchild in the corner must not paint over the rounding.
    TestWindow title(child(field, {0, 0, 78, 10}), filledWith(RGB(9, 9, 9)));
    EXPECT_EQ(colorAt({11, 11}), kAround);
    EXPECT_EQ(colorAt({50, 11}), RGB(9, 9, 9));
}

TEST_F(Borders, BecomeARingWhereTheKeyboardWorks) {
    SetFocus(field);
    EXPECT_EQ(colorAt({50, 10}), focusColor());
    EXPECT_EQ(colorAt({50, 11}), focusColor());
    // The focus stays in the field; with its cue hidden, the border shrinks from two pixels to
    // one.
    SendMessage(frame, WM_UPDATEUISTATE, MAKELONG(UIS_SET, UISF_HIDEFOCUS));
    EXPECT_EQ(colorAt({50, 10}), GetSysColor(SysColor::darkShadow3d));
    EXPECT_EQ(colorAt({50, 11}), kInside);
}

}  // namespace
}  // namespace tovan
