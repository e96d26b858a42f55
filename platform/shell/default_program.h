#pragma once

#include <string>
#include <string_view>

namespace tovan {

/// The command with which the user's desktop opens files of a kind, such as ".txt", to which a file
/// has to be added; empty when there is none. Follows freedesktop.org's specifications of MIME
/// applications and desktop entries.
std::u16string defaultProgramOf(std::u16string_view extension);

}  // namespace tovan
