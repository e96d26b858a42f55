/*
 * Turns the attributes of a button's element into a ButtonAttributes value, which TovanButton then
 * keeps and consults for layout, painting and input. read starts from the defaults in the struct
 * and overwrites them, with readRect collecting the rectangles and sideOf the sides. textFormat is
 * called later, for measuring as well as for drawing, so that both treat the text alike.
 */
#include "launcher/controls/button_attributes.h"

#include <algorithm>
#include <utility>

#include "launcher/skin/xml_attribute_parser.h"
#include "platform/drawing/text_format.h"

namespace tovan::launcher {
namespace {

/// From the attributes that end in "Left", "Top", "Right" and "Bottom". -1 is as good as none.
RECT readRect(const XMLAttributeParser& attributes, const std::u16string& name,
              const RECT& fallback = {}) {
    // -1 is passed as the default too, so an edge that is missing and one that is given as -1 both
    // take the fallback.
    const auto edge = [&](const char16_t* side, LONG otherwise) {
        const LONG value = attributes.getCoordinate(name + side, -1);
        return value == -1 ? otherwise : value;
    };
    return {edge(u"Left", fallback.left), edge(u"Top", fallback.top),
            edge(u"Right", fallback.right), edge(u"Bottom", fallback.bottom)};
}

}  // namespace

ButtonAttributes ButtonAttributes::read(const XMLAttributeParser& attributes) {
    ButtonAttributes button;
    button.textOnly = attributes.GetBool(u"textOnly");
    button.hasSecondlayer = attributes.GetBool(u"hasSecondlayer");
    button.standardEdge = attributes.GetBool(u"standardEdge");
    // A text of its own wins: useTooltipForReader counts only if the element has neither stringID
    // nor string.
    button.readerTextFromTooltip = !attributes.has(u"stringID") && !attributes.has(u"string") &&
                                   attributes.GetBool(u"useTooltipForReader");
    button.textAlign = sideOf(attributes.GetString(u"textAlign"));
    button.textFlags = static_cast<unsigned>(attributes.GetInt(u"textFlags"));
    button.textLimits = readRect(attributes, u"textRect", button.textLimits);

    button.iconPlacement = sideOf(attributes.GetString(u"iconPlacement"));
    button.iconOffset = {attributes.getCoordinate(u"iconHOffset"),
                         attributes.getCoordinate(u"iconVOffset")};
    button.iconDisabledAlphaLevel =
        attributes.GetByte(u"iconDisabledAlphaLevel", button.iconDisabledAlphaLevel);

    button.wantsFocus = attributes.GetBool(u"wantsFocus", true);
    button.tabstop = attributes.GetBool(u"tabstop");
    button.drawFocusRect = attributes.GetBool(u"drawFocusRect", true);
    if (button.drawFocusRect) button.focusRect = readRect(attributes, u"focusRect");
    if (attributes.GetBool(u"popupRect")) {
        // Edges that are not given are those of the declared size: with width 40, height 20 and
        // popupRectLeft 20 the part is {20, 0, 40, 20}.
        const RECT whole{0, 0, attributes.getCoordinate(u"width"),
                         attributes.getCoordinate(u"height")};
        button.popupRect = readRect(attributes, u"popupRect", whole);
    }
    button.cursor = Cursor(static_cast<SystemCursor>(attributes.GetInt(u"cursor")));

    if (attributes.GetBool(u"createRegion")) button.outline = Outline::picture;
    // Comes second, so alpha wins if both are set.
    if (attributes.GetBool(u"createRegionFromAlpha")) button.outline = Outline::alpha;
    button.autoSizeWidth = attributes.GetBool(u"autoSizeWidth");
    button.autoSizeWidthPadding = attributes.getCoordinate(u"autoSizeWidthPadding");
    return button;
}

ButtonAttributes::Side ButtonAttributes::sideOf(std::u16string_view name) {
    constexpr std::pair<std::u16string_view, Side> kSides[] = {{u"left", Side::left},
                                                               {u"right", Side::right},
                                                               {u"top", Side::top},
                                                               {u"bottom", Side::bottom}};
    // The match is exact, so Left with a capital is the centre.
    const auto* found =
        std::ranges::find(kSides, name, [](const auto& side) { return side.first; });
    return found == std::end(kSides) ? Side::center : found->second;
}

unsigned ButtonAttributes::textFormat() const {
    // Top and bottom leave the text centred across, since they concern only its height in the
    // room. The skin's flags are added by OR, so they cannot take a bit away.
    unsigned align = DT_CENTER;
    if (textAlign == Side::left) align = DT_LEFT;
    if (textAlign == Side::right) align = DT_RIGHT;
    return align | textFlags;
}

}  // namespace tovan::launcher
