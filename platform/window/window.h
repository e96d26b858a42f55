#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/geometry.h"
#include "platform/drawing/region.h"
#include "platform/window/procedure.h"
#include "platform/window/styles.h"

/// The window tree: making windows, placing them, asking about them. Painting stands in paint.h,
/// keyboard and mouse in input.h, sending and waiting for messages in message_loop.h.
namespace tovan {

/// Lets the desktop choose the place or size of a top-level window; 0 for a child.
inline constexpr LONG CW_USEDEFAULT = INT32_MIN;

/// What a window is made from. WM_NCCREATE and WM_CREATE get it and may change it.
struct CREATESTRUCT {
    std::u16string_view className;
    std::u16string_view text;
    DWORD style = 0;
    DWORD exStyle = 0;
    LONG x = 0;
    LONG y = 0;
    LONG cx = 0;
    LONG cy = 0;
    /// The parent of a child, the owner of any other window.
    HWND parent;
    /// The number by which a parent knows the child.
    int id = 0;
    /// For the window's object, unchanged.
    void* param = nullptr;
    /// Takes the class's place as procedure, from the first message on.
    WNDPROC object = nullptr;
};

/// Makes a window of the calling thread. WM_NCCREATE, WM_CREATE, WM_SIZE and WM_MOVE have arrived
/// when it returns, also at an invisible window. None when the class is unknown or when one of the
/// first two messages refuses.
HWND CreateWindowEx(const CREATESTRUCT& description);
/// Children go with their parent, owned windows with their owner. WM_NCDESTROY is the last message.
bool DestroyWindow(HWND window);
bool IsWindow(HWND window);

// What a window is. All of it may be changed while the window lives, and works at once.
DWORD GetWindowStyle(HWND window);
DWORD GetWindowExStyle(HWND window);
/// Returns whether that changed anything.
bool ModifyStyle(HWND window, DWORD remove, DWORD add);
bool ModifyStyleEx(HWND window, DWORD remove, DWORD add);
WNDPROC GetWindowProcedure(HWND window);
/// Returns the one before, to be called for what the new one leaves.
WNDPROC SetWindowProcedure(HWND window, WNDPROC procedure);
int GetDlgCtrlID(HWND window);
int SetDlgCtrlID(HWND window, int id);
/// The name its class was registered by; "#32770" for dialogs.
std::u16string GetClassName(HWND window);
std::u16string GetWindowText(HWND window);
bool SetWindowText(HWND window, std::u16string_view text);

// Tree and order
/// The parent of a child, the owner of any other window.
HWND GetParent(HWND window);
/// Returns the parent before.
HWND SetParent(HWND window, HWND parent);
HWND GetOwner(HWND window);
/// The top-level window that the window is in, or is.
HWND GetTopLevelWindow(HWND window);
bool IsChild(HWND ancestor, HWND window);
/// The children from the top of the z-order down. The order is also the order of the Tab key.
HWND GetFirstChild(HWND window);
HWND GetNextSibling(HWND window);
HWND GetPreviousSibling(HWND window);
/// The first direct child with the number.
HWND GetDlgItem(HWND parent, int id);
/// The visible, enabled or disabled window under a point of the screen.
HWND WindowFromPoint(POINT screen);
HWND ChildWindowFromPoint(HWND parent, POINT client);
/// The first top-level window of the class, in any process of the session.
HWND FindWindow(std::u16string_view className);

// Place
inline constexpr HWND HWND_TOP{};
inline constexpr HWND HWND_BOTTOM{1};
inline constexpr HWND HWND_TOPMOST{-1};
inline constexpr HWND HWND_NOTOPMOST{-2};

inline constexpr UINT SWP_NOSIZE = 0x0001;
inline constexpr UINT SWP_NOMOVE = 0x0002;
inline constexpr UINT SWP_NOZORDER = 0x0004;
inline constexpr UINT SWP_NOREDRAW = 0x0008;
inline constexpr UINT SWP_NOACTIVATE = 0x0010;
inline constexpr UINT SWP_FRAMECHANGED = 0x0020;
inline constexpr UINT SWP_SHOWWINDOW = 0x0040;
inline constexpr UINT SWP_HIDEWINDOW = 0x0080;

/// Places the window, in its parent's client coordinates; `after` is the sibling that it goes
/// below.
bool SetWindowPos(HWND window, HWND after, const RECT& place, UINT flags);
bool MoveWindow(HWND window, const RECT& place, bool repaint = true);

/// Places many windows at once, with one repaint.
class DeferredPositions {
  public:
    void place(HWND window, HWND after, const RECT& place, UINT flags);
    /// Also done by the destructor.
    void apply();
    ~DeferredPositions() { apply(); }

  private:
    struct Placement {
        HWND window;
        HWND after;
        RECT place;
        UINT flags;
    };
    std::vector<Placement> placements_;
};

/// From (0, 0).
RECT GetClientRect(HWND window);
/// In screen coordinates.
RECT GetWindowRect(HWND window);
/// In the parent's client coordinates.
RECT GetPlace(HWND window);
POINT ScreenToClient(HWND window, POINT screen);
POINT ClientToScreen(HWND window, POINT client);
/// From one window's client coordinates to another's; none is the screen.
POINT MapWindowPoint(HWND from, HWND to, POINT point);
RECT MapWindowRect(HWND from, HWND to, const RECT& rect);
/// The outline of a top-level window or child; none makes it a rectangle again.
void SetWindowRgn(HWND window, const std::optional<Region>& outline, bool redraw);

// State
enum class Show : int {
    hide = 0,
    normal = 1,
    minimized = 2,
    maximized = 3,
    noActivate = 4,
    show = 5,
    minimize = 6,
    restore = 9,
};
/// Returns whether the window was visible before.
bool ShowWindow(HWND window, Show how);
/// True only while all its ancestors are visible too.
bool IsWindowVisible(HWND window);
/// Returns whether the window was disabled before.
bool EnableWindow(HWND window, bool enable);
/// Its own state; a disabled ancestor keeps input away as well.
bool IsWindowEnabled(HWND window);
bool IsIconic(HWND window);
bool IsZoomed(HWND window);
/// Brings the window before the user. While they work with another program or have minimised it,
/// it only asks for attention, as FlashWindow() does.
bool SetForegroundWindow(HWND window);
/// Asks for attention until the user comes; nothing for the window that they work with.
void FlashWindow(HWND window);
HWND GetForegroundWindow();
HWND GetActiveWindow();
HWND SetActiveWindow(HWND window);
/// Constant transparency of a top-level window with WS_EX_LAYERED.
void SetLayeredWindowAlpha(HWND window, BYTE alpha);
inline constexpr UINT AW_HIDE = 0x10000;
inline constexpr UINT AW_BLEND = 0x80000;
/// Shows or hides a top-level window by fading. It counts as shown or hidden at once, while the
/// desktop takes the time.
void AnimateWindow(HWND window, DWORD milliseconds, UINT flags);

}  // namespace tovan
