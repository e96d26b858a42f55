#pragma once

#include <string_view>

namespace tovan {

/// Old files do not tell in which code page of Windows their text is. Where most of its words only
/// make sense in the Cyrillic or the Greek alphabet, it is theirs ("CP1251", "CP1253"); else it is
/// the Western one ("CP1252"), in whose words accents stand among plain letters.
const char* guessCodePage(std::string_view text);

}  // namespace tovan
