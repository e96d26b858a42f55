#include "plugins/archive/helpers.h"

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
