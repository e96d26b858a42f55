#pragma once

#include "platform/system/volume_device.h"

namespace tovan::launcher::mofs {

/// Control of a removable or CD volume; with any other, everything fails. A lock ends with this.
class WinIOCTL {
  public:
    explicit WinIOCTL(char16_t letter);

    /// Waits up to ten seconds for a volume that is in use.
    bool Lock();
    bool Unlock() { return device_.unlock(); }
    bool Dismount() { return device_.dismount(); }

  private:
    VolumeDevice device_;
};

}  // namespace tovan::launcher::mofs
