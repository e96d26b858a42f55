/*
 * Holds a table of texts in many languages against their Latin-1 spellings, and checks for each
 * whether a reader would notice the change. Both functions get the same text, so the spelling and
 * the verdict on it are tested together.
 */
#include "platform/base/transliterate.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan {
namespace {

struct Spelling {
    std::u16string_view text;
    std::u16string_view inLatin1;
    // False where the letters stay the same once composed, even if quotes, dashes or dots are
    // replaced or Han characters are left standing.
    bool isNoticed = true;
};

TEST(Latin1Spelling, IsReadOutLikeTheOriginal) {
    constexpr Spelling kCases[] = {
        {u"Łódź, Żółw i gęś", u"Lódz, Zólw i ges"},
        {u"Příliš žluťoučký kůň", u"Prílis zlutoucký kun"},
        {u"Tűz és őszi szél", u"Tuz és oszi szél"},
        {u"Îi ținem şi pe ai noştri", u"Îi tinem si pe ai nostri"},
        {u"İstanbul'da ağır şarkı", u"Istanbul'da agir sarki"},
        {u"Əzizə", u"Aziza"},
        {u"Đặng Thái Sơn", u"Dang Thái Son"},
        {u"Щука, Чиж и шёлк", u"Shchuka, Chizh i shëlk"},
        {u"Любовь", u"Lyubov"},
        {u"Їжак: Київ", u"Yizhak: Kyyiv"},
        {u"Љубав", u"Ljubav"},
        {u"Μίκης Θεοδωράκης", u"Míkis Theodorákis"},
        {u"שלום ירושלים", u"shlom yroshlim"},
        {u"أم كلثوم، حبيبي", u"am klthum, hbibi"},
        {u"Þú ert jörðin", u"Þú ert jörðin", false},
        {u"Größe", u"Größe", false},
        {u"Bjo\u0308rk", u"Björk", false},
        {u"Don’t “stop” – café…", u"Don't \"stop\" - café...", false},
        {u"日本 live", u"日本 live", false},
    };
    for (const auto& [text, inLatin1, isNoticed] : kCases) {
        // Compared as UTF-8, so that a failure prints readable text and not numbers of units.
        EXPECT_EQ(toUtf8(transliterateToLatin1(text)), toUtf8(inLatin1));
        EXPECT_EQ(isRespelledInLatin1(text), isNoticed) << toUtf8(text);
    }
}

}  // namespace
}  // namespace tovan
