/*
 * Draws underlined words as a child window and turns a click or the space bar into a WM_COMMAND
 * for the parent. replace() puts the window where a placeholder control was and takes over its
 * number, so the parent's command map needs no other number. Mouse input works through the focus:
 * pressing takes it and releasing checks it.
 */
#include "plugins/audio/options/link.h"

#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::brantor {
namespace {

/// Room for the focus ring.
constexpr LONG kMargin = 3;

}  // namespace

WNDCLASSEX& Link::windowClass() const {
    static WNDCLASSEX kind{.className = u"BexoLink", .cursor = Cursor(SystemCursor::hand)};
    return kind;
}

const MessageMap& Link::messages() const {
    static const MessageMap map{
        on<WM_PAINT>(&Link::OnPaint),           on<WM_LBUTTONDOWN>(&Link::OnLButtonDown),
        on<WM_LBUTTONUP>(&Link::OnLButtonUp),   on<WM_KEYDOWN>(&Link::OnKeyDown),
        on<WM_SETFOCUS>(&Link::OnFocusChanged), on<WM_KILLFOCUS>(&Link::OnFocusChanged),
    };
    return map;
}

void Link::replace(HWND placeholder, std::u16string_view text) {
    // Place, parent and number are read first, because the placeholder's handle is no longer valid
    // after DestroyWindow().
    const RECT place = GetPlace(placeholder);
    // The margin counts on both sides: words 50 wide need 56. The placeholder's own width remains
    // the upper limit.
    const LONG width = MemoryDC().MeasureText(text, place, DT_SINGLELINE).width() + 2 * kMargin;
    const HWND parent = GetParent(placeholder);
    const int id = GetDlgCtrlID(placeholder);
    DestroyWindow(placeholder);
    create({.text = text,
            .style = WS_TABSTOP,
            .x = place.left,
            .y = place.top,
            .cx = std::min(width, place.width()),
            .cy = place.height(),
            .parent = parent,
            .id = id});
}

void Link::OnPaint() {
    PaintDC dc(hwnd());
    const RECT all = GetClientRect(hwnd());
    const RECT words = all.grownBy(-kMargin, 0);
    const COLORREF color = GetSysColor(SysColor::hotLight);
    dc.FillRect(all, GetSysColor(SysColor::buttonFace));
    dc.SetTextColor(color);
    dc.SetBkTransparent(true);
    dc.DrawText(GetWindowText(hwnd()), words, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    // The underline is one pixel high: in a window 20 high it fills row 16.
    dc.FillRect({words.left, all.bottom - kMargin - 1, words.right, all.bottom - kMargin}, color);
    // Windows can ask for focus marks to stay hidden, typically until the keyboard is used.
    const bool hidesFocus = SendMessage(hwnd(), WM_QUERYUISTATE) & UISF_HIDEFOCUS;
    if (GetFocus() == hwnd() && !hidesFocus) look::paintFocusRing(dc, all);
}

void Link::OnLButtonDown() {
    SetFocus(hwnd());
}

void Link::OnLButtonUp() {
    if (GetFocus() == hwnd()) follow();
}

Answer Link::OnKeyDown(int key) {
    if (key != VK_SPACE) return passOn();
    follow();
    return 0;
}

void Link::OnFocusChanged() {
    // The ring is drawn only in OnPaint(), so both gaining and losing the focus need a repaint.
    InvalidateRect(hwnd());
}

void Link::follow() {
    // The high word of WPARAM is 0, the same as BN_CLICKED, so the parent sees what a button would
    // send.
    SendMessage(GetParent(hwnd()), WM_COMMAND, static_cast<WPARAM>(GetDlgCtrlID(hwnd())),
                hwnd().lparam());
}

}  // namespace tovan::brantor
