#include "plugins/framework/file_dialog.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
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

/// With the first type of the chosen filter, unless it has one of those that any of them names.
/// "Vol. 2" has none, though it looks so.
std::u16string withFilteredType(std::u16string path, std::u16string_view filters, LONG chosen) {
    const auto parts = split(filters, u"|");
    const auto isOne = [&](std::u16string_view pattern) {
        return pattern == u"*.*" || hasExtension(path, pattern.substr(1));
    };
    for (std::size_t at = 1; at < parts.size(); at += 2) {
        if (std::ranges::any_of(split(parts[at], u";"), isOne)) return path;
    }
    const std::size_t own = 2 * std::max(chosen, 1) - 1;
    if (own < parts.size()) path += split(parts[own], u";").front().substr(1);
    return path;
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
    shown->get_SaveIndex(&filterIndex);
    return withFilteredType(chosen.str(), filter, filterIndex);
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
        if (!FileExists(path)) return path;
        const int answer =
            host.messageBox(host.hubText(hub_text::kAskOverwrite, shownName(path)),
                            MB_YESNOCANCEL | MB_ICONWARNING | MB_DEFBUTTON2,
                            host.verbs(hub_text::kVerbReplace, hub_text::kVerbAnotherName));
        if (answer == IDYES) return path;
        if (answer != IDNO) break;
    }
    return {};
}

}  // namespace tovan::plugin
