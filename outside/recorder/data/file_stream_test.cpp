/*
 * Checks what is remembered about the files of an image: changes noted before a progress listens,
 * the count of chosen files, and which files the ISO library takes for one. The streams are
 * compared and released without being opened, so their files need not exist.
 */
#include "outside/recorder/data/file_stream.h"

#include <gmock/gmock.h>

#include "outside/recorder/data/iso_library.h"

namespace tovan::recorder {
namespace {

TEST(SourceFiles, NameWhatHasChangedBeforeAnybodyListened) {
    SourceFiles files;
    files.noteChange("/early");
    Progress progress;
    files.setProgress(&progress);
    files.noteChange("/late");
    EXPECT_THAT(progress.changedFiles(), testing::ElementsAre("/early", "/late"));
}

TEST(SourceFiles, CountOnlyWhatSomebodyHasChosen) {
    SourceFiles files;
    Progress progress;
    // Nobody listens yet: setProgress hands this path over later, with a count that is still 0.
    files.begin("/list of files", true);
    files.setProgress(&progress);
    EXPECT_EQ(progress.state().item, 0u);
    files.begin("/film", false);
    files.begin("/boot image", true);
    EXPECT_EQ(progress.state().item, 1u);
    EXPECT_EQ(progress.state().path, u"C:\\boot image");
}

/// Disks that are joined into one have several files with the same number.
TEST(SourceFiles, AreRecordedOnceOnlyWhereTheyAreTheSame) {
    SourceFiles files;
    const auto isSame = [&](const FileFacts& one, const FileFacts& other) {
        IsoStream* const streams[] = {newFileStream({one, "/a"}, files),
                                      newFileStream({other, "/b"}, files)};
        // The paths differ, so only device, number, time and size can make them equal.
        const bool isSame = iso_stream_cmp_ino(streams[0], streams[1], 0) == 0;
        for (IsoStream* const each : streams) iso_stream_unref(each);
        return isSame;
    };
    const FileFacts file{.size = 3, .modified = 1'000, .device = 8, .number = 7};
    FileFacts other = file;
    EXPECT_TRUE(isSame(file, other));
    // One nanosecond is enough, since identityOf mixes the time into the number.
    ++other.modified;
    EXPECT_FALSE(isSame(file, other));
}

}  // namespace
}  // namespace tovan::recorder
