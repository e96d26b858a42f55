/*
 * Checks that writeInto() refuses a folder whose disk is unplugged, and writes there again once
 * the disk is back.
 */
#include "outside/recorder/base/host_file.h"

#include <gtest/gtest.h>

#include "outside/recorder/base/failure.h"
#include "platform/testing/second_disk.h"

namespace tovan::recorder {
namespace {

TEST(WriteInto, LeavesTheEmptyPlaceOfADiskAlone) {
    const TemporaryFolder home;
    const SecondDisk disk(home.host() / "Disc Images");
    if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
    const auto folder = home.host() / "Disc Images";
    const auto write = [&] {
        writeInto(folder, [&] {
            create_directories(folder);
            writeText(folder / "a.iso", "content");
        });
    };
    write();
    EXPECT_TRUE(exists(disk.content() / "a.iso"));
    // The empty place of the disk stays in the first round and vanishes in the second. The work
    // would create the folder, so finding it unchanged afterwards shows that the work never ran.
    for (const bool leavesFolder : {true, false}) {
        disk.unplug(leavesFolder);
        try {
            write();
            ADD_FAILURE() << "it was written";
        } catch (const Failure& failure) {
            EXPECT_EQ(failure.result, Result::folderGone);
            EXPECT_EQ(failure.file, folder);
        }
        EXPECT_EQ(exists(folder), leavesFolder);
        EXPECT_FALSE(exists(folder / "a.iso"));
        disk.plugIn();
    }
    write();
}

}  // namespace
}  // namespace tovan::recorder
