/*
 * Copies the handles out of the process's list of top-level windows, keeping that list's order.
 */
#include "platform/window/window_list.h"

#include "platform/window/internal/top_levels.h"

namespace tovan {

std::vector<HWND> topLevelWindows() {
    std::vector<HWND> windows;
    for (const TopLevels::Entry& entry : TopLevels::all().list()) windows.push_back(entry.window);
    return windows;
}

}  // namespace tovan
