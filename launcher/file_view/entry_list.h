#pragma once

#include <vector>

#include "launcher/file_view/entry_icons.h"
#include "platform/controls/list_view.h"
#include "platform/window/background_question.h"

namespace tovan::launcher::file_view {

/// The list of one folder. It is asked only for the cells that are seen.
class EntryList : public ListView {
  public:
    EntryList(HWND parent, int id, EntryIcons& icons);

    void fill(std::vector<Entry> entries);
    /// Where new things are seen at once, whatever the order; returns the row.
    int InsertItem(Entry entry);
    /// The row of that path shows something else from now on.
    void replace(std::u16string_view mediaPath, const Entry& entry);
    /// The same column again turns the order round.
    void sortBy(Column column);
    void fitColumns();
    void OnGetDispInfo(NMLVDISPINFO& cell);

    /// Null for a row that does not exist. It lasts until the list changes.
    const Entry* at(int row) const;
    std::vector<int> selectedRows() const;
    /// The row that the keyboard works on, if it is selected; else -1.
    int chosenRow() const { return nextItem(-1, LVNI_SELECTED | LVNI_FOCUSED); }
    /// The row of a folder under a point of the screen; else -1.
    int folderRowAt(POINT screen) const;
    void select(int row, bool selected) const;
    /// -1 marks none.
    void markDropTarget(int row) const;

  private:
    int insertRow(int row, std::size_t entry);
    /// The rows are there meanwhile, like those of files that are.
    void findMissing();
    void sort();

    EntryIcons& icons_;
    /// A row's data is its place here, which neither sorting nor removing changes.
    std::vector<Entry> entries_;
    BackgroundQuestion missing_;
    Column sortColumn_ = Column::name;
    bool ascending_ = true;
};

}  // namespace tovan::launcher::file_view
