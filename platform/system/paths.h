#pragma once

#include <string>
#include <string_view>

/// The border between the suite's paths and the host's. Text that comes from outside (command line,
/// drop, clipboard, a library) is translated once, here, and everything inside uses the result.
namespace tovan {

/// "C:\home\ann\a.flac" for "/home/ann/a.flac". Every host file has exactly one such name; files of
/// a volume with a letter of its own have that letter. A relative path counts from the current
/// folder.
std::u16string fromHostPath(std::string_view path);

/// The host's name of a file or folder, which need not exist: names keep the case in which they are
/// written. No disk is asked, as it may sleep or be far away. Empty for a drive that does not exist
/// or holds nothing, with the reason in GetLastError().
std::string toHostPath(std::u16string_view path);
/// The same for who is about to use the file: what exists is found by its nameKey(), an exact match
/// first.
std::string findHostPath(std::u16string_view path);

/// One name of a path. The host allows nearly every byte in it, a path of the suite does not:
/// backslashes, wildcards, colons and so on become characters that look alike, and toHostName()
/// brings the very same bytes back.
std::u16string fromHostName(std::string_view name);
std::string toHostName(std::u16string_view name);

}  // namespace tovan
