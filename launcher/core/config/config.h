#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/core/config/external_apps.h"
#include "launcher/core/config/product.h"
#include "launcher/core/config/settings.h"

namespace tovan::launcher {

/// The launcher's one configuration store: the user's preferences and the machine's settings
/// (settings.h has their table), the product's file, and the paths that follow from them. The
/// registry is read at every call; the product, the plug-ins and the applications only once.
class Config {
  public:
    using Text = std::u16string;
    using TextView = std::u16string_view;

    Config();

    // The user's preferences
    bool GetEnableOverburn() const { return readSetting(setting::kEnableOverburn); }
    void SetEnableOverburn(bool on) { writeSetting(setting::kEnableOverburn, on); }
    int GetOverburnAmount() const { return readSetting(setting::kOverburnAmount); }
    void SetOverburnAmount(int amount) { writeSetting(setting::kOverburnAmount, amount); }
    int GetRecordMemCache() const { return readSetting(setting::kRecordMemCache); }
    void SetRecordMemCache(int size) { writeSetting(setting::kRecordMemCache, size); }
    bool GetAppMaxed() const { return readSetting(setting::kAppMaxed); }
    void SetAppMaxed(bool on) { writeSetting(setting::kAppMaxed, on); }
    bool GetCheckForUpdates() const { return readSetting(setting::kCheckForUpdates); }
    void SetCheckForUpdates(bool on) { writeSetting(setting::kCheckForUpdates, on); }
    bool GetHomeTabStartDefaultStartPage() const { return readSetting(setting::kStartAtHome); }
    void SetHomeTabStartDefaultStartPage(bool on) { writeSetting(setting::kStartAtHome, on); }
    bool GetEnableAnimations() const { return readSetting(setting::kEnableAnimations); }
    void SetEnableAnimations(bool on) { writeSetting(setting::kEnableAnimations, on); }
    bool GetPromptToSave() const { return readSetting(setting::kPromptToSave); }
    void SetPromptToSave(bool on) { writeSetting(setting::kPromptToSave, on); }
    bool GetDisableAutorun() const { return readSetting(setting::kDisableAutorun); }
    void SetDisableAutorun(bool on) { writeSetting(setting::kDisableAutorun, on); }
    bool GetQuickFindRanOnce() const { return readSetting(setting::kQuickFindRanOnce); }
    void SetQuickFindRanOnce(bool on) { writeSetting(setting::kQuickFindRanOnce, on); }
    bool GetEnableFakeOperation() const { return readSetting(setting::kEnableFakeOperation); }
    bool GetUseProxyServer() const { return readSetting(setting::kUseProxyServer); }
    void SetUseProxyServer(bool on) { writeSetting(setting::kUseProxyServer, on); }
    Text GetProxyServer() const { return readSetting(setting::kProxyServer); }
    void SetProxyServer(TextView server) { writeSetting(setting::kProxyServer, server); }
    Text GetProxyPort() const { return readSetting(setting::kProxyPort); }
    void SetProxyPort(TextView port) { writeSetting(setting::kProxyPort, port); }
    Text GetLastCategory() const { return readSetting(setting::kLastCategory); }
    void SetLastCategory(TextView name) { writeSetting(setting::kLastCategory, name); }
    bool GetEnableInternetLookup() const;
    void SetEnableInternetLookup(bool on) { writeSetting(setting::kEnableInternetLookup, on); }
    Text GetMusicOpenPath() const;
    void SetMusicOpenPath(TextView path) { writeSetting(setting::kMusicOpenPath, path); }
    Text GetProjectSavePath() const;
    void SetProjectSavePath(TextView path) { writeSetting(setting::kProjectSavePath, path); }
    /// 0 to 2; kOutsideMediaLibrary is the server of another maker.
    int GetMediaLibImpl() const;
    static constexpr int kOutsideMediaLibrary = 2;
    /// A GUID that stands for the user in look-ups; made when it is first asked for.
    Text GetGNUsername();

    /// Coordinates that were never stored are kPositionNotSet, sizes 0.
    struct Placement {
        int x = kPositionNotSet;
        int y = kPositionNotSet;
        int width = 0;
        int height = 0;
    };
    Placement GetAppPlacement() const;
    void SetAppPlacement(const Placement& placement);
    POINT GetMiniAppPosition() const;
    void SetMiniAppPosition(POINT position);

    int GetTaskUseCount(TextView task);
    /// 0 becomes 2.
    void IncrementTaskUseCount(TextView task);

    // Record speeds, by the drive's text
    static constexpr int kSpeedNotSet = std::numeric_limits<std::int32_t>::min();
    int GetCDSpeed(TextView drive) const { return speed(drive, u"CDSpeed"); }
    int GetDVDSpeed(TextView drive) const { return speed(drive, u"DVDSpeed"); }
    int GetDriveBDSpeed(TextView drive) const { return speed(drive, u"BDSpeed"); }
    int GetDriveHDSpeed(TextView drive) const { return speed(drive, u"HDSpeed"); }
    void SetDriveCDSpeed(TextView drive, int value) { setSpeed(drive, u"CDSpeed", value); }
    void SetDriveDVDSpeed(TextView drive, int value) { setSpeed(drive, u"DVDSpeed", value); }
    void SetDriveBDSpeed(TextView drive, int value) { setSpeed(drive, u"BDSpeed", value); }
    void SetDriveHDSpeed(TextView drive, int value) { setSpeed(drive, u"HDSpeed", value); }

