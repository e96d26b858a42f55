#include "platform/base/code_page.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

TEST(NarrowText, LosesNothing) {
    const std::u16string name = u"\u00DCber \u97F3\u697D \U0001F4BF";
    EXPECT_EQ(fromAnsi(toAnsi(name)), name);
}

TEST(NarrowText, OfOldFilesReadsAsItWasWritten) {
    EXPECT_EQ(fromAnsi("caf\xE9"), u"caf\u00E9");
    EXPECT_EQ(fromAnsi("\x93x\x94 \x81"), u"\u201Cx\u201D \uFFFD");
    EXPECT_EQ(fromAnsi("\xC3\xA9 caf\xE9 x"), u"\u00C3\u00A9 caf\u00E9 x");
}

TEST(NarrowText, OfOldFilesTellsItsAlphabetByItsWords) {
    const auto survives = [](std::u16string_view text, const char* codePage) {
        EXPECT_EQ(fromAnsi(toEncoding(text, codePage)), text) << codePage;
    };
    for (const auto* text :
         {u"Щука", u"Кино - Группа крови.mp3", u"ДДТ: Что такое осень", u"ВОЛГА",
          u"DJ Грув (remix)", u"Їхав козак за Дунай", u"Ты и я, и никто", u"Вечер"})
        survives(text, "CP1251");
    for (const auto* text : {u"Δρόμος", u"Τα παιδιά του Πειραιά", u"Αγάπη μου"})
        survives(text, "CP1253");
    for (const auto* text :
         {u"Été à la plage", u"Öö", u"Ça ira", u"Für Elise – “Ludwig”", u"ÆØÅ", u"Jäääär", u"Año",
          u"Ågot Åøy", u"ÀÉ", u"Où êtes-vous", u"Sæglópur", u"Ásgeir", u"Þú ert jörðin"})
        survives(text, "CP1252");
}

TEST(NarrowText, StaysUtf8WhenItsLastCharacterIsCutOff) {
    EXPECT_EQ(fromAnsi("\xC3\x9C"
                       "ber caf\xC3"),
              u"\u00DCber caf\uFFFD");
    EXPECT_EQ(fromAnsi("\xE9\x9F\xB3\xE6\xA5"), u"\u97F3\uFFFD");
}

TEST(Encodings, ReplaceWhatTheyLack) {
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
    EXPECT_EQ(decodeText(text, "UTF-8"), u"\u00E4z");
    EXPECT_EQ(text, "\xE4z");
    EXPECT_EQ(decodeText(text, "no such encoding"), u"");
    EXPECT_EQ(decodeText(text, "windows-1252"), u"\u00E4z");
}

}  // namespace
}  // namespace tovan
