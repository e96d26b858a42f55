/*
 * Decides how rows look: a RowState gives the ground and the colour of the text, and helpers give
 * the format, width and font of cells and titles. paintRow leaves the text colour set in the DC,
 * so cells are drawn after it. Widths are measured in the fonts from cellFont and quietFont, so
 * they fit only text that is drawn in those.
 */
#include "platform/controls/row_look.h"

#include "platform/controls/header.h"
#include "platform/controls/look.h"

namespace tovan::look {

namespace {

COLORREF groundOf(const RowState& state, COLORREF ground) {
    const bool standard = colorScheme() == ColorScheme::standard;
    // The order counts: a drop target looks the same whether or not it is selected.
    if (state.dropTarget) return GetSysColor(SysColor::highlight);
    if (state.selected) {
        // Without the keyboard a selection fades halfway to the shadow colour, but only in the
        // standard scheme. The others keep the full highlight, which the highlight text needs for
        // its contrast.
        return state.active || !standard ? GetSysColor(SysColor::highlight)
                                         : mixed(ground, GetSysColor(SysColor::buttonShadow), 0.5);
    }
    // Less than a button lifts itself: a row is large.
    return mixed(ground, GetSysColor(SysColor::windowText), state.hot ? 0.04 : 0);
}

SysColor textOf(const RowState& state) {
    // Comes before `enabled`, since a disabled row that is selected still lies on the selection's
    // ground.
    if (state.selected || state.dropTarget) return SysColor::highlightText;
    return state.enabled ? SysColor::windowText : SysColor::grayText;
}

}  // namespace

UINT drawState(const RowState& state) {
    return (state.selected ? CDIS_SELECTED : 0u) | (state.hot ? CDIS_HOT : 0u) |
           (state.focused ? CDIS_FOCUS : 0u) | (state.enabled ? 0u : CDIS_DISABLED);
}

void paintRow(DC& dc, const RECT& rect, const RowState& state, COLORREF ground) {
    const COLORREF own = groundOf(state, ground);
    if (own != ground) dc.FillRect(rect, own);
    dc.SetTextColor(GetSysColor(textOf(state)));
    // Has to follow SetTextColor, as the ring may take its colour from the text.
    if (state.dropTarget) paintRowFocus(dc, rect);
}

void paintRowFocus(DC& dc, const RECT& rect) {
    // In strong contrasts the ground of a selected row has the colour of the focus itself.
    const bool standard = colorScheme() == ColorScheme::standard;
    paintFocusRing(dc, rect, standard ? focusColor() : dc.textColor());
}

void paintDropLine(DC& dc, const RECT& row, bool behind) {
    constexpr LONG kThickness = 2;
    const bool standard = colorScheme() == ColorScheme::standard;
    // Both lines lie inside the row: for one from 40 to 60 they cover 40 to 42 or 58 to 60.
    const LONG top = behind ? row.bottom - kThickness : row.top;
    dc.FillRect({row.left, top, row.right, top + kThickness},
                standard ? focusColor() : GetSysColor(SysColor::highlight));
}

unsigned cellFormat(unsigned column) {
    const unsigned cut = column & HDF_PATHS ? DT_PATH_ELLIPSIS : DT_END_ELLIPSIS;
    // DT_NOPREFIX shows an "&" in the text as it is, instead of underlining the next letter.
    const unsigned format = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | cut;
    switch (column & HDF_JUSTIFYMASK) {
        case HDF_RIGHT:
            return format | DT_RIGHT;
        case HDF_CENTER:
            return format | DT_CENTER;
        default:
            return format;
    }
}

LONG cellWidth(const Font& font, std::u16string_view text) {
    MemoryDC dc;
    dc.SelectFont(cellFont(font));
    // The padding counts on both sides, so a text 50 wide needs 66.
    return dc.GetTextExtent(text).cx + 2 * kCellPadding;
}

LONG titleWidth(const Font& font, std::u16string_view title) {
    MemoryDC dc;
    dc.SelectFont(quietFont(font));
    return dc.GetTextExtent(title).cx + 2 * kCellPadding;
}

COLORREF quietText() {
    const COLORREF text = GetSysColor(SysColor::windowText);
    if (colorScheme() != ColorScheme::standard) return text;
    return mixed(text, GetSysColor(SysColor::window), 0.33);
}

Font cellFont(const Font& font) {
    LOGFONT look = (font ? font : Font::system()).description();
    look.evenFigures = true;
    return Font(look);
}

Font quietFont(const Font& font) {
    LOGFONT look = (font ? font : Font::system()).description();
    // A height of 0 asks for a default and could not be made one smaller, so the system font's
    // height takes its place.
    if (look.height == 0) look.height = Font::system().description().height;
    // Heights may be negative, so the step goes towards zero: -12 becomes -11, and 16 becomes 15.
    look.height += look.height < 0 ? 1 : -1;
    return Font(look);
}

}  // namespace tovan::look
