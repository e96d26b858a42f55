#pragma once

#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

class BitmapElement;

/// The gauge: a ring that is filled as far as the project fills the disc. It goes against the clock
/// from three, or, where the skin says "clockwise", with the clock from twelve. With a "font" the
/// percentage stands in its middle. What does not fit fills the ring in the colour of "imageOver".
class BitBudget : public XMLWindowImpl {
  public:
    /// wParam: the percentage.
    static constexpr UINT kSetPercent = WM_USER + 500;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;

    /// More than 100 is ignored.
    void SetPercent(unsigned percent);
    /// How much of the room is needed, which can be more than there is.
    void showNeed(unsigned percent);
    unsigned percent() const { return percent_; }
    void setNumberShown(bool shown);

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    void AdjustCreateStyle(DWORD&) override {}

  private:
    void redraw();
    void Draw(DC& dc);
    void OnSetPercent(const MSG& message) { SetPercent(static_cast<unsigned>(message.wparam)); }

    ref_ptr<BitmapElement> image_;
    ref_ptr<BitmapElement> imageFill_;
    ref_ptr<BitmapElement> imageOver_;
    int innerRadius_ = 0;
    /// Leaves the upper part of the hole to something else.
    int textTop_ = 0;
    bool clockwise_ = false;
    Font font_;
    COLORREF textColor_ = 0;
    unsigned percent_ = 0;
    bool showsNumber_ = true;
};

}  // namespace tovan::launcher
