#include "tools/monkey/sight.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/window.h"

namespace tovan::monkey {
namespace {

bool takesInput(HWND window) {
    return IsWindowVisible(window) && IsWindowEnabled(window) && !GetWindowRect(window).empty();
}

void addLeaves(HWND window, std::vector<HWND>& leaves) {
    for (HWND child = GetFirstChild(window); child; child = GetNextSibling(child)) {
        if (!takesInput(child)) continue;
        const std::size_t before = leaves.size();
        addLeaves(child, leaves);
        // A list has its header in it.
        if (leaves.size() <= before + 1) leaves.push_back(child);
    }
}

}  // namespace

std::vector<HWND> openWindows() {
    constexpr SIZE kSmallestMenu{64, 24};
    std::vector<HWND> windows;
    const auto note = [&](HWND window) {
        if (window && !std::ranges::count(windows, window) && takesInput(window)) {
            windows.push_back(window);
        }
    };
    note(GetActiveWindow());
    for (LONG y = 0; y < kScreen.cy; y += kSmallestMenu.cy) {
        for (LONG x = 0; x < kScreen.cx; x += kSmallestMenu.cx) {
            note(GetTopLevelWindow(WindowFromPoint({x, y})));
        }
    }
    return windows;
}

std::vector<HWND> controlsOf(HWND window) {
    std::vector<HWND> controls{window};
    addLeaves(window, controls);
    return controls;
}

bool isLabel(HWND control) {
    const std::u16string name = GetClassName(control);
    return name == u"STATIC" || name == u"TovanStaticText";
}

std::string describe(HWND window) {
    constexpr std::size_t kEnough = 60;
    std::u16string text = GetWindowText(window).substr(0, kEnough);
    std::ranges::replace_if(
        text, [](char16_t letter) { return letter < u' '; }, u' ');
    return toUtf8(GetClassName(window) + u" \"" + text + u'"');
}

}  // namespace tovan::monkey
