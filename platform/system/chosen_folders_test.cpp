#include "platform/system/chosen_folders.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "platform/testing/second_disk.h"

namespace tovan {
namespace {

using enum FolderState;

class ChosenFolders : public testing::Test {
  protected:
    void SetUp() override {
        if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
        std::filesystem::create_directory(disk.content() / "Music");
    }

    const TemporaryFolder home;
    const SecondDisk disk{home.host() / "Nas"};
};

TEST_F(ChosenFolders, WaitForTheirDisk) {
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
    EXPECT_EQ(stateOfFolder(home.path(u"Nas\\Music\\Live")), gone);
}

TEST_F(ChosenFolders, FromBeforeBelongToTheDiskOnWhichTheyAreSeenFirst) {
    disk.unplug();
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.plugIn();
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.unplug();
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), disconnected);
}

TEST_F(ChosenFolders, CanBeUsedWithoutTheirDisk) {
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.unplug();
    acceptDiskOf(home.path(u"Nas"));
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.plugIn();
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), there);
    disk.unplug();
    EXPECT_EQ(stateOfFolder(home.path(u"Nas")), disconnected) << "the disk has been back";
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
