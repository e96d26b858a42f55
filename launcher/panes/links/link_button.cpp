/*
 * Draws and measures a link made of an icon, a title and an optional description below the title.
 * A link's look can first be written into the skin as a button of its own, which the attributes
 * then refer to when the link is created from XML. Measuring for cut-off text repeats the geometry
 * used in painting, so changes to one have to be made in the other.
 */
#include "launcher/panes/links/link_button.h"

#include <algorithm>

#include "launcher/foundation/texts.h"
#include "launcher/foundation/window_helpers.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

constexpr LONG kGapBehindIcon = 5;
constexpr LONG kTitleDrop = 2;
constexpr int kTitlePadding = 45;
constexpr int kRoomForLargeFonts = 8;

}  // namespace

// Creation

void LinkButton::defineLook(int index, std::initializer_list<XMLAttribute> look) {
    buttonName_ = FormatMessage(u"____linkbtn%1.ebtn", {FormatNumberForLocale(index)});
    XMLNode buttons = GetSkin()->SelectSingleNode(u"//TovanSkinDefinition/buttons");
    // A skin without a group for buttons gets one, so the look always has a place to go.
    if (!buttons) buttons = GetSkin()->GetDocument().documentElement().appendElement(u"buttons");
    const XMLNode element = buttons.appendElement(buttonName_);
    element.setAttribute(u"disabledText", u"disabled.text.eclr");
    element.setAttribute(u"font", u"welcomeLink.efont");
    // Written last, so the given look can replace the defaults set above.
    for (const auto& [name, value] : look) element.setAttribute(name, value);
}

bool LinkButton::place(const ref_ptr<LinkButton>& link, XMLWindow& parent, std::u16string_view tag,
                       int controlId, std::u16string id) {
    const XMLNode pattern = parent.GetXMLNode().selectSingleNode(tag);
    // Without a pattern, or when creation fails, the parent is left without the link.
    if (!pattern || !link->CreateFromXML(pattern, parent, controlId)) return false;
    link->id_ = std::move(id);
    link->bind(kBottom, {});
    ModifyStyle(*link, 0, WS_TABSTOP);
    parent.addChildWindow(link);
    return true;
}

std::u16string LinkButton::idOfLink(int index) {
    return format(u"link%i._link_", index);
}

void LinkButton::ReadAttributes(const XMLAttributeParser& attributes) {
    // Must precede the base class's reading, so that it finds the look from defineLook() in the
    // node.
    if (hasButtonName()) GetXMLNode().setAttribute(u"button", buttonName_);
    TovanButton::ReadAttributes(attributes);
    if (const auto id = attributes.GetValue(u"titleStringID")) title_ = GetSkin()->findString(*id);
    if (const auto name = attributes.GetValue(u"titleFont"))
        titleFont_ = GetSkin()->findFont(*name);
    if (IsLargeFontDpi()) {
        bindings_.offset[kTop] = static_cast<int>(offset(kTop) * GetDpiScale());
        // At a scale of 1.5 the height grows by 8 * 1.5 = 12.
        height_ += static_cast<int>(kRoomForLargeFonts * GetDpiScale());
    }
}

void LinkButton::fitToTitle() {
    // A 32 wide icon needs 32 + 10 = 42, so the minimum of 45 applies; a 48 wide one needs 58.
    const int padding = std::max<int>(kTitlePadding, iconSize().cx + 2 * kGapBehindIcon);
    SizeWindowToText(title_, padding, titleFont());
}

bool LinkButton::isCutOff() const {
    const RECT client = clientArea();
    // The same width that Relayout() leaves for the title.
    const LONG width = client.width() - iconSize().cx - kGapBehindIcon;
    MemoryDC dc;
    const Font plain = dc.SelectFont(titleFont());
    const SIZE title = dc.GetTextExtent(title_);
    // A title that is too wide settles the matter, and without a description width is all that
    // counts.
    if (title.cx > width || shownDescription().empty()) return title.cx > width;
    dc.SelectFont(font() ? font() : plain);
    // One less than the width, as in DrawStateText(), so that the lines break at the same words.
    const RECT below = dc.MeasureText(shownDescription(), {0, 0, width - 1, 0}, DT_WORDBREAK);
    // For example, 2 + 16 + 30 = 48 does not fit a client height of 40.
    return kTitleDrop + title.cy + below.height() > client.height();
}

// Painting

Font LinkButton::titleFont() const {
    return titleFont_ ? titleFont_->GetHFont() : font();
}

void LinkButton::Relayout(const DC& dc) {
    TovanButton::Relayout(dc);
    titleRect_ = clientArea();
    titleRect_.left += iconSize().cx + kGapBehindIcon;
}

void LinkButton::DrawStateText(DC& dc, ButtonState key, bool) {
    const auto saved = dc.save();
    dc.SetTextColor(textColor(key));
    LOGFONT look = (titleFont() ? titleFont() : Font::system()).description();
    // Adds the underline for these two states and keeps one the font already has.
    look.underline |= key == ButtonState::glow || key == ButtonState::focus;
    const Font plain = dc.SelectFont(Font(look));

    RECT room = titleRect_;
    // Beside an icon 32 high, a lone title 16 high moves down by (32 - 16) / 2 = 8. One taller
    // than the icon stays at the top.
    const LONG height = dc.GetTextExtent(title_).cy;
    // A title that stands alone is level with the middle of its icon.
    room.top += shownDescription().empty() ? std::max(0, (iconSize().cy - height) / 2) : kTitleDrop;
    dc.DrawText(title_, room, DT_NOPREFIX | DT_SINGLELINE | DT_END_ELLIPSIS);

    // Goes back to the font selected before the title's, which the description is drawn in.
    dc.SelectFont(plain);
    dc.DrawText(shownDescription(), {room.left, room.top + height, room.right - 1, room.bottom},
                DT_NOPREFIX | DT_WORDBREAK);
}

}  // namespace tovan::launcher
