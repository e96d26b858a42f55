/*
 * Makes a folder from a typed name. OnOK resolves the trimmed name against the chooser and hands
 * the creation to making_, whose answer goes to finish: success ends the dialog with IDOK, while
 * an error is shown and OK enabled again for another try.
 */
#include "launcher/dialogs/open_save/new_folder_dlg.h"

#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/centered_message_box.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/controls/edit.h"

namespace tovan::launcher {
namespace {

enum Control { kName = 10 };

}  // namespace

NewFolderDlg::NewFolderDlg(const FileChooser& chooser)
    : CDialogImpl(languageLibrary(), dialog::kNewFolder), chooser_(chooser) {}

const MessageMap& NewFolderDlg::messages() const {
    // The start of the dialog runs the same check as an edit, so OK is disabled while the name is
    // empty or blank.
    static const MessageMap map{
        on<WM_INITDIALOG>(&NewFolderDlg::OnNameChange),
        onCommand(kName, EN_CHANGE, &NewFolderDlg::OnNameChange),
        onCommand(IDOK, &NewFolderDlg::OnOK),
    };
    return map;
}

void NewFolderDlg::OnNameChange() {
    enableControls(hwnd(), {IDOK}, !trim(GetDlgItemText(hwnd(), kName)).empty());
}

void NewFolderDlg::OnOK() {
    const std::u16string name(trim(GetDlgItemText(hwnd(), kName)));
    folder_ = chooser_.resolve(name);
    enableControls(hwnd(), {IDOK}, false);
    // The last error belongs to the thread that failed, so it is fetched in the same lambda as
    // CreateDirectory and passed on as a value.
    making_.ask(
        [folder = folder_] { return CreateDirectory(folder) ? ERROR_SUCCESS : GetLastError(); },
        [this, name](DWORD error) { finish(name, error); });
}

void NewFolderDlg::finish(std::u16string_view name, DWORD error) {
    if (error == ERROR_SUCCESS) return EndDialog(hwnd(), IDOK);
    enableControls(hwnd(), {IDOK}, true);
    const std::u16string reason = systemMessage(error);
    ShowAppMessageBox(FormatMessage(LoadResString(text::kFolderNotMade), {name, trim(reason)}),
                      MB_ICONWARNING, hwnd());
}

}  // namespace tovan::launcher
