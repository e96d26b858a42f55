#pragma once

#include "plugins/framework/far_east_text.h"
#include "plugins/framework/files.h"
#include "plugins/framework/plugin_host.h"

/// What the user can set, with the defaults: `host.get(setting::kNormalizeTracks)`.
namespace tovan::brantor::setting {

using plugin::PluginSetting;

// Audio CDs
inline constexpr PluginSetting<bool> kWarnAudioCDClosed{u"WarnAudioCDClosed", true};
inline constexpr PluginSetting<bool> kNormalizeTracks{u"NormalizeTracks", false};
/// In percent.
inline constexpr PluginSetting<LONG> kNormalizeLevel{u"NormalizeLevel", 90};
inline constexpr PluginSetting<bool> kPreEmphasis{u"ReduceBackgroundNoise", false};
/// Whether CD-Text is written in its double-byte form.
inline PluginSetting<bool> useDbcs() {
    const bool isFarEast = plugin::IsFarEastUserLanguage();
    return {.name = u"UseDBCS", .fallback = isFarEast, .ofUser = isFarEast};
}

// Quick find
inline constexpr PluginSetting<bool> kHideShortFiles{u"EnableHideFiles", true};
/// In seconds.
inline constexpr PluginSetting<LONG> kHideFileLength{u"HideFileLength", 10};
inline constexpr PluginSetting<bool> kScanLocalDrives{u"ScanLocalDrives", true};
inline constexpr PluginSetting<bool> kUseMediaManager{u"UseMediaManager", false};
inline PluginSetting<std::u16string> selectedScanPath() {
    return {u"SelectedScanPath", plugin::GetSpecialFolderPath(CSIDL_PERSONAL)};
}

// Converting; see also EncoderSettings
/// Anything but 0 gives every artist and album a folder.
inline constexpr PluginSetting<LONG> kArtistAlbum{u"ArtistAlbum", 1};
inline const PluginSetting<std::u16string> kLastUsedPath{u"LastUsedPath"};

}  // namespace tovan::brantor::setting
