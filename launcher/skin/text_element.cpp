/*
 * Reads a text element and draws its text over the owner's ground. ReadAttributes() settles the
 * text, colour, font and DT_ flags once, and Draw() then chooses between plain GDI and GDI+. The
 * flags serve both ways, as DrawGdiPlus() translates those it needs.
 */
#include "launcher/skin/text_element.h"

#include "launcher/skin/color_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {

void GDIPlusTextElement::ReadAttributes(const XMLAttributeParser& attributes) {
    BackgroundElement::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    text_ = skin.findText(attributes);
    // A text is never disabled, so its second colour only stands in for the first.
    for (const std::u16string_view attribute : {u"disabledColor", u"color"}) {
        const auto name = attributes.GetValue(attribute);
        // Only a colour that is found replaces the earlier one, so a bad "color" leaves
        // "disabledColor" in force.
        if (const auto color = name ? skin.findColor(*name) : std::nullopt) color_ = color;
    }
    if (const auto name = attributes.GetValue(u"font")) font_ = skin.findFont(*name);
    alpha_ = attributes.GetBool(u"alpha");
    fade_ = attributes.GetBool(u"fade");

    const std::u16string across = attributes.GetString(u"textAlign");
    const std::u16string down = attributes.GetString(u"textVAlign");
    format_ = attributes.GetBool(u"wrap") ? DT_WORDBREAK : DT_SINGLELINE;
    if (across == u"center") format_ |= DT_CENTER;
    if (across == u"right") format_ |= DT_RIGHT;
    if (down == u"center") format_ |= DT_VCENTER;
    if (down == u"bottom") format_ |= DT_BOTTOM;
}

void GDIPlusTextElement::Draw(DC& dc) {
    if (text_.empty()) return;
    // Held until the drawing is done, since the font, the background mode and the text colour of
    // the caller's DC are changed below.
    const auto saved = dc.save();
    const RECT place = placeInOwner();
    if (font_) dc.SelectFont(font_->GetHFont());
    // A GDI text colour has no alpha, so blending and fading both need GDI+.
    if (alpha_ || fade_) return DrawGdiPlus(dc, place);
    DrawGdi(dc, place);
}

void GDIPlusTextElement::DrawGdi(DC& dc, const RECT& place) const {
    dc.SetBkTransparent(true);
    dc.SetTextColor(withoutAlpha(color_.value_or(0)));
    DrawTextGdi(dc, place, format_);
}

void GDIPlusTextElement::DrawTextGdi(DC& dc, const RECT& place, unsigned format) const {
    dc.DrawText(text_, place, format);
}

void GDIPlusTextElement::DrawGdiPlus(DC& dc, const RECT& place) const {
    StringFormat format{.wrap = (format_ & DT_WORDBREAK) != 0};
    if (format_ & DT_CENTER) format.alignment = StringAlignment::centre;
    if (format_ & DT_RIGHT) format.alignment = StringAlignment::far;
    const ARGB color = drawnColor(color_.value_or(0));
    TextBrush brush = color;
    if (fade_) {
        // The mask clears the alpha alone: 0xFF204060 runs out to 0x00204060. Thus the text turns
        // transparent without changing its hue on the way.
        brush = HorizontalGradient{color, color & 0x00FFFFFF, {{0, 0}, {0.85F, 0.1F}, {1, 1}}};
    }
    dc.DrawString(text_, toRectF(place), format, brush);
}

}  // namespace tovan::launcher
