#include "plugins/audio/project/song_marks.h"

#include <gtest/gtest.h>

#include "platform/system/paths.h"
#include "platform/testing/plugged_disks.h"

namespace tovan::brantor {
namespace {

/// Like FAT, this file system tells no birth of its folders.
TEST(SongMarks, KnowAFolderByItsPlaceOnItsDisk) {
    const std::u16string folder = fromHostPath("/proc/sys/kernel");
    const PluggedDisks disks({PluggedDisks::Mount{"0FA1-22D0", "/proc/sys"}});
    EXPECT_EQ(markOfFolder(folder).sample, 0x69118E92DF3C53F5) << "projects have that";
    disks.plugIn({{"0FA1-22D0", "/proc/sys/kernel", "/kernel"}});
    EXPECT_EQ(markOfFolder(folder).sample, 0x69118E92DF3C53F5) << "a part of the disk is mounted";
    disks.plugIn({});
    EXPECT_FALSE(markOfFolder(folder));
}

/// Their own folders have one inode, and one birth if they were formatted at once.
TEST(SongMarks, TellDisksApartThatWereFormattedAtOnce) {
    const std::u16string disk = fromHostPath("/");
    const PluggedDisks disks;
    // As projects of earlier versions have it.
    const SongMark former = markOfFolder(disk);
    if (!former) GTEST_SKIP() << "this disk tells nothing of its folders";
    disks.plugIn({{"ROT", "/"}});
    const SongMark red = markOfFolder(disk);
    EXPECT_TRUE(isVeryFolder(former, disk));
    EXPECT_TRUE(isInVeryFolder(former, disk));
    EXPECT_EQ(markOfFolder(disk, former).sample, former.sample);
    EXPECT_FALSE(isOutdated(former, red)) << "its project counts as saved";
    disks.plugIn({{"GELB", "/"}});
    EXPECT_FALSE(isVeryFolder(red, disk));
    EXPECT_FALSE(isInVeryFolder(red, disk));
    EXPECT_TRUE(isVeryFolder(former, disk));
    disks.plugIn({{"ROT", "/"}});
    EXPECT_TRUE(isVeryFolder(red, disk));
    EXPECT_TRUE(isInVeryFolder(red, disk));
}

}  // namespace
}  // namespace tovan::brantor
