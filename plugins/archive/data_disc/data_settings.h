#pragma once

#include "plugins/archive/settings.h"

/// The user's settings of the data disc task.
namespace tovan::ferrow::setting {

inline constexpr Setting<bool> kCloseDVD{u"CloseDVD"};
/// Of a CD: 0 track at once and left open, 1 track at once and closed, 2 disc at once.
inline constexpr Setting<LONG> kRecordType{u"RecordType"};
/// Of a CD: 0 mode 1, 1 mode 2 XA.
inline constexpr Setting<LONG> kRecordMode{u"RecordMode"};
inline constexpr Setting<bool> kSpanDiscs{u"SpanDiscs"};
inline const Setting<std::u16string> kLastAddFilePath{u"LastAddFilePath"};

inline constexpr Setting<bool> kAppendDiscs{u"AppendDiscs"};
inline constexpr Setting<bool> kAppendDiscsDontAskAgain{u"AppendDiscsDontAskAgain"};
inline constexpr Setting<bool> kShowDVDAppendWarning{u"ShowDVDAppendWarning", true};

inline const Setting<std::u16string> kImagePath{u"ImagePath"};
/// Of the dialog that saves an image.
inline constexpr Setting<LONG> kFilterIndex{u"FilterIndex", 1};
/// The image file that the user has agreed to replace.
inline const Setting<std::u16string> kSelectedGiPath{u"SelectedGiPath"};
inline constexpr Setting<bool> kOverwriteSelectedGiPath{u"OverwriteSelectedGiPath"};

/// Where discs are images: the one that was recorded or continued last.
inline const Setting<std::u16string> kOwnDisc{u"OwnDataDisc"};

/// 1 the floppy, 2 an image file.
inline constexpr Setting<LONG> kBootImageSource{u"BootImageSource", 1};
inline const Setting<std::u16string> kBootImagePath{u"BootImagePath"};
/// A device or an image file.
inline const Setting<std::u16string> kFloppyDevice{u"FloppyDevice", u"/dev/fd0"};

}  // namespace tovan::ferrow::setting
