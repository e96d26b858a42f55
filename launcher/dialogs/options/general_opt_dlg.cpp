#include "launcher/dialogs/options/general_opt_dlg.h"

#include "launcher/core/config/config.h"
#include "launcher/dialogs/dialog_templates.h"

namespace tovan::launcher {
namespace {

enum GeneralControl {
    kAnimations = 106,
    kPromptToSave = 108,
    kStartAtHome = 164,
    kStartWhereLeft = 165,
    kCheckForUpdates = 40013,
};

}  // namespace

GeneralOptDlg::GeneralOptDlg(Config& config)
    : OptionPage(languageLibrary(), dialog::kGeneralOptions), config_(config) {}

const MessageMap& GeneralOptDlg::messages() const {
    static const MessageMap map{on<WM_INITDIALOG>(&GeneralOptDlg::OnInitDialog)};
    return map;
}

void GeneralOptDlg::OnInitDialog() {
    CheckDlgButton(hwnd(), kCheckForUpdates, config_.GetCheckForUpdates());
    CheckDlgButton(hwnd(), kPromptToSave, config_.GetPromptToSave());
    CheckDlgButton(hwnd(), kAnimations, config_.GetEnableAnimations());
    showStart(config_.GetHomeTabStartDefaultStartPage());
}

void GeneralOptDlg::restoreDefaults() {
    for (const int id : {kCheckForUpdates, kPromptToSave, kAnimations}) CheckDlgButton(hwnd(), id);
    showStart(true);
}

void GeneralOptDlg::showStart(bool atHome) {
    CheckDlgButton(hwnd(), kStartAtHome, atHome);
    CheckDlgButton(hwnd(), kStartWhereLeft, !atHome);
}

void GeneralOptDlg::close(bool save) {
    if (!save) return;
    config_.SetCheckForUpdates(IsDlgButtonChecked(hwnd(), kCheckForUpdates));
    config_.SetPromptToSave(IsDlgButtonChecked(hwnd(), kPromptToSave));
    config_.SetEnableAnimations(IsDlgButtonChecked(hwnd(), kAnimations));
    config_.SetHomeTabStartDefaultStartPage(IsDlgButtonChecked(hwnd(), kStartAtHome));
}

}  // namespace tovan::launcher
