#pragma once

#include "platform/controls/toolbar.h"
#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// Lets the user choose how a toolbar shows the texts of its buttons. A choice works at once, and
/// Cancel does not take it back.
class CustomizeToolBar final : public CDialogImpl {
  public:
    static constexpr UINT kDialog = 9017;
    static constexpr int kChoice = 8099;

    explicit CustomizeToolBar(HWND toolbar);

  private:
    const MessageMap& messages() const override;

    bool OnInitDialog();
    void OnSelChange();

    Toolbar toolbar_;
};

}  // namespace tovan::launcher
