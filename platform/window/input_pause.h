#pragma once

#include "platform/window/procedure.h"

namespace tovan {

/// Keeps the user from a window as long as it exists, whatever EnableWindow() says meanwhile. There
/// may be several for one window, which end in any order.
class InputPause {
  public:
    explicit InputPause(HWND window);
    ~InputPause();
    InputPause(const InputPause&) = delete;
    InputPause& operator=(const InputPause&) = delete;

  private:
    const HWND window_;
};

}  // namespace tovan
