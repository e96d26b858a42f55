#pragma once

#include "launcher/file_view/address_box.h"
#include "launcher/file_view/drop_hint.h"
#include "launcher/file_view/entry_list.h"
#include "launcher/file_view/file_container.h"
#include "launcher/file_view/folder_history.h"
#include "launcher/file_view/folder_toolbar.h"
#include "launcher/file_view/task_link.h"

namespace tovan::launcher::file_view {

/// Shows one folder of a project after the other. It changes nothing of the project.
class FolderBrowser {
  public:
    enum Child { kAddressBox = 1, kToolbar, kList };

    /// Makes its windows in the view, or throws.
    FolderBrowser(XMLWindow& view, const FileContainer& files, const TaskLink& task);

    AddressBox& address() { return address_; }
    EntryList& list() { return list_; }
    DropHint& hint() { return hint_; }
    const FolderHistory& history() const { return history_; }

    void layOut(SIZE size);
    void setFont(const Font& font);
    /// Between the address box and the list.
    RECT dividingLine() const;

    const std::u16string& bootImage() const { return bootImage_; }
    /// It is seen when the root is shown next.
    void setBootImage(std::u16string_view path) { bootImage_ = path; }

    void ShowFolder(std::u16string_view folder);
    void refresh() { ShowFolder(history_.current()); }
    void NavigateTo(std::u16string_view folder);
    void GoBack();
    void GoUp() { NavigateTo(history_.parent()); }
    /// Only a folder opens.
    void open(int row);
    void OpenSelected() { open(list_.nextItem(-1, LVNI_SELECTED)); }
    void ClearNavHistory();
    void PurgeHistory(std::u16string_view folder) { history_.PurgeHistory(folder); }

    /// Buttons and hint, after the rows or their selection have changed.
    void updateControls();

  private:
    const FileContainer& files_;
    const TaskLink& task_;
    FolderHistory history_;
    std::u16string bootImage_;

    EntryIcons icons_;
    AddressBox address_;
    FolderToolbar toolbar_;
    EntryList list_;
    DropHint hint_;
};

}  // namespace tovan::launcher::file_view
