/*
 * Checks how bytes of unknown encoding become text. Many cases encode a phrase in one code page
 * and let fromAnsi() or rereadLatin1() find that page again from the words alone. The user's
 * locale sways the guess, so tests that set it use the fixture OldTextOf, which puts it back. The
 * last tests name the encoding and cover characters that it lacks and faulty bytes.
 */
#include "platform/base/code_page.h"

#include <gtest/gtest.h>

#include "platform/base/locale.h"
#include "platform/base/text.h"

namespace tovan {
namespace {

TEST(NarrowText, LosesNothing) {
    const std::u16string name = u"\u00DCber \u97F3\u697D \U0001F4BF";
    EXPECT_EQ(fromAnsi(toAnsi(name)), name);
}

TEST(NarrowText, OfOldFilesReadsAsItWasWritten) {
    EXPECT_EQ(fromAnsi("caf\xE9"), u"caf\u00E9");
    EXPECT_EQ(fromAnsi("\x93x\x94 \x81"), u"\u201Cx\u201D \uFFFD");
    // The first two bytes alone would be UTF-8 for "é", but the lone E9 is not, so the whole line
    // is read as Western and they become two characters.
    EXPECT_EQ(fromAnsi("\xC3\xA9 caf\xE9 x"), u"\u00C3\u00A9 caf\u00E9 x");
}

struct OldTexts {
    const char* codePage;
    std::vector<std::u16string_view> texts;
};

void expectToSurvive(std::initializer_list<OldTexts> all) {
    // fromAnsi() is not told the page. Both sides are compared in UTF-8, and a failure names the
    // page beside them.
    for (const auto& [codePage, texts] : all)
        for (const std::u16string_view text : texts)
            EXPECT_EQ(toUtf8(fromAnsi(toEncoding(text, codePage))), toUtf8(text)) << codePage;
}

TEST(NarrowText, OfOldFilesTellsItsAlphabetByItsWords) {
    expectToSurvive(
        {{"CP1251",
          {u"Щука", u"Кино - Группа крови.mp3", u"ДДТ: Что такое осень", u"ВОЛГА",
           u"DJ Грув (remix)", u"Їхав козак за Дунай", u"Ты и я, и никто", u"Вечер"}},
         {"CP1253", {u"Δρόμος", u"Τα παιδιά του Πειραιά", u"Αγάπη μου"}},
         {"CP1250", {u"Żółw", u"Mniej niż zero", u"Biała flaga", u"Zażółć gęślą jaźń"}},
         {"CP932", {u"宇多田 ヒカル", u"初恋"}},
         {"CP1252",
          {u"Été à la plage", u"Öö", u"Ça ira", u"Für Elise – “Ludwig”", u"ÆØÅ", u"Jäääär", u"Año",
           u"Ågot Åøy", u"ÀÉ", u"Où êtes-vous", u"Sæglópur", u"Ásgeir", u"Þú ert jörðin",
           u"¿dónde estás?", u"12 m³", u"£20", u"½ ¿Qué?", u"Motörhead™ ©1980"}}});
}

class OldTextOf : public testing::Test {
  protected:
    // Runs even after a failed test, so that the locale of one never reaches the next.
    ~OldTextOf() override { setUserLocale(""); }
};

TEST_F(OldTextOf, AUserIsInTheCodePageOfTheirLanguage) {
    // As the Western page has it, each of these could be words as well.
    setUserLocale("pl_PL");
    // The language only decides between pages in which the words make sense: Russian and French
    // texts still come out right for a Polish user.
    expectToSurvive({{"CP1250", {u"Żółć", u"Chcę być", u"Są", u"Ćma"}},
                     {"CP1251", {u"Группа крови"}},
                     {"CP1252", {u"Père", u"Motörhead", u"São Paulo", u"¿Qué?"}}});
    setUserLocale("cs_CZ");
    expectToSurvive({{"CP1250", {u"Příliš žluťoučký kůň", u"Dvořák", u"Kateřina"}},
                     {"CP1252", {u"Français", u"Tête-à-tête"}}});
    setUserLocale("hu_HU");
    expectToSurvive({{"CP1250", {u"Tűz és őszi szél"}}});
    setUserLocale("tr_TR");
    expectToSurvive({{"CP1254", {u"İstanbul'da şarkı", u"Ağır"}}});
    setUserLocale("lt_LT");
    expectToSurvive({{"CP1257", {u"Šaltą žiemą"}}});
    setUserLocale("ru_RU");
    expectToSurvive({{"CP1251", {u"Ты", u"Где я"}}, {"CP1252", {u"Café"}}});
}

TEST_F(OldTextOf, TagsIsLatin1UnlessThatMakesNoSense) {
    const auto read = [](std::u16string_view title, std::u16string_view artist = u"") {
        return toUtf8(rereadLatin1(title, artist));
    };
    EXPECT_EQ(read(u"Hörspiel", u"TKKG"), "Hörspiel");
    // No language is set yet, so the text stays; with Polish, further down, the same characters
    // become a word.
    EXPECT_EQ(read(u"¯ó³w"), "¯ó³w");
    EXPECT_EQ(read(u"Don\u0092t"), "Don’t");
    EXPECT_EQ(read(u"\u00C3\u00B3"), "ó");
    setUserLocale("pl_PL");
    EXPECT_EQ(read(u"¯ó³w"), "Żółw");
    EXPECT_EQ(read(u"Chcê byæ"), "Chcê byæ");
    // Title and artist are judged together: "W³adek" makes sense only in the Polish page and takes
    // the title along, which stays as it is when alone.
    EXPECT_EQ(read(u"Chcê byæ", u"W³adek"), "Chcę być");
    EXPECT_EQ(read(u"X³ + Y³", u"Żółw"), "X³ + Y³") << "who knows Unicode means what they write";
    for (const char* text : {"Señorita", "Ænima", "X³", "Mój świat", "Beyoncé"})
        EXPECT_EQ(read(fromUtf8(text)), text);
    setUserLocale("ru_RU");
    EXPECT_EQ(read(u"Ãðóïïà êðîâè"), "Группа крови");
    EXPECT_EQ(read(u"Déjà vu"), "Déjà vu");
}

TEST(NarrowText, OfOldFilesIsInTheEncodingOfTheFilesThatItNames) {
    // Both are words in either.
    const std::string text = toEncoding(u"Dvořák.wav\nKateřina", "CP1250") + "\nCaf\xC3\xA9\r\n";
    const auto readBeside = [&](std::u16string_view file) {
        return toUtf8(fromAnsi(text, [&](std::u16string_view names) {
            // Counts the misses: 0 if the file is among the names, 1 if not. The reading with
            // fewer wins; on a tie the likelier one stays, as the last case shows. The line in
            // UTF-8 comes out right in all three.
            return std::size_t{names.find(file) == names.npos};
        }));
    };
    EXPECT_EQ(readBeside(u"Dvořák.wav"), "Dvořák.wav\nKateřina\nCafé\r\n");
    EXPECT_EQ(readBeside(u"Dvoøák.wav"), "Dvoøák.wav\nKateøina\nCafé\r\n");
    EXPECT_EQ(readBeside(u"gone"), "Dvoøák.wav\nKateøina\nCafé\r\n");
}

TEST(NarrowText, StaysUtf8WhenItsLastCharacterIsCutOff) {
    // The literal is split because "\x9C" would take the "be" after it for more hexadecimal
    // digits.
    EXPECT_EQ(fromAnsi("\xC3\x9C"
                       "ber caf\xC3"),
              u"\u00DCber caf\uFFFD");
    EXPECT_EQ(fromAnsi("\xE9\x9F\xB3\xE6\xA5"), u"\u97F3\uFFFD");
}

TEST(Encodings, ReplaceWhatTheyLack) {
    // U+1F4BF takes two UTF-16 units but leaves a single "?".
    EXPECT_EQ(toEncoding(u"\u00DCber \u20AC\U0001F4BF\u97F3.", "CP1252"),
              "\xDC"
              "ber \x80??.");
    const std::string text(10'000, '\xE4');
    EXPECT_EQ(fromEncoding(text, "CP1252"), std::u16string(10'000, u'\u00E4'));
    EXPECT_EQ(toEncoding(u"\u97F3a", "CP932"),
              "\x89\xB9"
              "a");
    EXPECT_EQ(fromEncoding("\x89\xB9"
                           "a\x89",
                           "CP932"),
              u"\u97F3a?");
}

TEST(Encodings, DecodeUpToTheFirstMistake) {
    std::string_view text = "\xC3\xA4z\xE4z";
    // decodeText() moves `text` past what it has decoded, so these lines depend on their order. An
    // unknown encoding takes nothing.
    EXPECT_EQ(decodeText(text, "UTF-8"), u"\u00E4z");
    EXPECT_EQ(text, "\xE4z");
    EXPECT_EQ(decodeText(text, "no such encoding"), u"");
    EXPECT_EQ(decodeText(text, "windows-1252"), u"\u00E4z");
}

}  // namespace
}  // namespace tovan
