#pragma once

#include "launcher/dialogs/open_save/file_chooser.h"
#include "platform/dialogs/dialog.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {

/// Asks for a name and makes that folder where the chooser is. IDOK once it is made.
class NewFolderDlg final : public CDialogImpl {
  public:
    explicit NewFolderDlg(const FileChooser& chooser);

    const std::u16string& folder() const { return folder_; }

  private:
    const MessageMap& messages() const override;
    void OnNameChange();
    void OnOK();
    void finish(std::u16string_view name, DWORD error);

    const FileChooser& chooser_;
    std::u16string folder_;
    BackgroundQuestion making_;
};

}  // namespace tovan::launcher
