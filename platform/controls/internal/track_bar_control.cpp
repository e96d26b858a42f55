/*
 * A slider that keeps a position within a range, draws it and reports to its parent what the user
 * does. placeOf and posAt convert between positions and pixels along the line, and part turns such
 * pixels into a rectangle, so that the other code hardly cares whether the bar is upright.
 * Requests of the owner go through moveTo and are not reported back; mouse and keys go through
 * scroll, which moves the thumb and then sends a scroll message. held_ has a value from press to
 * release and marks a drag.
 */
#include <algorithm>
#include <utility>

#include "platform/controls/control.h"
#include "platform/controls/internal/custom_draw.h"
#include "platform/controls/look.h"
#include "platform/controls/track_bar.h"
#include "platform/window/input.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

// Pixels. The middle of the thumb stays half of this away from both ends of the bar.
constexpr LONG kThumb = 16;
constexpr LONG kRailThickness = 4;
constexpr LONG kTicLength = 4;

class TrackBarControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;
    void paintTics(DC& dc) const;
    void paintChannel(DC& dc) const;
    void paintThumb(DC& dc) const;

    // Places: along the line, and across it
    bool upright() const { return has(TBS_VERT); }
    LONG length() const;
    LONG placeOf(int pos) const;
    int posAt(POINT mouse) const;
    RECT part(LONG from, LONG to, LONG thickness) const;
    RECT thumb() const;

    LRESULT pos(WPARAM, LPARAM) const { return pos_; }
    void setPos(WPARAM, LPARAM pos) { moveTo(static_cast<int>(pos)); }
    void setRange(WPARAM, LPARAM range);
    void setTicFrequency(WPARAM steps, LPARAM);
    void moveTo(int pos);

    void press(unsigned keys, POINT mouse);
    Answer followMouse(unsigned keys, POINT mouse);
    void release();
    Answer pressKey(int key, LPARAM details);
    LRESULT wantedKeys() const { return DLGC_WANTARROWS; }
    /// The user has moved the thumb, and how.
    void scroll(ScrollCode code, int pos);

    // high_ stays above low_, because placeOf divides by their difference; setRange sees to that.
    // pos_ lies between them, both included.
    int low_ = 0;
    int high_ = 100;
    int pos_ = 0;
    // At least 1, or the loop in paintTics would not end.
    int ticSteps_ = 1;
    /// From the mouse to the middle of the thumb that it holds.
    std::optional<LONG> held_;
};

const ControlClass<TrackBarControl> kTrackBarClass({
    .className = u"msctls_trackbar32",
    .style = CS_HREDRAW | CS_VREDRAW,
});

const MessageMap& TrackBarControl::messages() const {
    using Bar = TrackBarControl;
    // Built once and shared by all track bars. Losing the capture ends a drag just as letting go
    // of the button does, so held_ does not outlive it.
    static const MessageMap map{
        {
            on<TBM_GETPOS>(&Bar::pos),
            on<TBM_SETPOS>(&Bar::setPos),
            on<TBM_SETRANGE>(&Bar::setRange),
            on<TBM_SETTICFREQ>(&Bar::setTicFrequency),
            on<WM_LBUTTONDOWN>(&Bar::press),
            on<WM_MOUSEMOVE>(&Bar::followMouse),
            on<WM_LBUTTONUP>(&Bar::release),
            on<WM_CAPTURECHANGED>(&Bar::release),
            on<WM_KEYDOWN>(&Bar::pressKey),
            on<WM_GETDLGCODE>(&Bar::wantedKeys),
        },
        commonMessages(),
    };
    return map;
}

// Painting

void TrackBarControl::paint(DC& dc) {
    const RECT area = client();
    paintGround(dc, area, WM_CTLCOLORSTATIC);
    // The parts go to the owner one by one, each with its number and our own way to paint it.
    // Their order matters: the thumb comes last and lies over the rail.
    CustomDraw owner(dc, area, [this](NMCUSTOMDRAW& part) { return notify(NM_CUSTOMDRAW, part); });
    if (!has(TBS_NOTICKS)) {
        owner.paintItem({.rect = area, .number = TBCD_TICS}, [&] { paintTics(dc); });
    }
    owner.paintItem({.rect = part(0, length(), kRailThickness), .number = TBCD_CHANNEL},
                    [&] { paintChannel(dc); });
    owner.paintItem({.rect = thumb(),
                     .number = TBCD_THUMB,
                     .state = held_   ? CDIS_SELECTED
                              : hot() ? CDIS_HOT
                                      : 0U},
                    [&] { paintThumb(dc); });
}

