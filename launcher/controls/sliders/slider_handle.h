#pragma once

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/button_element.h"

namespace tovan::launcher {

/// What a head needs to know of its slider.
class TovanSliderHandleOwner {
  public:
    // Where a value lies along a slider that is across or upright, in client coordinates.
    virtual LONG ValueToX(double value) const = 0;
    virtual LONG ValueToY(double value) const = 0;
    /// The head looks different there.
    virtual void InvalidateHeadRect(const RECT& place) = 0;
    /// For a slider whose content scrolls.
    virtual LONG GetScrollOffsetX() const { return 0; }
    virtual LONG GetScrollOffsetY() const { return 0; }
    virtual std::u16string GetName() const { return {}; }
    /// Reserved for derived classes.
    virtual void reservedForHead(LPARAM, LPARAM, LPARAM) {}

  protected:
    ~TovanSliderHandleOwner() = default;
};

/// The part of a slider that moves.
class TovanSliderHandle {
  public:
    /// How messages name a head that can be dragged.
    static constexpr int kKind = 8;

    explicit TovanSliderHandle(TovanSliderHandleOwner& owner) : owner_(&owner) {}
    /// But for its owner.
    void becomeLike(const TovanSliderHandle& other);

    /// `across` is its distance from the slider's left edge if that is vertical, else from the top.
    void SetImages(ref_ptr<ButtonElement> look, bool vertical, LONG across);
    void SetValue(double value) { value_ = value; }
    double value() const { return value_; }
    int GetHotspotOffset() const { return look_ ? look_->hotspotOffset() : 0; }

    // For the slider's owner to use.
    void SetText(std::u16string_view text) { text_ = text; }
    const std::u16string& text() const { return text_; }
    void SetTag(int tag) { tag_ = tag; }
    int tag() const { return tag_; }
    void SetState(ButtonState state);
    ButtonState GetState() const { return state_; }
    /// From the head's corner. It shows in the state `focus`.
    void SetFocusRect(const RECT& rect);

    RECT GetRect() const;
    RECT GetHitRect() const { return region_.bounds().movedBy(corner()); }
    void Invalidate() { owner_->InvalidateHeadRect(GetRect()); }
    /// The size of what feels the mouse.
    SIZE hitSize() const { return region_.bounds().size(); }
    bool HitTest(POINT point) const { return region_.contains(point - corner()); }
    /// Never beyond that right edge.
    void Draw(DC& dc, ButtonState state, LONG rightEdge) const;
    void DrawCurrentState(DC& dc, LONG rightEdge) const { Draw(dc, state_, rightEdge); }

  private:
    POINT corner() const;

    TovanSliderHandleOwner* owner_;
    ref_ptr<ButtonElement> look_;
    Region region_;
    bool vertical_ = false;
    LONG across_ = 0;
    double value_ = 0;
    ButtonState state_ = ButtonState::up;
    std::optional<RECT> focusRect_;
    std::u16string text_;
    int tag_ = -1;
};

/// The picture of that state, else the one at rest; may be null.
ref_ptr<BitmapElement> pictureOf(const ref_ptr<ButtonElement>& look, ButtonState state);

}  // namespace tovan::launcher
