#include "plugins/framework/launcher_program.h"

#include "platform/base/code_page.h"
#include "platform/base/com_error.h"
#include "platform/base/path_text.h"
#include "platform/shell/execute.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"

namespace tovan::plugin {

std::u16string GetHubProgramPath(std::u16string_view name) {
    const std::u16string programs = uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths\)";
    const auto key = RegistryKey::open(Hive::localMachine, programs + std::u16string(name));
    const std::u16string path = key ? key.text(u"").value_or(u"") : u"";
    // The suite's folder can be moved, so its own entries hold a bare name.
    if (path.empty() || fileName(path) != path) return path;
    return joinPath(fromHostPath(programFolder().native()), path);
}

bool RunProgram(std::u16string_view name, std::u16string_view commandLine) {
    const std::u16string program = GetHubProgramPath(name);
    return !program.empty() && shellSucceeded(ShellExecute({}, program, commandLine));
}

void launch(std::u16string_view name, const char* commandLine) noexcept {
    resultOf([&] { RunProgram(name, fromAnsi(commandLine ? commandLine : "")); });
}

}  // namespace tovan::plugin
