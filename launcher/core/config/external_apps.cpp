/*
 * Builds a sorted list of startable programs from registry entries. Load() turns each subkey into
 * a record through readRecord() and readProgram(), and keeps it only if IsValid() finds its
 * program file and LoadIcon() gets its icon. findAppPath() looks a program's name up under "App
 * Paths" and serves readProgram() as well as callers of the header.
 */
#include "launcher/core/config/external_apps.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "platform/shell/file_info.h"
#include "platform/system/processes.h"
#include "platform/system/registry.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kApplicationsKey = uR"(SOFTWARE\Zembo\Mavelin33\Applications)";
constexpr std::u16string_view kAppPathsKey =
    uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths\)";
// In UTF-16 units. A text of 259 is accepted; textOf() treats one of 260 as if it were absent
// rather than cutting it.
constexpr std::size_t kLongestText = 259;

std::optional<std::u16string> textOf(const RegistryKey& key, std::u16string_view name) {
    auto text = key.text(name);
    return text && text->size() <= kLongestText ? text : std::nullopt;
}

// Tries four values in order: two for starting a process, then two for the shell. A lookup through
// "App Paths" counts as done once its value exists, even if the name is unknown there;
// "ProcessCreate" is then skipped, and the empty program leads on to the shell values. The last
// value alone clears createProcess, because it may name a document.
void readProgram(const RegistryKey& key, ExternalAppRecord& app) {
    const auto fromAppPath = [&](std::u16string_view valueName) {
        const auto name = textOf(key, valueName);
        if (!name) return false;
        const AppPath found = findAppPath(*name);
        app.program = found.program;
        // Any number but 1, or none at all, leaves the working directory empty.
        app.workingDirectory = key.number(u"UseAppPathDir") == 1u ? found.folder : u"";
        return true;
    };
    app.createProcess = true;
    if (!fromAppPath(u"ProcessCreateUsingAppPath")) {
        app.program = textOf(key, u"ProcessCreate").value_or(u"");
    }
    if (!app.program.empty() || fromAppPath(u"ShellExecuteUsingAppPath")) return;
    app.program = textOf(key, u"ShellExecute").value_or(u"");
    // An earlier lookup may have found a folder without a program, and that folder must not stay
    // with this one.
    app.workingDirectory.clear();
    app.createProcess = false;
}

ExternalAppRecord readRecord(const RegistryKey& key) {
    // Missing flags count as true: an empty optional is unequal to 0, so only a stored 0 turns
    // RestoreAtClose or MinimizeAtLaunch off.
    ExternalAppRecord app{
        .name = textOf(key, u"Name").value_or(u""),
        .iconSource = textOf(key, u"Icon").value_or(u""),
        .projectFileExts = textOf(key, u"ProjectFileExts").value_or(u""),
        .parameters = textOf(key, u"CommandLine").value_or(u""),
        .launchArea = static_cast<int>(key.number(u"LaunchArea").value_or(0)),
        .restoreAtClose = key.number(u"RestoreAtClose") != 0u,
        .minimizeAtLaunch = key.number(u"MinimizeAtLaunch") != 0u,
    };
    readProgram(key, app);
    return app;
}

/// The host's programs have no extension by which their arguments could be told from their name.
std::u16string programFile(const ExternalAppRecord& app) {
    return FileExists(app.program) ? app.program : programOf(app.program);
}

bool LoadIcon(ExternalAppRecord& app) {
    const auto info = SHGetFileInfo(app.iconSource.empty() ? programFile(app) : app.iconSource);
    if (!info) return false;
    app.iconIndex = info->iconIndex;
    app.iconSize = {GetSystemMetrics(SM_CXSMICON), GetSystemMetrics(SM_CYSMICON)};
    return true;
}

bool IsValid(const ExternalAppRecord& app) {
    return !app.name.empty() && !app.program.empty() && FileExists(programFile(app));
}

bool CompareApps(const ExternalAppRecord& a, const ExternalAppRecord& b) {
    // The area decides first and the name only within it. Names compare by code unit, so "Z" comes
    // before "a".
    return std::tie(a.launchArea, a.name) < std::tie(b.launchArea, b.name);
}

}  // namespace

void ExternalApps::Load() {
    const RegistryKey applications = RegistryKey::open(Hive::localMachine, kApplicationsKey);
    for (const std::u16string& name : applications.subkeys()) {
        ExternalAppRecord app = readRecord(applications.open(name));
        // The order matters: LoadIcon() falls back on the program file when no icon source is
        // given, and IsValid() has checked by then that this file exists.
        if (IsValid(app) && LoadIcon(app)) apps_.push_back(std::move(app));
    }
    std::ranges::sort(apps_, CompareApps);
}

AppPath findAppPath(std::u16string_view name) {
    // An empty name would otherwise address the "App Paths" key itself instead of the subkey of a
    // program.
    if (name.empty()) return {};
    const auto key =
        RegistryKey::open(Hive::localMachine, std::u16string(kAppPathsKey).append(name));
    return {textOf(key, u"").value_or(u""), textOf(key, u"Path").value_or(u"")};
}

}  // namespace tovan::launcher
