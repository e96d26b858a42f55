#pragma once

#include <string>

#include "platform/system/descriptor.h"

namespace tovan {

/// The device behind a drive letter. A letter that only stands for a folder has none, and then
/// everything fails. What fails says why in GetLastError().
class VolumeDevice {
  public:
    VolumeDevice() = default;
    explicit VolumeDevice(char16_t letter);

    explicit operator bool() const { return static_cast<bool>(device_); }
    /// The BSD lock by which udev and disk tools leave a device alone. It ends with this object.
    bool lock();
    bool unlock();
    bool dismount();

  private:
    std::string path_;
    Descriptor device_;
};

}  // namespace tovan
