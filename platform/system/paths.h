#pragma once

#include <string>
#include <string_view>

/// The border between the suite's paths and the host's. Text that comes from outside (command line,
/// drop, clipboard, a library) is translated once, here, and everything inside uses the result.
namespace tovan {

/// "C:\home\ann\a.flac" for "/home/ann/a.flac". Every host file has exactly one such name;
/// characters that it could not hold are translated so that toHostPath() brings them back.
std::u16string fromHostPath(std::string_view path);

/// The host's name of a file or folder. What exists is found without regard to case; the rest of
/// the path is taken as it stands. Empty for a drive that does not exist.
std::string toHostPath(std::u16string_view path);

}  // namespace tovan
