#include "launcher/controls/sliders/slider_base.h"

#include <utility>

#include "launcher/controls/parent_messages.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

const MessageMap& SliderBase::messages() const {
    static const MessageMap map(
        {
            on<WM_LBUTTONDOWN>(&SliderBase::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&SliderBase::OnLButtonDown),
            on<WM_MOUSEMOVE>(&SliderBase::OnMouseMove),
            on<WM_LBUTTONUP>(&SliderBase::OnLButtonUp),
            on<WM_CAPTURECHANGED>(&SliderBase::OnCaptureChanged),
            on<WM_SETFOCUS>(&SliderBase::OnFocusChanged),
            on<WM_KILLFOCUS>(&SliderBase::OnFocusChanged),
        },
        XMLControlImpl::messages());
    return map;
}

void SliderBase::readLooks(const XMLAttributeParser& attributes, const std::u16string& head) {
    // Offsets from the left count leftwards; skins are written that way.
    const auto offsetOf = [&](const std::u16string& part) {
        return vertical_ ? -attributes.getCoordinate(part + u".offset.left")
                         : attributes.getCoordinate(part + u".offset.top");
    };
    head_.SetImages(GetSkin()->GetButton(attributes.GetString(head)), vertical_, offsetOf(head));
    well_ = GetSkin()->GetButton(attributes.GetString(u"well"));
    wellOffset_ = offsetOf(u"well");
    const auto* thickness = vertical_ ? u"well.width" : u"well.height";
    if (attributes.has(thickness)) wellThickness_ = attributes.getCoordinate(thickness);
}

RECT SliderBase::wellRect() const {
    const auto [width, height] = clientArea().size();
    if (vertical_) return RECT::at({wellOffset_, 0}, {wellThickness_.value_or(width), height});
    return RECT::at({0, wellOffset_}, {width, wellThickness_.value_or(height)})
        .grownBy(-(head_.hitSize().cx / 2), 0);
}

// Painting

int SliderBase::drawingState() const {
    return static_cast<int>(IsWindowEnabled(hwnd()) ? ButtonState::up : ButtonState::disabled);
}

void SliderBase::PaintBackground(DC& dc) {
    DrawWell(dc);
    DrawHead(dc);
}

void SliderBase::DrawWell(DC& dc) {
    const auto picture = pictureOf(well_, static_cast<ButtonState>(drawingState()));
    if (picture) picture->Draw(dc, wellRect());
}

void SliderBase::DrawHead(DC& dc) {
    const LONG right = clientArea().right;
    IsWindowEnabled(hwnd()) ? head_.DrawCurrentState(dc, right)
                            : head_.Draw(dc, ButtonState::disabled, right);
}

void SliderBase::PaintDoubleBuffered(DC& dc, const RECT& area) {
    XMLControlImpl::PaintDoubleBuffered(dc, area);
    if (showsFocus()) look::paintFocusRing(dc, clientArea());
}

Answer SliderBase::OnFocusChanged() {
    InvalidateRect(hwnd());
    return passOn();
}

// Moving

void SliderBase::MoveHeadTo(double value) {
    head_.SetValue(value);
    Redraw();
}

void SliderBase::Redraw() {
    InvalidateBackground();
    InvalidateRect(hwnd());
}

void SliderBase::send(UINT message) {
    SendMessage(GetParent(hwnd()), message, sender(), newValue(head_.value()));
}

void SliderBase::DragHeadTo(double value) {
    MoveHeadTo(value);
    const LPARAM block = newValue(value);
    if (!PostMessage(GetParent(hwnd()), kSliderMoving, sender(), block)) takeValue(block);
}

void SliderBase::EndTrack() {
    OnTrackEnd();
    send(kSliderMoved);
}

void SliderBase::OnLButtonDown(unsigned, POINT at) {
    SetFocus(hwnd());
    const bool onHead = HeadAt(at) != nullptr;
    const bool inWell = wellRect().contains(at);
    SendMessage(GetParent(hwnd()), kSliderPressed, onHead || inWell,
                onHead ? static_cast<LPARAM>(sender()) : 0);
    if (onHead) {
        SetCapture(hwnd());
        const double value = head_.value();
        grabOffset_ = (vertical_ ? ValueToY(value) : ValueToX(value)) - along(at);
        return BeginTrack();
    }
    if (inWell) MoveHeadTo(valueAt(along(at)));
    pressedBesideHead(inWell);
}

void SliderBase::OnMouseMove(unsigned, POINT at) {
    if (grabOffset_ && active_) DragHeadTo(valueAt(along(at) + *grabOffset_));
}

void SliderBase::OnLButtonUp() {
    if (grabOffset_) {
        ReleaseCapture();
    } else {
        released();
    }
}

/// Every drag ends here, also one whose mouse is taken away.
void SliderBase::OnCaptureChanged() {
    if (!std::exchange(grabOffset_, std::nullopt)) return;
    if (active_) EndTrack();
    released();
}

void SliderBase::CopyState(const XMLControlImpl& other) {
    XMLControlImpl::CopyState(other);
    const auto* model = dynamic_cast<const SliderBase*>(&other);
    if (!model) return;
    head_.becomeLike(model->head_);
    vertical_ = model->vertical_;
    active_ = model->active_;
    well_ = model->well_;
    wellOffset_ = model->wellOffset_;
    wellThickness_ = model->wellThickness_;
    grabOffset_ = model->grabOffset_;
}

}  // namespace tovan::launcher
