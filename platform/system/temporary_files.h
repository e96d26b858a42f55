#pragma once

#include <string>
#include <string_view>

namespace tovan {

/// This process's own folder for temporary files, with a backslash at its end. What a killed one
/// has left there is removed when the next one asks for its own.
std::u16string GetTempPath();
/// Makes a new, empty file in the folder and returns its path: up to three characters of the
/// prefix, a hexadecimal number and ".tmp". Empty when that fails, with the reason in
/// GetLastError().
std::u16string GetTempFileName(std::u16string_view folder, std::u16string_view prefix);
/// Only trying tells: rights are not all that keeps files out of a folder.
bool canMakeFilesIn(std::u16string_view folder);

}  // namespace tovan
