#pragma once

#include <string>
#include <string_view>

namespace tovan {

/// Composes a text (NFC) and spells what Latin-1 lacks with what it has, so that people can read it
/// out: "Lódz" for "Łódź", "Shchuka" for "Щука". What has no such spelling stays as it is.
std::u16string transliterateToLatin1(std::u16string_view text);
/// The same with ASCII alone: "Cafe" for "Café".
std::u16string transliterateToAscii(std::u16string_view text);
/// Whether people see that Latin-1 lacks some of the letters. Quotes and dashes of another shape
/// disturb nobody.
bool isRespelledInLatin1(std::u16string_view text);
/// Whether it has letters of another alphabet, which are more than Latin ones with an accent lost.
bool hasOtherAlphabet(std::u16string_view text);

}  // namespace tovan
