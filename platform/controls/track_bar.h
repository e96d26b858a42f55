#pragma once

#include "platform/controls/control_styles.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

/// The class "msctls_trackbar32": a thumb that the user moves along a line. It tells the parent by
/// WM_HSCROLL, or WM_VSCROLL when it stands upright.
namespace tovan {

inline constexpr UINT TBM_GETPOS = WM_USER;
/// The first parameter says whether to redraw.
inline constexpr UINT TBM_SETPOS = WM_USER + 5;
/// The lower and upper end, as the words of the second parameter; 0 and 100 at first.
inline constexpr UINT TBM_SETRANGE = WM_USER + 6;
inline constexpr UINT TBM_SETTICFREQ = WM_USER + 20;

/// Parts of a track bar, for owners that help drawing (NM_CUSTOMDRAW).
enum TrackBarPart : WPARAM { TBCD_TICS = 1, TBCD_THUMB = 2, TBCD_CHANNEL = 3 };

/// A window of the class, for its owner.
class TrackBar : public CWindow {
  public:
    using CWindow::CWindow;

    int pos() const { return static_cast<int>(SendMessage(window_, TBM_GETPOS)); }
    void setPos(int pos) const { SendMessage(window_, TBM_SETPOS, true, pos); }
    void setRange(WORD low, WORD high) const {
        SendMessage(window_, TBM_SETRANGE, true, static_cast<LPARAM>(MAKELONG(low, high)));
    }
    void setTicFrequency(int steps) const {
        SendMessage(window_, TBM_SETTICFREQ, static_cast<WPARAM>(steps));
    }
};

}  // namespace tovan
