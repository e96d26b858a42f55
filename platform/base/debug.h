#pragma once

#include <string_view>

/// Where programmers look: the terminal that the program was started from.
namespace tovan {

/// Writes the text to standard error as it is.
void OutputDebugString(std::u16string_view text);
/// From here on standard output shows every text at once.
void AllocConsole();

}  // namespace tovan
