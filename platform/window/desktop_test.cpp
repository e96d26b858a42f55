/*
 * Tries popups, a message box, frames and a text field on a desktop with two monitors side by
 * side. TwoMonitors extends the desktop in memory, and keeps the least size and the selection in
 * plain fields, through which the tests see what the windows hand over or put there what they
 * should find.
 */
#include "platform/window/desktop.h"

#include <gmock/gmock.h>

#include "platform/controls/internal/popup.h"
#include "platform/dialogs/message_box.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_arguments.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

constexpr RECT kFirst{0, 0, 1280, 900};
constexpr RECT kSecond{1280, 0, 2560, 900};

struct TwoMonitors : MemoryDesktop {
    TwoMonitors() : MemoryDesktop(kFirst.size()) {}

    std::vector<Monitor> monitors() const override {
        return {{kFirst, kFirst}, {kSecond, kSecond}};
    }
    void setLeastSize(HWND, SIZE size) override { least = size; }
    std::u16string primarySelection() const override { return selection; }
    void setPrimarySelection(std::u16string_view text) override { selection = text; }

    SIZE least;
    std::u16string selection;
};

struct RealDesktop : testing::Test {
    TwoMonitors desktop;
};

TEST_F(RealDesktop, KeepsWhatAWindowOpensOnItsMonitor) {
    EXPECT_EQ(placePopup({1500, 80, 1560, 100}, {200, 300}, PopupSide::below).left, 1500);
    // From 1200 the popup would reach 1400, beyond the first monitor's 1280, so it ends where its
    // anchor does.
    EXPECT_EQ(placePopup({1200, 80, 1260, 100}, {200, 300}, PopupSide::below).right, 1260);
    // The anchor is on neither monitor; the second is nearer and ends at 2560.
    EXPECT_EQ(placePopup({2600, 80, 2600, 80}, {200, 300}, PopupSide::below).right, 2560);

    const TestWindow frame(popup({1450, 100, 2250, 700}));
    RECT box;
    // Must be handed over first: MessageBox() returns only when its box is closed, and this step
    // closes it.
    desktop.then([&] {
        box = GetWindowRect(GetActiveWindow());
        desktop.tap(VK_RETURN);
    });
    MessageBox(frame, u"Go on?");
    // The frame's middle is (1450 + 2250) / 2 = 1850; the 1 allows for rounding.
    EXPECT_NEAR((box.left + box.right) / 2, 1850, 1);
    ShowWindow(frame, Show::maximized);
    EXPECT_EQ(GetWindowRect(frame), kSecond);
}

TEST_F(RealDesktop, LearnsTheLeastSizeOfAFrame) {
    const TestWindow frame(
        {.style = WS_CAPTION | WS_THICKFRAME, .cx = 900, .cy = 600}, [](const MSG& message) {
            if (message.message == WM_GETMINMAXINFO) {
                reinterpret_cast<MINMAXINFO*>(message.lparam)->minTrackSize = {800, 540};
            }
            return passOn();
        });
    ShowWindow(frame, Show::show);
    EXPECT_EQ(desktop.least, (SIZE{800, 540}));
}

TEST_F(RealDesktop, SharesTheSelectionOfTextFields) {
    const TestWindow frame(popup({0, 0, 400, 100}));
    CREATESTRUCT field = child(frame, {0, 0, 400, 30});
    field.className = u"EDIT";
    field.text = u"Summer drive";
    const HWND edit = CreateWindowEx(field);
    desktop.doubleClick({10, 15});
    EXPECT_TRUE(desktop.selection.starts_with(u"Summer"));
    desktop.selection = u" home";
    // Right of the text, so the caret goes to its end and the selection is added there.
    desktop.click({390, 15}, MouseButton::middle);
    EXPECT_EQ(GetWindowText(edit), u"Summer drive home");
}

}  // namespace
}  // namespace tovan
