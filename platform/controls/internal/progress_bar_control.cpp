/*
 * Draws a progress bar as a thin rounded track with a filled part in proportion to the position.
 * The messages for range and position both end in moveTo(), which keeps the position within the
 * range and repaints on a change. paint() works from the same three numbers and relies on the
 * range never being empty.
 */
#include <algorithm>
#include <utility>

#include "platform/controls/control.h"
#include "platform/controls/look.h"
#include "platform/controls/progress_bar.h"
#include "platform/window/paint.h"

namespace tovan {

namespace {

class ProgressBarControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    LRESULT setRange(WPARAM, LPARAM range);
    LRESULT setPos(WPARAM pos, LPARAM);
    LRESULT pos(WPARAM, LPARAM) const { return pos_; }
    LRESULT moveTo(int pos);

    int low_ = 0;
    int high_ = 100;
    int pos_ = 0;
};

const ControlClass<ProgressBarControl> kProgressBarClass({
    .className = u"msctls_progress32",
    .style = CS_HREDRAW | CS_VREDRAW,
});

/// A bar is no thicker than this, whatever room it has.
constexpr LONG kThickness = 6;

const MessageMap& ProgressBarControl::messages() const {
    static const MessageMap map{
        {
            on<PBM_SETRANGE>(&ProgressBarControl::setRange),
            on<PBM_SETPOS>(&ProgressBarControl::setPos),
            on<PBM_GETPOS>(&ProgressBarControl::pos),
        },
        commonMessages(),
    };
    return map;
}

LRESULT ProgressBarControl::setRange(WPARAM, LPARAM range) {
    const auto words = static_cast<std::uintptr_t>(range);
    low_ = LOWORD(words);
    // The range keeps at least one step, as paint() divides by it: words of 0 and 0 give 0 to 1.
    high_ = std::max<int>(HIWORD(words), low_ + 1);
    // The position may lie outside the new range and is pulled into it.
    moveTo(pos_);
    redraw();
    return 0;
}

LRESULT ProgressBarControl::setPos(WPARAM pos, LPARAM) {
    return moveTo(static_cast<std::int32_t>(pos));
}

LRESULT ProgressBarControl::moveTo(int pos) {
    const int before = std::exchange(pos_, std::clamp(pos, low_, high_));
    if (pos_ != before) redraw();
    return before;
}

void ProgressBarControl::paint(DC& dc) {
    const RECT area = client();
    paintBehind(window(), dc);
    // What is left of the height is halved: 20 pixels leave 14, so 7 above and below a track of 6.
    const LONG free = std::max(area.height() - kThickness, 0) / 2;
    const RECT track = area.grownBy(0, -free);
    look::paintTrack(dc, track);
    RECT done = track;
    // A width of 200 at 25 of 0 to 100 fills 50. The product is taken in 64 bits, as width times
    // range may not fit in 32.
    done.right = track.left +
                 static_cast<LONG>(std::int64_t(track.width()) * (pos_ - low_) / (high_ - low_));
    // A little is still seen as round.
    if (pos_ > low_) done.right = std::max(done.right, done.left + done.height());
    if (!done.empty()) look::paintPill(dc, done, look::runningColor());
}

}  // namespace

}  // namespace tovan
