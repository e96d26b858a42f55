/*
 * Checks when a track keeps its texts after the file at its path has changed, and when it starts
 * over with what the new file says. A table runs takeFile() on copies of prepared tracks, with a
 * mark unlike the one they had, and compares texts, album, ISRC and gap with those before. A
 * second test edits a track whose file has been replaced already, and checks to which song the
 * typed title then belongs.
 */
#include "plugins/audio/core/tracks/track_texts.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan::brantor {
namespace {

TEST(TrackTexts, BelongToTheSongForWhichTheyWereTypedOrRead) {
    constexpr SongMark kOther{.sample = 2};
    constexpr LONG kMinute = 60 * 75;
    const Track tagged{.path = u"C:\\m\\1.wav",
                       .file = {.length = 3 * kMinute,
                                .texts = {{u"Swan", u"Strauss"}},
                                .album = u"Ballet",
                                .mark = {.sample = 1}},
                       .texts = {{u"Swan for Mondays", u"Strauss"}},
                       .typed = kTitleField,
                       .isrc = u"DEBC12612345",
                       .pregap = 300};
    Track untagged = tagged;
    untagged.file.texts = {};
    Track renamed = untagged;
    renamed.file.mark.isElsewhere = true;
    Track retaken = tagged;
    retaken.file.mark.isElsewhere = true;
    Track typedSince = renamed;
    // These texts already bear the mark that takeFile() is about to bring, so neither another
    // title nor another length counts against them. With 3, below, they match neither the old mark
    // 1 nor the new mark 2.
    typedSince.songOfTexts = kOther.sample;
    Track typedForAnother = tagged;
    typedForAnother.songOfTexts = 3;
    // Where the new file has no title and the old song is not marked isElsewhere, the length
    // decides: 800 blocks less than 13500, about 11 seconds, is still the same song, but 4500 more
    // is another.
    const struct {
        const char* name;
        const Track& track;
        SongThere there;
        bool isOther;
    } cases[] = {
        {"another title", tagged, {u"Nutcracker"}, true},
        {"one that only begins like it", tagged, {u"Swan Lake"}, true},
        {"another title than the typed one", untagged, {u"Nutcracker"}, true},
        {"its title", tagged, {u"Swan"}, false},
        {"a new take", tagged, {u"swan (live 2019)", 9 * kMinute}, false},
        {"a new take beside the old", retaken, {u"Swan for Mondays [live]"}, false},
        {"encoded by a program that writes no tags", tagged, {u"", 3 * kMinute + 5}, false},
        {"tidied up", untagged, {u"", 3 * kMinute - 800}, false},
        {"of quite another length", untagged, {u"", 4 * kMinute}, true},
        {"in the place of a renamed one", renamed, {u"", 3 * kMinute}, true},
        {"cut beside the old one", renamed, {u"", kMinute, true}, false},
        {"made louder, with a title of that program", tagged, {u"Track 3", 3 * kMinute + 4}, false},
        {"as long as a renamed one", retaken, {u"Nutcracker", 3 * kMinute}, true},
        {"that for which they were typed", typedSince, {u"Nutcracker", kMinute}, false},
        {"after that for which they were typed", typedForAnother, {u"Nutcracker", kMinute}, true},
    };
    for (const auto& [name, known, there, isOther] : cases) {
        SCOPED_TRACE(name);
        Track track = known;
        takeFile(kOther, there, track);
        // The path's stem, 1 from 1.wav, replaces a missing title in the track's texts, while
        // file.texts keeps the empty one.
        const std::u16string title = there.title.empty() ? u"1" : there.title;
        EXPECT_EQ(track.texts, isOther ? CdTexts{{title}} : known.texts);
        EXPECT_EQ(track.file.texts, isOther ? CdTexts{{there.title}} : known.file.texts);
        EXPECT_EQ(track.file.album, isOther ? u"" : known.file.album);
        EXPECT_EQ(track.isrc, isOther ? u"" : known.isrc);
        EXPECT_EQ(track.pregap, known.pregap) << "that belongs to the disc";
        // Whatever its tags become, it stays that song.
        track.texts = known.texts;
        // The mark is the one taken just before, so a new title and a length of one block no
        // longer make it another song.
        takeFile(kOther, {u"Another", 1}, track);
        EXPECT_EQ(track.texts, known.texts);
    }
}

/// Also if that is what the tags of the song before said.
TEST(TrackTexts, AreTypedForWhatIsThereByThen) {
    const Track replaced{.path = u"C:\\m\\1.wav",
                         .state = SongState::replaced,
                         .file = {.texts = {{u"Swan", u"Strauss"}}, .mark = {.sample = 1}},
                         .markThere = {.sample = 2},
                         .songThere = {.title = u"Track 3"},
                         .texts = {{u"Swan for Mondays", u"Strauss"}},
                         .typed = kTitleField};
    // The typed title equals the old file's tag, yet it counts as typed, because the file now
    // there says Track 3.
    const Track track = edited(replaced, {.texts = {u"Swan"}, .typed = kTitleField}, false);
    EXPECT_EQ(track.texts, (CdTexts{{u"Swan", u"Strauss"}}));
    EXPECT_EQ(track.typed, kTitleField);
    EXPECT_TRUE(track.hasTextsOf(replaced.markThere));
    // An emptied title falls back to that of the file now there, and the field no longer counts as
    // typed.
    const Track emptied = edited(replaced, {.typed = kTitleField}, false);
    EXPECT_EQ(emptied.texts.western.title, u"Track 3");
    EXPECT_EQ(emptied.typed, 0u);
}

}  // namespace
}  // namespace tovan::brantor
