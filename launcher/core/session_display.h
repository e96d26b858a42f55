#pragma once

#include "platform/base/types.h"

namespace tovan::launcher {

/// On which display a program shows its windows, in numbers that another process understands.
struct SessionDisplay {
    /// 0 for one that it does not use.
    WPARAM x11 = 0;
    LPARAM wayland = 0;

    static SessionDisplay own();
    /// Whether somebody at one of them sees nothing of the other. Both names differ in part when a
    /// program was not started from the desktop itself.
    bool isApartFrom(const SessionDisplay& other) const;
};

}  // namespace tovan::launcher
