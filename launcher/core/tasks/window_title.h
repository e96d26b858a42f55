#pragma once

#include <string>

namespace tovan::launcher {

class PropBag;

/// "Mavelin - Holiday.zembo". `taskUI` is that of the active task, or null.
std::u16string windowTitle(const PropBag* taskUI);

}  // namespace tovan::launcher
