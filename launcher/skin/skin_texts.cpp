/*
 * Collects a skin's texts from up to two XML entries of its package, such as text_fr.xml and then
 * text.xml. A key keeps the text it got first, so text.xml only fills the gaps that the language's
 * file leaves. Read the other way round, English would win wherever both have a key. Either file
 * being unreadable makes the whole result empty.
 */
#include "launcher/skin/skin_texts.h"

#include "launcher/skin/skin_limits.h"

#include <array>

namespace tovan::launcher {
namespace {

constexpr std::array<std::u16string_view, 25> kSuffixes = {
    u"_cs", u"_ct", u"",    u"_fr", u"_ge", u"_it", u"_ja", u"_sp", u"_ko",
    u"_pb", u"_dt", u"_sv", u"_th", u"_pt", u"_da", u"_fi", u"_no", u"_tr",
    u"_ar", u"_cz", u"_he", u"_hu", u"_pl", u"_ru", u"_gr"};

std::u16string_view suffixOf(int languageIndex) {
    // A negative index becomes a huge one in the cast, so one comparison catches both ends. Such
    // an index reads text.xml alone, as English does.
    const auto index = static_cast<std::size_t>(languageIndex);
    return index < kSuffixes.size() ? kSuffixes[index] : u"";
}

/// Line breaks are written as "\r\n".
std::u16string withLineBreaks(std::u16string text) {
    constexpr std::u16string_view kWritten = u"\\r\\n";
    // Going on by 2 steps over the break just put in.
    for (std::size_t at = 0; (at = text.find(kWritten, at)) != text.npos; at += 2) {
        text.replace(at, kWritten.size(), u"\r\n");
    }
    return text;
}

/// Adds the texts that have no key yet; false when the file cannot be read.
bool addTexts(XMLFile file, std::u16string_view suffix, SkinTexts& texts) {
    if (!file.Load(u"text" + std::u16string(suffix) + u".xml")) return false;
    for (const XMLNode& text : file.GetDocument().selectNodes(u"/strings/*")) {
        const std::u16string written = text.attribute(u"string").value_or(std::u16string());
        // The limit counts characters as written, four for a break.
        texts.try_emplace(text.name(), withLineBreaks(written.substr(0, skin_limit::kTextLength)));
    }
    return true;
}

}  // namespace

std::optional<SkinTexts> readSkinTexts(const ref_ptr<ZipFile>& package,
                                       const std::u16string& folder, int languageIndex) {
    const XMLFile file(package, folder);
    const std::u16string_view suffix = suffixOf(languageIndex);
    SkinTexts texts;
    if (!suffix.empty() && !addTexts(file, suffix, texts)) return std::nullopt;
    if (!addTexts(file, {}, texts)) return std::nullopt;
    return texts;
}

}  // namespace tovan::launcher
