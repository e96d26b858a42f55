/*
 * Holds the services of a real desktop, with a set that offers nothing in their place while none
 * are chosen, so that callers need no null check. Work areas come from the monitors listed there,
 * or from GetWorkArea() without any.
 */
#include "platform/window/desktop_services.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "platform/window/metrics.h"
#include "platform/window/window.h"

namespace tovan {
namespace {

std::atomic<DesktopServices*> chosen = nullptr;

// Zero inside the rectangle. Right and bottom edges lie outside of it, hence the 1: x = 1280 is 1
// away from a monitor that ends at 1280.
double distance(POINT point, const RECT& rect) {
    return std::hypot(std::max({rect.left - point.x, point.x - (rect.right - 1), 0}),
                      std::max({rect.top - point.y, point.y - (rect.bottom - 1), 0}));
}

}  // namespace

DesktopServices& desktopServices() {
    // Never destroyed: threads may end after main.
    static auto* const none = new DesktopServices;
    // Read once, so that the check and the use see the same pointer.
    DesktopServices* const services = chosen;
    return services ? *services : *none;
}

void setDesktopServices(DesktopServices* services) {
    chosen = services;
}

RECT workAreaAround(const RECT& place) {
    const std::vector<Monitor> monitors = desktopServices().monitors();
    if (monitors.empty()) return GetWorkArea();
    const POINT middle{place.left + place.width() / 2, place.top + place.height() / 2};
    const auto away = [&](const Monitor& monitor) { return distance(middle, monitor.bounds); };
    return std::ranges::min(monitors, {}, away).workArea;
}

RECT workAreaOf(HWND window) {
    return IsWindow(window) ? workAreaAround(GetWindowRect(window)) : GetWorkArea();
}

}  // namespace tovan
