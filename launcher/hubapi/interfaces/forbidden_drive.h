#pragma once

#include <string_view>

#include "platform/system/device_access.h"

namespace tovan {

namespace hub_text {
inline constexpr int kDriveForbidden = 41300;
inline constexpr int kDriveForbiddenAdvice = 41301;
inline constexpr int kDriveUnplugged = 41998;
inline constexpr int kDriveUnpluggedAdvice = 41999;
}  // namespace hub_text

/// Whether the drive with that path is one that this user may not use, before a task has tried. The
/// engine takes the disc in such a drive for one of an unknown kind.
inline bool isDriveForbidden(std::u16string_view path) {
    const auto volume = path.empty() ? std::nullopt : findVolume(path.front());
    return volume && isDeviceForbidden(*volume);
}

}  // namespace tovan
