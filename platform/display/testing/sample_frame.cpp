#include "platform/display/testing/sample_frame.h"

#include <utility>

#include "platform/dialogs/message_box.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::display {

namespace {

constexpr LONG kTitle = 32;
constexpr SIZE kCorner{20, 20};

}  // namespace

void SampleMenu::open(HWND owner, POINT at) {
    create({.exStyle = WS_EX_TOPMOST | WS_EX_NOACTIVATE,
            .x = at.x,
            .y = at.y,
            .cx = 120,
            .cy = 60,
            .parent = owner});
    ShowWindow(*this, Show::noActivate);
    SetCapture(*this);
}

const MessageMap& SampleMenu::messages() const {
    static const MessageMap map{on<WM_PAINT>(&SampleMenu::paint),
                                on<WM_LBUTTONDOWN>(&SampleMenu::close)};
    return map;
}

void SampleMenu::paint() {
    PaintDC dc(*this);
    dc.FillRect(GetClientRect(*this), RGB(250, 251, 252));
    dc.FrameRect(GetClientRect(*this), RGB(201, 207, 218));
    dc.DrawText(u"Record", GetClientRect(*this), DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

SampleFrame::SampleFrame() {
    create({.text = u"Sample",
            .x = kPlace.left,
            .y = kPlace.top,
            .cx = kPlace.width(),
            .cy = kPlace.height()});
}

const MessageMap& SampleFrame::messages() const {
    static const MessageMap map{
        on<WM_SIZE>(&SampleFrame::resized),
        on<WM_PAINT>(&SampleFrame::paint),
        on<WM_NCHITTEST>(&SampleFrame::hitTest),
        on<WM_CHAR>(&SampleFrame::write),
        on<WM_LBUTTONDOWN>(&SampleFrame::mark),
        on<WM_RBUTTONDOWN>(&SampleFrame::openMenu),
        on<WM_KEYDOWN>(&SampleFrame::press),
        on<WM_ACTIVATE>(&SampleFrame::activate),
        on<WM_DESTROY>(&SampleFrame::end),
        onMessage(WM_QUERYENDSESSION, &SampleFrame::mayEnd),
    };
    return map;
}

void SampleFrame::resized(SizeKind, SIZE size) {
    SetWindowRgn(*this, Region::roundRect(RECT::at({}, size), kCorner), true);
}

void SampleFrame::paint() {
    PaintDC dc(*this);
    const RECT all = GetClientRect(*this);
    dc.FillRect(all, RGB(250, 251, 252));
    dc.FillRect({0, 0, all.right, kTitle}, RGB(34, 38, 47));
    dc.SetBkTransparent(true);
    dc.SetTextColor(RGB(233, 236, 242));
    dc.DrawText(u"Sample", {12, 0, all.right, kTitle}, DT_VCENTER | DT_SINGLELINE);
    dc.SetTextColor(RGB(35, 38, 46));
    dc.DrawText(text_, {12, kTitle, all.right, all.bottom}, DT_VCENTER | DT_SINGLELINE);
    dc.FillRect(RECT::at(mark_, {8, 8}), RGB(255, 107, 61));
}

LRESULT SampleFrame::hitTest(POINT screen) {
    return ScreenToClient(*this, screen).y < kTitle ? HTCAPTION : HTCLIENT;
}

void SampleFrame::write(char16_t character) {
    text_ += character;
    InvalidateRect(*this);
}

void SampleFrame::mark(unsigned, POINT at) {
    mark_ = at;
    InvalidateRect(*this);
}

void SampleFrame::openMenu(unsigned, POINT at) {
    menu_.open(*this, ClientToScreen(*this, at));
}

void SampleFrame::press(int key, LPARAM) {
    if (key == VK_ESCAPE) DestroyWindow(*this);
    if (key == VK_DOWN) ShowWindow(*this, Show::minimize);
}

Answer SampleFrame::activate(int how, HWND) {
    for (int calls = 0; how == WA_INACTIVE && calls < 2; ++calls) FlashWindow(*this);
    return passOn();
}

void SampleFrame::end() {
    PostQuitMessage(7);
}

LRESULT SampleFrame::mayEnd(const MSG&) {
    if (!std::exchange(busy_, false)) return true;
    MessageBox(*this, u"Another copy?", {}, MB_YESNO);
    return false;
}

}  // namespace tovan::display
