/*
 * Changes focus, selection and check marks of list rows along one path: the operations end in
 * setState(), which writes the bits to ListRows and tells the owner if they differ. setState()
 * also keeps the focus on one row, and the selection too where the owner allows no more. choose()
 * turns a click or key into a range, with the mark as its fixed end.
 */
#include "platform/controls/internal/row_selection.h"

#include <algorithm>

namespace tovan {

void RowSelection::setStateOfAll(UINT state, UINT mask) {
    for (int row = 0; row < rows_.count(); ++row) setState(row, state, mask);
}

void RowSelection::setState(int row, UINT state, UINT mask) {
    if (!rows_.find(row)) return;
    // Only bits that are newly set take focus or selection from another row. The nested calls
    // clear bits, so they gain nothing and go no deeper.
    const UINT gained = state & mask & ~rows_.state(row);
    if (gained & LVIS_FOCUSED) setState(rows_.row(ListRows::focused), 0, LVIS_FOCUSED);
    if (gained & LVIS_SELECTED && !owner_.selectsSeveral())
        setState(rows_.next(-1, LVIS_SELECTED), 0, LVIS_SELECTED);

    const UINT before = rows_.setState(row, state, mask);
    const UINT after = rows_.state(row);
    if (before != after) owner_.stateChanged(row, before, after);
}

void RowSelection::select(int first, int last) {
    // Rows outside the range are cleared first. selectNone() passes 0 to -1, which leaves every
    // selected row outside.
    for (int row = rows_.next(-1, LVIS_SELECTED); row >= 0; row = rows_.next(row, LVIS_SELECTED)) {
        if (row < first || row > last) setState(row, 0, LVIS_SELECTED);
    }
    selectMore(first, last);
}

void RowSelection::selectMore(int first, int last) {
    for (int row = first; row <= last; ++row) setState(row, LVIS_SELECTED, LVIS_SELECTED);
}

void RowSelection::choose(int row, bool shift, bool ctrl) {
    const bool several = owner_.selectsSeveral();
    if (shift && several) {
        if (rows_.row(ListRows::mark) < 0) rows_.follow(ListRows::mark, row);
        const auto [first, last] = std::minmax({rows_.row(ListRows::mark), row});
        ctrl ? selectMore(first, last) : select(first, last);
    } else {
        rows_.follow(ListRows::mark, row);
        if (ctrl && several) {
            // The mask lets only the selected bit of the inverted state through, so this flips it.
            setState(row, ~rows_.state(row), LVIS_SELECTED);
        } else {
            select(row, row);
        }
    }
    focus(row);
}

void RowSelection::toggleCheck(int row) {
    const UINT unchecked = INDEXTOSTATEIMAGEMASK(1);
    const bool checks = (rows_.state(row) & LVIS_STATEIMAGEMASK) == unchecked;
    setState(row, checks ? INDEXTOSTATEIMAGEMASK(2) : unchecked, LVIS_STATEIMAGEMASK);
}

}  // namespace tovan
