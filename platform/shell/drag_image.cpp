/*
 * Shows the label of a drag in a small popup beside the mouse. The constructor measures the text,
 * creates the window in its final size and keeps the text as its title; follow() places and shows
 * it, and painting reads the title back.
 */
#include "platform/shell/drag_image.h"

#include <algorithm>

#include "platform/controls/internal/popup.h"
#include "platform/controls/look.h"
#include "platform/window/paint.h"

namespace tovan {

namespace {

constexpr SIZE kLabelPadding{10, 6};
constexpr LONG kWidestLabel = 320;
constexpr unsigned kLabelFormat = DT_SINGLELINE | DT_NOPREFIX;
constexpr SIZE kMouseArrow{16, 20};

}  // namespace

DragImage::DragImage(HWND owner, std::u16string_view label) {
    MemoryDC dc;
    // Measured with the font and base format that painting uses, or the text would not fit its
    // window.
    dc.SelectFont(Font::system());
    const RECT text = dc.MeasureText(label, {}, kLabelFormat);
    // A text 400 wide gets a window of 320 + 2 * 10 = 340, and painting shortens it with an
    // ellipsis.
    create({.exStyle = WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE | WS_EX_TRANSPARENT,
            .cx = std::min(text.width(), kWidestLabel) + 2 * kLabelPadding.cx,
            .cy = text.height() + 2 * kLabelPadding.cy,
            .parent = owner});
    SetWindowText(hwnd(), label);
    roundPopup(hwnd());
}

WNDCLASSEX& DragImage::windowClass() const {
    static WNDCLASSEX kind{.className = u"DragImage", .style = CS_DROPSHADOW};
    return kind;
}

const MessageMap& DragImage::messages() const {
    static const MessageMap map{on<WM_PAINT>(&DragImage::paint)};
    return map;
}

void DragImage::follow(POINT mouse) {
    const SIZE size = GetWindowRect(hwnd()).size();
    // The popup is placed around the arrow's area, not the mouse point: at (20, 30) that area
    // reaches to (36, 50).
    MoveWindow(hwnd(), placePopup(RECT::at(mouse, kMouseArrow), size, PopupSide::below));
    // Activating the label would take the active state from the window that holds the capture
    // during the drag.
    ShowWindow(hwnd(), Show::noActivate);
}

void DragImage::paint() {
    PaintDC dc(hwnd());
    const RECT all = GetClientRect(hwnd());
    paintPopup(dc, all, GetSysColor(SysColor::infoBackground));
    dc.SetBkTransparent(true);
    dc.SelectFont(Font::system());
    dc.SetTextColor(GetSysColor(SysColor::infoText));
    dc.DrawText(GetWindowText(hwnd()), all.grownBy(-kLabelPadding.cx, -kLabelPadding.cy),
                kLabelFormat | DT_END_ELLIPSIS);
}

}  // namespace tovan
