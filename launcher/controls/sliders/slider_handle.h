#pragma once

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/button_element.h"

namespace tovan::launcher {

/// What a head needs to know of its slider.
class TovanSliderHandleOwner {
  public:
    /// Where a value lies along the slider, in client coordinates.
    virtual LONG positionOf(double value) const = 0;

  protected:
    ~TovanSliderHandleOwner() = default;
};

/// The part of a slider that moves.
class TovanSliderHandle {
  public:
    /// How messages name a head that can be dragged.
    static constexpr int kKind = 8;

    explicit TovanSliderHandle(const TovanSliderHandleOwner& owner) : owner_(owner) {}

    /// `across` is its distance from the slider's left edge if that is vertical, else from the top.
    void SetImages(ref_ptr<ButtonElement> look, bool vertical, LONG across);
    void SetValue(double value) { value_ = value; }
    double value() const { return value_; }
    int GetHotspotOffset() const { return look_ ? look_->hotspotOffset() : 0; }

    /// The size of what feels the mouse.
    SIZE hitSize() const { return region_.bounds().size(); }
    bool HitTest(POINT point) const { return region_.contains(point - corner()); }
    /// Never beyond that right edge.
    void Draw(DC& dc, ButtonState state, LONG rightEdge) const;

  private:
    POINT corner() const;

    const TovanSliderHandleOwner& owner_;
    ref_ptr<ButtonElement> look_;
    Region region_;
    bool vertical_ = false;
    LONG across_ = 0;
    double value_ = 0;
};

/// The picture of that state, else the one at rest; may be null.
ref_ptr<BitmapElement> pictureOf(const ref_ptr<ButtonElement>& look, ButtonState state);

}  // namespace tovan::launcher
