#pragma once

#include "platform/controls/internal/list_rows.h"

namespace tovan {

/// Changes the states of a list's rows as the user expects it: one row has the focus, Shift and
/// Ctrl select several, and some lists have room for one selected row only.
class RowSelection {
  public:
    class Owner {
      public:
        virtual bool selectsSeveral() const = 0;
        /// Told of each row that is in another state now.
        virtual void stateChanged(int row, UINT before, UINT after) = 0;

      protected:
        ~Owner() = default;
    };

    RowSelection(ListRows& rows, Owner& owner) : rows_(rows), owner_(owner) {}

    /// A row that does not exist is left out.
    void setState(int row, UINT state, UINT mask);
    void setStateOfAll(UINT state, UINT mask);
    void focus(int row) { setState(row, LVIS_FOCUSED, LVIS_FOCUSED); }
    /// All rows from the first to the last, and no others.
    void select(int first, int last);
    void selectNone() { select(0, -1); }
    /// What a click or a key does: with Shift the selection reaches from the mark to the row, with
    /// Ctrl the rest of it stays.
    void choose(int row, bool shift, bool ctrl);
    void toggleCheck(int row);

  private:
    void selectMore(int first, int last);

    ListRows& rows_;
    Owner& owner_;
};

}  // namespace tovan
