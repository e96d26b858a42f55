/*
 * Turns a font definition of the skin into a platform font. The constructor reads size and style,
 * then SetFaceName() builds the font from them, and later calls swap only the face. The language
 * is asked for at each build and decides the character set and a small correction of the size.
 */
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
constexpr int kBold = 700;
constexpr BYTE kProofQuality = 2;
constexpr BYTE kNaturalQuality = 6;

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

/// A language id has the language in its low bits, and the region above them.
constexpr int kLanguageBits = 10;
constexpr int kChinese = 4;
/// Taiwan, Hong Kong, Macau
constexpr int kTraditionalRegions[] = {1, 3, 5};

struct LanguageCharset {
    int language;
    Charset charset;
};

constexpr LanguageCharset kCharsets[] = {
    {kChinese, kSimplifiedChinese},
    {8, kGreek},
    {17, kJapanese},
    {18, kKorean},
    {25, kRussian},
    {30, kThai},
    {31, kTurkish},
};

}  // namespace

FontElement::FontElement(const XMLNode& definition) : SkinElement(definition) {
    const XMLAttributeParser attributes(definition);
    size_ = std::min(attributes.GetInt(u"fontSize"), kLargestSize);
    bold_ = attributes.GetBool(u"bold");
    italic_ = attributes.GetBool(u"italic");
    underline_ = attributes.GetBool(u"underline");
    antiAlias_ = attributes.GetBool(u"antiAlias", true);
    // Undoes the screen's enlargement: at 144 dpi a size of 20 becomes 13, which is 26 pixels
    // high, close to the 27 of size 20 at 96 dpi.
    if (attributes.GetBool(u"ignoreLargeFont") && textResolution() > kLargeResolution) {
        size_ = size_ * kNormalResolution / textResolution();
    }
    // Has to come last, as the font is built from the members set above.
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
    // A negative height means that of the letters without the line's inner leading: 12 points at
    // 96 dpi give -16. Sets below the Japanese one, and symbols, ask for any character set, so
    // that the face decides.
    return Font(LOGFONT{
        .height = -static_cast<LONG>(std::lround(points * textResolution() / 72.0)),
        .weight = bold_ ? kBold : 0,
        .italic = italic_,
        .underline = underline_,
        .charset = charset < kJapanese || isSymbols ? BYTE{kAny} : charset,
        .quality = antiAlias_ ? kNaturalQuality : kProofQuality,
        .face = std::u16string(face),
    });
}

// 1028 splits into language 4 and region 1, hence traditional Chinese; 2052 has region 2 and gets
// the simplified set from the table. The regions must be checked first, as the table knows only
// the language. Languages not listed get kAnsi.
BYTE GetCharsetForLanguage(int languageId) {
    const int language = languageId & ((1 << kLanguageBits) - 1);
    const int region = languageId >> kLanguageBits;
    if (language == kChinese && std::ranges::count(kTraditionalRegions, region)) {
        return kTraditionalChinese;
    }
    const auto* found = std::ranges::find(kCharsets, language, &LanguageCharset::language);
    return found == std::end(kCharsets) ? kAnsi : found->charset;
}

}  // namespace tovan::launcher
