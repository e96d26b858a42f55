#pragma once

#include <string>
#include <vector>

#include "platform/window/window.h"

namespace tovan::launcher {

/// What the labels, boxes, buttons and titles of columns in the window can show only a part of,
/// with the room that each has.
std::vector<std::string> cutTexts(HWND window);

}  // namespace tovan::launcher
