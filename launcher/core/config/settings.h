#pragma once

#include <string>
#include <string_view>

#include "platform/system/registry.h"

/// The table of what the launcher keeps in the registry under kPreferenceKey. Config reads and
/// writes it.
namespace tovan::launcher {

inline constexpr std::u16string_view kPluginsKey = uR"(SOFTWARE\Zembo\Mavelin33\Plugins)";
inline constexpr std::u16string_view kPreferenceKey = uR"(SOFTWARE\Zembo\Mavelin33\Preference)";

/// A window's coordinate that was never stored.
inline constexpr int kPositionNotSet = 50000;

/// A bool, an int or a std::u16string_view.
template <class T>
struct Setting {
    Hive hive;
    std::u16string_view name;
    T fallback{};
};
using FlagSetting = Setting<bool>;
using NumberSetting = Setting<int>;
using TextSetting = Setting<std::u16string_view>;

namespace setting {

inline constexpr Hive kUser = Hive::currentUser;
inline constexpr Hive kMachine = Hive::localMachine;

inline constexpr FlagSetting kEnableOverburn{kUser, u"EnableOverburn"};
inline constexpr NumberSetting kOverburnAmount{kUser, u"OverburnAmount", 5000};
inline constexpr NumberSetting kRecordMemCache{kUser, u"RecordMemCache", 128};
inline constexpr NumberSetting kAppPosX{kUser, u"AppPosX", kPositionNotSet};
inline constexpr NumberSetting kAppPosY{kUser, u"AppPosY", kPositionNotSet};
inline constexpr NumberSetting kAppSizeX{kUser, u"AppSizeX"};
inline constexpr NumberSetting kAppSizeY{kUser, u"AppSizeY"};
inline constexpr NumberSetting kMiniAppPosX{kUser, u"MiniAppPosX", kPositionNotSet};
inline constexpr NumberSetting kMiniAppPosY{kUser, u"MiniAppPosY", kPositionNotSet};
inline constexpr FlagSetting kAppMaxed{kUser, u"AppMaxed"};
inline constexpr FlagSetting kCheckForUpdates{kUser, u"CheckForUpdates", true};
inline constexpr FlagSetting kStartAtHome{kUser, u"HomeTabStartDefaultStartPage", true};
inline constexpr FlagSetting kEnableAnimations{kUser, u"EnableAnimations", true};
inline constexpr FlagSetting kPromptToSave{kUser, u"PromptToSave", true};
inline constexpr FlagSetting kDisableAutorun{kUser, u"DisableAutorun", true};
inline constexpr FlagSetting kQuickFindRanOnce{kUser, u"QuickFindRanOnce"};
inline constexpr FlagSetting kEnableFakeOperation{kUser, u"EnableFakeOperation"};
inline constexpr FlagSetting kUseProxyServer{kUser, u"UseProxyServer"};
inline constexpr TextSetting kProxyServer{kUser, u"ProxyServer"};
inline constexpr TextSetting kProxyPort{kUser, u"ProxyPort"};
inline constexpr TextSetting kLastCategory{kUser, u"LastCategory"};

inline constexpr FlagSetting kShowAdvancedOptions{kMachine, u"ShowAdvancedOptions", true};
inline constexpr FlagSetting kNoMinWindowSize{kMachine, u"NoMinWindowSize"};
inline constexpr FlagSetting kShowMSScheduleTasks{kMachine, u"ShowMSScheduleTasks"};
inline constexpr FlagSetting kDisableOfflinePage{kMachine, u"DisableOfflinePage"};
inline constexpr FlagSetting kWebDebug{kMachine, u"WebDebug"};
inline constexpr NumberSetting kLoggingMode{kMachine, u"LoggingMode", 4};
inline constexpr TextSetting kBuildOEM{kMachine, u"BuildOEM"};
inline constexpr TextSetting kBuildNumber{kMachine, u"BuildNumber"};
inline constexpr TextSetting kSuiteBuildNumber{kMachine, u"SuiteBuildNumber"};
inline constexpr TextSetting kSuiteVersionNumber{kMachine, u"SuiteVersionNumber"};
inline constexpr TextSetting kSuiteOEM{kMachine, u"SuiteOEM"};
inline constexpr TextSetting kStartupTask{kMachine, u"StartupTask"};

// Their getters in Config convert them, or know a better fallback.
inline constexpr FlagSetting kEnableInternetLookup{kUser, u"EnableInternetLookup"};
inline constexpr NumberSetting kMediaLibImpl{kUser, u"MediaLibImpl", 2};
inline constexpr TextSetting kMusicOpenPath{kUser, u"MusicOpenPath"};
inline constexpr TextSetting kProjectSavePath{kUser, u"ProjectSavePath"};
inline constexpr TextSetting kGNUsername{kUser, u"GNUsername"};
inline constexpr TextSetting kEngineDriver{kMachine, u"EngineDriver"};
inline constexpr TextSetting kBuildLang{kMachine, u"BuildLang"};

}  // namespace setting

// Nothing is cached. A value of another type counts as absent and is replaced. A failed write is
// logged and counted. `key` is for settings that exist once for each drive, task or launcher.
bool readSetting(const FlagSetting& setting, std::u16string_view key = kPreferenceKey);
int readSetting(const NumberSetting& setting, std::u16string_view key = kPreferenceKey);
std::u16string readSetting(const TextSetting& setting, std::u16string_view key = kPreferenceKey);
void writeSetting(const FlagSetting& setting, bool value, std::u16string_view key = kPreferenceKey);
void writeSetting(const NumberSetting& setting, int value,
                  std::u16string_view key = kPreferenceKey);
void writeSetting(const TextSetting& setting, std::u16string_view value,
                  std::u16string_view key = kPreferenceKey);

/// Logs and counts a setting that could not be stored.
void reportUnstoredSetting(std::u16string_view name, std::u16string_view key);
/// How many there were since the program started.
int unstoredSettings();

}  // namespace tovan::launcher
