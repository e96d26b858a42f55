/*
 * Turns stored settings into values the launcher can use: it picks fallbacks, replaces empty paths
 * and pulls numbers back into range. Preferences are kept in the user's part of the registry and
 * launcher entries in the machine's, under a key for each launcher and task, while the product's
 * file supplies some of the defaults. The constructor takes in the plug-in names and the product,
 * so a later change to those shows only in a new Config. Some getters also write, to make a first
 * value last.
 */
#include "launcher/core/config/config.h"

#include "engine/interfaces/engine_types.h"
#include "launcher/core/config/languages.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "platform/base/format.h"
#include "platform/base/guid.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

using setting::kMachine;
using setting::kUser;
using Text = Config::Text;
using TextView = Config::TextView;

constexpr TextView kLaunchersKey = uR"(SOFTWARE\Zembo\Mavelin33\Launchers)";
constexpr TextView kLabelerKey = uR"(SOFTWARE\Zembo\Quorvel\9.0)";
constexpr std::size_t kLongestPluginName = 255;

Text taskUseKey() {
    return joinPath(kPreferenceKey, u"RecentTasks");
}

Text driveKey(TextView drive) {
    return joinPath(joinPath(kPreferenceKey, u"Drives"), drive);
}

/// What is entered for a skin-only launcher, or for one of its tasks.
class LauncherEntry {
  public:
    // Without a task this is the launcher's own key; with one it is the task's key below it, such
    // as Launchers\A\play.
    explicit LauncherEntry(TextView launcher, TextView task = {})
        : key_(joinPath(joinPath(kLaunchersKey, launcher), task)) {}

    bool exists() const { return bool(RegistryKey::open(kMachine, key_)); }
    Text text(TextView name) const { return readSetting(TextSetting{kMachine, name}, key_); }
    int number(TextView name) const { return readSetting(NumberSetting{kMachine, name}, key_); }
    // The entry holds only a name such as "player"; the program and its folder are looked up under
    // the App Paths of Windows.
    AppPath appPath() const { return findAppPath(text(u"ProcessCreateUsingAppPaths")); }

  private:
    Text key_;
};

// For "Help" this gives "Zembo Shared\9.0\Help" in the common program files folder.
Text sharedFolder(TextView name) {
    return joinPath(GetSpecialFolderPath(CSIDL_PROGRAM_FILES_COMMON),
                    format(u"%s Shared\\9.0\\%s", Config::GetBrandName(), name));
}

}  // namespace

Config::Config() : plugins_(ReadPluginList()), product_(GetProgramFolder()) {}

std::vector<Text> Config::ReadPluginList() {
    std::vector<Text> names = RegistryKey::open(kMachine, kPluginsKey).valueNames();
    // Only the names of the values count, not their data. A name over 255 characters is dropped,
    // not cut, so GetPluginCount leaves it out too.
    std::erase_if(
        names, [](const Text& name) { return name.empty() || name.size() > kLongestPluginName; });
    return names;
}

bool Config::GetEnableInternetLookup() const {
    FlagSetting lookup = setting::kEnableInternetLookup;
    // The product decides until the user has stored a choice; a stored one wins, even if it is
    // off.
    lookup.fallback = GetAudioCDLookupDefault();
    return readSetting(lookup);
}

Text Config::GetMusicOpenPath() const {
    Text path = readSetting(setting::kMusicOpenPath);
    // Two fallbacks, since the music folder can come back empty as well.
    if (path.empty()) path = GetSpecialFolderPath(CSIDL_MYMUSIC);
    return path.empty() ? GetSpecialFolderPath(CSIDL_PERSONAL) : path;
}

Text Config::GetProjectSavePath() const {
    const Text path = readSetting(setting::kProjectSavePath);
    // Only the fallback gets a backslash at its end; a stored path is returned as it was stored.
    return path.empty() ? EnsureTrailingBackslash(GetSpecialFolderPath(CSIDL_PERSONAL)) : path;
}

