/*
 * Stores the rows of a list view and keeps three things in step with every insertion, removal and
 * sort: the rows, the count of selected ones and the indexes of followed rows. The focus is one of
 * those indexes and not a bit in the row, so two rows can never have it. Nothing here redraws or
 * notifies; callers do that. A pointer from find() holds only until rows are inserted, removed or
 * sorted.
 */
#include "platform/controls/internal/list_rows.h"

#include <algorithm>

namespace tovan {

ListCell& ListRow::cell(int column) {
    const auto index = static_cast<std::size_t>(column);
    // Grows the row as far as the column asked for, which may move its cells: a reference from an
    // earlier call is then no longer valid.
    if (index >= cells.size()) cells.resize(index + 1);
    return cells[index];
}

const ListCell* ListRow::findCell(int column) const {
    // A negative column turns into a huge index and gives null like one that was never set.
    const auto index = static_cast<std::size_t>(column);
    return index < cells.size() ? &cells[index] : nullptr;
}

ListRow* ListRows::find(int row) {
    return row >= 0 && row < count() ? &rows_[static_cast<std::size_t>(row)] : nullptr;
}

int ListRows::insert(int at, ListRow row) {
    const int place = at < 0 ? count() : std::min(at, count());
    if (row.state & LVIS_SELECTED) ++selected_;
    rows_.insert(rows_.begin() + place, std::move(row));
    for (int& followed : followed_) {
        // The row that stood at this place moves down too, hence >= and not >.
        if (followed >= place) ++followed;
    }
    return place;
}

void ListRows::erase(int row) {
    const ListRow* gone = find(row);
    if (!gone) return;
    if (gone->state & LVIS_SELECTED) --selected_;
    rows_.erase(rows_.begin() + row);
    for (int& followed : followed_) {
        // A removed row is no longer followed; -1 is below any valid row, so the next line leaves
        // it alone.
        if (followed == row) followed = -1;
        if (followed > row) --followed;
    }
}

// Arguments out of range are cut to fit. With first 2, removed 3 and added 1, a followed row 4
// becomes -1, row 6 becomes 4 and row 1 stays.
void ListRows::replace(int first, int removed, int added, const ListRow& row) {
    first = std::clamp(first, 0, count());
    removed = std::clamp(removed, 0, count() - first);
    added = std::max(added, 0);
    const auto begin = rows_.begin() + first;
    // Counted before the rows are gone. The added ones have no state and need no counting.
    selected_ -= static_cast<int>(std::count_if(
        begin, begin + removed, [](const ListRow& gone) { return gone.state & LVIS_SELECTED; }));
    const auto place = rows_.erase(begin, begin + removed);
    if (added > 0) rows_.insert(place, static_cast<std::size_t>(added), row);
    for (int& followed : followed_) {
        if (followed >= first)
            followed = followed < first + removed ? -1 : followed + added - removed;
    }
}

void ListRows::insertColumn(int column) {
    for (ListRow& row : rows_) {
        // Rows that end before this column need no change, as a cell that is not there already
        // counts as empty.
        if (row.findCell(column)) row.cells.emplace(row.cells.begin() + column);
    }
}

void ListRows::eraseColumn(int column) {
    for (ListRow& row : rows_) {
        if (row.findCell(column)) row.cells.erase(row.cells.begin() + column);
    }
}

void ListRows::sort(const ItemComparison& compare) {
    struct Key {
        LPARAM param;
        std::size_t from;
    };
    // The rows themselves stay where they are until the owner has compared all of them: it may
    // fail, and look at the list meanwhile.
    std::vector<Key> order;
    order.reserve(rows_.size());
    for (const ListRow& row : rows_) order.push_back({row.param, order.size()});
    // Stable, so rows that compare equal keep their order.
    std::ranges::stable_sort(
        order, [&](const Key& a, const Key& b) { return compare(a.param, b.param) < 0; });
    // The owner changed the number of rows while comparing, so the remembered indexes no longer
    // fit; the list stays unsorted.
    if (order.size() != rows_.size()) return;

    std::deque<ListRow> sorted;
    for (const Key& key : order) sorted.push_back(std::move(rows_[key.from]));
    rows_ = std::move(sorted);
    for (int& followed : followed_) {
        if (followed < 0) continue;
        const auto from = static_cast<std::size_t>(followed);
        // The new place is where the old index now stands. For an order of 2, 0, 1, a followed row
        // 0 moves to 1.
        followed = static_cast<int>(std::ranges::find(order, from, &Key::from) - order.begin());
    }
}

UINT ListRows::state(int row) const {
    const ListRow* found = find(row);
    return found ? found->state | (row == followed_[focused] ? LVIS_FOCUSED : 0u) : 0;
}

// Only bits in the mask change. Giving a row the focus takes it from the previous one without a
// separate call, as followed_ has room for one only.
UINT ListRows::setState(int row, UINT state, UINT mask) {
    const UINT before = this->state(row);
    ListRow* found = find(row);
    if (!found) return before;
    const UINT after = (before & ~mask) | (state & mask);
    found->state = after & ~static_cast<UINT>(LVIS_FOCUSED);
    // Adds 1, 0 or -1, so setting a state twice does not count twice.
    selected_ += (after & LVIS_SELECTED ? 1 : 0) - (before & LVIS_SELECTED ? 1 : 0);
    if (after & LVIS_FOCUSED) {
        followed_[focused] = row;
    } else if (followed_[focused] == row) {
        followed_[focused] = -1;
    }
    return before;
}

int ListRows::next(int after, UINT states) const {
    // Spares a walk through all rows when nothing is selected.
    if (states & LVIS_SELECTED && selected_ == 0) return -1;
    if (states & LVIS_FOCUSED) {
        // Only one row can have the focus, so no search is needed; it must still be behind `after`
        // and have the other states.
        const int row = followed_[focused];
        return row > after && (state(row) & states) == states ? row : -1;
    }
    // With -1 for `after` the search starts at the first row.
    const auto begin = rows_.begin() + std::clamp(after + 1, 0, count());
    const auto found = std::find_if(
        begin, rows_.end(), [=](const ListRow& row) { return (row.state & states) == states; });
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

}  // namespace tovan
