#pragma once

#include "launcher/controls/control.h"
#include "launcher/controls/sliders/slider_handle.h"

namespace tovan::launcher {

// What sliders tell their parent. A value is the receiver's to free; see takeValue().
/// The head is moving; lParam is its value. Most of these are posted, and may come late.
inline constexpr UINT kSliderMoving = WM_USER + 262;
/// The head has come to rest; lParam is its value.
inline constexpr UINT kSliderMoved = WM_USER + 263;
/// wParam says whether the mouse is on head or well; lParam names the sender if it is on the head.
inline constexpr UINT kSliderPressed = WM_USER + 264;
inline constexpr UINT kSliderReleased = WM_USER + 265;

/// A well and a head that the mouse drags along it. What the values mean is left to derived
/// classes.
class SliderBase : public XMLControlImpl, protected TovanSliderHandleOwner {
  public:
    void PaintBackground(DC& dc) override;
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

    TovanSliderHandle& head() { return head_; }
    /// Null where there is none.
    const TovanSliderHandle* HeadAt(POINT point) const {
        return head_.HitTest(point) ? &head_ : nullptr;
    }
    /// The kind of the head at that point; 0 where there is none.
    int HitTestCode(POINT point) const { return HeadAt(point) ? TovanSliderHandle::kKind : 0; }

  protected:
    void CopyState(const XMLControlImpl& other) override;
    const MessageMap& messages() const override;
    int drawingState() const override;
    /// Head and well are one picture.
    void InvalidateHeadRect(const RECT&) override { Redraw(); }
    void Redraw();

    /// `head` is the attribute that names the head's look. Throws when the skin lacks a look.
    void readLooks(const XMLAttributeParser& attributes, const std::u16string& head);
    RECT wellRect() const;
    void MoveHeadTo(double value);
    void send(UINT message);
    /// Moves the head and posts its value.
    void DragHeadTo(double value);

    /// The value, within the range, at a place along the slider.
    virtual double valueAt(LONG position) const = 0;
    /// How messages name this slider.
    virtual WPARAM sender() const = 0;
    /// The mouse was pressed beside the head; in the well the head has jumped to it.
    virtual void pressedBesideHead(bool inWell) = 0;
    virtual void released() = 0;
    /// Reserved for derived classes.
    virtual LRESULT reserved(LPARAM) { return 0; }
    virtual void BeginTrack() { send(kSliderMoving); }
    /// The head has come to rest; the parent hears of it next.
    virtual void OnTrackEnd() {}
    void EndTrack();
    virtual void DrawWell(DC& dc);
    virtual void DrawHead(DC& dc);

    TovanSliderHandle head_{*this};
    bool vertical_ = false;
    /// The head follows the mouse only once the owner has given it a range.
    bool active_ = false;

  private:
    LONG along(POINT point) const { return vertical_ ? point.y : point.x; }

    void OnLButtonDown(unsigned keys, POINT at);
    void OnMouseMove(unsigned keys, POINT at);
    void OnLButtonUp();
    void OnCaptureChanged();
    Answer OnFocusChanged();

    ref_ptr<ButtonElement> well_;
    LONG wellOffset_ = 0;
    /// Without one the well fills the window.
    std::optional<LONG> wellThickness_;
    /// During a drag: from the mouse to the place that marks the head's value.
    std::optional<LONG> grabOffset_;
};

}  // namespace tovan::launcher
