/*
 * Makes a main window from what a library holds under one number: icons at construction, title and
 * menu in create(), and keys looked up for each message. The handlers keep the view as large as
 * the client area and pass the keyboard on to it. Destroying an ordinary frame ends the message
 * loop.
 */
#include "platform/window/frame_window.h"

#include "platform/menus/accelerators.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"

namespace tovan {

namespace {

Icon iconFrom(HMODULE library, UINT id, SystemMetric size) {
    const LONG length = GetSystemMetrics(size);
    return Icon::decode(findIcon(library, id), {length, length});
}

}  // namespace

CFrameWindowImpl::CFrameWindowImpl(std::u16string_view className, HMODULE library, UINT resources)
    : library_(library),
      resources_(resources),
      class_{.className = std::u16string(className),
             .cursor = Cursor(SystemCursor::arrow),
             .background = Brush(SysColor::window),
             .icon = iconFrom(library, resources, SM_CXICON),
             .smallIcon = iconFrom(library, resources, SM_CXSMICON)} {}

HWND CFrameWindowImpl::create(CREATESTRUCT description) {
    const std::u16string title = LoadString(library_, resources_);
    // The caller's text goes before the library's title.
    if (description.text.empty()) description.text = title;
    if (!description.style) description.style = WS_OVERLAPPEDWINDOW;
    menu_ = Menu::load(library_, resources_);
    return CWindowImpl::create(description);
}

void CFrameWindowImpl::setView(HWND view) {
    view_ = view;
    // Needed at once, because resized() only runs when the frame's size changes.
    MoveWindow(view_, GetClientRect(hwnd()));
}

bool CFrameWindowImpl::TranslateAccelerator(const MSG& message) const {
    const AcceleratorTable* keys = findAccelerators(library_, resources_);
    return keys && tovan::TranslateAccelerator(hwnd(), *keys, message, menu_);
}

const MessageMap& CFrameWindowImpl::messages() const {
    static const MessageMap map{
        on<WM_NCCREATE>(&CFrameWindowImpl::begun),   on<WM_SIZE>(&CFrameWindowImpl::resized),
        on<WM_ERASEBKGND>(&CFrameWindowImpl::erase), on<WM_SETFOCUS>(&CFrameWindowImpl::focusCame),
        on<WM_DESTROY>(&CFrameWindowImpl::ended),
    };
    return map;
}

Answer CFrameWindowImpl::begun() {
    // The marks for the keyboard appear once it is used.
    const DWORD hide = MAKELONG(UIS_SET, UISF_HIDEFOCUS | UISF_HIDEACCEL);
    // Sent at WM_NCCREATE, before the frame can have children, so that those made later take the
    // hidden state over from it.
    SendMessage(hwnd(), WM_UPDATEUISTATE, hide);
    return passOn();
}

Answer CFrameWindowImpl::resized(SizeKind kind, SIZE client) {
    // A minimised frame has no useful client area, so the view keeps its size until the frame is
    // restored.
    if (kind != SizeKind::minimized) MoveWindow(view_, RECT::at({}, client));
    return passOn();
}

Answer CFrameWindowImpl::erase(DC&) {
    // The view covers everything.
    return IsWindow(view_) ? Answer(true) : passOn();
}

Answer CFrameWindowImpl::focusCame(HWND) {
    // While the view is hidden or not set, the keyboard stays with the frame.
    if (IsWindowVisible(view_)) SetFocus(view_);
    return passOn();
}

// The posted 0 is what MessageLoop::run() returns. Child windows and pop-ups must not post it, or
// closing one would end the whole program.
Answer CFrameWindowImpl::ended() {
    // Shaped frames are pop-ups, and say themselves when the program ends.
    if (!(GetWindowStyle(hwnd()) & (WS_CHILD | WS_POPUP))) PostQuitMessage(0);
    return passOn();
}

}  // namespace tovan
