/*
 * Checks the conversion, comparison, sorting, number reading and splitting of texts. The sorting
 * tests depend on the user locale, which the whole process shares, so each sets the one it needs
 * before it compares and sets it again before it ends. The other tests need no preparation and
 * stand alone.
 */
#include "platform/base/text.h"

#include <gmock/gmock.h>

#include "platform/base/locale.h"
#include "platform/base/sort_key.h"

namespace tovan {
namespace {

using testing::ElementsAre;

TEST(Utf8, KeepsEveryCharacterAndReplacesBrokenOnes) {
    // The zero is appended as a string of its own, because a literal turned into a string would
    // end at it.
    const std::u16string text = u"a\u00E4\u20AC\U0001F4BF" + std::u16string(1, u'\0') + u"b";
    EXPECT_EQ(fromUtf8(toUtf8(text)), text);
    // E4 announces two more bytes, but z is not one of them and is kept. The last three bytes
    // would spell a surrogate, which UTF-8 forbids, so each is replaced.
    EXPECT_EQ(fromUtf8("a\xE4z\xED\xA0\x80"), u"a\uFFFDz\uFFFD\uFFFD\uFFFD");
    EXPECT_EQ(toUtf8(u"a\xD83D"), "a\xEF\xBF\xBD");
    EXPECT_EQ(fromUtf8(""), u"");
}

TEST(Text, ComparesNamesWithoutCaseInEveryScript) {
    // Both small sigmas have to match the one capital, and the last letter is a surrogate pair, so
    // case has to be changed by character and not by unit.
    EXPECT_TRUE(equalIgnoringCase(u"\u00DCber \u039D\u03CC\u03C4\u03B5\u03C2 \U00010400",
                                  u"\u00FCBER \u03BD\u038C\u03A4\u0395\u03A3 \U00010428"));
    EXPECT_EQ(toLower(u"\u03A3\u03C2"), toLower(u"\u03C3\u03A3"));
    EXPECT_FALSE(equalIgnoringCase(u"stra\u00DFe", u"STRASSE"));
    EXPECT_FALSE(equalIgnoringCase(u"ab", u"a\u0001"));
    EXPECT_TRUE(startsWithIgnoringCase(u"HKLM\\x", u"hklm"));
    EXPECT_FALSE(startsWithIgnoringCase(u"HK", u"hklm"));
}

TEST(Text, SortsAsTheUserReads) {
    setUserLocale("de_DE.UTF-8");
    EXPECT_LT(lstrcmp(u"\u00E4pfel", u"Birnen"), 0);
    // Case decides only between names that are otherwise the same, small letters first; lstrcmpi
    // leaves that out but still tells accents apart.
    EXPECT_LT(lstrcmp(u"apfel", u"Apfel"), 0);
    EXPECT_EQ(lstrcmpi(u"apfel", u"Apfel"), 0);
    EXPECT_NE(lstrcmpi(u"apfel", u"\u00E4pfel"), 0);
    // In Swedish the letter stands behind Z.
    setUserLocale("sv_SE");
    EXPECT_GT(lstrcmp(u"\u00E4pplen", u"Zebror"), 0);
    setUserLocale("");
}

TEST(Text, SortsNumbersByTheirValueAndKeepsFoldersTogether) {
    // Each list stands in the expected order. The numbers of 23 digits do not fit 64 bits and
    // differ in the last digit alone. "CD 01\b" precedes "CD 1\a" because the folder decides
    // before the file name does.
    const std::vector<std::u16string> lists[] = {
        {u"1 Variatio.mp3", u"2 Variatio.mp3", u"9.mp3", u"10 Variatio.mp3", u"Aria.mp3"},
        {u"Track 1", u"track 01", u"track 1", u"Track 02", u"track 10", u"Track 100"},
        {u"1-2", u"1-10", u"2-1", u"20201231235959999999998", u"20201231235959999999999"},
        {u"Alte", u"alter", u"\u00C4rger", u"Zeit"},
        {u"CD 01\\b", u"CD 1\\a", u"CD 1\\c", u"CD 1 live\\a", u"CD 2\\9", u"CD 10\\2", u"D"},
    };
    setUserLocale("de_DE.UTF-8");
    for (const std::vector<std::u16string>& inOrder : lists) {
        // Sorting begins from the reverse order, so names that a stable sort took for equal would
        // come out the wrong way round.
        std::vector<std::u16string> names(inOrder.rbegin(), inOrder.rend());
        sortByPath(names);
        EXPECT_EQ(names, inOrder);
    }
    EXPECT_LT(lstrcmpi(u"Disc 9", u"disc 10"), 0);
    EXPECT_NE(lstrcmp(u"Disc 1", u"Disc 01"), 0) << "as keys of a map";
    setUserLocale("");
}

TEST(Text, ReadsNumbers) {
    // The start is what wcstol() reads before the first character that does not belong to the
    // number. The whole is there only if nothing is left over and the number fits.
    struct Case {
        std::u16string_view text;
        int base;
        LONG start;
        std::optional<LONG> whole;
    };
    // With base 0 the prefix chooses: "0x1F" is 31 and "010" is 8. With base 10 "0x1F" ends at the
    // x and starts with 0. Too large a number stops at 2147483647 and has no whole.
    for (const Case& c : {
             Case{u"1042", 10, 1042, 1042},
             Case{u" \t-12x", 10, -12, std::nullopt},
             Case{u"", 10, 0, std::nullopt},
             Case{u"-", 10, 0, std::nullopt},
             Case{u"0", 0, 0, 0},
             Case{u"0x1F", 0, 31, 31},
             Case{u"0X1f", 16, 31, 31},
             Case{u"0x1F", 10, 0, std::nullopt},
             Case{u"0xg", 0, 0, std::nullopt},
             Case{u"010", 0, 8, 8},
             Case{u"-2147483648", 10, -2147483647 - 1, -2147483647 - 1},
             Case{u"99999999999999999999999", 10, 2147483647, std::nullopt},
         }) {
        SCOPED_TRACE(toUtf8(c.text));
        EXPECT_EQ(wcstol(c.text, c.base), c.start);
        EXPECT_EQ(parseNumber(c.text, c.base), c.whole);
    }
}

TEST(Text, SplitsAndTrims) {
    // Each character of the second text separates, and empty pieces between separators are
    // dropped.
    EXPECT_THAT(split(u"//min /Sched 12/", u"/ "), ElementsAre(u"min", u"Sched", u"12"));
    EXPECT_THAT(split(u" ", u" "), ElementsAre());
    EXPECT_EQ(trim(u"\u3000 a b\r\n"), u"a b");
}

}  // namespace
}  // namespace tovan
