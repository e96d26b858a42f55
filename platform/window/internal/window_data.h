#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/drawing/icon.h"
#include "platform/drawing/region.h"
#include "platform/window/internal/registered_class.h"
#include "platform/window/scroll_bar.h"
#include "platform/window/styles.h"

namespace tovan {

class Control;
struct Picture;
class Menu;
class WindowThread;

/// Windows that lie in the same place, from the top of the z-order down: the children of one
/// window, or the top-level windows of a thread.
class WindowList {
  public:
    class Iterator {
      public:
        explicit Iterator(WindowData* at) : at_(at) {}
        WindowData& operator*() const { return *at_; }
        Iterator& operator++();
        bool operator==(const Iterator&) const = default;

      private:
        WindowData* at_;
    };

    Iterator begin() const { return Iterator(top_); }
    Iterator end() const { return Iterator(nullptr); }
    WindowData* top() const { return top_; }
    WindowData* bottom() const { return bottom_; }

    /// Directly below `above`, or on top.
    void insert(WindowData& window, WindowData* above);
    void remove(WindowData& window);

    /// No window above this one needs painting; none when that is not known.
    WindowData* searchFrom = nullptr;

  private:
    WindowData* top_ = nullptr;
    WindowData* bottom_ = nullptr;
};

/// What needs painting in a window, in its own coordinates (its borders are part of it).
struct PendingPaint {
    Region area;
    bool erase = false;
    /// WM_PAINT was asked for, whether or not there is an area.
    bool requested = false;
    /// A window further down may need painting.
    bool below = false;
};

/// A window as the platform keeps it. Only the window's own thread touches it; other threads go
/// through with() of window_thread.h.
class WindowData {
  public:
    WindowData();
    ~WindowData();
    WindowData(const WindowData&) = delete;
    WindowData& operator=(const WindowData&) = delete;

    // Looking for what covers a window walks through all of these, so they stand together.
    WindowData* above = nullptr;
    WindowData* below = nullptr;
    /// None for a top-level window.
    WindowData* parent = nullptr;
    /// In the parent's client coordinates, or on the screen.
    RECT place;
    DWORD style = 0;
    DWORD exStyle = 0;
    HWND handle;
    int id = 0;
    /// By whom the user is kept from the window; see InputPause.
    int inputPauses = 0;

    WNDPROC procedure = nullptr;
    WindowThread* thread = nullptr;
    std::shared_ptr<const RegisteredClass> kind;
    std::u16string text;
    Icon smallIcon;
    Icon bigIcon;

    WindowList children;
    /// Only of top-level windows; may belong to another thread.
    HWND owner;

    /// The client area, from the window's top-left corner.
    RECT client;
    /// How often the program has placed the window.
    unsigned placings = 0;
    /// Where a minimised or maximised window returns to.
    RECT normalPlace;
    std::optional<Region> outline;
    /// By ScrollSide; made when they are first used.
    std::array<std::unique_ptr<ScrollBar>, 2> scrollBars;
    /// Made when it is first asked for.
    std::unique_ptr<Menu> systemMenu;
    /// What the system's own classes keep for their windows.
    std::shared_ptr<Control> control;

    PendingPaint pending;
    /// Of a button; see markHarmless().
    bool harmless = false;
    // Only of top-level windows
    std::unique_ptr<Picture> picture;
    /// What in it has had the focus last, and gets it back with the window.
    HWND lastFocus;
    /// Was active when this window first became so.
    HWND cameAfter;
    /// Has been active before.
    bool met = false;
    BYTE alpha = 255;
    /// How long showing or hiding it takes, while that is done.
    DWORD fade = 0;
    UINT interfaceState = 0;
    /// Cleared by WM_SETREDRAW.
    bool redraw = true;
    /// Painting was begun since it was last asked for.
    bool paintBegun = false;
    bool created = false;
    bool ending = false;
    /// Its number is no longer valid; the rest stands until nobody uses it any more.
    bool gone = false;
    int pins = 0;

    bool visible() const { return (style & WS_VISIBLE) != 0; }
    bool enabled() const { return !(style & WS_DISABLED) && inputPauses == 0; }
    /// Visible together with everything around it.
    bool shown() const;
    /// It and everything around it takes input.
    bool takesInput() const;
    bool isInside(const WindowData& other) const;
    WindowData& topLevel();
    const WindowData& topLevel() const { return const_cast<WindowData*>(this)->topLevel(); }

    /// The window's top-left corner on the screen.
    POINT screenOrigin() const;
    POINT clientOrigin() const { return screenOrigin() + client.origin(); }
    /// From its own top-left corner.
    RECT bounds() const { return RECT::at({}, place.size()); }
    /// Whether a point in its own coordinates lies in the window's outline.
    bool covers(POINT point) const;
};

inline WindowList::Iterator& WindowList::Iterator::operator++() {
    at_ = at_->below;
    return *this;
}

/// Keeps a window's data readable while its messages are handled, which may end the window.
class WindowPin {
  public:
    explicit WindowPin(WindowData& window) : window_(window) { ++window_.pins; }
    ~WindowPin() {
        if (--window_.pins == 0 && window_.gone) delete &window_;
    }
    WindowPin(const WindowPin&) = delete;
    WindowPin& operator=(const WindowPin&) = delete;

  private:
    WindowData& window_;
};

/// Numbers of the windows of all threads.
HandleTable<WindowData>& windowNumbers();

/// The children's numbers, for callers whose messages may change the children.
std::vector<HWND> handlesOf(const WindowList& windows);

}  // namespace tovan
