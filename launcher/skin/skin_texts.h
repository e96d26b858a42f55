#pragma once

#include <map>
#include <optional>
#include <string>

#include "launcher/skin/xml_file.h"

namespace tovan::launcher {

/// Texts by their keys.
using SkinTexts = std::map<std::u16string, std::u16string, std::less<>>;

/// The texts that a skin package has for a language; those that are missing there are English.
/// Nothing when it has no texts for the language at all.
///
/// The languages are numbered: Chinese (simplified, traditional), English, French, German, Italian,
/// Japanese, Spanish, Korean, Portuguese (Brazil), Dutch, Swedish, Thai, Portuguese, Danish,
/// Finnish, Norwegian, Turkish, Arabic, Czech, Hebrew, Hungarian, Polish, Russian, Greek.
std::optional<SkinTexts> readSkinTexts(const ref_ptr<ZipFile>& package,
                                       const std::u16string& folder, int languageIndex);

}  // namespace tovan::launcher
