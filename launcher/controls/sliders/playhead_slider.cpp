#include "launcher/controls/sliders/playhead_slider.h"

#include <algorithm>
#include <cmath>

#include "launcher/controls/parent_messages.h"
#include "launcher/foundation/profile.h"
#include "launcher/foundation/seconds_arithmetic.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

const XMLWindowFactoryImpl<TovanPlayheadSlider> tovanPlayheadSliderFactory(u"PlayheadSlider");

constexpr int kHeadText = 6714;
constexpr WPARAM kRestTimer = 1;
constexpr DWORD kRestAfter = 500;

/// 1, 2 ... 19 steps, then 2, 4 ... 38, and so on.
double stepsAt(int repeat) {
    constexpr int kRound = 19;
    constexpr int kFastest = 40;
    return std::ldexp(repeat % kRound + 1, std::min(repeat / kRound, kFastest));
}

}  // namespace

WNDCLASSEX& TovanPlayheadSlider::windowClass() const {
    static WNDCLASSEX kind = controlClass<TovanPlayheadSlider>(u"TovanPlayheadSlider");
    return kind;
}

const MessageMap& TovanPlayheadSlider::messages() const {
    static const MessageMap map(
        {
            onMessages(WM_SETFOCUS, WM_KILLFOCUS, &TovanPlayheadSlider::OnFocusChanged),
            on<WM_GETDLGCODE>(&TovanPlayheadSlider::OnGetDlgCode),
            on<WM_KEYDOWN>(&TovanPlayheadSlider::OnKeyDown),
            on<WM_KEYUP>(&TovanPlayheadSlider::OnKeyUp),
            on<WM_TIMER>(&TovanPlayheadSlider::OnTimer),
        },
        SliderBase::messages());
    return map;
}

void TovanPlayheadSlider::ReadAttributes(const XMLAttributeParser& attributes) {
    SliderBase::ReadAttributes(attributes);
    readLooks(attributes, u"playhead");
}

void TovanPlayheadSlider::PaintBackground(DC& dc) {
    SliderBase::PaintBackground(dc);
    const TovanProfileEnd painted(u"Open Trim Window");
}

// Times

void TovanPlayheadSlider::setRange(const Seconds& start, const Seconds& end) {
    start_ = start;
    end_ = std::max(start, end);
    Initialise();
}

void TovanPlayheadSlider::Initialise() {
    span_ = end_ == start_ ? kUsualSpan : end_ - start_;
    active_ = true;
    head_.SetText(LoadResString(kHeadText));
    MoveHeadTo((position() < start_ || position() >= end_ ? start_ : position()).GetSeconds());
}

void TovanPlayheadSlider::SetFrameRate(double framesPerSecond) {
    if (framesPerSecond > 0) frame_ = Seconds(1 / framesPerSecond);
}

void TovanPlayheadSlider::SetPosition(const Seconds& offset) {
    MoveHeadTo(limited(offset + start_).GetSeconds());
}

Seconds TovanPlayheadSlider::NextFrame(const Seconds& time) const {
    return std::min(time + frame_, end_);
}

Seconds TovanPlayheadSlider::PrevFrame(const Seconds& time) const {
    return std::max(time - frame_, start_);
}

Seconds TovanPlayheadSlider::limited(const Seconds& time) const {
    return std::clamp(time, start_, end_);
}

Seconds TovanPlayheadSlider::snapped(const Seconds& time) const {
    return Seconds(std::round((time / frame_).GetSeconds())) * frame_;
}

LONG TovanPlayheadSlider::TimeToX(const Seconds& time) const {
    const RECT track = wellRect();
    const Seconds way = (time - start_) * Seconds(track.width() - 1) / span_;
    return static_cast<LONG>(way.GetSeconds() + track.left);
}

Seconds TovanPlayheadSlider::XToTime(LONG x) const {
    const RECT track = wellRect();
    return snapped(start_ +
                   span_ * Seconds(x - track.left) / Seconds(std::max(1, track.width() - 1)));
}

// The user

void TovanPlayheadSlider::released() {
    SendMessage(GetParent(hwnd()), kSliderReleased);
}

void TovanPlayheadSlider::StepHead(int direction) {
    KillTimer(hwnd(), kRestTimer);
    stepping_ = true;
    const Seconds step = isKeyDown(VK_CONTROL) ? Seconds(1) : frame_;
    DragHeadTo(limited(snapped(position() + step * Seconds(direction * stepsAt(repeats_++))))
                   .GetSeconds());
}

Answer TovanPlayheadSlider::OnFocusChanged(const MSG& message) {
    const bool gained = message.message == WM_SETFOCUS;
    // A key that is still held will come up elsewhere.
    if (!gained) OnKeyUp(VK_LEFT);
    NMHDR record;
    notifyParent(hwnd(), gained ? NM_SETFOCUS : NM_KILLFOCUS, record);
    return passOn();
}

Answer TovanPlayheadSlider::OnKeyDown(int key) {
    const bool steps = active_ && (key == VK_LEFT || key == VK_RIGHT);
    if (key == VK_TAB) passFocusOn(hwnd(), isKeyDown(VK_SHIFT));
    if (key == VK_SPACE && mode_ == Mode::paused) {
        SendMessage(GetParent(hwnd()), kPlayRequest);
    } else if ((key == VK_SPACE || steps) && mode_ == Mode::playing) {
        SendMessage(GetParent(hwnd()), kPauseRequest);
    }
    if (steps) StepHead(key == VK_LEFT ? -1 : 1);
    return passOn();
}

Answer TovanPlayheadSlider::OnKeyUp(int key) {
    if (key != VK_LEFT && key != VK_RIGHT) return passOn();
    if (stepping_) SetTimer(hwnd(), kRestTimer, kRestAfter);
    repeats_ = 0;
    return passOn();
}

Answer TovanPlayheadSlider::OnTimer(WPARAM id) {
    if (id != kRestTimer) return passOn();
    KillTimer(hwnd(), kRestTimer);
    if (stepping_) EndTrack();
    return 0;
}

void TovanPlayheadSlider::CopyState(const XMLControlImpl& other) {
    SliderBase::CopyState(other);
    const auto* model = dynamic_cast<const TovanPlayheadSlider*>(&other);
    if (!model) return;
    start_ = model->start_;
    end_ = model->end_;
    span_ = model->span_;
    frame_ = model->frame_;
    mode_ = model->mode_;
    stepping_ = model->stepping_;
    repeats_ = model->repeats_;
}

}  // namespace tovan::launcher
