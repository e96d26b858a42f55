#include "launcher/controls/sliders/slider.h"

#include <algorithm>
#include <cmath>

#include "launcher/skin/xml_attribute_parser.h"
#include "platform/window/keys.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

WNDCLASSEX& TovanSlider::windowClass() const {
    static WNDCLASSEX kind = controlClass<TovanSlider>(u"TovanSlider");
    return kind;
}

const MessageMap& TovanSlider::messages() const {
    static const MessageMap map(
        {
            on<WM_GETDLGCODE>(&TovanSlider::OnGetDlgCode),
            on<WM_KEYDOWN>(&TovanSlider::OnKeyDown),
        },
        SliderBase::messages());
    return map;
}

void TovanSlider::ReadAttributes(const XMLAttributeParser& attributes) {
    SliderBase::ReadAttributes(attributes);
    vertical_ = attributes.GetBool(u"vertical");
    readLooks(attributes, u"slidehead");
}

void TovanSlider::setRange(int min, int max) {
    min_ = min;
    max_ = std::max(min, max);
    MoveHeadTo(position());
    ValidatePosition();
}

void TovanSlider::SetPosition(int value) {
    MoveHeadTo(std::clamp(value, min_, max_));
}

void TovanSlider::ValidatePosition() {
    active_ = true;
    const double value = std::trunc(position());
    if (value < min_ || value >= max_) SetPosition(0);
}

RECT TovanSlider::trackRect() const {
    RECT track = wellRect();
    track.top += head_.GetHotspotOffset();
    return track;
}

LONG TovanSlider::ValueToX(double value) const {
    const RECT track = trackRect();
    return static_cast<LONG>(track.left + wayTo(value, track.width()));
}

LONG TovanSlider::ValueToY(double value) const {
    const RECT track = trackRect();
    return static_cast<LONG>(track.bottom - wayTo(value, track.height()));
}

double TovanSlider::valueAt(LONG position) const {
    const RECT track = trackRect();
    const LONG length = std::max(1, vertical_ ? track.height() : track.width());
    const LONG way = vertical_ ? track.bottom - position : position - track.left;
    return std::clamp<double>(min_ + std::trunc(way * range() / length), min_, max_);
}

void TovanSlider::pressedBesideHead(bool inWell) {
    if (inWell) send(kSliderMoved);
}

void TovanSlider::released() {
    SendMessage(GetParent(hwnd()), kSliderReleased, sender());
}

Answer TovanSlider::OnKeyDown(int key) {
    if (key < VK_LEFT || key > VK_DOWN) return passOn();
    const bool more = key == VK_UP || key == (vertical_ ? VK_LEFT : VK_RIGHT);
    MoveHeadTo(std::clamp<double>(position() + (more ? range() : -range()) / 10, min_, max_));
    send(kSliderMoving);
    send(kSliderMoved);
    return 0;
}

void TovanSlider::CopyState(const XMLControlImpl& other) {
    SliderBase::CopyState(other);
    const auto* model = dynamic_cast<const TovanSlider*>(&other);
    if (!model) return;
    min_ = model->min_;
    max_ = model->max_;
}

}  // namespace tovan::launcher
