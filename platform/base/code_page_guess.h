#pragma once

#include <string_view>
#include <vector>

/// Old files do not tell in which encoding their text is. It shows in its words: they only make
/// sense in some. Among those, the code page of the user's language comes before the Western one.
namespace tovan {

/// The encodings in which the text may be, the likeliest first.
std::vector<const char*> likelyEncodings(std::string_view text);

/// That of texts which call themselves Latin-1, as tags do whatever they are in: UTF-8, the code
/// page of the user's language if they only make sense there, or else "CP1252".
const char* encodingOfLatin1(std::string_view texts);

}  // namespace tovan
