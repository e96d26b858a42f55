/*
 * Shows the launcher's file dialogs from the fields of a FileDialog, and asks for a place to save
 * until one will do. open and save both get their browser object from prepared, and openOne takes
 * the first path of open. askWhereToSave knows no dialog: it calls whatever asks, then checks the
 * folder, whether the file exists and the user's consent, in this order.
 */
#include "plugins/framework/file_dialog.h"

#include "platform/base/path_text.h"
#include "platform/system/shown_path.h"
#include "plugins/framework/disk_wait.h"
#include "plugins/framework/files.h"

namespace tovan::plugin {
namespace {

ComPtr<IHubBrowseForPath> prepared(const PluginHost& host, const FileDialog& dialog) {
    auto browser = dialog.browser ? dialog.browser : host.service<IHubBrowseForPath>();
    if (!browser) throw _com_error(E_NOINTERFACE);
    browser->put_Title(dialog.title);
    browser->put_ButtonText(dialog.button);
    browser->put_Filter(dialog.filter);
    browser->put_DefaultFilter(dialog.filterIndex);
    browser->put_StartPath(dialog.folder);
    browser->put_DefaultFile(dialog.proposedName);
    browser->put_Flags(dialog.flags);
    browser->put_Parent(dialog.parent.number());
    return browser;
}

}  // namespace

std::vector<std::u16string> FileDialog::open(const PluginHost& host) const {
    SAFEARRAY chosen;
    CheckError(prepared(host, *this)->BrowseForFile(&chosen));
    std::vector<std::u16string> paths;
    for (const BSTR& path : chosen.elements<BSTR>()) paths.push_back(path.str());
    return paths;
}

std::u16string FileDialog::openOne(const PluginHost& host) const {
    const auto paths = open(host);
    return paths.empty() ? u"" : paths.front();
}

std::u16string FileDialog::save(const PluginHost& host) {
    const auto shown = prepared(host, *this);
    BSTR chosen;
    CheckError(shown->BrowseForFileSave(&chosen));
    if (chosen.empty()) return {};
    // Reached only after a choice, so a cancelled dialog leaves the fields as they were.
    shown->get_SaveIndex(&filterIndex);
    folder = parentFolder(chosen);
    proposedName = fileName(chosen);
    return chosen.str();
}

std::u16string askWhereToSave(
    const TaskHost& host, const std::function<std::u16string()>& ask,
    const std::function<std::u16string(std::u16string_view folder)>& objection) {
    for (std::u16string path = ask(); !path.empty(); path = ask()) {
        const std::u16string why = objection ? objection(parentFolder(path)) : u"";
        if (!why.empty()) {
            if (host.messageBox(why, MB_OKCANCEL | MB_ICONWARNING) == IDOK) continue;
            break;
        }
        // Without an answer the loop ends as it does after Cancel. Only a definite false lets the
        // path through with no question about replacing.
        const auto isTaken = awaitDisk(host, [path] { return FileExists(path); });
        if (!isTaken) break;
        if (!*isTaken) return path;
        const int answer =
            host.messageBox(host.hubText(hub_text::kAskOverwrite, shownName(path)),
                            MB_YESNOCANCEL | MB_ICONWARNING | MB_DEFBUTTON2,
                            host.verbs(hub_text::kVerbReplace, hub_text::kVerbAnotherName));
        if (answer == IDYES) return path;
        // No stands for another name and asks again; Cancel gives up.
        if (answer != IDNO) break;
    }
    return {};
}

}  // namespace tovan::plugin
