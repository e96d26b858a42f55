/*
 * Gives a picture of the skin a place in a window; without a picture it measures as empty and
 * draws nothing.
 */
#include "launcher/skin/skin_bitmap.h"

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {

SkinBitmap::SkinBitmap(XMLWindow* owner, ref_ptr<BitmapElement> element)
    : BackgroundElement(owner), element_(std::move(element)) {}

void SkinBitmap::ReadAttributes(const XMLAttributeParser& attributes) {
    BackgroundElement::ReadAttributes(attributes);
    element_ = GetSkin()->requireBitmap(attributes.GetString(u"image"));
    rect_ = element_->GetRect();
    // Only a missing measure comes from the picture: with one of 32 by 16 and a given width of
    // 100, the place becomes 100 by 16.
    if (!width_) width_ = rect_.right;
    if (!height_) height_ = rect_.bottom;
}

RECT SkinBitmap::GetRect() const {
    return element_ ? element_->GetRect() : RECT();
}

void SkinBitmap::Draw(DC& dc, std::optional<RECT> target) {
    if (element_) element_->Draw(dc, target ? *target : placeInOwner());
}

}  // namespace tovan::launcher
