#pragma once

#include <array>
#include <deque>

#include "platform/controls/list_view.h"

namespace tovan {

struct ListCell {
    std::u16string text;
    bool onDemand = false;
    std::optional<COLORREF> color;

    void set(std::u16string_view newText) {
        onDemand = isOnDemand(newText);
        text = newText;
    }
};

struct ListRow {
    /// As far as something was set; the cells of further columns are empty.
    std::vector<ListCell> cells;
    LPARAM param = 0;
    int image = 0;
    int indent = 0;
    /// All states but the focus, which only one row has.
    UINT state = 0;
    /// The owner has the texts of the cells that were not set.
    bool onDemand = false;

    ListCell& cell(int column);
    /// Null for one that was never set.
    const ListCell* findCell(int column) const;
};

/// What a list view holds: its rows and their states.
class ListRows {
  public:
    int count() const { return static_cast<int>(rows_.size()); }
    /// Null for a row that does not exist.
    ListRow* find(int row);
    const ListRow* find(int row) const { return const_cast<ListRows*>(this)->find(row); }

    /// At the end for -1; returns the place.
    int insert(int at, ListRow row);
    void erase(int row);
    /// With `added` copies of a row that has no state.
    void replace(int first, int removed, int added, const ListRow& row);
    void clear() { *this = ListRows(); }
    void insertColumn(int column);
    void eraseColumn(int column);
    void sort(const ItemComparison& compare);

    UINT state(int row) const;
    /// Returns the state before.
    UINT setState(int row, UINT state, UINT mask);
    /// The next row behind `after` that is in all these states, or -1.
    int next(int after, UINT states) const;
    int selectedCount() const { return selected_; }

    /// Rows that are followed wherever they move, or -1. `chosen` is the user's last choice, until
    /// the owner selects others.
    enum Followed { focused, mark, edited, chosen };
    int row(Followed which) const { return followed_[which]; }
    void follow(Followed which, int row) { followed_[which] = find(row) ? row : -1; }

  private:
    std::deque<ListRow> rows_;
    int selected_ = 0;
    std::array<int, 4> followed_{-1, -1, -1, -1};
};

}  // namespace tovan
