/*
 * Shows a page from a plug-in's module in the options dialog and passes its events on to that
 * plug-in. The page's window and id are left in TaskMgr properties before each request is sent.
 */
#include "launcher/dialogs/options/plugin_option_dlg.h"

namespace tovan::launcher {

PluginOptionDlg::PluginOptionDlg(TaskMgr& tasks, const PluginOptionPage& page, std::u16string title)
    : OptionPage(page.module, page.dialogId),
      tasks_(tasks),
      page_(page),
      title_(std::move(title)) {}

const MessageMap& PluginOptionDlg::messages() const {
    static const MessageMap map{on<WM_INITDIALOG>(&PluginOptionDlg::OnInitDialog)};
    return map;
}

void PluginOptionDlg::OnInitDialog() {
    tell(PluginRequest::initOptionPage);
    if (!title_.empty()) SetWindowText(hwnd(), title_);
}

void PluginOptionDlg::restoreDefaults() {
    tell(PluginRequest::restoreOptionDefaults);
}

void PluginOptionDlg::close(bool save) {
    // The request itself carries no flag, so the property must be set before it is sent.
    tasks_.SetBool(prop::kSaveOptions, save);
    tell(PluginRequest::closeOptionPage);
}

void PluginOptionDlg::OnFinalMessage(HWND) {
    tell(PluginRequest::deleteOptionPage);
}

void PluginOptionDlg::tell(PluginRequest request) {
    tasks_.SetPointer(prop::kOptionPageWindow, hwnd().lparam());
    tasks_.SetLong(prop::kOptionPageId, page_.dialogId);
    tasks_.NotifyPlugin(page_.registryName, request);
}

}  // namespace tovan::launcher
