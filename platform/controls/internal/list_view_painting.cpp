/*
 * Paints the visible rows, either as cells in columns or as tiles. For each row paint() lays the
 * ground by lookOf(), lets the contents be drawn within the owner's custom drawing and adds a drop
 * line last. Both layouts share paintFirstCell() and paintText(), which use the font currently
 * selected in the DC, so whoever changes font or colour has to put it back before the next text.
 */
#include "platform/controls/internal/button_painter.h"
#include "platform/controls/internal/custom_draw.h"
#include "platform/controls/internal/list_view_control.h"
#include "platform/controls/look.h"
#include "platform/controls/row_look.h"

namespace tovan {

namespace {

// An empty font stands for the system's font, whose description is then the one altered.
Font underlined(const Font& font) {
    LOGFONT look = (font ? font : Font::system()).description();
    look.underline = true;
    return Font(look);
}

Font bold(const Font& font) {
    LOGFONT look = (font ? font : Font::system()).description();
    look.weight = 700;
    return Font(look);
}

}  // namespace

void ListViewControl::paint(DC& dc) {
    const RECT page = this->page();
    dc.IntersectClipRect(page);
    dc.FillRect(page, ground());
    dc.SelectFont(cellFont_);
    CustomDraw owner(dc, page, [this](auto& record) { return notify(NM_CUSTOMDRAW, record); });
    // The range is half open and covers only rows that touch the area to be repainted.
    const auto [first, end] = rowsIn(dc.GetClipBox());
    for (int row = first; row < end; ++row) {
        const look::RowState state = lookOf(row);
        const RECT rect = rowRect(row);
        look::paintRow(dc, rect, state, ground());
        // Only the contents are in the callback; the ground before it and the drop line after it
        // are painted outside of the owner's custom drawing.
        owner.paintItem({.rect = rect,
                         .number = static_cast<WPARAM>(row),
                         .state = look::drawState(state),
                         .param = itemParam(row)},
                        [&] { showsTiles() ? paintTile(dc, row) : paintCells(dc, row); });
        const UINT drop = rows_.state(row) & (LVIS_DROPHILITED | LVIS_DROPBEHIND);
        // With this style a drop target shows as a line instead of a marked row, which lookOf()
        // leaves out in turn. The last argument is true only if LVIS_DROPBEHIND is set without
        // LVIS_DROPHILITED.
        if (drop && extra_ & LVS_EX_DROPSBETWEEN)
            look::paintDropLine(dc, rect, drop == LVIS_DROPBEHIND);
    }
    // An empty list has no row to mark.
    if (rowCount() == 0 && marksRow(true)) look::paintRowFocus(dc, page);
}

look::RowState ListViewControl::lookOf(int row) const {
    const UINT state = rows_.state(row);
    const bool active = focused();
    // This is what shows, not what is stored: a selected row looks unselected while the list lacks
    // the focus, unless LVS_SHOWSELALWAYS is set.
    return {.selected = state & LVIS_SELECTED && (active || has(LVS_SHOWSELALWAYS)),
            .hot = row == hotRow(),
            .dropTarget = state & LVIS_DROPHILITED && !(extra_ & LVS_EX_DROPSBETWEEN),
            .active = active,
            .focused = active && row == focusedRow(),
            .enabled = enabled()};
}

void ListViewControl::paintCells(DC& dc, int row) {
    const RECT rect = rowRect(row);
    // Where there are titles, a line leads the eye from column to column.
    if (showsHeader()) dc.DrawEdge(rect, Edge::raised, BF_BOTTOM);
    if (!columns_->has(0)) return;
    const RECT seen = dc.GetClipBox();
    for (int column = 1; column < columns_->count(); ++column) {
        const RECT cell = cellRect(row, column);
        // Cells that merely touch the clip box are skipped: one from 0 to 100 is not painted when
        // the box begins at 100.
        if (cell.right > seen.left && cell.left < seen.right) paintText(dc, row, column);
    }
    paintFirstCell(dc, row);
    // Here a row counts as the selection only if it is the sole one; tiles pass on whether the row
    // is selected at all.
    const bool isSelection = rows_.state(row) & LVIS_SELECTED && rows_.selectedCount() == 1;
    if (row == focusedRow() && marksRow(isSelection))
        look::paintRowFocus(dc, rect.intersected(page()));
}

void ListViewControl::paintFirstCell(DC& dc, int row) {
    const FirstCell parts = firstCell(row);
    // The check mark is kept as a state image number in bits 12 to 15: 1 is unchecked, 2 is
    // checked, and 0 also paints as unchecked.
    const bool checked = (rows_.state(row) & LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
    if (!parts.check.empty())
        paintCheckBox(dc, parts.check, {.enabled = enabled(), .checked = checked});
    if (icons_) icons_.Draw(dc, imageOf(row), parts.icon.origin());
    const bool link = extra_ & LVS_EX_UNDERLINEHOT && row == hotRow();
    // SelectFont() hands back the font it replaces, so `plain` holds the earlier font in both
    // cases and the underline ends with this cell.
    const Font plain = link ? dc.SelectFont(underlined(dc.font())) : dc.font();
    paintText(dc, row, 0);
    dc.SelectFont(plain);
}

/// The first text speaks, the others explain it.
void ListViewControl::paintTile(DC& dc, int row) {
    if (!columns_->has(0)) return;
    const auto saved = dc.save();
    dc.SelectFont(fontOf(0));
    paintFirstCell(dc, row);
    const look::RowState state = lookOf(row);
    // Set only after the first cell, which keeps the stronger colour. Selected and disabled rows
    // keep their colour throughout.
    if (state.enabled && !state.selected) dc.SetTextColor(look::quietText());
    for (int column = 1; column < columns_->count(); ++column) {
        dc.SelectFont(fontOf(column));
        paintText(dc, row, column);
    }
    if (row == focusedRow() && marksRow(rows_.state(row) & LVIS_SELECTED))
        look::paintRowFocus(dc, rowRect(row).intersected(page()));
}

Font ListViewControl::fontOf(int column) const {
    if (!showsTiles()) return cellFont_;
    if (column > 0) return look::quietFont(cellFont_);
    // A check box is heading enough.
    return extra_ & LVS_EX_CHECKBOXES ? cellFont_ : bold(cellFont_);
}

void ListViewControl::paintText(DC& dc, int row, int column) {
    const ListRow* const found = rows_.find(row);
    const ListCell* const cell = found ? found->findCell(column) : nullptr;
    // In strong contrasts nothing else can be read on a selection.
    const bool takesColors = !lookOf(row).selected || colorScheme() == ColorScheme::standard;
    const bool hasOwnColor = cell && cell->color && takesColors;
    // The colour is set even when it stays the same, so that `before` is there to be restored and
    // a cell's own colour does not run into the next.
    const COLORREF before = dc.SetTextColor(hasOwnColor ? *cell->color : dc.textColor());
    dc.DrawText(itemText(row, column), textPlace(row, column),
                look::cellFormat((*columns_)[column].format));
    dc.SetTextColor(before);
}

}  // namespace tovan
