#pragma once

#include <string>
#include <string_view>

/// Who uses the machine, and what is said about both outside the suite.
namespace tovan {

std::u16string GetUserName();

/// Puts the values of the environment in place of "%NAME%", with paths as the suite writes them.
/// What is not set stays as it stands.
std::u16string ExpandEnvironmentStrings(std::u16string_view text);

/// Whether the machine has a connection beyond itself. The user's setting "Online" below
/// "SOFTWARE\Tovan\Network" decides it where it is set: 0 for no, 1 for yes.
bool InternetGetConnectedState();

}  // namespace tovan
