/*
 * Holds the titles, widths and formats of a header's columns, finds columns by their place and
 * marks the sorted one. No place is stored: left() and at() add up the widths anew, so a changed
 * width needs no further bookkeeping. set() ignores an index that does not exist, which lets
 * insert() and the header control pass theirs on unchecked.
 */
#include <algorithm>
#include <numeric>

#include "platform/controls/header.h"

namespace tovan {

LONG HeaderColumns::left(int index) const {
    // An index equal to the count is allowed and gives the right edge of the last column.
    const auto before = columns_.begin() + std::clamp(index, 0, count());
    return std::accumulate(columns_.begin(), before, LONG{0},
                           [](LONG sum, const Column& column) { return sum + column.width; });
}

// With widths 100 and 50, x = 120 leaves 20 after the first column and goes below zero in the
// second, which gives 1. A column of width 0 is never hit.
int HeaderColumns::at(LONG x) const {
    if (x < 0) return -1;
    for (int i = 0; i < count(); ++i) {
        x -= (*this)[i].width;
        if (x < 0) return i;
    }
    return -1;
}

int HeaderColumns::insert(int index, const HDITEM& item) {
    const int place = index < 0 ? count() : std::min(index, count());
    columns_.insert(columns_.begin() + place, Column());
    set(place, item);
    return place;
}

void HeaderColumns::set(int index, const HDITEM& item) {
    if (!has(index)) return;
    Column& column = columns_[static_cast<std::size_t>(index)];
    if (item.text) column.text = *item.text;
    if (item.width) column.width = std::max(*item.width, 0);
    if (item.format) column.format = *item.format;
}

void HeaderColumns::erase(int index) {
    if (has(index)) columns_.erase(columns_.begin() + index);
}

// An index that no column has, such as -1, clears the marks everywhere. Only the format is handed
// over, so titles and widths stay.
void Header::markSorted(int index, bool ascending) const {
    constexpr unsigned kMarks = HDF_SORTUP | HDF_SORTDOWN;
    const auto columns = this->columns();
    for (int i = 0; columns && i < columns->count(); ++i) {
        const unsigned mark = i != index ? 0u : ascending ? HDF_SORTUP : HDF_SORTDOWN;
        setItem(i, {.format = ((*columns)[i].format & ~kMarks) | mark});
    }
}

}  // namespace tovan