    // The machine's settings
    bool GetShowAdvancedOptions() const { return readSetting(setting::kShowAdvancedOptions); }
    bool GetNoMinWindowSize() const { return readSetting(setting::kNoMinWindowSize); }
    bool GetShowMSScheduleTasks() const { return readSetting(setting::kShowMSScheduleTasks); }
    bool GetDisableOfflinePage() const { return readSetting(setting::kDisableOfflinePage); }
    bool GetWebDebug() const { return readSetting(setting::kWebDebug); }
    static int GetLoggingMode() { return readSetting(setting::kLoggingMode); }
    Text GetBuildOEM() const { return readSetting(setting::kBuildOEM); }
    Text GetBuildNumber() const { return readSetting(setting::kBuildNumber); }
    Text GetSuiteBuildNumber() const { return readSetting(setting::kSuiteBuildNumber); }
    Text GetSuiteVersionNumber() const { return readSetting(setting::kSuiteVersionNumber); }
    Text GetSuiteOEM() const { return readSetting(setting::kSuiteOEM); }
    Text GetStartupTask() const { return readSetting(setting::kStartupTask); }
    /// A QvDriverType; 0 leaves the choice to the engine.
    int GetEngineDriver() const;
    /// Such as "ENU". Where none is stored: the user's language if it is installed, else English.
    Text GetBuildLang() const;
    /// In decimal; empty for a language without one.
    Text GetBuildLangLCID() const;
    Text GetLabelerInstallPath() const;

    // Plug-ins, and those of them that are only a skin and start other programs
    int GetPluginCount() const { return static_cast<int>(plugins_.size()); }
    Text GetPluginName(int index) const { return plugins_.at(index); }
    bool IsLauncher(TextView launcher) const;
    bool IsTovanLauncher(TextView launcher) const;
    Text GetLauncherSkinPath(TextView launcher) const;
    Text GetLauncherShellExecute(TextView launcher, TextView task) const;
    Text GetLauncherCommandLine(TextView launcher, TextView task) const;
    Text GetLauncherLaunchByExtension(TextView launcher, TextView task) const;
    Text GetLauncherProcess(TextView launcher, TextView task) const;
    Text GetLauncherWorkingFolder(TextView launcher, TextView task) const;
    bool GetLauncherHideTask(TextView launcher, TextView task) const;
    bool GetLauncherMinimizeAtLaunch(TextView launcher, TextView task) const;
    bool GetLauncherRestoreAtClose(TextView launcher, TextView task) const;

    /// Read when first asked for: their icons need the desktop, which not every start has.
    const ExternalApps& GetExternalApps() const;

    // The product
    static Text GetBrandName() { return u"Zembo"; }
    static constexpr int GetMaxRunningTasks() { return 3; }
    Text GetProductName() const { return product_.text(u"Name", kBuiltInName); }
    Text GetFullProductName() const { return product_.text(u"FullName", kBuiltInName); }
    /// Its version.
    Text GetStoredText() const { return product_.text(u"Version", u"3.0.x"); }
    bool GetDisableMiniAudioPlayer() const { return product_.flag(u"DisableMiniAudioPlayer"); }
    bool GetLabelerPriority() const { return product_.flag(u"LabelerPriority"); }
    bool GetOfflineWelcome() const { return product_.flag(u"OfflineWelcome"); }
    bool GetDisableResourceTask() const { return product_.flag(u"DisableResourceTask"); }
    bool GetDisableWebLinks() const { return product_.flag(u"DisableWebLinks"); }
    bool GetShowCDLookupOptions() const { return product_.flag(u"ShowCDLookupOptions", true); }
    bool GetAudioCDLookupDefault() const { return product_.flag(u"AudioCDLookupDefault", true); }
    /// One of the engine's DDT_ values.
    int GetDriveDescriptionType() const;
    /// Where web links lead, without a slash at its end.
    Text webSite() const { return product_.text(u"WebSite", u"https://www.zembo.example"); }

    // Places
    static Text GetSharedHelpFolder();
    static Text GetSharedTutorialFolder();
    static Text GetTutorialIntroPath();
    static Text GetMediaGuidePath();
    static Text GetSupportFolder();
    static Text GetAppIconPath();
    /// A page of "Html" in the user's language.
    Text localPage(TextView name) const;
    Text GetOfflineErrorPagePath() const { return localPage(u"err_not_connected.htm"); }
    Text GetWelcomeOfflineErrorPagePath() const {
        return localPage(u"welcome_err_not_connected.htm");
    }
    Text GetSupportLink() const;

  private:
    static constexpr TextView kBuiltInName = u"Mavelin";

    static std::vector<Text> ReadPluginList();
    static int speed(TextView drive, TextView name);
    static void setSpeed(TextView drive, TextView name, int value);

    std::vector<Text> plugins_;
    Product product_;
    mutable std::optional<ExternalApps> externalApps_;
};

}  // namespace tovan::launcher
