#pragma once

#include <string>
#include <string_view>

/// The ways out of the launcher: to the maker's web site and to other programs.
namespace tovan::launcher {

/// Opens a path or an address with the program for it. The user is told when there is none, also
/// when the desktop finds that only after a while.
void ShellOpen(std::u16string_view pathOrUrl);
void tellNoProgram();
/// ShellOpen(), in a product that has web links.
void openWebLink(std::u16string_view address);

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
