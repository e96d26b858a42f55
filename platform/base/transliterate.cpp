/*
 * Spells text with the letters of Latin-1 or ASCII by means of ICU. A text that is not yet within
 * Latin-1 goes through one of several rule chains, chosen by telltale Cyrillic letters; the chains
 * are built together at the first need and then kept. ASCII is a further step on the Latin-1
 * result. The two tests for letters at the end tell callers how much a reader would notice.
 */
#include "platform/base/transliterate.h"

#include <unicode/normalizer2.h>
#include <unicode/translit.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>

#include <algorithm>
#include <array>
#include <memory>

namespace tovan {
namespace {

using icu::Transliterator;
using icu::UnicodeString;

/// Hebrew and Arabic leave most vowels out. Their long ones stand for the letters w and y where
/// those begin a syllable.
constexpr char16_t kHebrewAndArabic[] =
    uR"(
$start = [^[:L:][:M:]];
[\u0591-\u05C7] > ;
$start { [אע]ו > o; $start { [אע]י > i; [אע] > a;
וו > v; $start { ו > v; ו > o; $start { י > y; י > i;
$start { ב > b; ב > v; $start { כ > k; [כך] > kh; $start { פ > p; [פף] > f;
ה } $start > a; ה > h; ג > g; ד > d; ז > z; ח > ch; [טת] > t; ל > l; [מם] > m; [נן] > n; ס > s;
[צץ] > ts; ק > k; ר > r; ש > sh;

\u064E > a; \u0650 > i; \u064F > u; [\u064B-\u0652\u0640\u0670ء] > ;
$start { و > w; و } [اىةيی] > w; [وؤ] > u; $start { [يی] > y; [يی] } [اىةو] > y; [يیئإ] > i;
[اأآٱىةع] > a; ب > b; پ > p; [تط] > t; ث > th; ج > j; چ > ch; [حهھہ] > h; خ > kh; [دض] > d;
ذ > dh; ر > r; [زظ] > z; ژ > zh; [سص] > s; ش > sh; غ > gh; ف > f; ق > q; [كک] > k; گ > g;
ل > l; م > m; ن > n; ، > ','; ؛ > ';'; ؟ > '?';
)";

/// Letters of Azerbaijani and of African languages that are no others with an accent.
constexpr char16_t kOtherLatin[] =
    uR"(
Ə > A; ə > a; Ǝ > E; ǝ > e; Ɔ > O; ɔ > o; Ɣ > G; ɣ > g; Ʊ > U; ʊ > u; Ʒ > Z; ʒ > z;
)";

/// The spellings that passports and maps have. They differ where languages share an alphabet.
struct CyrillicLanguage {
    /// Which tell it from the others.
    std::u16string_view letters;
    // The ICU name of a transliterator, which makeTransliterator() puts into its rules.
    const char16_t* spelling;
};
// The first entry that fits is taken, and one without letters fits any text, so such an entry has
// to stand last.
constexpr CyrillicLanguage kCyrillicLanguages[] = {
    {u"іїєґІЇЄҐ", u"Ukrainian-Latin/BGN"},
    {u"ўЎ", u"Belarusian-Latin/BGN"},
    {u"ђјљњћџЂЈЉЊЋЏ", u"Serbian-Latin/BGN"},
    {u"", u"Russian-Latin/BGN"},
};

// The order of the steps matters. Composing first lets rules for single letters match. The
// Cyrillic spelling leaves primes for soft and hard signs, which are then removed. Greek, Hebrew,
// Arabic and some Latin letters get their own rules before Any-Latin takes what is left. The
// second NFC has to precede Latin-ASCII: that step sees only characters above U+00FF, so a
// composed é is kept, while a separate accent would be within its reach.
std::unique_ptr<Transliterator> makeTransliterator(const char16_t* cyrillic) {
    UErrorCode status = U_ZERO_ERROR;
    UParseError place;
    // Han characters would be read as Chinese, whatever their language.
    const UnicodeString steps = u":: NFC;\n:: " + UnicodeString(cyrillic) +
                                u";\n[ʹʺ] > ;\n:: [:Greek:] Greek-Latin/UNGEGN;\n" +
                                kHebrewAndArabic + kOtherLatin +
                                u":: [[^\\u0000-\\u00FF]-[:Han:]] Any-Latin;\n:: NFC;\n"
                                u":: [^\\u0000-\\u00FF] Latin-ASCII;\n";
    // ICU returns null if it cannot build the chain, and callers test the pointer, not the status.
    return std::unique_ptr<Transliterator>(
        Transliterator::createFromRules(u"Any-Latin1", steps, UTRANS_FORWARD, place, status));
}

const Transliterator* transliteratorFor(std::u16string_view text) {
    // A static local is initialized once, even if several threads arrive together. The
    // transliterators stand in the order of the table, so a place there is also the index here.
    static const auto all = [] {
        std::array<std::unique_ptr<Transliterator>, std::size(kCyrillicLanguages)> made;
        std::ranges::transform(kCyrillicLanguages, made.begin(), [](const auto& language) {
            return makeTransliterator(language.spelling);
        });
        return made;
    }();
    const auto language = std::ranges::find_if(kCyrillicLanguages, [&](const auto& each) {
        return each.letters.empty() || text.find_first_of(each.letters) != text.npos;
    });
    return all[static_cast<std::size_t>(language - kCyrillicLanguages)].get();
}

std::u16string utf16Of(const UnicodeString& text) {
    // The buffer need not end with a zero, so the length has to be given.
    return {text.getBuffer(), static_cast<std::size_t>(text.length())};
}

std::u16string composed(std::u16string_view text) {
    UErrorCode status = U_ZERO_ERROR;
    const UnicodeString given(text.data(), static_cast<std::int32_t>(text.size()));
    return utf16Of(icu::Normalizer2::getNFCInstance(status)->normalize(given, status));
}

}  // namespace

std::u16string transliterateToLatin1(std::u16string_view text) {
    // Separate accents lie above U+00FF, so a text that passes has nothing to compose either. It
    // also spares a plain text the building of the chains.
    if (std::ranges::all_of(text, [](char16_t c) { return c <= 0xFF; })) {
        return std::u16string(text);
    }
    UnicodeString result(text.data(), static_cast<std::int32_t>(text.size()));
    // Without a transliterator the text comes back as it was given, not even composed.
    if (const Transliterator* found = transliteratorFor(text)) found->transliterate(result);
    return utf16Of(result);
}

std::u16string transliterateToAscii(std::u16string_view text) {
    static const auto withoutAccents = [] {
        UErrorCode status = U_ZERO_ERROR;
        return std::unique_ptr<Transliterator>(
            Transliterator::createInstance(u"Latin-ASCII", UTRANS_FORWARD, status));
    }();
    // Going through Latin-1 first gives other scripts the same spelling in both functions: "шёлк"
    // becomes "shëlk" and then "shelk".
    const std::u16string latin = transliterateToLatin1(text);
    UnicodeString result(latin.data(), static_cast<std::int32_t>(latin.size()));
    if (withoutAccents) withoutAccents->transliterate(result);
    return utf16Of(result);
}

bool isRespelledInLatin1(std::u16string_view text) {
    const auto lettersOf = [](std::u16string_view all) {
        std::u16string letters;
        std::ranges::copy_if(all, std::back_inserter(letters), u_isalpha);
        return letters;
    };
    // The original is composed first, or an o with a separate accent would differ from the ö of
    // the result. "Łódź" against "Lódz" differs in three letters, whereas curly quotes are no
    // letters and drop out on both sides.
    return lettersOf(composed(text)) != lettersOf(transliterateToLatin1(text));
}

bool hasOtherAlphabet(std::u16string_view text) {
    // Digits and signs are no letters and do not count. "Łódź" gives false, since all its letters
    // are Latin, and "Щука" gives true.
    return std::ranges::any_of(text, [](char16_t c) {
        // Latin-1 has a micro sign, which is a letter of no alphabet.
        return c != u'µ' && u_isalpha(c) && !uscript_hasScript(c, USCRIPT_LATIN);
    });
}

}  // namespace tovan