void TrackBarControl::paintTics(DC& dc) const {
    const COLORREF color = GetSysColor(SysColor::darkShadow3d);
    // Tics count from the low end, so the high end may get none: a range of 0 to 100 in steps of
    // 30 has tics at 0, 30, 60 and 90.
    for (int pos = low_; pos <= high_; pos += ticSteps_) {
        // The centered strip is 16 + 8 + 4 = 28 thick, and only its last 4 pixels at the right or
        // bottom are filled. That leaves 2 pixels between thumb and tic.
        const RECT line = part(placeOf(pos), placeOf(pos) + 1, kThumb + 2 * kTicLength + 4);
        RECT tic = line;
        if (upright()) {
            tic.left = line.right - kTicLength;
        } else {
            tic.top = line.bottom - kTicLength;
        }
        dc.FillRect(tic, color);
    }
}

void TrackBarControl::paintChannel(DC& dc) const {
    look::paintTrack(dc, part(0, length(), kRailThickness));
    // The filled part ends under the middle of the thumb; a disabled bar shows the bare track.
    if (enabled()) look::paintPill(dc, part(0, placeOf(pos_), kRailThickness), look::ink());
}

void TrackBarControl::paintThumb(DC& dc) const {
    const RECT place = thumb();
    const COLORREF face = look::lifted(look::onInk(), look::ink(), hot(), held_.has_value());
    const SysColor line = enabled() ? SysColor::darkShadow3d : SysColor::buttonShadow;
    look::paintBox(dc, place, {face, GetSysColor(line)}, place.size());
    if (!showsFocus()) return;
    dc.SelectPen({focusColor(), 2});
    dc.SelectBrush(Brush::null());
    dc.Ellipse(place.grownBy(1, 1));
}

// Places

LONG TrackBarControl::length() const {
    const SIZE size = client().size();
    return upright() ? size.cy : size.cx;
}

LONG TrackBarControl::placeOf(int pos) const {
    // The middle travels from 8 to length - 8, so the thumb does not leave the bar. With a length
    // of 216 and a range of 0 to 100 the way is 200, and position 25 stands at 8 + 50 = 58. The
    // product is taken in 64 bits, as a long way times a wide range can exceed 32.
    const LONG way = std::max(length() - kThumb, 0);
    return kThumb / 2 + static_cast<LONG>(std::int64_t(way) * (pos - low_) / (high_ - low_));
}

int TrackBarControl::posAt(POINT mouse) const {
    // At least 1 here, unlike in placeOf, since this is the divisor.
    const LONG way = std::max(length() - kThumb, 1);
    const LONG at = (upright() ? mouse.y : mouse.x) + held_.value_or(0) - kThumb / 2;
    // Half the way is added to round to the nearest position. With a way of 200, a range of 0 to
    // 100 and no offset, the mouse at 59 gives at = 51 and (5100 + 100) / 200 = 26. The clamp
    // keeps a mouse beyond the ends at the first or last position.
    return low_ + static_cast<int>(
                      (std::int64_t(std::clamp(at, 0, way)) * (high_ - low_) + way / 2) / way);
}

RECT TrackBarControl::part(LONG from, LONG to, LONG thickness) const {
    const SIZE size = client().size();
    // Centered across the bar, while from and to run along it.
    const LONG begin = ((upright() ? size.cx : size.cy) - thickness) / 2;
    return upright() ? RECT{begin, from, begin + thickness, to}
                     : RECT{from, begin, to, begin + thickness};
}

RECT TrackBarControl::thumb() const {
    const LONG middle = placeOf(pos_);
    return part(middle - kThumb / 2, middle + kThumb / 2, kThumb);
}

// What owners ask for

