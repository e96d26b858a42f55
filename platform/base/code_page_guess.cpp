#include "platform/base/code_page_guess.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <array>
#include <optional>
#include <string>

#include "platform/base/code_page.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"

namespace tovan {
namespace {

constexpr char16_t kNothing = u'\uFFFD';
constexpr const char* kWesternPage = "CP1252";
constexpr const char* kShiftJis = "CP932";

enum class Script { latin, other };

struct Alphabet {
    const char* codePage;
    /// By their PRIMARYLANGID().
    std::array<WORD, 5> languages;
    Script script;
    /// Of a Latin alphabet those that are not ASCII; of others the vowels, without which there is
    /// no word.
    std::u16string_view letters;
};

/// The Western one has all letters of its page. The others come in the order in which they are
/// considered.
constexpr Alphabet kAlphabets[] = {
    {kWesternPage, {}, Script::latin, u""},
    {"CP1251", {0x02, 0x19, 0x22, 0x23, 0x2F}, Script::other, u"аеёиоуыэюяіїєъ"},
    {"CP1253", {0x08}, Script::other, u"αεηιουωάέήίόύώϊϋΐΰ"},
    {"CP1250", {0x15}, Script::latin, u"ąćęłńóśźż"},
    {"CP1250", {0x05, 0x1B}, Script::latin, u"áäčďéěíĺľňóôŕřšťúůýž"},
    {"CP1250", {0x0E}, Script::latin, u"áéíóöőúüű"},
    {"CP1250", {0x1A, 0x24}, Script::latin, u"ćčđšž"},
    {"CP1250", {0x18}, Script::latin, u"âăîşţ"},
    {"CP1254", {0x1F}, Script::latin, u"âçğîıİöûüş"},
    {"CP1257", {0x25, 0x26, 0x27}, Script::latin, u"äõöüāąčēėęģīįķļņšūųž"},
};

const Alphabet& western() {
    return kAlphabets[0];
}

/// Who lives abroad may have either from home.
const Alphabet& alphabetOfUser() {
    for (const DWORD language : {DWORD{GetUserDefaultLangID()}, GetUserDefaultLCID()}) {
        const WORD primary = PRIMARYLANGID(static_cast<WORD>(language));
        const auto found = std::ranges::find_if(kAlphabets, [&](const Alphabet& each) {
            return std::ranges::find(each.languages, primary) != each.languages.end();
        });
        if (found != std::end(kAlphabets)) return *found;
    }
    return western();
}

bool isPlain(char16_t c) {
    return c < 0x80;
}

/// Signs that stand in the middle of words are letters of another page.
bool endsWord(char16_t c) {
    const bool isPunctuation = (c >= 0x2000 && c < 0x2070) || c == u'«' || c == u'»';
    return isPlain(c) ? !u_isalpha(c) : isPunctuation || u_isspace(c);
}

bool hasLetter(const Alphabet& alphabet, char16_t c) {
    const char16_t either[] = {c, static_cast<char16_t>(u_tolower(c))};
    return alphabet.letters.find_first_of({either, 2}) != std::u16string_view::npos;
}

/// From this length on, a word of one alphabet is hardly one of another by chance.
constexpr std::size_t kTelling = 4;

int weighLatin(std::u16string_view word, std::u16string_view inWestern, const Alphabet& alphabet) {
    constexpr std::size_t kShortest = 3;
    for (std::size_t i = 0; i < word.size(); ++i) {
        if (isPlain(word[i]) || hasLetter(alphabet, word[i])) continue;
        const bool isSign = !u_isalpha(word[i]);
        const bool opensSentence = i == 0 && (word[i] == u'¿' || word[i] == u'¡');
        // "m³" is no word.
        if (isSign ? !opensSentence && word.size() >= kShortest : word[i] != inWestern[i])
            return -1;
    }
    return word.size() >= kTelling &&
           std::ranges::all_of(word, [&](char16_t c) { return hasLetter(alphabet, c); });
}

int weighOther(std::u16string_view word, const Alphabet& alphabet) {
    if (std::ranges::any_of(word, isPlain) || !std::ranges::all_of(word, u_isalpha)) return -1;
    return word.size() >= kTelling &&
           std::ranges::any_of(word, [&](char16_t c) { return hasLetter(alphabet, c); });
}

/// How far a word speaks for the alphabet (+1) or against it (-1).
int weigh(std::u16string_view word, std::u16string_view inWestern, const Alphabet& alphabet) {
    if (std::ranges::all_of(word, isPlain) || std::ranges::none_of(word, u_isalpha)) return 0;
    const auto risesInside = [](char16_t a, char16_t b) { return u_islower(a) && u_isupper(b); };
    if (std::ranges::adjacent_find(word, risesInside) != word.end()) return -1;
    return alphabet.script == Script::latin ? weighLatin(word, inWestern, alphabet)
                                            : weighOther(word, alphabet);
}

/// Each byte is one character in all these pages.
int weighAll(std::string_view bytes, std::u16string_view inWestern, const Alphabet& alphabet) {
    const std::u16string text = fromEncoding(bytes, alphabet.codePage, kNothing);
    int sum = 0;
    for (auto at = text.begin(); (at = std::find_if_not(at, text.end(), endsWord)) != text.end();) {
        const auto end = std::find_if(at, text.end(), endsWord);
        const auto begin = static_cast<std::size_t>(at - text.begin());
        sum += weigh({at, end}, inWestern.substr(begin), alphabet);
        at = end;
    }
    return sum;
}

/// The likeliest first; among equals, those that come first here.
std::vector<const char*> sortedPages(std::string_view text,
                                     const std::vector<const Alphabet*>& alphabets) {
    const std::u16string inWestern = fromEncoding(text, kWesternPage, kNothing);
    std::vector<std::pair<int, const char*>> weighed;
    for (const Alphabet* each : alphabets)
        weighed.emplace_back(weighAll(text, inWestern, *each), each->codePage);
    std::ranges::stable_sort(weighed, std::greater(), &std::pair<int, const char*>::first);
    std::vector<const char*> pages;
    for (const auto& [weight, page] : weighed)
        if (std::ranges::find(pages, page) == pages.end()) pages.push_back(page);
    return pages;
}

// Japanese

bool hasKana(std::u16string_view text) {
    return std::ranges::any_of(text, [](char16_t c) { return c >= u'ぁ' && c <= u'ヿ'; });
}

/// Western text often passes as Shift-JIS, but then it has kanji in the middle of its words.
bool hasKanjiWords(std::u16string_view text) {
    const auto isLatin = [](char16_t c) { return isPlain(c) && u_isalpha(c); };
    const auto isKanji = [](char16_t c) { return c >= u'一' && c <= u'鿿'; };
    const auto mixes = [&](char16_t a, char16_t b) {
        return (isLatin(a) && !isPlain(b)) || (!isPlain(a) && isLatin(b));
    };
    return std::ranges::any_of(text, isKanji) &&
           std::ranges::adjacent_find(text, mixes) == text.end();
}

}  // namespace

std::vector<const char*> likelyEncodings(std::string_view text) {
    std::vector<const Alphabet*> alphabets{&alphabetOfUser()};
    for (const Alphabet& each : kAlphabets) alphabets.push_back(&each);
    std::vector<const char*> encodings = sortedPages(text, alphabets);

    std::string_view rest = text;
    const std::u16string japanese = decodeText(rest, kShiftJis);
    if (!rest.empty()) return encodings;
    // Short Russian words may pass as kanji too.
    const bool isLikeliest =
        hasKana(japanese) || (encodings.front() == kWesternPage && hasKanjiWords(japanese));
    encodings.insert(isLikeliest ? encodings.begin() : encodings.end(), kShiftJis);
    return encodings;
}

const char* encodingOfLatin1(std::string_view texts) {
    if (isUtf8(texts)) return "UTF-8";
    return sortedPages(texts, {&western(), &alphabetOfUser()}).front();
}

}  // namespace tovan
