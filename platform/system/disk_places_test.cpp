#include "platform/system/disk_places.h"

#include <gtest/gtest.h>

#include "platform/testing/plugged_disks.h"

namespace tovan {
namespace {

TEST(DiskPlaces, AreTheSameWhateverFolderShowsThem) {
    const PluggedDisks disks({{"E", "/media/ann/MY\\040STICK"},
                              {"E", "/home/ann/part", "/backups/ann"},
                              {"F", "/srv/part", "/backups"}});
    const MountedDisks now;
    const struct {
        const char* path;
        DiskPlace place;
        const char* today;
    } cases[] = {
        {"/media/ann/MY STICK", {"E", "/"}, "/media/ann/MY STICK"},
        {"/media/ann/MY STICK/a b", {"E", "/a b"}, "/media/ann/MY STICK/a b"},
        {"/home/ann/part", {"E", "/backups/ann"}, "/media/ann/MY STICK/backups/ann"},
        {"/home/ann/part/x", {"E", "/backups/ann/x"}, "/media/ann/MY STICK/backups/ann/x"},
        {"/srv/part/x", {"F", "/backups/x"}, "/srv/part/x"},
        {"/srv/partly", {}, ""},
    };
    for (const auto& [path, place, today] : cases) {
        EXPECT_EQ(now.placeOf(path), place) << path;
        EXPECT_EQ(now.pathOf(place), today) << path;
    }
    EXPECT_EQ(now.pathOf({"F", "/music"}), "") << "only another part is mounted";
    disks.plugIn({{"F", "/srv/part", "/backups"}});
    EXPECT_EQ(MountedDisks().pathOf({"E", "/a"}), "") << "unplugged";
}

}  // namespace
}  // namespace tovan
