#pragma once

#include <string>

#include "platform/controls/request.h"
#include "platform/window/window_object.h"

/// The class "SysTabControl32": tabs above the place where their owner shows one page at a time.
namespace tovan {

struct TCITEM {
    /// With "&" before the letter that stands out.
    std::u16string text;
    LPARAM param = 0;
};

/// The user has chosen another tab.
inline constexpr NotifyCode<NMHDR> TCN_SELCHANGE{-551};
/// The user is about to; TRUE refuses.
inline constexpr NotifyCode<NMHDR> TCN_SELCHANGING{-552};

inline constexpr Request<int()> TCM_GETITEMCOUNT{0x1304};
inline constexpr Request<int(int, const TCITEM&)> TCM_INSERTITEM{0x133E};
inline constexpr Request<TCITEM(int)> TCM_GETITEM{0x133C};
inline constexpr Request<void(int, const TCITEM&)> TCM_SETITEM{0x133D};
inline constexpr Request<RECT(int)> TCM_GETITEMRECT{0x130A};
inline constexpr Request<int()> TCM_GETCURSEL{0x130B};
inline constexpr Request<void(int)> TCM_SETCURSEL{0x130C};

/// A window of the class, for its owner.
class TabControl : public CWindow {
  public:
    using CWindow::CWindow;

    int itemCount() const { return ask(window_, TCM_GETITEMCOUNT); }
    /// Returns the tab's place; -1 puts it at the end. The first one becomes the selected one.
    int insertItem(int index, const TCITEM& item) const {
        return ask(window_, TCM_INSERTITEM, index, item);
    }
    TCITEM item(int index) const { return ask(window_, TCM_GETITEM, index); }
    void setItem(int index, const TCITEM& item) const { ask(window_, TCM_SETITEM, index, item); }
    /// In client coordinates.
    RECT itemRect(int index) const { return ask(window_, TCM_GETITEMRECT, index); }
    int selection() const { return ask(window_, TCM_GETCURSEL); }
    /// Tells nobody.
    void select(int index) const { ask(window_, TCM_SETCURSEL, index); }
};

}  // namespace tovan
