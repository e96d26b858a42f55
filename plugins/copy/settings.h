#pragma once

#include "plugins/framework/plugin_host.h"

/// What the user can set, with the defaults: `host.get(setting::kStagedCopy)`.
namespace tovan::caddeck::setting {

using plugin::PluginSetting;

/// Through the hard disk also where there are two drives.
inline constexpr PluginSetting<bool> kStagedCopy{u"StagedCopy", false};
inline constexpr PluginSetting<bool> kRawCopy{u"RawCopy", false};
inline PluginSetting<bool> verifyData(const plugin::PluginHost& host) {
    return {u"VerifyData", host.product(u"CopyVerify") == u"1"};
}

inline constexpr PluginSetting<bool> kSpanMainTitle{u"SpanMainTitle", false};
inline const PluginSetting<std::u16string> kMainTitleLanguage{u"MainTitleLang"};

/// The folder in which an image was last chosen or saved.
inline const PluginSetting<std::u16string> kImageFolder{u"SaveImagePath"};
/// The folder in which one was last to be saved.
inline const PluginSetting<std::u16string> kTargetFolder{u"ImageTargetFolder"};

/// The images that were last chosen as originals.
inline const PluginSetting<std::u16string> kCopiedImage{u"CopiedImage"};
inline const PluginSetting<std::u16string> kSavedImage{u"SavedImage"};

}  // namespace tovan::caddeck::setting
