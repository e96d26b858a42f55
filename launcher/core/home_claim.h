#pragma once

#include <optional>

#include "platform/system/held_file.h"

namespace tovan::launcher {

/// One launcher at a time has what a user keeps at home: unsaved projects, settings, schedules. Who
/// it is stands there as well, since the user's sessions may have nothing else in common.
class HomeClaim {
  public:
    /// False while another launcher of this computer has it. One on another computer, or a disk
    /// without locks, keeps nobody from starting; unsaved projects are then kept apart.
    bool take();
    /// Whether somebody here sees nothing of the launcher that take() has found.
    bool isOnOtherDisplay() const;

    /// Whether this process must leave the usual copies of unsaved projects to others. For any
    /// thread.
    static bool keepsCopiesApart();

  private:
    std::optional<HeldFile> file_;
};

}  // namespace tovan::launcher
