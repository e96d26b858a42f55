/*
 * Checks how MountedDisks turns paths into places on disks and back, and to which disk a link
 * leads. PluggedDisks sets up the disks of a test. As MountedDisks reads the mounts when it is
 * made, a test has to make a new one to see a change.
 */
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
    // `today` can differ from `path`: E is mounted twice, and pathOf() takes the first mount that
    // shows the place. "/srv/partly" shares its beginning with "/srv/part" but does not lie within
    // it.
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
    // `now` still has the mounts from before, so this asks a new object.
    EXPECT_EQ(MountedDisks().pathOf({"E", "/a"}), "") << "unplugged";
}

TEST(DiskPlaces, TellOfADiskThatIsMountedOnAnother) {
    const PluggedDisks disks({{"E", "/srv"}, {"F", "/srv/nas"}});
    const MountedDisks now;
    EXPECT_EQ(now.diskOf("/srv/nas/Music/a.mp3"), "/srv/nas");
    EXPECT_EQ(now.diskOf("/srv/stick/a.mp3"), "/srv");
    EXPECT_EQ(now.holderOf("/srv/nas/Music").disk, "F");
}

TEST(DiskPlaces, TellToWhichOtherDiskALinkLeads) {
    const TemporaryFolder folder;
    // The folder of `nas` is not created. The walk passes mount points without looking at them, so
    // the mount alone is enough.
    const std::string usb = folder.host() / "usb", nas = folder.host() / "nas";
    std::filesystem::create_directory(usb);
    const PluggedDisks disks({{"E", usb}, {"F", nas}});
    // The order matters, as "further" leads through the link "far" of the row before. "../file"
    // leaves the stick for a folder on neither disk, hence "/".
    const struct {
        const char* name;
        const char* target;
        std::string other;
    } cases[] = {{"own", "file", ""},
                 {"far", "../nas/file", nas},
                 {"further", "far", nas},
                 {"home", "../file", "/"}};
    for (const auto& [name, target, other] : cases) {
        const std::string link = usb + '/' + name;
        std::filesystem::create_symlink(target, link);
        EXPECT_EQ(MountedDisks().otherDiskBehind(link), other) << name;
        // Here the stick does not count as answering, so the walk stops at the link without
        // reading it.
        EXPECT_EQ(MountedDisks().diskOf(link), usb) << "it may sleep";
    }
}

}  // namespace
}  // namespace tovan
