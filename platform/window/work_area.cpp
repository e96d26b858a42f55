/*
 * Chooses a monitor by the distance of a place's middle from each monitor's bounds and answers
 * with its work area. Without a monitor or a window, GetWorkArea() decides.
 */
#include "platform/window/work_area.h"

#include <algorithm>
#include <cmath>

#include "platform/window/desktop.h"
#include "platform/window/metrics.h"
#include "platform/window/window.h"

namespace tovan {
namespace {

// Zero inside. Right and bottom are exclusive: for a rectangle from 0 to 100, x = 99 is inside and
// x = 100 is 1 away.
double distance(POINT point, const RECT& rect) {
    return std::hypot(std::max({rect.left - point.x, point.x - (rect.right - 1), 0}),
                      std::max({rect.top - point.y, point.y - (rect.bottom - 1), 0}));
}

}  // namespace

RECT workAreaAround(const RECT& place) {
    const std::vector<Monitor> monitors = desktop().monitors();
    if (monitors.empty()) return GetWorkArea();
    const POINT middle{place.left + place.width() / 2, place.top + place.height() / 2};
    const auto away = [&](const Monitor& monitor) { return distance(middle, monitor.bounds); };
    return std::ranges::min(monitors, {}, away).workArea;
}

RECT workAreaOf(HWND window) {
    return IsWindow(window) ? workAreaAround(GetWindowRect(window)) : GetWorkArea();
}

}  // namespace tovan
