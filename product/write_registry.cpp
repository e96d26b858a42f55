#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <span>

#include "launcher/core/config/settings.h"
#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/system/installed_files.h"
#include "platform/system/registry_file.h"

namespace {

using namespace tovan;
namespace fs = std::filesystem;

constexpr DWORD kLogToFile = 2;

bool enterLauncher() {
    const auto settings = RegistryKey::create(Hive::localMachine, launcher::kPreferenceKey);
    return settings.set(launcher::setting::kLoggingMode.name, kLogToFile) &&
           settings.set(launcher::setting::kSuiteVersionNumber.name, SUITE_VERSION) &&
           SUCCEEDED(RegisterTypeLib(kPluginApiLibrary, u"Mavelin"));
}

/// The names by which the plug-ins' "Launch" entries ask for the launcher.
bool enterAppPaths() {
    const auto programs = RegistryKey::create(
        Hive::localMachine, uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths)");
    return programs.create(u"Mavelin33.exe").set(u"", u"Mavelin") &&
           programs.create(u"Gorrin.exe").set(u"", u"Mavelin");
}

/// "Ostrel.dll", or a plug-in with its ProgID: "Brantor.dll=Brantor.Plugin".
bool enterComponent(std::u16string_view component) {
    const auto parts = split(component, u"=");
    if (parts.empty() || !registerLibrary(parts[0])) return false;
    return parts.size() == 1 ||
           RegistryKey::create(Hive::localMachine, launcher::kPluginsKey).set(parts[1], u"");
}

/// One file that readers leave alone: without a write-ahead log they need nothing beside it.
void install(const fs::path& made, const fs::path& target) {
    closeRegistryFiles();
    Database(made).execute("PRAGMA journal_mode = DELETE");
    for (const char* ending : {"", "-wal", "-shm", "-lock"}) fs::remove(target.native() + ending);
    fs::copy_file(made, target);
}

}  // namespace

/// write-registry <scratch folder> <component>...: the machine's side of the registry, anew, in the
/// program's folder. It is put there only when it is whole.
int main(int count, char** arguments) {
    if (count < 2) return 2;
    const fs::path scratch = fs::absolute(arguments[1]);
    fs::remove_all(scratch);
    for (const char* name : {"SUITE_MACHINE_FOLDER", "XDG_DATA_HOME"}) {
        setenv(name, scratch.c_str(), true);
    }
    if (!enterLauncher() || !enterAppPaths()) return 1;
    for (const char* component : std::span(arguments + 2, arguments + count)) {
        if (enterComponent(fromUtf8(component))) continue;
        std::cerr << component << " cannot be registered.\n";
        return 1;
    }
    install(scratch / "registry.db", programFolder() / "registry.db");
}