int Config::GetMediaLibImpl() const {
    NumberSetting library = setting::kMediaLibImpl;
    // A stored number beats the product's, which beats the built-in one. The range check comes
    // last and so covers all three: 7 and -1 both become 2.
    library.fallback = product_.number(library.name, library.fallback);
    const int kind = readSetting(library);
    return kind < 0 || kind > kOutsideMediaLibrary ? kOutsideMediaLibrary : kind;
}

Text Config::GetGNUsername() {
    Text name = readSetting(setting::kGNUsername);
    if (name.empty()) {
        name = StringFromGUID2(CoCreateGuid());
        // Storing the new GUID is what makes later calls, from other Config objects too, return
        // the same one.
        writeSetting(setting::kGNUsername, name);
    }
    return name;
}

Config::Placement Config::GetAppPlacement() const {
    return {readSetting(setting::kAppPosX), readSetting(setting::kAppPosY),
            readSetting(setting::kAppSizeX), readSetting(setting::kAppSizeY)};
}

void Config::SetAppPlacement(const Placement& placement) {
    writeSetting(setting::kAppPosX, placement.x);
    writeSetting(setting::kAppPosY, placement.y);
    writeSetting(setting::kAppSizeX, placement.width);
    writeSetting(setting::kAppSizeY, placement.height);
}

POINT Config::GetMiniAppPosition() const {
    return {readSetting(setting::kMiniAppPosX), readSetting(setting::kMiniAppPosY)};
}

void Config::SetMiniAppPosition(POINT position) {
    writeSetting(setting::kMiniAppPosX, position.x);
    writeSetting(setting::kMiniAppPosY, position.y);
}

int Config::GetTaskUseCount(TextView task) {
    // The marker tells a missing count from a stored 0. A missing one is entered as 0 at the first
    // question, which is why this getter writes.
    constexpr int kAbsent = -1;
    const NumberSetting count{kUser, task, kAbsent};
    if (const int stored = readSetting(count, taskUseKey()); stored != kAbsent) return stored;
    writeSetting(count, 0, taskUseKey());
    return 0;
}

void Config::IncrementTaskUseCount(TextView task) {
    const int count = GetTaskUseCount(task);
    // At the largest int the count stays as it is, since adding 1 would overflow.
    if (count == std::numeric_limits<int>::max()) return;
    // Successive calls store 2, 3, 4, so a count of 1 never comes from here.
    writeSetting(NumberSetting{kUser, task}, count == 0 ? 2 : count + 1, taskUseKey());
}

int Config::speed(TextView drive, TextView name) {
    const int stored = readSetting(NumberSetting{kUser, name}, driveKey(drive));
    // A missing value reads as 0, so storing 0 has the same effect as never having set a speed.
    return stored == 0 ? kSpeedNotSet : stored;
}

void Config::setSpeed(TextView drive, TextView name, int value) {
    writeSetting(NumberSetting{kUser, name}, value, driveKey(drive));
}

int Config::GetEngineDriver() const {
    const Text name = readSetting(setting::kEngineDriver);
    // Case does not matter. Any other name, or none, ends as PDT_Unknown.
    if (equalIgnoringCase(name, u"Qvhelp")) return PDT_QvHelp;
    return equalIgnoringCase(name, u"Imapi2") ? PDT_IMAPI2 : PDT_Unknown;
}

Text Config::GetBuildLang() const {
    const Text code = readSetting(setting::kBuildLang);
    // A stored code is returned unchecked and in the case it was written in. If findLanguage does
    // not know it, GetBuildLangLCID gives an empty text.
    return code.empty() ? Text(languageOfUser().code) : code;
}

Text Config::GetBuildLangLCID() const {
    const auto language = findLanguage(GetBuildLang());
    return language && language->lcid ? format(u"%d", language->lcid) : Text();
}

