#pragma once

#include "launcher/controls/sliders/slider_base.h"
#include "launcher/foundation/seconds.h"

namespace tovan::launcher {

/// A slider over a time, in whole frames. An arrow key that is held steps faster and faster, by
/// frames or with Ctrl by seconds. Its messages name it by the kind of its head.
class TovanPlayheadSlider : public SliderBase {
  public:
    // To the parent, for the space bar. An arrow key asks for the first one as well.
    static constexpr UINT kPauseRequest = WM_USER + 266;
    static constexpr UINT kPlayRequest = WM_USER + 267;
    enum class Mode { silent, playing, paused };

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;

    /// Initialise() follows by itself.
    void setRange(const Seconds& start, const Seconds& end);
    const Seconds& GetStart() const { return start_; }
    const Seconds& GetEnd() const { return end_; }
    /// Lets the head be moved, and puts it back unless it is in the range and before its end.
    void Initialise();
    void SetFrameRate(double framesPerSecond);
    void setMode(Mode mode) { mode_ = mode; }

    /// From the start. Tells nobody.
    void SetPosition(const Seconds& offset);
    Seconds position() const { return Seconds(head_.value()); }
    Seconds NextFrame(const Seconds& time) const;
    Seconds PrevFrame(const Seconds& time) const;

  protected:
    void CopyState(const XMLControlImpl& other) override;
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

    LONG ValueToX(double value) const override { return TimeToX(Seconds(value)); }
    LONG ValueToY(double) const override { return 0; }
    double valueAt(LONG position) const override { return limited(XToTime(position)).GetSeconds(); }
    WPARAM sender() const override { return TovanSliderHandle::kKind; }
    void pressedBesideHead(bool) override { BeginTrack(); }
    void released() override;
    void OnTrackEnd() override { stepping_ = false; }

  private:
    static constexpr Seconds kUsualSpan{30};

    LONG TimeToX(const Seconds& time) const;
    /// A whole frame; beside the well it is out of the range.
    Seconds XToTime(LONG x) const;
    Seconds limited(const Seconds& time) const;
    Seconds snapped(const Seconds& time) const;
    void StepHead(int direction);

    Answer OnFocusChanged(const MSG& message);
    LRESULT OnGetDlgCode() const { return DLGC_WANTARROWS | DLGC_WANTALLKEYS; }
    Answer OnKeyDown(int key);
    Answer OnKeyUp(int key);
    Answer OnTimer(WPARAM id);

    Seconds start_;
    Seconds end_;
    /// What the whole well stands for.
    Seconds span_ = kUsualSpan;
    Seconds frame_{1001.0 / 30000};
    Mode mode_ = Mode::silent;

    /// Keys have moved the head, and the parent has not heard where it came to rest.
    bool stepping_ = false;
    /// Of the key that is held.
    int repeats_ = 0;
};

}  // namespace tovan::launcher
