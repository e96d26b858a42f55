#pragma once

#include <string>
#include <string_view>

#include "platform/controls/request.h"
#include "platform/controls/text_on_demand.h"
#include "platform/window/window_object.h"

/// The class "tooltips_class32": a short text beside what the mouse rests on. One window serves any
/// number of tools.
namespace tovan {

/// Also while the user works with another window.
inline constexpr DWORD TTS_ALWAYSTIP = 0x01;

/// The tool is a whole window; its number is the id.
inline constexpr UINT TTF_IDISHWND = 0x01;
/// The tip sees the mouse by itself. Without it the owner passes messages on, see relay().
inline constexpr UINT TTF_SUBCLASS = 0x10;

/// A window, or a part of one.
struct TOOLINFO {
    UINT flags = 0;
    /// The window that the tool is in, and that is asked for a text on demand.
    HWND window;
    WPARAM id = 0;
    /// Where the tool is in that window, unless it is a window itself.
    RECT rect = {};
    /// LPSTR_TEXTCALLBACK has the owner asked whenever the tip is shown.
    std::u16string_view text = {};

    /// A whole window, which needs no more than this.
    static TOOLINFO of(HWND tool, std::u16string_view text = {}, HWND owner = {}) {
        return {TTF_IDISHWND | TTF_SUBCLASS, owner, tool.wparam(), {}, text};
    }
};

/// The owner is asked for a text; the notification's id is the tool's.
struct NMTTDISPINFO : NMHDR {
    std::u16string text;
    UINT flags = 0;
};
inline constexpr NotifyCode<NMTTDISPINFO> TTN_GETDISPINFO{-530};
/// Asked after that when there was no answer: the text is in the code page of the process.
struct NMTTDISPINFOA : NMHDR {
    std::string text;
    UINT flags = 0;
};
inline constexpr NotifyCode<NMTTDISPINFOA> TTN_GETDISPINFOA{-520};

inline constexpr Request<bool(const TOOLINFO&)> TTM_ADDTOOL{WM_USER + 50};
inline constexpr Request<void(const TOOLINFO&)> TTM_DELTOOL{WM_USER + 51};
inline constexpr Request<void(const TOOLINFO&)> TTM_UPDATETIPTEXT{WM_USER + 57};
inline constexpr Request<void(const MSG&)> TTM_RELAYEVENT{WM_USER + 7};
inline constexpr Request<void(int)> TTM_SETMAXTIPWIDTH{WM_USER + 24};

/// A window of the class, for its owner.
class ToolTip : public CWindow {
  public:
    using CWindow::CWindow;

    /// For texts of any length.
    static constexpr int kReadableWidth = 480;

    /// A tip of one's own, above all windows.
    static ToolTip create(HWND owner = {}) {
        return ToolTip(CreateWindowEx({.className = u"tooltips_class32",
                                       .style = WS_POPUP | TTS_ALWAYSTIP,
                                       .parent = owner}));
    }

    /// In place of the tip that the tool had. False when its window does not exist.
    bool addTool(const TOOLINFO& tool) const { return ask(window_, TTM_ADDTOOL, tool); }
    void deleteTool(const TOOLINFO& tool) const { ask(window_, TTM_DELTOOL, tool); }
    void updateText(const TOOLINFO& tool) const { ask(window_, TTM_UPDATETIPTEXT, tool); }
    /// Lets the tip know of a mouse message that has come for a tool.
    void relay(const MSG& message) const { ask(window_, TTM_RELAYEVENT, message); }
    /// Longer texts are broken into lines; -1 keeps them in one.
    void setMaxWidth(int width) const { ask(window_, TTM_SETMAXTIPWIDTH, width); }
};

}  // namespace tovan
