/*
 * Turns the system's list box into one that paints its own rows. The window class starts as a copy
 * of LISTBOX, the style asks for rows of one fixed height drawn by the owner, and the requests
 * reach measure() and draw() by reflection from the parent.
 */
#include "tools/gallery/page_list.h"

#include "platform/controls/look.h"

namespace tovan::gallery {

namespace {

constexpr LONG kRowHeight = 36;
constexpr COLORREF kEmber = RGB(0xFF, 0x6B, 0x3D);

}  // namespace

WNDCLASSEX& PageList::windowClass() const {
    static WNDCLASSEX listBox = *GetClassInfoEx(u"LISTBOX");
    return listBox;
}

DWORD PageList::defaultStyle() const {
    return CWindowImpl::defaultStyle() | WS_TABSTOP | LBS_NOTIFY | LBS_OWNERDRAWFIXED |
           LBS_HASSTRINGS;
}

const MessageMap& PageList::messages() const {
    static const MessageMap map{
        onReflected<WM_MEASUREITEM>(&PageList::measure),
        onReflected<WM_DRAWITEM>(&PageList::draw),
    };
    return map;
}

void PageList::measure(MEASUREITEMSTRUCT& row) {
    row.height = kRowHeight;
}

void PageList::draw(const DRAWITEMSTRUCT& row) {
    DC& dc = *row.dc;
    const RECT face = row.rect.grownBy(0, -1);
    // A request about the focus alone paints at most the ring and leaves ground and text as they
    // are.
    if (row.action == ODA_FOCUS) {
        if (!(row.state & ODS_NOFOCUSRECT)) look::paintFocusRing(dc, face);
        return;
    }
    const bool chosen = row.state & ODS_SELECTED;
    const bool standard = colorScheme() == ColorScheme::standard;
    COLORREF ground = look::lifted(dc.bkColor(), dc.textColor(), row.state & ODS_HOTLIGHT, chosen);
    // Outside the standard scheme the system's own pair of colours marks the chosen row, in place
    // of the ember bar.
    if (chosen && !standard) {
        ground = GetSysColor(SysColor::highlight);
        dc.SetTextColor(GetSysColor(SysColor::highlightText));
    }
    look::paintBox(dc, face, {ground, ground});
    // Of a row of 36, the face keeps 34 and the bar 18.
    if (chosen && standard)
        dc.FillRect({face.left, face.top + 8, face.left + 3, face.bottom - 8}, kEmber);
    dc.DrawText(*rows().text(row.item), face.grownBy(-16, 0), DT_SINGLELINE | DT_VCENTER);
}

}  // namespace tovan::gallery
