#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

/// Narrow text where it crosses the program's borders: old playlists, job files, scripts, drag
/// data.
namespace tovan {

inline constexpr UINT CP_UTF8 = 65001;

/// The code page of narrow text in the whole process. UTF-8 unless set otherwise, so that no
/// character of a file name gets lost on its way.
UINT GetACP();
/// Chooses UTF-8, Western European (1252) or Japanese (932); false for any other page.
bool setAnsiCodePage(UINT page);

/// Characters that the page lacks become "?".
std::string toAnsi(std::u16string_view text);
/// Bytes that stand for nothing become the replacement character. With UTF-8 as the page, a text
/// that begins as something else is taken for Windows-1252: old files come from there.
std::u16string fromAnsi(std::string_view text);

/// Whether some characters of the page take two bytes.
bool isDoubleByteCodePage();
/// Whether the byte begins one of those.
bool IsDBCSLeadByte(BYTE byte);

/// To and from a named encoding ("ISO-8859-1", "CP932"). What it lacks, and bytes that stand for
/// nothing, become "?"; so does everything when the host does not know the encoding.
std::string toEncoding(std::u16string_view text, const char* encoding);
std::u16string fromEncoding(std::string_view text, const char* encoding);

/// Reads text in a named encoding ("UTF-8", "windows-1252") up to the first bytes that do not
/// belong to it, and takes what it has read off the front. An unknown encoding leaves everything
/// there.
std::u16string decodeText(std::string_view& text, const char* encoding);

}  // namespace tovan
