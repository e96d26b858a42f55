#pragma once

#include "plugins/framework/plugin_host.h"

/// The user's settings that backups and data discs share.
namespace tovan::ferrow::setting {

using plugin::PluginSetting;

/// ScanFlagType: in which folders the files stand that a scan has found.
inline constexpr PluginSetting<LONG> kArchiveFileOption{u"ArchiveFileOption"};
inline constexpr PluginSetting<bool> kRememberSelections{u"RememberSelections", true};
/// Whether an external drive gets the files that start the launcher.
inline constexpr PluginSetting<bool> kProfileMedia{u"ProfileMedia"};
/// Discs are compared with their files until the user or the product says otherwise.
inline PluginSetting<bool> dataVerify(const plugin::PluginHost& host) {
    return {u"DataVerify", host.product(u"DataVerify") != u"0"};
}
/// ".abc,.def,"
inline const PluginSetting<std::u16string> kCustomExtensions{u"CustomExtensions"};
/// The source of the backup that runs by hand. Found at the start, it is of one that never ended.
inline const PluginSetting<std::u16string> kRunUnderWay{u"RunUnderWay"};
/// "3,7,": the schedules that are due, also while they run, and after a failure of which nobody has
/// read yet.
inline const PluginSetting<std::u16string> kDueSchedules{u"DueSchedules"};

inline const PluginSetting<std::u16string> kPublisher{u"Publisher"};
inline const PluginSetting<std::u16string> kPreparer{u"Preparer"};
inline const PluginSetting<std::u16string> kAppID{u"AppID"};
inline constexpr PluginSetting<bool> kMasterDate{u"MasterDate"};
/// Of a CD: 0 ISO 9660 and Joliet, 1 also UDF, 2 ISO 9660 alone.
inline constexpr PluginSetting<LONG> kFileSystem{u"FileSystem"};

}  // namespace tovan::ferrow::setting
