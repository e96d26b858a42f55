#pragma once

#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

/// The class "msctls_progress32": how far something has come.
namespace tovan {

/// The lower and upper end, as the words of the second parameter; 0 and 100 at first.
inline constexpr UINT PBM_SETRANGE = WM_USER + 1;
/// Answers the position before, as all threads may ask.
inline constexpr UINT PBM_SETPOS = WM_USER + 2;
inline constexpr UINT PBM_GETPOS = WM_USER + 8;

/// A window of the class, for its owner.
class ProgressBar : public CWindow {
  public:
    using CWindow::CWindow;

    void setRange(WORD low, WORD high) const {
        SendMessage(window_, PBM_SETRANGE, 0, static_cast<LPARAM>(MAKELONG(low, high)));
    }
    void setPos(int pos) const { SendMessage(window_, PBM_SETPOS, static_cast<WPARAM>(pos)); }
    int pos() const { return static_cast<int>(SendMessage(window_, PBM_GETPOS)); }
};

}  // namespace tovan
