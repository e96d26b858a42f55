/*
 * Checks what stateOfFolder(), acceptDiskOf() and diskOfFolder() answer while a second disk comes
 * and goes below a temporary home. Each look at a folder may store its disk, and later answers
 * rest on that record, so the order of the calls within a test is part of what it checks. The
 * fixture provides the home and the disk, and the tests take the disk away and bring it back
 * between looks.
 */
#include "platform/system/chosen_folders.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/testing/fstab.h"
#include "platform/testing/second_disk.h"

namespace tovan {
namespace {

using enum FolderState;

class ChosenFolders : public testing::Test {
  protected:
    void SetUp() override {
        // Without a different mount place, a folder with its disk could not be told from the empty
        // one left behind, so the tests are skipped.
        if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
        std::filesystem::create_directory(disk.content() / "Music");
    }

    // Has to stand before the disk, which is set up inside it and so must also go first.
    const TemporaryFolder home;
    const SecondDisk disk{home.host() / "Nas"};
};

TEST_F(ChosenFolders, WaitForTheirDisk) {
    // This look stores the disk. The folders below are first asked for while it is away, and find
    // it through the record of a folder above them.
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    const struct {
        bool leavesFolder;
        const char16_t* folder;
    } cases[] = {{true, u"Nas"},  {true, u"Nas\\Music"},  {true, u"Nas\\Music\\Live"},
                 {false, u"Nas"}, {false, u"Nas\\Music"}, {false, u"Nas\\other"}};
    for (const auto& [leavesFolder, folder] : cases) {
        disk.unplug(leavesFolder);
        EXPECT_EQ(stateOfFolder(home.path(folder)), disconnected) << toUtf8(folder) << leavesFolder;
        disk.plugIn();
    }
    EXPECT_EQ(stateOfFolder(home.path(u"Nas\\Music")), there);
    // Nobody has made this one, so with the disk back it is missing rather than waiting.
    EXPECT_EQ(stateOfFolder(home.path(u"Nas\\Music\\Live")), gone);
}

TEST_F(ChosenFolders, KnowTheirDiskWhileItIsUnplugged) {
    const std::string song = (home.host() / "Nas/Music/a.flac").native();
    EXPECT_EQ(stateOfFolder(home.path(u"Nas\\Music")), there);
    disk.unplug(false);
    // The song was never looked at itself; the walk up its path meets a folder with a record.
    EXPECT_EQ(diskOfFolder(song), mountPointOf(disk.content()));
    EXPECT_EQ(diskOfFolder(home.host() / "a.flac"), mountPointOf(home.host()));
}

TEST_F(ChosenFolders, FromBeforeBelongToTheDiskOnWhichTheyAreSeenFirst) {
    disk.unplug();
    // Nothing is known yet that speaks against the empty folder, so it counts as present.
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.plugIn();
    // Now the disk is seen and stored, which is why the same empty folder is refused below.
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.unplug();
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), disconnected);
}

TEST_F(ChosenFolders, CanBeUsedWithoutTheirDisk) {
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.unplug();
    EXPECT_TRUE(acceptDiskOf(home.path(u"Nas")));
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.plugIn();
    // Seeing the disk again stores it anew in place of the accepted one, so the consent does not
    // outlast its return.
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.unplug();
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), disconnected) << "the disk has been back";
}

TEST_F(ChosenFolders, WaitForWhatTheSystemMounts) {
    const Fstab fstab(home.write(
        "fstab", "/dev/sdx1 " + (home.host() / "Data").native() + " ext4 defaults 0 0\n/dev/sdx2 " +
                     (disk.content() / "Music").native() + " ext4 defaults 0 0\n"));
    std::filesystem::create_directory(home.host() / "Data");
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    // The record of Nas does not help: only a record whose own folder awaits a mount counts as
    // accepted.
    EXPECT_EQ(stateOfFolder(home.path(u"Nas\\Music")), disconnected) << "on a disk that is known";
    EXPECT_EQ(stateOfFolder(home.path(u"Data")), disconnected);
    EXPECT_TRUE(acceptDiskOf(home.path(u"Data")));
    EXPECT_EQ(stateOfFolder(home.path(u"Data")), there);
}

TEST_F(ChosenFolders, AreOnTheOtherOfTwoDisksThatTakeTurns) {
    namespace fs = std::filesystem;
    struct stat facts {};
    ASSERT_EQ(stat(disk.content().c_str(), &facts), 0);
    const TemporaryFolder sysfs;
    const fs::path stick = sysfs.host() / "devices/usb1/block/sdb/sdb1";
    // The link carries the real device number of the disk, such as 8:17, so that a search by
    // number ends at the made-up USB stick.
    const fs::path number =
        sysfs.host() / "dev/block" /
        (std::to_string(major(facts.st_dev)) + ':' + std::to_string(minor(facts.st_dev)));
    const fs::path ids = sysfs.host() / "by-uuid";
    for (const fs::path& folder : {stick, number.parent_path(), ids})
        fs::create_directories(folder);
    fs::create_symlink(stick, number);
    // Only the id changes; the mount place stays the same, as with two disks of one name.
    const auto plugIn = [&](const char* id) {
        fs::remove_all(ids);
        fs::create_directory(ids);
        fs::create_symlink("../../sdb1", ids / id);
    };
    const auto state = [&](const char16_t* folder) {
        return stateOfFolder(home.path(folder), sysfs.host(), ids);
    };
    plugIn("A");
    EXPECT_EQ(state(u"Nas\\Music"), there);
    fs::remove(disk.content() / "Music");
    EXPECT_EQ(state(u"Nas\\Music"), gone);
    plugIn("B");
    // Music was last seen on A and is missing on B, so it is looked for on the other disk. After
    // it has been seen on B, the same loss means that it is gone.
    EXPECT_EQ(state(u"Nas\\Music"), disconnected);
    EXPECT_EQ(state(u"Nas\\new"), gone) << "yet to be made";
    fs::create_directory(disk.content() / "Music");
    EXPECT_EQ(state(u"Nas\\Music"), there);
    fs::remove(disk.content() / "Music");
    EXPECT_EQ(state(u"Nas\\Music"), gone);
}

TEST_F(ChosenFolders, DifferByCase) {
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    std::filesystem::create_directory(home.host() / "NAS");
    // Settings ignore case, so names are stored as hex bytes: Nas ends in 4e6173, NAS in 4e4153.
    // With a shared record this folder would wait for the disk.
    EXPECT_EQ(stateOfFolder(home.path(u"NAS")), there);
}

TEST_F(ChosenFolders, AreNotThoseOfTheSuite) {
    const SecondDisk before(discImageFolder());
    const std::u16string images = fromHostPath(discImageFolder().native());
    EXPECT_EQ(stateOfFolder(images), there);
    before.unplug();
    // No record is kept or read for this folder, so the change of disk goes unnoticed.
    EXPECT_EQ(stateOfFolder(images), there);
}

TEST_F(ChosenFolders, OfTheHomesOwnDiskAreThereOrGone) {
    std::filesystem::create_directory(home.host() / "Music");
    EXPECT_EQ(stateOfFolder(home.path(u"Music")), there);
    std::filesystem::remove(home.host() / "Music");
    EXPECT_EQ(stateOfFolder(home.path(u"Music")), gone);
    EXPECT_EQ(stateOfFolder(fromHostPath("/media/ann/STICK")), disconnected);
}

}  // namespace
}  // namespace tovan
