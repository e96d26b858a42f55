#pragma once

#include "platform/system/descriptor.h"

namespace tovan {

/// An inhibitor lock of logind: the machine does not fall asleep while any of these lives. Each
/// holder has its own, so the end of one job cannot let the machine sleep under another.
class SleepInhibitor {
  public:
    SleepInhibitor();

    /// False when the system has refused, or has no logind.
    explicit operator bool() const { return bool(lock_); }

  private:
    Descriptor lock_;
};

}  // namespace tovan
