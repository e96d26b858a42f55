#pragma once

#include <string>
#include <string_view>

namespace tovan {

/// Composes a text (NFC) and spells what Latin-1 lacks with what it has: "Lódz" for "Łódź",
/// "Doroga" for "Дорога". What has no such spelling stays as it is.
std::u16string transliterateToLatin1(std::u16string_view text);

}  // namespace tovan
