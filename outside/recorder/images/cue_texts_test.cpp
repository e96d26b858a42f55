#include "outside/recorder/images/cue_texts.h"

#include <gtest/gtest.h>

#include "outside/recorder/images/cue_sheet.h"
#include "outside/recorder/images/text_packs.h"
#include "platform/base/code_page.h"

namespace tovan::recorder {
namespace {

class SheetTexts : public testing::Test {
  protected:
    SheetTexts() {
        disc.text = {u"Album", u"Größe", u""};
        disc.tracks.push_back({.audio = true, .length = 300, .text = {u"", u"Someone", u""}});
    }

    /// The disc of its sheet, once somebody has replaced something there.
    Disc corrected(const std::string& was, const std::string& is, const char* encoding = nullptr) {
        std::string sheet = writeCueSheet(disc, std::vector<TrackForm>(1), blocks, "a.cdt");
        const std::size_t at = sheet.find(was);
        EXPECT_NE(at, sheet.npos) << sheet;
        if (at != sheet.npos) sheet.replace(at, was.size(), is);
        Disc read;
        read.tracks.resize(1);
        readSheetTexts(encoding ? fromEncoding(sheet, encoding) : fromAnsi(sheet), sheet,
                       writeTextPacks(disc), read);
        return read;
    }

    /// What a recording makes of it.
    static Disc copyOf(const Disc& disc) {
        Disc copy;
        copy.tracks.resize(disc.tracks.size());
        readTextPacks(writeTextPacks(disc), copy);
        return copy;
    }

    Disc disc;
    std::string blocks = "a.bin";
};

TEST_F(SheetTexts, CountAsSoonAsSomebodyHasCorrectedThem) {
    struct Correction {
        std::u16string title;
        std::string was;
        std::string is;
        std::u16string expected;
    };
    for (const auto& [title, was, is, expected] : std::initializer_list<Correction>{
             {u"Dusk", "Dusk", "Dawn", u"Dawn"},
             {u"Beyoncè", "Beyonc\xE8", "Beyonc\xE9", u"Beyoncé"},
             {u"Zo", "Zo", "Zoë", u"Zoë"},
             {u"Zoë", "Zo\xEB", "Zoe", u"Zoe"},
             {u"SchÃ¶n", "Sch\xC3\xB6n", "Sch\xF6n", u"Schön"},
             {u"SchÃ¶n", "Sch\xC3\xB6n", "Schön", u"Schön"},
             {u"Who", "Who", "Who?", u"Who?"},
             {u"Dusk", "Dusk", "", u""},
             {u"Dusk", "    TITLE \"Dusk\"\n", "", u"Dusk"},
             {u"日本語一", "????", "日本語二", u"日本語二"},
             {u"日本語一", "????", "", u""},
             {u"日本語一", "????", "Nihongo", u"Nihongo"},
             {u"Nihongo", "Nihongo", "日本語", u"日本語"},
             {u"はつこい", "hatsukoi", "Hatsukoi II", u"Hatsukoi II"},
         }) {
        SCOPED_TRACE(was + " -> " + is);
        disc.tracks[0].text.title = title;
        disc.japanese = disc.tracks[0].japanese = {};
        fillBothBlocks(disc);
        const Disc read = corrected(was, is);
        EXPECT_EQ(read.text.performer, u"Größe");
        for (const Disc& each : {read, copyOf(read)}) {
            EXPECT_EQ(shownText(each.tracks[0]).title, expected);
            EXPECT_EQ(shownText(each.tracks[0]).performer, u"Someone");
            const std::u16string& japanese = each.tracks[0].japanese.title;
            EXPECT_TRUE(japanese.empty() || japanese == expected);
        }
    }
}

/// Nothing else in the sheet tells that it could have had the accent.
TEST_F(SheetTexts, CountWithoutTheirOnlyAccent) {
    disc.text.performer = u"";
    disc.tracks[0].text.title = u"Café";
    const auto titleOf = [](const Disc& read) { return read.tracks[0].text.title; };
    EXPECT_EQ(titleOf(corrected("", "")), u"Café");
    EXPECT_EQ(titleOf(corrected("Caf\xE9", "Cafe")), u"Cafe");
    blocks = "Café.bin";
    EXPECT_EQ(titleOf(corrected("", "")), u"Café");
    EXPECT_EQ(titleOf(corrected("\"Cafe\"", "\"Cafes\"")), u"Cafes");
}

TEST_F(SheetTexts, NeedNoCdTextBeside) {
    Disc read;
    read.tracks.resize(1);
    const std::string sheet = "TRACK 01 AUDIO\nTITLE \"Who Are You??\"\n";
    readSheetTexts(fromAnsi(sheet), sheet, "", read);
    EXPECT_EQ(read.tracks[0].text.title, u"Who Are You??");
}

TEST_F(SheetTexts, LeaveTheTranslationOfACorrectedTitle) {
    disc.tracks[0].text.title = u"Frist Love";
    disc.tracks[0].japanese.title = u"初恋";
    const Track track = corrected("Frist", "First").tracks[0];
    EXPECT_EQ(track.text.title, u"First Love");
    EXPECT_EQ(track.japanese.title, u"初恋");
}

TEST_F(SheetTexts, ComeFromTheCdTextWhereNobodyHasCorrectedThem) {
    const auto expectSame = [&](const Disc& read) {
        EXPECT_EQ(read.text, copyOf(disc).text);
        EXPECT_EQ(read.japanese, copyOf(disc).japanese);
        EXPECT_EQ(read.tracks[0].text, copyOf(disc).tracks[0].text);
        EXPECT_EQ(read.tracks[0].japanese, copyOf(disc).tracks[0].japanese);
    };
    disc.tracks[0].text = {u"\"Łódź\" – Ænima", u"Дорога", u"我们 live"};
    expectSame(corrected("", ""));
    // The letters of a sheet make up no words, so its encoding may be taken for another.
    expectSame(corrected("", "", "CP1251"));
    // An editor may write all of it anew.
    expectSame(
        corrected("Gr\xF6\xDF"
                  "e",
                  "Größe"));
    // Plain letters are all that a sheet has beside such a name.
    blocks = "Łódź.bin";
    expectSame(corrected("", ""));
    // Whoever gives it another name there corrects no text.
    expectSame(corrected("Łódź.bin", "Lodz.bin"));
    // Those of earlier versions do not tell their letters.
    const std::string texts = "TITLE \"Album\"\nPERFORMER \"Grosse\"\n";
    expectSame(corrected("REM LETTERS US-ASCII\n" + texts + "FILE \"Łódź.bin\"",
                         texts + "FILE \"Lodz.bin\""));
    // So they wrote what no CD-Text can hold.
    expectSame(corrected("    PERFORMER", "    COMPOSER \"?? live\"\n    PERFORMER"));

    // More than the CD-Text of a disc has room for.
    disc.tracks[0].text = {std::u16string(200, u'日'), u"宇多田ヒカル", u""};
    fillBothBlocks(disc);
    expectSame(corrected("", ""));
}

}  // namespace
}  // namespace tovan::recorder
