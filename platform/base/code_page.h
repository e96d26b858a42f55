#pragma once

#include <string>
#include <string_view>

/// Narrow text where it crosses the program's borders: job files, scripts, drag data.
namespace tovan {

/// UTF-8, so that no character of a file name gets lost on its way.
std::string toAnsi(std::u16string_view text);
/// Text that is not UTF-8 throughout comes from old files of Windows (guessCodePage()). Bytes that
/// stand for nothing become the replacement character, as does a truncated one at the end.
std::u16string fromAnsi(std::string_view text);

/// To and from a named encoding ("ISO-8859-1", "CP932"). What it lacks, and bytes that stand for
/// nothing, become "?"; so does everything when the host does not know the encoding.
std::string toEncoding(std::u16string_view text, const char* encoding);
std::u16string fromEncoding(std::string_view text, const char* encoding);

/// Reads text in a named encoding ("UTF-8", "windows-1252") up to the first bytes that do not
/// belong to it, and takes what it has read off the front. An unknown encoding leaves everything
/// there.
std::u16string decodeText(std::string_view& text, const char* encoding);

}  // namespace tovan
