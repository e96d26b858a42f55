#pragma once

#include "platform/drawing/dc.h"
#include "platform/window/procedure.h"

namespace tovan {

struct WindowSurface;

/// What DCs of windows have in common: what they paint is shown soon after they go out of scope.
class ScreenDC : public DC {
  public:
    ~ScreenDC() override;

  protected:
    explicit ScreenDC(const WindowSurface& surface);

  private:
    HWND frame_;
    RECT area_;
};

/// Answers WM_PAINT: paints where the window needs it, which counts as done. The background is
/// erased before the first stroke, if that was asked for.
class PaintDC : public ScreenDC {
  public:
    explicit PaintDC(HWND window);

    /// What needs painting, in client coordinates; may be empty.
    const RECT& updateRect() const { return updateRect_; }

  private:
    struct Begun;
    PaintDC(HWND window, const Begun& begun);
    static Begun begin(HWND window);

    RECT updateRect_;
};

/// Paints on a window's client area at any time. Without a window it only measures.
class ClientDC : public ScreenDC {
  public:
    explicit ClientDC(HWND window);
};

/// Paints on the whole window, borders and children too.
class WindowDC : public ScreenDC {
  public:
    explicit WindowDC(HWND window);
};

/// Paints what the parent shows behind a child, in the child's client coordinates.
void paintBehind(HWND child, DC& dc);

void InvalidateRect(HWND window, const RECT* area = nullptr, bool erase = true);
/// Paints what needs it before it returns.
void UpdateWindow(HWND window);

inline constexpr UINT RDW_INVALIDATE = 0x0001;
inline constexpr UINT RDW_INTERNALPAINT = 0x0002;
inline constexpr UINT RDW_ERASE = 0x0004;
inline constexpr UINT RDW_VALIDATE = 0x0008;
inline constexpr UINT RDW_NOCHILDREN = 0x0040;
inline constexpr UINT RDW_ALLCHILDREN = 0x0080;
inline constexpr UINT RDW_UPDATENOW = 0x0100;
inline constexpr UINT RDW_ERASENOW = 0x0200;
inline constexpr UINT RDW_FRAME = 0x0400;

/// With RDW_UPDATENOW the window has erased and painted itself when this returns.
void RedrawWindow(HWND window, const RECT* area, UINT flags);

/// Parts that WM_PRINT is asked to paint into the DC it carries.
inline constexpr LPARAM PRF_CHECKVISIBLE = 0x01;
inline constexpr LPARAM PRF_NONCLIENT = 0x02;
inline constexpr LPARAM PRF_CLIENT = 0x04;
inline constexpr LPARAM PRF_ERASEBKGND = 0x08;
inline constexpr LPARAM PRF_CHILDREN = 0x10;
inline constexpr LPARAM PRF_OWNED = 0x20;

}  // namespace tovan
