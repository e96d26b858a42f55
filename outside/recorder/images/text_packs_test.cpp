/*
 * Writes CD-Text for small discs, reads it back and compares. The tests cover both sets of
 * letters, the cutting of long texts, respelling for Latin 1, and texts that only one block or
 * neither can hold.
 */
#include "outside/recorder/images/text_packs.h"

#include <gtest/gtest.h>

namespace tovan::recorder {
namespace {

Disc afterReading(const Disc& written) {
    Disc disc;
    // readTextPacks drops texts for tracks that the disc does not have.
    disc.tracks.resize(written.tracks.size());
    readTextPacks(writeTextPacks(written), disc);
    return disc;
}

TEST(TextPacks, KeepTheLettersOfBothSets) {
    Disc disc;
    disc.text = {u"Größe", u"Ænima", u"J. S. Bach"};
    disc.japanese.title = u"日本 No. 1";
    disc.tracks.resize(3);
    disc.tracks[0].text.title = u"Same";
    disc.tracks[1].text.title = u"Same";
    disc.tracks[1].text.performer = u"5 µm";
    for (Track& track : disc.tracks) track.japanese.performer = u"山田";
    disc.tracks[2].japanese.title = u"三";
    EXPECT_EQ(afterReading(disc), disc);
}

TEST(TextPacks, KeepTheBeginningsOfTooManyLetters) {
    Disc disc;
    disc.tracks.resize(99);
    for (Track& track : disc.tracks) track.text = {std::u16string(100, u'a'), u"Someone", u""};
    const Disc read = afterReading(disc);
    EXPECT_EQ(read.tracks[98].text.performer, u"Someone");
    // With 21 letters the titles take 99 * 22 + 1 = 2179 bytes, or 182 packs, and the performers
    // 67; with 3 packs of facts that makes 252. With 22 letters it would be 260, above the limit
    // of 255.
    EXPECT_EQ(read.tracks[98].text.title, std::u16string(21, u'a'));
}

TEST(TextPacks, SpellWhatLatin1Lacks) {
    Disc disc;
    disc.tracks.resize(1);
    disc.text = {u"Don’t Stop – Łódź", u"Mu\u0308ller", u"Дорога"};
    EXPECT_EQ(afterReading(disc).text, (CdText{u"Don't Stop - Lódz", u"Müller", u"Doroga"}));
    // The performer is respelled as well, but only the first such text is kept.
    EXPECT_EQ(changedTexts(disc).respelled, u"Don’t Stop – Łódź");
    EXPECT_EQ(changedTexts(disc).spelling, u"Don't Stop - Lódz");
}

TEST(TextPacks, KeepATextInTheBlockThatHasItsLetters) {
    Disc disc;
    disc.tracks.resize(2);
    disc.text = {u"初恋", u"宇多田hikaru", u""};
    disc.tracks[0].text.title = u"First Love";
    fillBothBlocks(disc);
    const Disc read = afterReading(disc);
    // fillBothBlocks has copied the Japanese texts here, but encodeWestern leaves them empty.
    EXPECT_EQ(read.text, CdText());
    EXPECT_EQ(read.japanese, (CdText{u"初恋", u"宇多田hikaru", u""}));
    EXPECT_EQ(read.tracks[0].text.title, u"First Love");
    EXPECT_EQ(read.tracks[0].japanese.title, u"First Love");
    EXPECT_EQ(changedTexts(disc).unwritable, u"");
    // No block has these.
    disc.tracks[1].text.title = u"我们";
    EXPECT_EQ(afterReading(disc).tracks[1].text.title, u"");
    EXPECT_EQ(changedTexts(disc).unwritable, u"我们");
}

}  // namespace
}  // namespace tovan::recorder
