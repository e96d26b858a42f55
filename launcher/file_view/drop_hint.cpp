/*
 * Paints the window's own text, wrapped and centred, over the window colour and, when the skin has
 * one, an outline bitmap.
 */
#include "launcher/file_view/drop_hint.h"

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_skin.h"
#include "platform/controls/row_look.h"
#include "platform/window/window_font.h"

namespace tovan::launcher::file_view {

void DropHint::PaintDoubleBuffered(DC& dc, const RECT&) {
    constexpr LONG kMargin = 24;
    constexpr unsigned kFormat = DT_WORDBREAK | DT_CENTER | DT_NOPREFIX;
    const RECT client = clientArea();
    const auto saved = dc.save();
    dc.FillRect(client, GetSysColor(SysColor::window));
    if (const auto outline = GetSkin()->findBitmap(u"dropZone.ebmp")) outline->Draw(dc, client);

    if (const Font font = GetWindowFont(hwnd())) dc.SelectFont(font);
    dc.SetBkTransparent(true);
    dc.SetTextColor(look::quietText());
    const std::u16string text = GetWindowText(hwnd());
    RECT place = client.grownBy(-kMargin, 0);
    // Half of the free height goes above the text: 40 of text in a height of 200 starts at 80.
    // Text taller than the window starts at 0, so its beginning stays visible.
    place.top =
        std::max<LONG>((client.height() - dc.MeasureText(text, place, kFormat).height()) / 2, 0);
    dc.DrawText(text, place, kFormat);
}

}  // namespace tovan::launcher::file_view
