#pragma once

#include "platform/drawing/dc.h"
#include "platform/window/procedure.h"

namespace tovan {

/// Answers WM_PAINT: paints where the window needs it, and counts as done when it goes out of
/// scope. The background is erased before the first stroke, if that was asked for.
class PaintDC : public DC {
  public:
    explicit PaintDC(HWND window);
    ~PaintDC() override;

    /// What needs painting, in client coordinates; may be empty.
    const RECT& updateRect() const { return updateRect_; }

  private:
    HWND window_;
    RECT updateRect_;
};

/// Paints on a window's client area at any time; shown soon after it goes out of scope.
class ClientDC : public DC {
  public:
    explicit ClientDC(HWND window);
    ~ClientDC() override;

  private:
    HWND window_;
};

/// Paints on the whole window, borders too.
class WindowDC : public DC {
  public:
    explicit WindowDC(HWND window);
    ~WindowDC() override;

  private:
    HWND window_;
};

void InvalidateRect(HWND window, const RECT* area = nullptr, bool erase = true);
void ValidateRect(HWND window, const RECT* area = nullptr);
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
