#include "launcher/core/tasks/kept_room.h"

#include <gtest/gtest.h>

#include "platform/system/folders.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

TEST(KeptRoom, GivesWayToWhatIsWrittenOnAFullDisk) {
    const TemporaryFolder folder;
    const std::u16string file = folder.path(u"room");
    const KeptRoom room(file);
    EXPECT_TRUE(room.keep());
    EXPECT_TRUE(room.write([&] { return !GetFileAttributes(file); }));
    EXPECT_TRUE(GetFileAttributes(file)) << "for the next one";
    EXPECT_FALSE(room.write([] { return false; }));
}

TEST(KeptRoom, TakesWhatThereIs) {
    const TemporaryFolder folder;
    const KeptRoom room(folder.path(u"room"));
    {
        const FullDisk full(100);
        EXPECT_FALSE(room.keep());
    }
    {
        const FullDisk full(1 << 20);
        EXPECT_TRUE(room.keep());
        EXPECT_EQ(FindFiles(folder.path(u"room")).front().size, 1u << 20);
    }
    EXPECT_TRUE(room.keep());
    EXPECT_EQ(FindFiles(folder.path(u"room")).front().size, KeptRoom::kUsual);
}

}  // namespace
}  // namespace tovan::launcher
