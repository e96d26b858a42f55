#pragma once

#include "platform/base/geometry.h"
#include "platform/base/types.h"
#include "platform/drawing/icon.h"

namespace tovan::launcher {

class XMLAttributeParser;

/// What the element of a button says about its layout and its behaviour.
struct ButtonAttributes {
    enum class Side { center, left, right, top, bottom };
    /// What the window is cut to.
    enum class Outline { rectangle, picture, alpha };

    static ButtonAttributes read(const XMLAttributeParser& attributes);
    /// "left", "right", "top" or "bottom"; anything else is the centre.
    static Side sideOf(std::u16string_view name);

    /// For DrawText: the alignment and the skin's own flags.
    unsigned textFormat() const;

    /// A state without a picture still has a look of its own if it has a text colour.
    bool textOnly = false;
    bool hasSecondlayer = false;
    bool standardEdge = false;
    /// The text is the tool tip's. It is for screen readers and is not drawn.
    bool readerTextFromTooltip = false;
    Side textAlign = Side::center;
    unsigned textFlags = 0;
    /// What the text keeps within; -1 is the edge of the button.
    RECT textLimits{0, 0, -1, -1};

    Side iconPlacement = Side::center;
    POINT iconOffset;
    BYTE iconDisabledAlphaLevel = 30;

    bool wantsFocus = true;
    bool tabstop = false;
    bool drawFocusRect = true;
    /// Empty for the whole button.
    RECT focusRect;
    /// The part that opens a menu.
    RECT popupRect;
    Cursor cursor;

    Outline outline = Outline::rectangle;
    bool autoSizeWidth = false;
    int autoSizeWidthPadding = 0;
};

}  // namespace tovan::launcher
