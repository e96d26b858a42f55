#pragma once

#include <string>
#include <string_view>

#include "platform/controls/request.h"
#include "platform/controls/text_on_demand.h"
#include "platform/window/window_object.h"

/// The class "tooltips_class32": short texts that explain what the mouse rests on. One window shows
/// the tips of any number of others.
namespace tovan {

/// A window that has a tip.
struct TOOLINFO {
    HWND window;
    /// LPSTR_TEXTCALLBACK asks the owner whenever the tip is about to appear.
    std::u16string_view text;
    HWND owner;
};

struct NMTTDISPINFO : NMHDR {
    /// Filled in by the owner; without one no tip appears.
    std::u16string text;
};
/// Comes from the tip's window; idFrom is the window that the tip is for.
inline constexpr NotifyCode<NMTTDISPINFO> TTN_GETDISPINFO{-530};

inline constexpr Request<bool(const TOOLINFO&)> TTM_ADDTOOL{WM_USER + 50};
inline constexpr Request<void(HWND)> TTM_DELTOOL{WM_USER + 51};
inline constexpr Request<void(HWND, std::u16string_view)> TTM_UPDATETIPTEXT{WM_USER + 57};
inline constexpr Request<void(int)> TTM_SETMAXTIPWIDTH{WM_USER + 24};

/// A window of the class, for its owner.
class ToolTip : public CWindow {
  public:
    using CWindow::CWindow;

    /// Belongs to the calling thread, and ends with it or with its owner.
    static ToolTip create(HWND owner = {});

    /// In place of the tip that the window had. False for a window that isn't there.
    bool add(const TOOLINFO& tool) const { return ask(window_, TTM_ADDTOOL, tool); }
    void remove(HWND tool) const { ask(window_, TTM_DELTOOL, tool); }
    void setText(HWND tool, std::u16string_view text) const {
        ask(window_, TTM_UPDATETIPTEXT, tool, text);
    }
    /// Longer texts are broken into lines.
    void setMaxWidth(int width) const { ask(window_, TTM_SETMAXTIPWIDTH, width); }
};

}  // namespace tovan
