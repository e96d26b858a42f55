#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "launcher/hubapi/interfaces/dialog_types.h"
#include "platform/controls/list_view.h"
#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// Files that something is wrong with, each with its reason. The entries outlast a showing.
class FileListDlg final : public CDialogImpl {
  public:
    struct Showing {
        /// Above the list.
        std::u16string text;
        /// Without it there is no OK button.
        std::u16string okCaption;
        FileDialogType flags{};
        /// What the current task is told when the user asks for an explanation.
        LONG explainCode = 0;
        /// It closes by itself once that is false.
        std::function<bool()> matters{};
    };

    FileListDlg();

    /// A file that is there already takes the new reason.
    void AddEntry(std::u16string_view file, std::u16string_view reason);
    void Clear();
    std::size_t count() const { return reasons_.size(); }
    /// As many as a line has room for.
    std::u16string firstNames() const;

    /// RT_Ok, RT_Yes or RT_No by the button; any other way out is RT_No.
    ReturnType show(HWND owner, Showing showing);

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    bool PaintGround(DC& dc);
    HBRUSH OnCtlColor(DC& dc, HWND);
    void OnColumnClick(const NMLISTVIEW& click);
    void OnExplain();
    void closeIfPointless();

    ListView list() const;
    void arrangeButtons();
    void fillList();
    /// Takes away the room that neither the text nor the list needs.
    void closeUp();
    void sort();

    std::map<std::u16string, std::u16string> reasons_;
    Showing showing_;
    bool hasClosedByItself_ = false;
    int sortColumn_ = 0;
    bool ascending_ = true;
};

}  // namespace tovan::launcher
