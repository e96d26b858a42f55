#include "platform/base/code_page_guess.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "platform/base/code_page.h"

namespace tovan {
namespace {

struct Alphabet {
    const char* codePage;
    std::u16string_view smallVowels;
};

constexpr Alphabet kAlphabets[] = {
    {"CP1251", u"аеёиоуыэюяіїєъ"},
    {"CP1253", u"αεηιουωάέήίόύώϊϋΐΰ"},
};

/// How far a word speaks for the alphabet (+1) or against it (-1).
int weigh(std::u16string_view word, const Alphabet& alphabet) {
    constexpr std::size_t kTelling = 4;
    const auto isPlain = [](char16_t c) { return c < 0x80; };
    if (std::ranges::all_of(word, isPlain)) return 0;
    const auto risesInside = [](char16_t a, char16_t b) { return u_islower(a) && u_isupper(b); };
    if (std::ranges::any_of(word, isPlain) ||
        std::ranges::adjacent_find(word, risesInside) != word.end()) {
        return -1;
    }
    const auto isVowel = [&](char16_t c) {
        const auto small = static_cast<char16_t>(u_tolower(c));
        return alphabet.smallVowels.find(small) != std::u16string_view::npos;
    };
    return word.size() >= kTelling && std::ranges::any_of(word, isVowel);
}

int weighAll(std::u16string_view text, const Alphabet& alphabet) {
    const auto isLetter = [](char16_t c) { return u_isalpha(c) != 0; };
    int sum = 0;
    for (auto at = text.begin(); (at = std::find_if(at, text.end(), isLetter)) != text.end();) {
        const auto end = std::find_if_not(at, text.end(), isLetter);
        sum += weigh({at, end}, alphabet);
        at = end;
    }
    return sum;
}

}  // namespace

const char* guessCodePage(std::string_view text) {
    const char* best = "CP1252";
    int most = 0;
    for (const Alphabet& each : kAlphabets) {
        const int weight = weighAll(fromEncoding(text, each.codePage), each);
        if (weight > most) {
            best = each.codePage;
            most = weight;
        }
    }
    return best;
}

}  // namespace tovan
