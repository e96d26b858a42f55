#pragma once

/// The frames' resources in the language library, and the commands of the main menu.
namespace tovan::launcher::menu {

/// The menu, its accelerators and the icon of the frames' window class share this number.
inline constexpr int kMainFrame = 4;
/// For a product that brings no Icon.ico.
inline constexpr int kWindowIcon = 1000;

// Where the pop-ups stand in the menu bar.
inline constexpr int kFilePosition = 0;
inline constexpr int kToolsPosition = 2;
inline constexpr int kHelpPosition = 3;

/// Gives way to the pop-up of tasks.
inline constexpr int kNewProject = 1003;
inline constexpr int kOpen = 1004;
inline constexpr int kSave = 1005;
inline constexpr int kSaveAs = 1006;
inline constexpr int kExit = 1007;

/// Gives way to the pop-up of drives.
inline constexpr int kEject = 1011;
inline constexpr int kMediaLibrary = 168;
inline constexpr int kOptions = 1016;

inline constexpr int kMiniMode = 166;
inline constexpr int kToggleCategoryMode = 167;

inline constexpr int kHelp = 1020;
inline constexpr int kTutorial = 1021;
inline constexpr int kSupportFolder = 1023;
inline constexpr int kLabelsPage = 40010;
inline constexpr int kMediaGuide = 40019;
inline constexpr int kDiscLookupSite = 40027;
inline constexpr int kAbout = 40011;

}  // namespace tovan::launcher::menu
