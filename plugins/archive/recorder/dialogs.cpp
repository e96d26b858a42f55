/*
 * Asks whether a two-layer disc shall be closed: the box starts checked, and OK stores its state
 * for closesDisc() before the dialog ends.
 */
#include "plugins/archive/recorder/dialogs.h"

namespace tovan::ferrow {

const MessageMap& DualLayerPromptDialog::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&DualLayerPromptDialog::OnInitDialog),
        onCommand(IDOK, &DualLayerPromptDialog::OnOK),
    };
    return map;
}

void DualLayerPromptDialog::OnInitDialog() {
    CheckDlgButton(hwnd(), kCloseDisc);
}

void DualLayerPromptDialog::OnOK() {
    closesDisc_ = IsDlgButtonChecked(hwnd(), kCloseDisc);
    EndDialog(hwnd(), IDOK);
}

}  // namespace tovan::ferrow
