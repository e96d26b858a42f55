/*
 * Paints a picture with a text on it into the mini view, and passes what is dropped on the view to
 * the target of the moment. show() and hide() store the place and switch the target, but do not
 * repaint, which is left to the caller.
 */
#include "launcher/frames/mini/mini_drop_area.h"

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {
namespace {

constexpr LONG kTextRight = 6;

}  // namespace

MiniDropArea::MiniDropArea(XMLWindow& view)
    : view_(view), dropTarget_(makeObject<IDropTargetImpl>()) {
    XMLSkin& skin = *view.GetSkin();
    const XMLAttributeParser attributes(view.GetXMLNode());
    image_ = skin.findBitmap(attributes.GetString(u"dropAreaImage", u"fileDropArea.ebmp"));
    const auto font = skin.findFont(u"text.efont");
    font_ = font ? font->CreateGdiPlusFont() : Font::system();
    const std::u16string color = attributes.GetString(u"dropAreaTextColor", u"text.eclr");
    textColor_ = withoutAlpha(skin.findColor(color).value_or(0));
    dropTarget_->Register(view);
}

void MiniDropArea::show(POINT corner, std::optional<LONG> right, std::u16string text,
                        ComPtr<IDropTarget> target) {
    // Without a picture the height stays zero whatever `right` is, so paint() stops before it uses
    // image_.
    place_ = image_ ? image_->GetRect().movedBy(corner) : RECT();
    place_.right = right.value_or(place_.right);
    text_ = std::move(text);
    dropTarget_->SetForwardTarget(std::move(target), GetClientRect(view_));
}

void MiniDropArea::hide() {
    place_ = {};
    dropTarget_->SetForwardTarget(nullptr, {});
}

void MiniDropArea::paint(DC& dc) const {
    if (place_.empty()) return;
    image_->Draw(dc, place_);
    const auto saved = dc.save();
    dc.SelectFont(font_);
    dc.SetTextColor(textColor_);
    dc.SetBkTransparent(true);
    constexpr unsigned kFormat = DT_WORDBREAK | DT_NOPREFIX;
    RECT room{place_.left, place_.top, place_.right - kTextRight, place_.bottom};
    // Centres the text by half of the spare height: 20 of 60 pixels move it down by 20. A text
    // higher than the room starts at the top.
    room.top +=
        std::max<LONG>(0, room.height() - dc.MeasureText(text_, room, kFormat).height()) / 2;
    dc.DrawText(text_, room, kFormat);
}

}  // namespace tovan::launcher
