#pragma once

#include "plugins/archive/settings.h"

/// The user's settings of the data disc task.
namespace tovan::ferrow::setting {

inline constexpr PluginSetting<bool> kCloseDVD{u"CloseDVD"};
/// Of a CD: 0 track at once and left open, 1 track at once and closed, 2 disc at once.
inline constexpr PluginSetting<LONG> kRecordType{u"RecordType"};
/// Of a CD: 0 mode 1, 1 mode 2 XA.
inline constexpr PluginSetting<LONG> kRecordMode{u"RecordMode"};
inline constexpr PluginSetting<bool> kSpanDiscs{u"SpanDiscs"};
inline const PluginSetting<std::u16string> kLastAddFilePath{u"LastAddFilePath"};

inline constexpr PluginSetting<bool> kAppendDiscs{u"AppendDiscs"};
inline constexpr PluginSetting<bool> kAppendDiscsDontAskAgain{u"AppendDiscsDontAskAgain"};
inline constexpr PluginSetting<bool> kShowDVDAppendWarning{u"ShowDVDAppendWarning", true};

inline const PluginSetting<std::u16string> kImagePath{u"ImagePath"};
/// Of the dialog that saves an image.
inline constexpr PluginSetting<LONG> kFilterIndex{u"FilterIndex", 1};
/// The image file that the user has agreed to replace.
inline const PluginSetting<std::u16string> kSelectedGiPath{u"SelectedGiPath"};
inline constexpr PluginSetting<bool> kOverwriteSelectedGiPath{u"OverwriteSelectedGiPath"};

/// 1 the floppy, 2 an image file.
inline constexpr PluginSetting<LONG> kBootImageSource{u"BootImageSource", 1};
inline const PluginSetting<std::u16string> kBootImagePath{u"BootImagePath"};
/// A device or an image file.
inline const PluginSetting<std::u16string> kFloppyDevice{u"FloppyDevice", u"/dev/fd0"};

}  // namespace tovan::ferrow::setting
