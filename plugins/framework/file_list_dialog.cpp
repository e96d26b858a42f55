/*
 * Fills the launcher's file list, shows it and returns the answer, with the overload for
 * FileAccount::Files turning its map into rows first.
 */
#include "plugins/framework/file_list_dialog.h"

namespace tovan::plugin {

ReturnType FileListDialog::show(const TaskHost& host, const std::vector<File>& files) const {
    host.panes().endStep();
    IHubCommonDlg& dialogs = host.dialogs();
    // The list belongs to the launcher's object and not to this call, so rows from before must go
    // or they would be shown too.
    dialogs.ClearFilesDlg();
    for (const auto& [path, reason] : files) dialogs.AddFileToFilesDlg(path, reason);
    ReturnType answer = RT_No;
    const std::u16string& text = files.size() == 1 && !titleOfOne.empty() ? titleOfOne : title;
    const HRESULT shown =
        dialogs.ShowFilesDlg(host.phrased(text), okText, flags, explainCode, &answer);
    dialogs.ClearFilesDlg();
    return SUCCEEDED(shown) ? answer : RT_No;
}

ReturnType FileListDialog::show(const TaskHost& host, const FileAccount::Files& files) const {
    std::vector<File> rows;
    for (const auto& [path, reason] : files) rows.push_back({path, reason});
    return show(host, rows);
}

}  // namespace tovan::plugin
