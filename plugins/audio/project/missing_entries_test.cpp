/*
 * Checks which entries come back into a changed list, and where. Each case gives written() the
 * whole project, what the list made of it and what the list is now, and compares the complete
 * order of the result. Audio CDs show the counting of equal sources, jukeboxes the part that
 * folders play.
 */
#include "plugins/audio/project/missing_entries.h"

#include <gmock/gmock.h>

namespace tovan::brantor {
namespace {

using Entries = std::vector<AudioProjectFile::Entry>;
using enum AudioProjectFile::Signature;
using testing::ElementsAreArray;

/// What a file holds whose list was `opened` from the whole project, and is `now` by then.
Entries written(AudioProjectFile::Signature signature, const Entries& whole, const Entries& opened,
                const Entries& now) {
    AudioProjectFile project{signature, now};
    const Entries back =
        MissingEntries({signature, whole}, {signature, opened}).putBackInto(project);
    // `now` is unchanged, since the project holds a copy, so what was answered has to account for
    // the whole growth.
    EXPECT_EQ(back.size(), project.entries.size() - now.size());
    return project.entries;
}

TEST(MissingEntries, OfAnAudioCdGoBackToTheirPlaces) {
    // The pause file occurs twice.
    const Entries whole{{u"", u"Album"},  {u"a", u"A|Band||||||300|"},
                        {u"-", u"Pause"}, {u"b", u"B"},
                        {u"-", u"Pause"}, {u"c", u"C"}};
    const Entries opened{whole[0], whole[2], whole[4]};
    EXPECT_THAT(written(audioCd, whole, opened, opened), ElementsAreArray(whole));

    // The title is no part of the album's key, so "a" still goes behind it. "b" follows the first
    // pause and "c" the second, with the new song staying between "b" and that second pause.
    const Entries renamed{{u"", u"Other"}, whole[2], {u"n", u"New"}, whole[4]};
    EXPECT_THAT(written(audioCd, whole, opened, renamed),
                ElementsAreArray(Entries{renamed[0], whole[1], whole[2], whole[3], renamed[2],
                                         whole[4], whole[5]}));
    // With both pauses gone the place stays at the album, and the three songs line up behind it in
    // their old order.
    EXPECT_THAT(written(audioCd, whole, opened, {whole[0]}),
                ElementsAreArray(Entries{whole[0], whole[1], whole[3], whole[5]}));

    // The sources are enough to recognise the three songs, though their titles are empty now.
    const Entries foundAgain{whole[0], whole[2], whole[4], {u"c", u""}, {u"a", u""}, {u"b", u""}};
    EXPECT_THAT(written(audioCd, whole, opened, foundAgain), ElementsAreArray(foundAgain));
}

TEST(MissingEntries, OfAJukeboxGoBackIntoTheirFolders) {
    const Entries whole{{u"L", u"\\Live"},        {u"L1", u"\\Live\\1"},
                        {u"", u"\\Live\\Encore"}, {u"L2", u"\\Live\\Encore\\2"},
                        {u"x", u"\\song"},        {u"J", u"\\Jazz"},
                        {u"J1", u"\\Jazz\\1"},    {u"y", u"\\last"}};
    const Entries opened{whole[0], whole[1], whole[2], whole[7]};
    EXPECT_THAT(written(jukebox, whole, opened, opened), ElementsAreArray(whole));

    // Another song has got the name, and a removed folder takes along what it lacks.
    const Entries changed{whole[7], {u"z", u"\\song"}};
    // "\Live\Encore\2" stays away because its top folder is "\Live\". The other three come before
    // "\last" in the whole project, with nothing left in front of them, so they go to the very
    // beginning.
    EXPECT_THAT(written(jukebox, whole, opened, changed),
                ElementsAreArray(Entries{whole[4], whole[5], whole[6], whole[7], changed[1]}));
}

TEST(MissingEntries, AreNoFoldersThatCameInWithoutTheirSource) {
    // The list knows the folder by its place and not by "J". If only keys were compared, "J" would
    // count as missing and the folder would be there twice.
    const Entries opened{{u"", u"\\Old"}, {u"", u"\\Old\\Jazz"}, {u"J1", u"\\Old\\Jazz\\1"}};
    EXPECT_THAT(written(jukebox, {{u"J", u"\\Old\\Jazz"}}, opened, opened),
                ElementsAreArray(opened));
}

}  // namespace
}  // namespace tovan::brantor
