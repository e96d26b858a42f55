#include "launcher/core/session_display.h"

#include <cstdlib>
#include <functional>
#include <string_view>

namespace tovan::launcher {
namespace {

std::size_t numberOf(const char* variable) {
    const char* const value = std::getenv(variable);
    std::string_view name = value ? value : "";
    // ":0.0" is the first screen of ":0".
    if (const auto number = name.rfind(':'); number != name.npos)
        name = name.substr(0, name.find('.', number));
    return name.empty() ? 0 : std::hash<std::string_view>()(name);
}

}  // namespace

SessionDisplay SessionDisplay::own() {
    return {numberOf("DISPLAY"), static_cast<LPARAM>(numberOf("WAYLAND_DISPLAY"))};
}

bool SessionDisplay::isApartFrom(const SessionDisplay& other) const {
    const bool comparesX11 = x11 && other.x11;
    const bool comparesWayland = wayland && other.wayland;
    const bool isSame =
        (comparesX11 && x11 == other.x11) || (comparesWayland && wayland == other.wayland);
    return (comparesX11 || comparesWayland) && !isSame;
}

}  // namespace tovan::launcher
