#pragma once

#include <string>
#include <string_view>

/// The ways out of the launcher: to the help, to the maker's web site, to other programs.
namespace tovan::launcher {

/// A folder of web pages in Config::GetSharedHelpFolder().
inline constexpr std::u16string_view kMainHelpFile = u"OZTHome.chm";

// What nothing takes is told, also when the desktop finds that only after a while.

/// Opens a path or an address with the program for it.
void ShellOpen(std::u16string_view pathOrUrl);
/// The same, in a product that has web links.
void openWebLink(std::u16string_view address);
/// Shows "OZTHome.chm", one of its pages ("OZTHome.chm::/HM_helpcenter.html") or a topic of another
/// help file ("Audio.chm::/kt_audio_play_music.html").
void ShowHelpTopic(std::u16string_view topic);
/// The same for a page in Config::GetSharedTutorialFolder().
void ShowTutorial(std::u16string_view path);

/// The address for a kind of link, such as "Support". "Main" is the local welcome page in a product
/// that has OfflineWelcome.
std::u16string BuildRedirectURL(std::u16string_view linkType);
/// A page that navigates here asks for another try at going online.
std::u16string retryOnlineAddress();

/// The launcher asks for no other of the nine kinds.
inline constexpr int kMediaLibraryProgram = 8;
/// Empty when that program is not installed.
std::u16string GetCompanionProgramPath(int kind);

}  // namespace tovan::launcher
