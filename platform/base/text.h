#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

/// Text inside the suite is UTF-16. Narrow text exists only where bytes cross a border: host files,
/// libraries, old file formats.
namespace tovan {

/// Between UTF-16 and UTF-8. Broken input becomes the replacement character, never an error.
std::u16string fromUtf8(std::string_view text);
std::string toUtf8(std::u16string_view text);
/// Whether none of it is broken.
bool isUtf8(std::string_view text);

/// As lists are sorted, by the user's language and "2" before "10": negative, 0 or positive.
int lstrcmp(std::u16string_view a, std::u16string_view b);
/// The same without regard to case or to zeros before a number.
int lstrcmpi(std::u16string_view a, std::u16string_view b);
/// Whether the texts are the same but for the case of their letters, in every language alike: for
/// names of classes, keys and files.
bool equalIgnoringCase(std::u16string_view a, std::u16string_view b);
/// One form for all texts that equalIgnoringCase() takes for the same, so that it also serves as
/// the key of such a name.
std::u16string toLower(std::u16string_view text);
std::u16string toUpper(std::u16string_view text);

bool isSpace(char16_t c);
std::u16string_view trim(std::u16string_view text);
bool startsWithIgnoringCase(std::u16string_view text, std::u16string_view prefix);
/// The pieces between any of the separators; empty ones are left out.
std::vector<std::u16string_view> split(std::u16string_view text, std::u16string_view separators);
/// The other way round; empty ones are left out here too.
std::u16string joined(const std::vector<std::u16string>& texts, std::u16string_view separator);

/// The number that the text begins with, after white space; 0 when there is none. Base 0 reads
/// "0x" as hexadecimal and a leading "0" as octal. Clamped to 32 bits.
LONG wcstol(std::u16string_view text, int base = 10);
/// The whole text as a number, or nothing.
std::optional<LONG> parseNumber(std::u16string_view text, int base = 10);

}  // namespace tovan
