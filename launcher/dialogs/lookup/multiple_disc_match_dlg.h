#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// Lets the user say which of the discs that were found online is the one in the drive.
class MultipleDiscMatchDlg final : public CDialogImpl {
  public:
    explicit MultipleDiscMatchDlg(ComPtr<Ostrel::IMatchedDiscs> matches);

    /// After IDOK; from 1, for SelectDisc().
    LONG chosenMatch() const { return chosen_; }

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnOK();

    ComPtr<Ostrel::IMatchedDiscs> matches_;
    LONG chosen_ = -1;
};

}  // namespace tovan::launcher
