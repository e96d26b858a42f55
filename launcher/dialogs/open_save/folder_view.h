#pragma once

#include <set>

#include "launcher/dialogs/open_save/file_chooser.h"
#include "platform/controls/list_view.h"

namespace tovan::launcher {

/// Shows the rows of a FileChooser in a list, or in a label over it why there are none. The list
/// asks only for what is seen.
class FolderView {
  public:
    FolderView(HWND list, HWND note, const FileChooser& chooser);

    /// Whenever the chooser's rows have changed.
    void refresh();
    void fitColumns();
    /// For LVN_GETDISPINFO.
    void describe(NMLVDISPINFO& cell) const;

    std::vector<int> selectedRows() const;
    std::set<std::u16string> selectedNames() const;
    void select(const std::set<std::u16string>& names);
    void selectAll(bool selected);
    void deselectFolders();
    /// Puts the keyboard's mark on the item with this name.
    void pointTo(std::u16string_view name);

  private:
    std::u16string note() const;

    ListView list_;
    HWND note_;
    const FileChooser& chooser_;
};

}  // namespace tovan::launcher
