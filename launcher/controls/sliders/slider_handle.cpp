/*
 * Works out where a slider's head lies, how it looks and which part of it feels the mouse. Its
 * place is not stored: corner() asks the owner each time, so drawing and hit tests follow the
 * value and the scrolling. A new state or focus rectangle makes the owner repaint; a new value or
 * look alone does not.
 */
#include "launcher/controls/sliders/slider_handle.h"

#include <algorithm>

namespace tovan::launcher {

ref_ptr<BitmapElement> pictureOf(const ref_ptr<ButtonElement>& look, ButtonState state) {
    return look ? look->stateImage(look->HasStateImage(state) ? state : ButtonState::up) : nullptr;
}

void TovanSliderHandle::becomeLike(const TovanSliderHandle& other) {
    TovanSliderHandleOwner* const owner = owner_;
    *this = other;
    // The assignment has copied the other head's owner too; this head must go on asking its own
    // slider.
    owner_ = owner;
}

void TovanSliderHandle::SetImages(ref_ptr<ButtonElement> look, bool vertical, LONG across) {
    look_ = std::move(look);
    vertical_ = vertical;
    across_ = across;
    const auto picture = pictureOf(look_, ButtonState::up);
    // The mouse feels the resting picture's outline, whatever state is shown.
    region_ = picture ? picture->outline(picture->hasAlpha()) : Region();
}

POINT TovanSliderHandle::corner() const {
    const LONG offset = GetHotspotOffset();
    if (vertical_) return {across_, owner_->ValueToY(value_) - offset - owner_->GetScrollOffsetY()};
    return {owner_->ValueToX(value_) - offset - owner_->GetScrollOffsetX(), across_};
}

RECT TovanSliderHandle::GetRect() const {
    const auto picture = pictureOf(look_, state_);
    return picture ? picture->GetRect().movedBy(corner()) : RECT();
}

void TovanSliderHandle::SetState(ButtonState state) {
    state_ = state;
    Invalidate();
}

void TovanSliderHandle::SetFocusRect(const RECT& rect) {
    focusRect_ = rect;
    Invalidate();
}

void TovanSliderHandle::Draw(DC& dc, ButtonState state, LONG rightEdge) const {
    const auto picture = pictureOf(look_, state);
    if (!picture) return;
    RECT place = picture->GetRect().movedBy(corner());
    // With the edge at 110, a head that would reach 112 is drawn 2 further left.
    place = place.movedBy(std::min(0, rightEdge - place.right), 0);
    picture->Draw(dc, place);
    if (focusRect_ && state == ButtonState::focus) {
        dc.DrawFocusRect(focusRect_->movedBy(place.left, place.top));
    }
}

}  // namespace tovan::launcher
