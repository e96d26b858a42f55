#pragma once

#include "platform/system/modules.h"

/// The templates in dialogs.xml, and the texts that only dialogs use. The ids of a template's
/// controls stand with the class that shows it.
namespace tovan::launcher {

/// Where dialogs come from: `CDialogImpl(languageLibrary(), dialog::kAbout)`. That of the running
/// launcher; without one, the English library if it is loaded.
HMODULE languageLibrary();

namespace dialog {

inline constexpr int kOptions = 1;
inline constexpr int kGeneralOptions = 2;
inline constexpr int kAdvancedOptions = 3;
inline constexpr int kFileList = 9;
inline constexpr int kErase = 1113;
inline constexpr int kAbout = 1129;
inline constexpr int kDiscMatches = 1302;
inline constexpr int kSubmitDisc = 1304;
inline constexpr int kInternetOptions = 9020;
inline constexpr int kFileReplace = 40012;
inline constexpr int kOpenSave = 41600;
inline constexpr int kNewFolder = 41601;

}  // namespace dialog

namespace text {

// The open, save and folder dialog
inline constexpr int kChooseFolderTitle = 41600;
inline constexpr int kButtonChoose = 41601;
inline constexpr int kPlaceHome = 41603;
inline constexpr int kPlaceComputer = 41604;
inline constexpr int kFolderLoading = 41605;
inline constexpr int kFolderEmpty = 41606;
inline constexpr int kFolderWithoutMatch = 41607;
inline constexpr int kFolderWithoutFolders = 41612;
inline constexpr int kFolderUnreadable = 41608;
inline constexpr int kNoSuchFile = 41609;
inline constexpr int kNoSuchFolder = 41610;
inline constexpr int kFolderNotMade = 41611;

// Options
inline constexpr int kFastestSpeed = 41620;
inline constexpr int kSubmissionFailed = 41621;
inline constexpr int kOptionsNotSaved = 41622;

inline constexpr int kCreditsHeading = 41630;
/// Lines of "role|name".
inline constexpr int kCredits = 41631;

}  // namespace text
}  // namespace tovan::launcher
