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

}  // namespace
}  // namespace tovan::brantor