Text Config::GetLabelerInstallPath() const {
    return readSetting(TextSetting{kMachine, u"InstallPath"}, kLabelerKey);
}

bool Config::IsLauncher(TextView launcher) const {
    return LauncherEntry(launcher).exists();
}

bool Config::IsTovanLauncher(TextView launcher) const {
    return LauncherEntry(launcher).number(u"TovanLauncher") != 0;
}

Text Config::GetLauncherSkinPath(TextView launcher) const {
    return LauncherEntry(launcher).text(u"SkinPath");
}

Text Config::GetLauncherShellExecute(TextView launcher, TextView task) const {
    return LauncherEntry(launcher, task).text(u"ShellExecute");
}

Text Config::GetLauncherCommandLine(TextView launcher, TextView task) const {
    return LauncherEntry(launcher, task).text(u"CommandLine");
}

Text Config::GetLauncherLaunchByExtension(TextView launcher, TextView task) const {
    return LauncherEntry(launcher, task).text(u"LaunchByExtension");
}

Text Config::GetLauncherProcess(TextView launcher, TextView task) const {
    const LauncherEntry entry(launcher, task);
    const Text program = entry.text(u"ProcessCreate");
    // A program entered directly goes before one named through the App Paths.
    return program.empty() ? entry.appPath().program : program;
}

Text Config::GetLauncherWorkingFolder(TextView launcher, TextView task) const {
    const LauncherEntry entry(launcher, task);
    // The folder comes from the App Paths even when GetLauncherProcess takes its program from
    // "ProcessCreate".
    return entry.number(u"UseAppPathDir") != 0 ? entry.appPath().folder : Text();
}

bool Config::GetLauncherHideTask(TextView launcher, TextView task) const {
    // Just 1 counts as yes here and in the next two, so 2 hides nothing; "UseAppPathDir" takes any
    // number but 0.
    return LauncherEntry(launcher, task).number(u"HideTask") == 1;
}

bool Config::GetLauncherMinimizeAtLaunch(TextView launcher, TextView task) const {
    return LauncherEntry(launcher, task).number(u"MinimizeAtLaunch") == 1;
}

bool Config::GetLauncherRestoreAtClose(TextView launcher, TextView task) const {
    return LauncherEntry(launcher, task).number(u"RestoreAtClose") == 1;
}

const ExternalApps& Config::GetExternalApps() const {
    // The first call fills the optional, which is mutable for that reason. Later calls return the
    // same object, and the reference must not outlive this Config.
    return externalApps_ ? *externalApps_ : externalApps_.emplace();
}

int Config::GetDriveDescriptionType() const {
    const int type = product_.number(u"DriveDescriptionType");
    // A number outside the engine's range becomes the default description instead of reaching the
    // engine.
    return type >= DDT_TypeOnly && type <= DDT_ModelOnly ? type : DDT_Default;
}

Text Config::GetSharedHelpFolder() {
    return sharedFolder(u"Help");
}

Text Config::GetSharedTutorialFolder() {
    return sharedFolder(u"Tutorial");
}

Text Config::GetTutorialIntroPath() {
    return joinPath(GetSharedTutorialFolder(), u"Tutorial_intro.htm");
}

Text Config::GetMediaGuidePath() {
    return joinPath(GetSharedTutorialFolder(), u"Media_guide.htm");
}

Text Config::GetSupportFolder() {
    return joinPath(GetProgramFolder(), u"Support");
}

Text Config::GetAppIconPath() {
    // Nothing is put between folder and name, so GetProgramFolder has to end in a backslash;
    // localPage relies on that too.
    return GetProgramFolder() + u"Icon.ico";
}

Text Config::localPage(TextView name) const {
    // The language code names a folder, as in Html\ENU\err_not_connected.htm.
    return format(u"%sHtml\\%s\\%s", GetProgramFolder(), GetBuildLang(), name);
}

Text Config::GetSupportLink() const {
    return BuildRedirectURL(u"Support");
}

}  // namespace tovan::launcher
