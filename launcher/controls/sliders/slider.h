#pragma once

#include "launcher/controls/sliders/slider_base.h"

namespace tovan::launcher {

/// A slider over integers, across or upright. An arrow key moves it by a tenth of its range.
/// Its messages name it by its address.
class TovanSlider : public SliderBase {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

    void setRange(int min, int max);
    int GetMin() const { return min_; }
    int GetMax() const { return max_; }
    /// Tells nobody.
    void SetPosition(int value);
    double position() const { return head_.value(); }
    /// Lets the head be dragged, and puts it back unless it is in the range and before its end.
    void ValidatePosition();

  protected:
    void CopyState(const XMLControlImpl& other) override;
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

    LONG ValueToX(double value) const override;
    LONG ValueToY(double value) const override;
    double valueAt(LONG position) const override;
    WPARAM sender() const override { return reinterpret_cast<WPARAM>(this); }
    void pressedBesideHead(bool inWell) override;
    void released() override;

  private:
    RECT trackRect() const;
    double range() const { return static_cast<double>(max_) - min_; }
    /// From the track's beginning.
    double wayTo(double value, LONG length) const {
        return range() > 0 ? (length - 1) * (value - min_) / range() : 0;
    }

    LRESULT OnGetDlgCode() const { return DLGC_WANTARROWS; }
    Answer OnKeyDown(int key);

    int min_ = 0;
    int max_ = 0;
};

}  // namespace tovan::launcher
