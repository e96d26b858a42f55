#include "plugins/framework/launcher_program.h"

#include "platform/shell/execute.h"
#include "platform/system/registry.h"

namespace tovan::plugin {

std::u16string GetHubProgramPath(std::u16string_view name) {
    const std::u16string programs = uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths\)";
    const auto key = RegistryKey::open(Hive::localMachine, programs + std::u16string(name));
    return key ? key.text(u"").value_or(u"") : u"";
}

bool RunProgram(std::u16string_view name, std::u16string_view commandLine) {
    constexpr int kHighestError = 32;
    const std::u16string program = GetHubProgramPath(name);
    return !program.empty() && ShellExecute({}, program, commandLine) > kHighestError;
}

}  // namespace tovan::plugin
