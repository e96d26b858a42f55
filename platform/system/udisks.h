#pragma once

#include <string>

namespace tovan {

/// Has UDisks2 unmount a device such as "/dev/sr0", which users may do with what their desktop
/// mounted. Waits until it is done; false, with the reason in errno, when it is refused.
[[nodiscard]] bool unmountDevice(const std::string& device);

}  // namespace tovan
