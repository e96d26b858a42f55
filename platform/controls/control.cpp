/*
 * Stands between a window and its Control object. ControlProcedure makes the object when the
 * window is created, keeps it in the window's data and offers it the messages first; what it
 * leaves unanswered goes to DefWindowProc. Handlers for font, text, mouse and state changes
 * invalidate the window, so drawing waits for paintOn, which hands a prepared DC to the derived
 * class. Word to the parent goes the other way by SendMessage, so the parent has dealt with it
 * when the call returns.
 */
#include "platform/controls/control.h"

#include <utility>

#include "platform/window/input.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan {

const MessageMap& Control::commonMessages() {
    static const MessageMap map{
        on<WM_PAINT>(&Control::paintOn),
        // All of it is painted at once.
        on<WM_ERASEBKGND>(&Control::erase),
        on<WM_MOUSEMOVE>(&Control::followMouse),
        on<WM_MOUSELEAVE>(&Control::mouseLeft),
        on<WM_SETTEXT>(&Control::setText),
        on<WM_SETFONT>(&Control::setFont),
        on<WM_GETFONT>(&Control::fontHandle),
        on<WM_SETFOCUS>(&Control::stateChanged),
        on<WM_KILLFOCUS>(&Control::stateChanged),
        on<WM_ENABLE>(&Control::stateChanged),
        on<WM_SYSCOLORCHANGE>(&Control::stateChanged),
        on<WM_UPDATEUISTATE>(&Control::stateChanged),
        on<WM_STYLECHANGED>(&Control::stateChanged),
    };
    return map;
}

// The window

HWND Control::parent() const {
    return GetParent(window_);
}

int Control::id() const {
    return GetDlgCtrlID(window_);
}

DWORD Control::style() const {
    return GetWindowStyle(window_);
}

std::u16string Control::text() const {
    return GetWindowText(window_);
}

RECT Control::client() const {
    return GetClientRect(window_);
}

void Control::redraw() {
    InvalidateRect(window_);
}

bool Control::enabled() const {
    return IsWindowEnabled(window_);
}

bool Control::focused() const {
    return GetFocus() == window_;
}

bool Control::showsFocus() const {
    // The flag says that marks are hidden, so a cleared bit means show. Without the focus the
    // window is not asked.
    return focused() && !(SendMessage(window_, WM_QUERYUISTATE) & UISF_HIDEFOCUS);
}

bool Control::showsMnemonics() const {
    return !(SendMessage(window_, WM_QUERYUISTATE) & UISF_HIDEACCEL);
}

// The parent

LRESULT Control::command(int code) {
    // The id stands in the low word and the code in the high one: id 5 with code 0x0300 gives
    // 0x03000005.
    const DWORD what = MAKELONG(static_cast<WORD>(id()), static_cast<WORD>(code));
    return SendMessage(parent(), WM_COMMAND, what, window_.lparam());
}

LRESULT Control::notify(NotifyCode<NMHDR> code) {
    NMHDR record{.code = code};
    return notify(record);
}

LRESULT Control::notify(NMHDR& record) {
    record.hwndFrom = window_;
    record.idFrom = static_cast<WPARAM>(id());
    return SendMessage(parent(), WM_NOTIFY, record.idFrom, reinterpret_cast<LPARAM>(&record));
}

void Control::askOwner(DRAWITEMSTRUCT& item) {
    item.window = window_;
    item.id = id();
    sendToOwner(WM_DRAWITEM, item.id, &item);
}

void Control::askOwner(MEASUREITEMSTRUCT& item) {
    item.id = id();
    sendToOwner(WM_MEASUREITEM, item.id, &item);
}

void Control::askOwner(DELETEITEMSTRUCT& item) {
    item.window = window_;
    item.id = id();
    sendToOwner(WM_DELETEITEM, item.id, &item);
}

void Control::sendToOwner(UINT message, int id, void* record) {
    SendMessage(parent(), message, static_cast<WPARAM>(id), reinterpret_cast<LPARAM>(record));
}

// Messages

void Control::paintOn(DC* given) {
    // A given DC belongs to the sender, so its state is saved before font and background mode are
    // changed. Without one, PaintDC opens the window's own painting.
    const auto paintIt = [this](DC& dc) {
        const auto saved = dc.save();
        dc.SelectFont(font_);
        dc.SetBkTransparent(true);
        paint(dc);
    };
    if (given) return paintIt(*given);
    PaintDC dc(window_);
    paintIt(dc);
}

LRESULT Control::setText(std::u16string_view text) {
    const LRESULT result = DefWindowProc(window_, WM_SETTEXT, 0, toParam(text));
    redraw();
    return result;
}

void Control::setFont(const Font& font, bool repaint) {
    font_ = font;
    // Comes after the new font is stored, as overrides measure with font(), and also when no
    // repaint is wanted.
    fontChanged();
    if (repaint) redraw();
}

Answer Control::followMouse() {
    // Leaving is reported once for each request, so tracking is asked for on the first move and
    // again after mouseLeft has cleared the flag.
    if (!std::exchange(hot_, true)) {
        TrackMouseEvent(window_);
        redraw();
    }
    return passOn();
}

void Control::mouseLeft() {
    hot_ = false;
    redraw();
}

Answer Control::stateChanged() {
    redraw();
    return passOn();
}

// Grounds

Brush Control::askColors(DC& dc, UINT question) {
    const LRESULT answer = SendMessage(parent(), question, dc.handle().wparam(), window_.lparam());
    // Set after the parent has answered, as the parent sets its own text colour on the same DC.
    if (!enabled()) dc.SetTextColor(GetSysColor(SysColor::grayText));
    return Brush(HBRUSH::from(static_cast<std::uintptr_t>(answer)));
}

void Control::paintGround(DC& dc, const RECT& area, UINT question) {
    const Brush brush = askColors(dc, question);
    if (brush.fillsNothing()) {
        const auto saved = dc.save();
        // Keeps what is painted from behind inside the area.
        dc.IntersectClipRect(area);
        paintBehind(window_, dc);
    } else {
        dc.FillRect(area, brush);
    }
}

// The class

LRESULT ControlProcedure::handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    WindowData* data = WindowThread::ownWindow(window);
    // Made before the message is answered, so the control itself can answer WM_NCCREATE, as
    // EditControl does to take its first text.
    if (data && message == WM_NCCREATE) data->control = make(window);
    // Kept here, as the window may end meanwhile.
    const std::shared_ptr<Control> control = data ? data->control : nullptr;
    if (control) {
        // The window lets go before the last message is answered; the local pointer keeps the
        // object alive until then.
        if (message == WM_NCDESTROY) data->control = nullptr;
        if (const Answer own = control->answer({window, message, wparam, lparam})) return *own;
    }
    return DefWindowProc(window, message, wparam, lparam);
}

}  // namespace tovan
