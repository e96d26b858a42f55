/*
 * Plays through what may happen to unfinished files: their disk comes back elsewhere, their writer
 * is killed, or the disk gets full. A folder called STICK stands for the disk, and renaming it for
 * plugging it in at another place. What is left after a clean-up shows which files were taken for
 * orphans.
 */
#include "platform/system/unfinished_copies.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/testing/killed_writer.h"
#include "platform/testing/other_process.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

class UnfinishedCopies : public testing::Test {
  protected:
    UnfinishedCopies() { fs::create_directory(stick_); }

    static fs::path half(const fs::path& path) {
        std::ofstream(path) << "half";
        return path;
    }
    UnfinishedCopy begin() const {
        UnfinishedCopy copy(stick_);
        half(copy.path());
        return copy;
    }
    /// The disk is unplugged and comes back there.
    fs::path comeBackAt(const char* name) const {
        const fs::path now = folder_.host() / name;
        fs::rename(stick_, now);
        return now;
    }

    // Must stay before stick_, which is made from it: members are initialized in the order of
    // their declaration.
    const TemporaryFolder folder_;
    const fs::path stick_ = folder_.host() / "STICK";
};

TEST_F(UnfinishedCopies, GoWhereverTheirDiskComesBack) {
    const UnfinishedCopy atWork = begin();
    std::optional<UnfinishedCopy> givenUp = begin();
    UnfinishedCopy whole = begin();
    // Taken now, as moveTo() clears the path.
    const fs::path hidden = fs::path(whole.path()).filename();
    ASSERT_TRUE(whole.moveTo(stick_ / "song", false));

    const fs::path now = comeBackAt("STICK1");
    // Its path no longer leads to the file, so nothing is unlinked; but the name is given up,
    // which makes the file an orphan.
    givenUp.reset();
    // The disk was gone before it had the new name.
    fs::rename(now / "song", now / hidden);
    // Those of atWork, givenUp and whole.
    ASSERT_EQ(std::distance(fs::directory_iterator(now), {}), 3);
    removeUnfinishedCopies(now);
    EXPECT_TRUE(exists(now / fs::path(atWork.path()).filename()));
    EXPECT_EQ(std::distance(fs::directory_iterator(now), {}), 1);
}

TEST_F(UnfinishedCopies, StayWhileTheirWriterLives) {
    // pause() does not return by itself, so the copy stays in use until the process is killed.
    OtherProcess writer([&] {
        const UnfinishedCopy copy = begin();
        return pause() == 0;
    });
    ASSERT_TRUE(waitUntil([&] { return !fs::is_empty(stick_); }));
    const fs::path ofWriter = *fs::directory_iterator(stick_);
    // No Linux process has an id as high as 2000000000, so it is the unknown computer alone that
    // keeps this file.
    const fs::path ofOtherComputer = half(stick_ / ".unfinished-copy-99999999-2000000000-0-1");
    // Its process id is another one's by now.
    const fs::path ofEarlier = half(unfinishedCopyOf(getppid(), stick_));
    removeUnfinishedCopies(stick_);
    EXPECT_TRUE(exists(ofWriter));
    EXPECT_FALSE(exists(ofEarlier));

    writer.kill();
    removeUnfinishedCopies(stick_);
    EXPECT_FALSE(exists(ofWriter));
    EXPECT_TRUE(exists(ofOtherComputer));
}

TEST_F(UnfinishedCopies, BelowAFolderGoOnceItLacksRoom) {
    const char16_t letter =
        attachVolume({.type = DRIVE_REMOVABLE, .folder = stick_, .capacity = 1000});
    fs::create_directories(stick_ / "Films/Kitchen");
    const fs::path left = half(unfinishedCopyOfKilled(stick_ / "Films/Kitchen"));
    const fs::path own = half(stick_ / "Films/Kitchen/cake");
    const std::u16string top = std::u16string(1, letter) + u":\\";
    // Two files of 4 bytes leave 1000 - 8 = 992, just what is wanted, so the folders below are not
    // searched.
    EXPECT_EQ(spaceForNewFiles(top, 992)->available, 992u);
    EXPECT_TRUE(exists(left)) << "there is room";
    // One byte more than is free starts the search; without the leftover, 1000 - 4 = 996 are
    // available.
    EXPECT_EQ(spaceForNewFiles(top, 993)->available, 996u);
    EXPECT_FALSE(exists(left));
    EXPECT_TRUE(exists(own));
    detachVolume(letter);
}

}  // namespace
}  // namespace tovan