void TrackBarControl::setRange(WPARAM, LPARAM range) {
    const auto words = static_cast<std::uintptr_t>(range);
    // Both ends come as unsigned words, so they lie from 0 to 65535. A high end that is not above
    // the low one becomes low + 1.
    low_ = LOWORD(words);
    high_ = std::max<int>(HIWORD(words), low_ + 1);
    // Brings the position into the new range. It redraws only if the position changes, but the
    // scale has changed in any case, hence the redraw after it.
    moveTo(pos_);
    redraw();
}

void TrackBarControl::setTicFrequency(WPARAM steps, LPARAM) {
    ticSteps_ = std::max(static_cast<int>(steps), 1);
    redraw();
}

void TrackBarControl::moveTo(int pos) {
    pos = std::clamp(pos, low_, high_);
    if (std::exchange(pos_, pos) != pos) redraw();
}

// Mouse and keyboard

void TrackBarControl::press(unsigned keys, POINT mouse) {
    SetFocus(window());
    // held_ keeps the grip, so that a thumb taken off its middle does not jump: with the middle at
    // 58 and the mouse at 62 it is -4, and posAt adds it back.
    const LONG at = upright() ? mouse.y : mouse.x;
    // Away from the thumb it comes to the mouse.
    held_ = thumb().contains(mouse) ? placeOf(pos_) - at : 0;
    // With the capture the moves keep coming when the mouse leaves the window. held_ has to be set
    // before followMouse, which does nothing without it.
    SetCapture(window());
    followMouse(keys, mouse);
    // The thumb looks different when held, even if it has not moved.
    redraw();
}

Answer TrackBarControl::followMouse(unsigned, POINT mouse) {
    if (held_ && posAt(mouse) != pos_) scroll(SB_THUMBTRACK, posAt(mouse));
    return passOn();
}

void TrackBarControl::release() {
    // held_ is emptied before the capture goes, because ReleaseCapture sends WM_CAPTURECHANGED,
    // which leads back here. The second call finds nothing held and returns, so the parent hears
    // of the end once.
    if (!std::exchange(held_, std::nullopt)) return;
    ReleaseCapture();
    redraw();
    scroll(SB_THUMBPOSITION, pos_);
    scroll(SB_ENDSCROLL, pos_);
}

Answer TrackBarControl::pressKey(int key, LPARAM) {
    // A page is a fifth of the range, but at least 1: 20 for 0 to 100, and 1 for 0 to 3.
    const int page = std::max((high_ - low_) / 5, 1);
    // Turns round the up, down and page keys, but not left and right. The codes turn with them: a
    // key that raises the position reports a line or page down, whichever key it is.
    const int down = has(TBS_DOWNISLEFT) ? -1 : 1;
    const struct {
        int key;
        int step;
        ScrollCode code;
    } steps[] = {
        {VK_LEFT, -1, SB_LINEUP},
        {VK_RIGHT, 1, SB_LINEDOWN},
        {VK_UP, -down, down > 0 ? SB_LINEUP : SB_LINEDOWN},
        {VK_DOWN, down, down > 0 ? SB_LINEDOWN : SB_LINEUP},
        {VK_PRIOR, -down * page, down > 0 ? SB_PAGEUP : SB_PAGEDOWN},
        {VK_NEXT, down * page, down > 0 ? SB_PAGEDOWN : SB_PAGEUP},
        {VK_HOME, low_ - pos_, SB_TOP},
        {VK_END, high_ - pos_, SB_BOTTOM},
    };
    const auto* step = std::ranges::find(steps, key, [](const auto& each) { return each.key; });
    if (step == std::end(steps)) return passOn();
    // The sum may lie outside the range, and moveTo clamps it: a page of 20 from 95 ends at 100.
    scroll(step->code, pos_ + step->step);
    scroll(SB_ENDSCROLL, pos_);
    return 0;
}

void TrackBarControl::scroll(ScrollCode code, int pos) {
    // Moving first means that the message carries the clamped position. Only its low 16 bits fit
    // in there, and the window goes along so that a parent can tell its bars apart.
    moveTo(pos);
    SendMessage(parent(), upright() ? WM_VSCROLL : WM_HSCROLL,
                MAKELONG(static_cast<WORD>(code), static_cast<WORD>(pos_)), window().lparam());
}

}  // namespace

}  // namespace tovan
