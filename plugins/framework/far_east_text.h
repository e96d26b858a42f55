#pragma once

#include <string_view>

/// Chinese, Japanese, Korean and Thai, for which CD-Text has blocks of their own.
namespace tovan::plugin {

bool IsFarEastUserLanguage();
/// The double-byte block of CD-Text is in MS-JIS, which lacks Hangul and Thai.
bool IsUserLanguageInDoubleByteCDText();
/// Whether the text has a letter that single-byte CD-Text cannot hold.
bool HasDBCSLeadByte(std::u16string_view text);

}  // namespace tovan::plugin
