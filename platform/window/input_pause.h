#pragma once

#include "platform/window/procedure.h"

namespace tovan {

/// The place of a press that a window is kept from, in WM_SETCURSOR: all that its frame hears of
/// it. If the frame takes input after that, the press follows like any other.
inline constexpr int HTERROR = -2;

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

/// What a click in this place does is new: another button has come up there, a pane, or another
/// command. As on a window that has come up, a click counts only if it can have been meant for
/// that. For what is undone with one more click, such as Play and Pause, that would be too slow.
void expectNewAim(HWND control);

}  // namespace tovan
