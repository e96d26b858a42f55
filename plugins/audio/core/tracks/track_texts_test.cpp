#include "plugins/audio/core/tracks/track_texts.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan::brantor {
namespace {

TEST(TrackTexts, BelongToTheSongForWhichTheyWereTypedOrRead) {
    const Track swan{.file = {.texts = {{u"Swan", u"Strauss"}},
                              .album = u"Ballet",
                              .songOfTexts = 1,
                              .mark = {.sample = 2}},
                     .texts = {{u"Swan for Mondays", u"Strauss"}},
                     .typed = kTitleField,
                     .isrc = u"DEBC12612345",
                     .pregap = 300};
    const struct {
        std::u16string_view titleNow;
        bool isOther;
    } cases[] = {
        {u"Nutcracker", true}, {u"Swan Lake", true},         {u"Swan", false},
        {u"", false},          {u"swan (live 2019)", false}, {u"Swan for Mondays [live]", false},
    };
    for (const auto& [title, isOther] : cases) {
        SCOPED_TRACE(toUtf8(title));
        Track track = swan;
        leaveOtherTexts(track, title);
        EXPECT_EQ(track.texts, isOther ? CdTexts() : swan.texts);
        EXPECT_EQ(track.file.texts, isOther ? CdTexts() : swan.file.texts);
        EXPECT_EQ(track.file.album, isOther ? u"" : swan.file.album);
        EXPECT_EQ(track.isrc, isOther ? u"" : swan.isrc);
        EXPECT_EQ(track.pregap, swan.pregap) << "that belongs to the disc";
        // Whatever its tags become, it stays that song.
        track.texts = swan.texts;
        leaveOtherTexts(track, u"Another");
        EXPECT_EQ(track.texts, swan.texts);
    }
}

}  // namespace
}  // namespace tovan::brantor
