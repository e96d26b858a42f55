#include "plugins/framework/far_east_text.h"

#include <algorithm>
#include <utility>

#include "platform/base/locale.h"

namespace tovan::plugin {
namespace {

enum Language : WORD { kChinese = 0x04, kJapanese = 0x11, kKorean = 0x12, kThai = 0x1E };

/// Blocks of Unicode, first and last code unit.
constexpr std::pair<char16_t, char16_t> kFarEastLetters[] = {
    {0x0E00, 0x0E7F},  // Thai
    {0x1100, 0x11FF},  // Hangul Jamo
    {0x2E80, 0x9FFF},  // radicals, kana, Bopomofo, ideographs
    {0xAC00, 0xD7FF},  // Hangul syllables
    {0xD840, 0xD8BF},  // the high surrogates of the ideographs in planes 2 and 3
    {0xF900, 0xFAFF},  // compatibility ideographs
    {0xFF00, 0xFFEF},  // half-width and full-width forms
};

}  // namespace

bool IsFarEastUserLanguage() {
    const WORD language = PRIMARYLANGID(GetUserDefaultLangID());
    return language == kChinese || language == kJapanese || language == kKorean ||
           language == kThai;
}

bool IsUserLanguageInDoubleByteCDText() {
    const WORD language = PRIMARYLANGID(GetUserDefaultLangID());
    return language == kChinese || language == kJapanese;
}

bool HasDBCSLeadByte(std::u16string_view text) {
    return std::ranges::any_of(text, [](char16_t letter) {
        return std::ranges::any_of(kFarEastLetters, [&](const auto& block) {
            return letter >= block.first && letter <= block.second;
        });
    });
}

}  // namespace tovan::plugin
