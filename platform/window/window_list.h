#pragma once

#include <vector>

#include "platform/window/procedure.h"

namespace tovan {

/// The top-level windows of this process from the top down, hidden ones too.
std::vector<HWND> topLevelWindows();

}  // namespace tovan
