#pragma once

#include <functional>
#include <string>
#include <string_view>

/// Narrow text where it crosses the program's borders: job files, scripts, drag data.
namespace tovan {

/// UTF-8, so that no character of a file name gets lost on its way.
std::string toAnsi(std::u16string_view text);

/// How many of the files that a text names do not exist, if that is how it reads.
using MissingNames = std::function<std::size_t(std::u16string_view text)>;
/// Text of any file, as its byte order mark tells, or else as UTF-8. Lines that are not UTF-8 come
/// from old programs, and all of them are in one encoding: the one in which the files exist that
/// they name, or else the likeliest (likelyEncodings()). Bytes that stand for nothing become the
/// replacement character, as does a truncated one at the end.
std::u16string fromAnsi(std::string_view text, const MissingNames& missingNames = {});

/// Reads a text anew that calls itself Latin-1, in the encoding that it and the others of its file
/// speak for (encodingOfLatin1()).
std::u16string rereadLatin1(std::u16string_view text, std::u16string_view others);

/// To and from a named encoding ("ISO-8859-1", "CP932"). What it lacks, and bytes that stand for
/// nothing, become a substitute; so does everything when the host does not know the encoding.
std::string toEncoding(std::u16string_view text, const char* encoding);
std::u16string fromEncoding(std::string_view text, const char* encoding,
                            char16_t substitute = u'?');

/// Reads text in a named encoding ("UTF-8", "windows-1252") up to the first bytes that do not
/// belong to it, and takes what it has read off the front. An unknown encoding leaves everything
/// there.
std::u16string decodeText(std::string_view& text, const char* encoding);

}  // namespace tovan
