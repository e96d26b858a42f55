#pragma once

#include <gmock/gmock.h>

#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/paint.h"
#include "platform/window/testing/test_window.h"

namespace tovan {

/// What a control told its parent by WM_COMMAND: its number and what happened.
using Command = std::pair<int, int>;

/// A dialog with controls, used by a person at the keyboard and the mouse.
class TestDialog : public testing::Test {
  protected:
    TestDialog() { desktop.stopClock(); }

    HWND add(std::u16string_view kind, const RECT& place, DWORD style = 0, int id = 1,
             std::u16string_view text = {}) {
        CREATESTRUCT control = child(dialog, place, id);
        control.className = kind;
        control.text = text;
        control.style |= style;
        return CreateWindowEx(control);
    }
    void click(HWND control) { desktop.click(middleOf(control)); }
    static POINT middleOf(HWND control) {
        const RECT place = GetWindowRect(control);
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }
    /// What stands on the screen there, in the control's coordinates.
    COLORREF colorAt(HWND control, POINT point) {
        UpdateWindow(dialog);
        const MemoryDC screen(desktop.picture());
        return screen.GetPixel(ClientToScreen(control, point));
    }
    std::vector<Command> told() { return std::exchange(commands, {}); }

    MemoryDesktop desktop;
    std::vector<Command> commands;
    TestWindow dialog{popup({0, 0, 400, 300}), [this](const MSG& m) {
                          if (m.message == WM_COMMAND) {
                              commands.emplace_back(LOWORD(m.wparam), HIWORD(m.wparam));
                          }
                          return passOn();
                      }};
    MessageFilter keys{[this](MSG& message) { return IsDialogMessage(dialog, message); }};
};

}  // namespace tovan
