#pragma once

#include "launcher/controls/control.h"
#include "launcher/skin/bitmap_element.h"

namespace tovan::launcher {

/// What a knob tells its parent.
struct NMKNOB : NMHDR {
    int value = 0;
};
/// The user holds the knob; the value is not settled yet.
inline constexpr NotifyCode<NMKNOB> KN_TURNING{0x8001};
inline constexpr NotifyCode<NMKNOB> KN_TURNED{0x8000};

/// A round control that the mouse turns about its middle, or the arrow keys by one.
///
/// Its mark begins straight down, where the value is the least of the range, and goes round against
/// the clock. The greatest value is never reached: there the circle closes.
class Knob : public XMLControlImpl {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

  private:
    /// Where the face lies: the largest square in the middle.
    RECT Layout() const;
    int valueAt(double angle) const;
    /// Turns to the mouse; beside the face it turns back to the settled angle. A commit settles it.
    void SetAngleFromPoint(POINT mouse, bool commit);
    void turnTo(double angle);
    void notify(NotifyCode<NMKNOB> code);

    void OnLButtonDown(unsigned keys, POINT at);
    Answer OnMouseMove(unsigned keys, POINT at);
    void OnLButtonUp(unsigned keys, POINT at);
    void OnCaptureChanged();
    Answer OnKeyDown(int key, LPARAM details);
    Answer OnFocusChanged();
    LRESULT OnGetDlgCode() const { return DLGC_WANTARROWS; }

    ref_ptr<BitmapElement> image_;
    COLORREF groundColor_ = 0;
    COLORREF edgeColor_ = 0;
    COLORREF faceColor_ = 0;
    COLORREF markColor_ = 0;
    int rangeMin_ = 0;
    int rangeMax_ = 359;

    // In radians.
    double rotation_ = 0;
    double angle_ = 0;
    /// Where the user has left it.
    double settled_ = 0;
};

}  // namespace tovan::launcher
