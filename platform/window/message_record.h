#pragma once

#include "platform/base/geometry.h"
#include "platform/window/procedure.h"

namespace tovan {

/// A message with its parameters; what came through a queue also tells when and where.
struct MSG {
    HWND window;
    UINT message = 0;
    WPARAM wparam = 0;
    LPARAM lparam = 0;
    DWORD time = 0;
    POINT point;
};

}  // namespace tovan
