#pragma once

#include <string>
#include <vector>

#include "platform/base/geometry.h"
#include "platform/window/procedure.h"

/// What a person in front of the screen can see and reach.
namespace tovan::monkey {

inline constexpr SIZE kScreen{1280, 1024};

/// The top-level windows that can be seen and take input, from the top down.
std::vector<HWND> openWindows();
/// The window, and all in it that is shown and enabled and has no such window in it.
std::vector<HWND> controlsOf(HWND window);
bool isLabel(HWND control);
std::string describe(HWND window);
/// Every top-level window, with what keeps it from taking input.
std::string describeDeadEnd();

}  // namespace tovan::monkey
