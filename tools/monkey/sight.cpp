/*
 * Finds the windows and controls that a user could click at the moment, and words them for the
 * output. openWindows() filters the top-level windows by state and by sight, and controlsOf()
 * walks down the children of one of them. Nothing is cached, so each call shows the present state.
 */
#include "tools/monkey/sight.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/window.h"
#include "platform/window/window_list.h"

namespace tovan::monkey {
namespace {

bool takesInput(HWND window) {
    return IsWindowVisible(window) && IsWindowEnabled(window) && !GetWindowRect(window).empty();
}

/// Not what lies beside the screen or under other windows, nor what lets clicks through.
bool isInSight(HWND window) {
    constexpr int kProbes = 8;
    const RECT place = GetWindowRect(window).intersected(RECT::at({}, kScreen));
    // Tests the middles of an 8 by 8 grid. In a window 160 wide at the left edge they lie at 10,
    // 30 and so on up to 150. A window wholly off the screen gets no probe.
    for (int probe = 0; !place.empty() && probe < kProbes * kProbes; ++probe) {
        const POINT at{place.left + place.width() * (2 * (probe % kProbes) + 1) / (2 * kProbes),
                       place.top + place.height() * (2 * (probe / kProbes) + 1) / (2 * kProbes)};
        if (GetTopLevelWindow(WindowFromPoint(at)) == window) return true;
    }
    return false;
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
    std::vector<HWND> windows = topLevelWindows();
    std::erase_if(windows, [](HWND window) { return !takesInput(window) || !isInSight(window); });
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
    // Line breaks in a window's text would split the description over several lines.
    std::ranges::replace_if(
        text, [](char16_t letter) { return letter < u' '; }, u' ');
    return toUtf8(GetClassName(window) + u" \"" + text + u'"');
}

std::string describeDeadEnd() {
    std::string all;
    for (HWND window : topLevelWindows()) {
        all += "\n  " + describe(window);
        if (!IsWindowVisible(window)) all += ", hidden";
        if (!IsWindowEnabled(window)) all += ", disabled";
        if (IsWindowVisible(window) && !isInSight(window)) all += ", out of sight";
    }
    return all;
}

}  // namespace tovan::monkey
