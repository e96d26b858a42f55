#pragma once

#include <string_view>

/// Chinese, Japanese, Korean and Thai, for which CD-Text has blocks of their own.
namespace tovan::plugin {

bool IsFarEastUserLanguage();
/// Whether the text has a letter that single-byte CD-Text cannot hold.
bool HasDBCSLeadByte(std::u16string_view text);

}  // namespace tovan::plugin
