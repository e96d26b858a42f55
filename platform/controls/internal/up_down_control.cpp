#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/controls/control.h"
#include "platform/controls/look.h"
#include "platform/controls/up_down.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "platform/window/scroll_bar.h"

namespace tovan {
namespace {

constexpr WPARAM kRepeatTimer = 1;
constexpr DWORD kRepeatDelay = 400;
constexpr DWORD kRepeatInterval = 60;

class UpDownControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    void setRange(int lowest, int highest);
    void setPos(int pos);
    int pos() const;
    void setBuddy(HWND field) { buddy_ = field; }
    HWND buddy() const;

    void press(unsigned keys, POINT point);
    void release() { ReleaseCapture(); }
    void loseMouse();
    void tick();
    bool takeKey(const MSG& message);
    void step(int delta);

    int lowest_ = 0;
    int highest_ = 100;
    int pos_ = 0;
    HWND buddy_;
    /// The step of the arrow that the mouse holds.
    int held_ = 0;
    MessageFilter keys_{[this](MSG& message) { return takeKey(message); }};
};

const ControlClass<UpDownControl> kUpDownClass({.className = u"msctls_updown32"});

const MessageMap& UpDownControl::messages() const {
    static const MessageMap map(
        {
            onRequest(UDM_SETRANGE, &UpDownControl::setRange),
            onRequest(UDM_SETPOS, &UpDownControl::setPos),
            onRequest(UDM_GETPOS, &UpDownControl::pos),
            onRequest(UDM_SETBUDDY, &UpDownControl::setBuddy),
            on<WM_LBUTTONDOWN>(&UpDownControl::press),
            on<WM_LBUTTONUP>(&UpDownControl::release),
            on<WM_CAPTURECHANGED>(&UpDownControl::loseMouse),
            on<WM_TIMER>(&UpDownControl::tick),
        },
        commonMessages());
    return map;
}

void UpDownControl::paint(DC& dc) {
    const RECT area = client();
    paintGround(dc, area, WM_CTLCOLORSTATIC);
    const COLORREF ink = GetSysColor(enabled() ? SysColor::windowText : SysColor::grayText);
    look::paintBox(dc, area,
                   {look::lifted(GetSysColor(SysColor::window), ink, hot(), held_ != 0),
                    GetSysColor(SysColor::light3d)});
    const LONG middle = area.bottom / 2;
    look::paintGlyph(dc, {0, 2, area.right, middle}, look::Glyph::chevronUp, ink);
    look::paintGlyph(dc, {0, middle, area.right, area.bottom - 2}, look::Glyph::chevronDown, ink);
    if (showsFocus()) look::paintFocusRing(dc, area);
}

HWND UpDownControl::buddy() const {
    return !buddy_ && has(UDS_AUTOBUDDY) ? GetPreviousSibling(window()) : buddy_;
}

void UpDownControl::setRange(int lowest, int highest) {
    lowest_ = std::min(lowest, highest);
    highest_ = std::max(lowest, highest);
}

void UpDownControl::setPos(int pos) {
    pos_ = std::clamp(pos, lowest_, highest_);
    if (has(UDS_SETBUDDYINT)) SetWindowText(buddy(), format(u"%d", pos_));
}

int UpDownControl::pos() const {
    const auto typed = has(UDS_SETBUDDYINT) ? parseNumber(GetWindowText(buddy())) : std::nullopt;
    return std::clamp<int>(typed.value_or(pos_), lowest_, highest_);
}

void UpDownControl::press(unsigned, POINT point) {
    if (buddy()) SetFocus(buddy());
    SetCapture(window());
    held_ = point.y < client().bottom / 2 ? 1 : -1;
    SetTimer(window(), kRepeatTimer, kRepeatDelay);
    redraw();
    step(held_);
}

void UpDownControl::tick() {
    SetTimer(window(), kRepeatTimer, kRepeatInterval);
    step(held_);
}

void UpDownControl::loseMouse() {
    KillTimer(window(), kRepeatTimer);
    held_ = 0;
    redraw();
}

bool UpDownControl::takeKey(const MSG& message) {
    if (message.message != WM_KEYDOWN) return false;
    const auto key = static_cast<int>(message.wparam);
    const bool here =
        message.window == window() || (has(UDS_ARROWKEYS) && message.window == buddy());
    if (!here || !enabled() || (key != VK_UP && key != VK_DOWN)) return false;
    step(key == VK_UP ? 1 : -1);
    return true;
}

void UpDownControl::step(int delta) {
    NMUPDOWN change{.pos = pos(), .delta = delta};
    if (notify(UDN_DELTAPOS, change)) return;
    const auto wanted = std::int64_t{change.pos} + change.delta;
    setPos(static_cast<int>(std::clamp<std::int64_t>(wanted, lowest_, highest_)));
    SendMessage(parent(), WM_VSCROLL, MAKELONG(SB_THUMBPOSITION, static_cast<WORD>(pos_)),
                window().lparam());
}

}  // namespace
}  // namespace tovan
