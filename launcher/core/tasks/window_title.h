#pragma once

#include <string>

namespace tovan::launcher {

class HubTaskUI;

/// "Mavelin - Holiday.zembo". `taskUI` is that of the active task, or null.
std::u16string windowTitle(const HubTaskUI* taskUI);

}  // namespace tovan::launcher
