#include "launcher/skin/font_element.h"

#include <algorithm>
#include <cmath>

#include "launcher/skin/skin_app.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/drawing/scale.h"

namespace tovan::launcher {
namespace {

constexpr int kLargestSize = 500;
constexpr int kNormalResolution = 96;
constexpr int kLargeResolution = 110;

enum Charset : BYTE {
    kAnsi = 0,
    kAny = 1,
    kJapanese = 128,
    kKorean = 129,
    kSimplifiedChinese = 134,
    kTraditionalChinese = 136,
    kGreek = 161,
    kTurkish = 162,
    kRussian = 204,
    kThai = 222,
};

}  // namespace

FontElement::FontElement(const XMLNode& definition) : SkinElement(definition) {
    const XMLAttributeParser attributes(definition);
    size_ = std::min(attributes.GetInt(u"fontSize"), kLargestSize);
    bold_ = attributes.GetBool(u"bold");
    italic_ = attributes.GetBool(u"italic");
    underline_ = attributes.GetBool(u"underline");
    antiAlias_ = attributes.GetBool(u"antiAlias", true);
    if (attributes.GetBool(u"ignoreLargeFont") && textResolution() > kLargeResolution) {
        size_ = size_ * kNormalResolution / textResolution();
    }
    SetFaceName(attributes.GetString(u"fontName"));
}

void FontElement::SetFaceName(std::u16string_view face) {
    font_ = CreateGdiFont(face);
}

Font FontElement::CreateGdiFont(std::u16string_view face) const {
    const BYTE charset = GetCharsetForLanguage(GetSkinApp().GetFontLanguageId());
    // These letters look larger than Latin ones of the same size.
    const bool looksLarger = charset == kJapanese || charset == kKorean;
    const int points = looksLarger ? size_ - 1 : size_;
    if (points <= 0 || face.empty()) return {};
    const bool isSymbols = face == u"Wingdings";
    return Font(LOGFONT{
        .height = -static_cast<LONG>(std::lround(points * textResolution() / 72.0)),
        .weight = bold_ ? 700 : 0,
        .italic = italic_,
        .underline = underline_,
        .charset = charset < kJapanese || isSymbols ? BYTE{kAny} : charset,
        .quality = static_cast<BYTE>(antiAlias_ ? 6 : 2),
        .face = std::u16string(face),
    });
}

BYTE GetCharsetForLanguage(int languageId) {
    const int language = languageId & 0x3FF;
    const int region = languageId >> 10;
    switch (language) {
        case 4:
            return region == 1 || region == 3 || region == 5 ? kTraditionalChinese
                                                             : kSimplifiedChinese;
        case 8:
            return kGreek;
        case 17:
            return kJapanese;
        case 18:
            return kKorean;
        case 25:
            return kRussian;
        case 30:
            return kThai;
        case 31:
            return kTurkish;
        default:
            return kAnsi;
    }
}

}  // namespace tovan::launcher
