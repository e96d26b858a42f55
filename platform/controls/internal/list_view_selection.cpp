/*
 * Changes the state of rows and tells the owner. Choosing, selecting, focusing and checking all
 * end in changeState(), which keeps the focus to one row, redraws and sends LVN_ITEMCHANGED. The
 * selection mark is the fixed end of ranges made with Shift.
 */
#include "platform/controls/internal/list_view_control.h"

namespace tovan {

void ListViewControl::setItemState(int row, UINT state, UINT mask) {
    if (row >= 0) return changeState(row, state, mask);
    for (int each = 0; each < rows_.count(); ++each) changeState(each, state, mask);
}

void ListViewControl::changeState(int row, UINT state, UINT mask) {
    if (!rows_.find(row)) return;
    // Only bits newly set count. Otherwise a row that already has the focus would take it from
    // itself in the next step.
    const UINT gained = state & mask & ~rows_.state(row);
    // Only one row has the focus, and in some lists only one can be selected.
    if (gained & LVIS_FOCUSED) changeState(focusedRow(), 0, LVIS_FOCUSED);
    if (gained & LVIS_SELECTED && has(LVS_SINGLESEL))
        changeState(rows_.next(-1, LVIS_SELECTED), 0, LVIS_SELECTED);

    const UINT before = rows_.setState(row, state, mask);
    const UINT after = rows_.state(row);
    // Rows that stay as they were cause neither redrawing nor a notification.
    if (before == after) return;
    redrawRow(row);
    NMLISTVIEW record{
        .item = row, .subItem = 0, .newState = after, .oldState = before, .param = itemParam(row)};
    notify(LVN_ITEMCHANGED, record);
}

void ListViewControl::focusRow(int row) {
    changeState(row, LVIS_FOCUSED, LVIS_FOCUSED);
}

void ListViewControl::select(int first, int last) {
    for (int row = rows_.next(-1, LVIS_SELECTED); row >= 0; row = rows_.next(row, LVIS_SELECTED)) {
        // With 2 to 6 selected, select(4, 8) clears 2 and 3 and adds 7 and 8; the owner hears
        // nothing of 4 to 6.
        if (row < first || row > last) changeState(row, 0, LVIS_SELECTED);
    }
    selectMore(first, last);
}

void ListViewControl::selectMore(int first, int last) {
    for (int row = first; row <= last; ++row) changeState(row, LVIS_SELECTED, LVIS_SELECTED);
}

void ListViewControl::choose(int row, bool shift, bool ctrl) {
    const bool several = !has(LVS_SINGLESEL);
    if (shift && several) {
        if (selectionMark() < 0) setSelectionMark(row);
        // With the mark at 5, Shift on row 2 gives 2 to 5. The braces matter: minmax() of a list
        // returns values, not references to a temporary.
        const auto [first, last] = std::minmax({selectionMark(), row});
        ctrl ? selectMore(first, last) : select(first, last);
    } else {
        setSelectionMark(row);
        if (ctrl && several) {
            // The mask lets only the selected bit of the inverted state through, so this flips it.
            changeState(row, ~rows_.state(row), LVIS_SELECTED);
        } else {
            select(row, row);
        }
    }
    focusRow(row);
    ensureVisible(row);
}

void ListViewControl::toggleCheck(int row) {
    const UINT unchecked = INDEXTOSTATEIMAGEMASK(1);
    // A row without any state image becomes unchecked first, not checked.
    const bool checks = (rows_.state(row) & LVIS_STATEIMAGEMASK) == unchecked;
    changeState(row, checks ? INDEXTOSTATEIMAGEMASK(2) : unchecked, LVIS_STATEIMAGEMASK);
}

}  // namespace tovan
