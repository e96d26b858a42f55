/*
 * Places a button's wrapped text at the top, at the bottom, or centred in the space below the
 * icon.
 */
#include "launcher/controls/buttons/gdiplus_button.h"

#include <cmath>

#include "launcher/skin/bitmap_element.h"

namespace tovan::launcher {

RECT TovanGDIPlusButton::LayoutText(const DC& dc) const {
    using Side = ButtonAttributes::Side;
    const RECT client = clientArea();
    const auto height =
        static_cast<LONG>(std::ceil(dc.MeasureString(text(), toRectF(client), {}).height));
    const LONG iconHeight = icon() ? icon()->GetRect().height() : 0;
    // With a client height of 60, an icon of 20 and text of 10, this gives 20 + 30 / 2 = 35.
    LONG top = iconHeight + (client.height() - height - iconHeight) / 2;
    if (attributes_.textAlign == Side::top) top = 0;
    if (attributes_.textAlign == Side::bottom) top = client.height() - height;
    return {client.left, top, client.right, top + height};
}

}  // namespace tovan::launcher
