#pragma once

#include "platform/drawing/dc.h"

/// What lists, their titles and trees have in common to the eye.
namespace tovan::look {

/// Between the edge of a cell and its text.
inline constexpr LONG kCellPadding = 8;
/// How a text stands in a cell of a column with that HeaderFormat.
unsigned cellFormat(unsigned column);
/// What a column needs to show that text whole in a list with the font. A number that is cut short
/// is another number, so its column is never narrower than that of the longest one.
LONG cellWidth(const Font& font, std::u16string_view text);
/// The same for the title of the column, without a mark that it is sorted.
LONG titleWidth(const Font& font, std::u16string_view title);

struct RowState {
    bool selected = false;
    bool hot = false;
    bool dropTarget = false;
    /// The keyboard works in this list.
    bool active = false;
    /// And on this row.
    bool focused = false;
    bool enabled = true;
};
/// The same for the owner of the list (ItemDrawState).
UINT drawState(const RowState& state);
/// Fills the row on a ground of that colour, and chooses the colour of its text.
void paintRow(DC& dc, const RECT& rect, const RowState& state, COLORREF ground);

/// Marks the row that the keyboard works on.
void paintRowFocus(DC& dc, const RECT& rect);
/// Tells that something will land before the row, or behind it.
void paintDropLine(DC& dc, const RECT& row, bool behind);

/// For what explains and does not speak first: titles of columns, counts.
COLORREF quietText();
Font quietFont(const Font& font);
/// For cells, where numbers stand below each other.
Font cellFont(const Font& font);

}  // namespace tovan::look
