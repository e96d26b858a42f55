#include "launcher/controls/knob.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "launcher/controls/parent_messages.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

constexpr double kFullTurn = 2 * std::numbers::pi;

/// The same direction in [0, full turn).
double withinTurn(double angle) {
    const double rest = std::fmod(angle, kFullTurn);
    return rest < 0 ? rest + kFullTurn : rest;
}

POINT middleOf(const RECT& rect) {
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

}  // namespace

WNDCLASSEX& Knob::windowClass() const {
    static WNDCLASSEX kind = controlClass<Knob>(u"TovanKnob");
    return kind;
}

const MessageMap& Knob::messages() const {
    static const MessageMap map(
        {
            on<WM_LBUTTONDOWN>(&Knob::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&Knob::OnLButtonDown),
            on<WM_MOUSEMOVE>(&Knob::OnMouseMove),
            on<WM_LBUTTONUP>(&Knob::OnLButtonUp),
            on<WM_CAPTURECHANGED>(&Knob::OnCaptureChanged),
            on<WM_KEYDOWN>(&Knob::OnKeyDown),
            on<WM_SETFOCUS>(&Knob::OnFocusChanged),
            on<WM_KILLFOCUS>(&Knob::OnFocusChanged),
            on<WM_GETDLGCODE>(&Knob::OnGetDlgCode),
        },
        XMLControlImpl::messages());
    return map;
}

void Knob::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    const auto color = [&](std::u16string_view attribute) {
        return skin.readColor(attributes, attribute);
    };
    if (const auto name = attributes.GetValue(u"image")) image_ = skin.findBitmap(*name);
    groundColor_ = color(u"colorBackground").value_or(GetSysColor(SysColor::buttonFace));
    edgeColor_ = color(u"colorEdge").value_or(GetSysColor(SysColor::buttonText));
    faceColor_ = color(u"colorKnob").value_or(GetSysColor(SysColor::buttonFace));
    markColor_ = color(u"colorPosition").value_or(GetSysColor(SysColor::buttonText));
    rotation_ = attributes.GetInt(u"rotation") * std::numbers::pi / 180;
    rangeMin_ = attributes.GetInt(u"rangeMin");
    rangeMax_ = attributes.GetInt(u"rangeMax", 359);
}

// Angles and values

RECT Knob::Layout() const {
    const auto [width, height] = clientArea().size();
    const LONG size = std::min(width, height);
    return RECT::at({(width - size) / 2, (height - size) / 2}, {size, size});
}

int Knob::valueAt(double angle) const {
    const double range = static_cast<double>(rangeMax_) - rangeMin_;
    return static_cast<int>(rangeMin_ + std::trunc(range * angle / kFullTurn));
}

void Knob::SetAngleFromPoint(POINT mouse, bool commit) {
    const RECT face = Layout();
    const POINT away = mouse - middleOf(face);
    const bool onFace = std::hypot(away.x, away.y) <= face.width() / 2;
    turnTo(onFace ? withinTurn(kFullTurn / 4 - std::atan2(away.y, away.x) - rotation_) : settled_);
    if (commit) settled_ = angle_;
}

void Knob::turnTo(double angle) {
    if (std::exchange(angle_, angle) == angle) return;
    InvalidateBackground();
    InvalidateRect(hwnd());
    UpdateWindow(hwnd());
}

void Knob::notify(NotifyCode<NMKNOB> code) {
    NMKNOB record{{}, valueAt(angle_)};
    notifyParent(hwnd(), code, record);
}

// Mouse and keyboard

void Knob::OnLButtonDown(unsigned, POINT at) {
    SetFocus(hwnd());
    SetCapture(hwnd());
    SetAngleFromPoint(at, false);
    notify(KN_TURNING);
}

Answer Knob::OnMouseMove(unsigned, POINT at) {
    if (GetCapture() != hwnd()) return passOn();
    SetAngleFromPoint(at, false);
    notify(KN_TURNING);
    return 0;
}

void Knob::OnLButtonUp(unsigned, POINT at) {
    if (GetCapture() != hwnd()) return;
    SetAngleFromPoint(at, true);
    ReleaseCapture();
}

/// Every turn ends here, also one whose mouse is taken away.
void Knob::OnCaptureChanged() {
    turnTo(settled_);
    notify(KN_TURNED);
}

Answer Knob::OnKeyDown(int key, LPARAM) {
    if (const Answer taken = OnKey()) return taken;
    const bool up = key == VK_UP || key == VK_RIGHT;
    const bool down = key == VK_DOWN || key == VK_LEFT;
    if (!up && !down) return passOn();
    const double step = kFullTurn / std::abs(static_cast<double>(rangeMax_) - rangeMin_);
    // To the middle of the next value's part of the circle, and never past the ends.
    const double next = (std::floor(angle_ / step) + (up ? 1.5 : -0.5)) * step;
    if (next < 0 || next >= kFullTurn) return 0;
    turnTo(next);
    settled_ = next;
    notify(KN_TURNED);
    return 0;
}

Answer Knob::OnFocusChanged() {
    InvalidateRect(hwnd());
    return passOn();
}

// Painting

void Knob::PaintBackground(DC& dc) {
    dc.FillRect(clientArea(), groundColor_);
    const auto saved = dc.save();
    const RECT face = Layout();
    if (image_) {
        image_->Draw(dc, clientArea());
    } else {
        dc.SelectPen({edgeColor_, 2});
        dc.SelectBrush(Brush(faceColor_));
        dc.Ellipse(face);
    }
    const double angle = angle_ + rotation_;
    const LONG radius = face.width() / 2;
    const POINT middle = middleOf(face);
    dc.SelectPen({markColor_, 1});
    dc.Line(middle, middle + POINT{static_cast<LONG>(std::sin(angle) * radius),
                                   static_cast<LONG>(std::cos(angle) * radius)});
}

void Knob::PaintDoubleBuffered(DC& dc, const RECT& area) {
    XMLControlImpl::PaintDoubleBuffered(dc, area);
    if (!showsFocus()) return;
    const auto saved = dc.save();
    dc.SelectPen({focusColor(), 2});
    dc.SelectBrush(Brush::null());
    dc.Ellipse(Layout());
}

}  // namespace tovan::launcher
