#include "launcher/finder/popup_tip.h"

#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

constexpr int kPadding = 10;
constexpr unsigned kFormat = DT_WORDBREAK | DT_NOPREFIX;

}  // namespace

const MessageMap& CPopupTip::messages() const {
    static const MessageMap map{
        on<WM_PAINT>(&CPopupTip::OnPaint),
        on<WM_ERASEBKGND>(&CPopupTip::OnEraseBkgnd),
    };
    return map;
}

WNDCLASSEX& CPopupTip::windowClass() const {
    static WNDCLASSEX kind{.className = u"HelpTipClass", .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

bool CPopupTip::Create(HWND parent) {
    return static_cast<bool>(create({.parent = parent}));
}

void CPopupTip::SetText(std::u16string_view text) {
    SetWindowText(hwnd(), text);
    InvalidateRect(hwnd());
}

void CPopupTip::setFont(const Font& font) {
    font_ = font;
    InvalidateRect(hwnd());
}

void CPopupTip::place(POINT at, int width) {
    MemoryDC dc;
    dc.SelectFont(font_);
    const RECT text =
        dc.MeasureText(GetWindowText(hwnd()), {0, 0, width - 2 * kPadding, 0}, kFormat);
    SetWindowPos(hwnd(), {}, RECT::at(at, {width, text.height() + 2 * kPadding}), SWP_NOACTIVATE);
    InvalidateRect(hwnd());
}

void CPopupTip::OnPaint() {
    PaintDC dc(hwnd());
    const RECT client = GetClientRect(hwnd());
    dc.FillRect(client, ground_);
    dc.SetBkTransparent(true);
    dc.SelectFont(font_);
    dc.SetTextColor(color_);
    dc.DrawText(GetWindowText(hwnd()), client.grownBy(-kPadding, -kPadding), kFormat);
}

}  // namespace tovan::launcher
