#include "plugins/archive/helpers.h"

#include <ranges>

#include "platform/shell/special_folders.h"
#include "platform/system/folders.h"
#include "platform/system/processes.h"
#include "platform/system/registry.h"
#include "platform/system/temporary_files.h"
#include "platform/window/input.h"

namespace tovan::ferrow {

bool CanWriteToFolder(std::u16string_view folder) {
    const std::u16string probe = GetTempFileName(folder, u"frw");
    return !probe.empty() && DeleteFile(probe);
}

std::u16string askForFolder(const plugin::PluginHost& host, int title, std::u16string_view start) {
    const auto dialog = host.service<IHubBrowseForPath>();
    if (!dialog) return {};
    dialog->put_StartPath(start);
    dialog->put_Title(host.ownText(title));
    BSTR chosen;
    return SUCCEEDED(dialog->BrowseForFolder(&chosen)) ? chosen.str() : u"";
}

std::u16string joined(const std::vector<std::u16string>& texts, std::u16string_view between) {
    std::u16string all;
    for (const std::u16string& text : texts) {
        if (text.empty()) continue;
        if (!all.empty()) all += between;
        all += text;
    }
    return all;
}

ComPtr<IHubXMLWindow> skinElement(const plugin::TaskHost& host, std::u16string_view id) {
    ComPtr<IUnknown> object;
    host.ui().FindChildXMLWindow(id, idOf<IHubXMLWindow>, &object);
    return object.query<IHubXMLWindow>();
}

void raiseControls(const plugin::TaskHost& host, std::initializer_list<std::u16string_view> ids) {
    for (const std::u16string_view id : std::views::reverse(ids)) {
        SetWindowPos(host.control(id), HWND_TOP, {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
}

std::u16string documentsFolder() {
    const std::u16string folder = SHGetFolderPath(CSIDL_PERSONAL);
    return GetFileAttributes(folder) ? folder : SHGetFolderPath(CSIDL_PROFILE);
}

void offerControl(HWND control, bool offered) {
    ShowWindow(control, offered ? Show::noActivate : Show::hide);
    EnableWindow(control, offered);
}

std::u16string GetHubProgramPath() {
    const auto key = RegistryKey::open(
        Hive::localMachine, uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths\Gorrin.exe)");
    return key ? key.text(u"").value_or(u"") : u"";
}

bool RunProgram(std::u16string_view commandLine) {
    const std::u16string program = GetHubProgramPath();
    return !program.empty() && CreateProcess(program, commandLine);
}

}  // namespace tovan::ferrow
