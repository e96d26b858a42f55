/*
 * Checks drive letters that come from the settings, letters that the program attaches, and the
 * host's disk behind "C:". The statvfs() defined here stands before the C library's and passes
 * each call on, so that a flag can make the real disk look out of inodes. Volumes belong to the
 * process and outlast a test, so each test takes back the letters, settings or flag that it has
 * changed.
 */
#include "platform/system/volumes.h"

#include <dlfcn.h>
#include <gmock/gmock.h>
#include <sys/statvfs.h>

#include <algorithm>

#include "platform/system/registry.h"
#include "platform/testing/temporary_folder.h"

namespace {
bool diskTakesFiles = true;
}  // namespace

/// As on a disk that has given away all its inodes.
extern "C" [[gnu::visibility("default")]] int statvfs(const char* path,
                                                      struct statvfs* disk) noexcept {
    using Host = int (*)(const char*, struct statvfs*);
    // RTLD_NEXT looks past this definition; a plain call by name would end up here again.
    static const auto host = reinterpret_cast<Host>(dlsym(RTLD_NEXT, "statvfs"));
    const int result = host(path, disk);
    // Changed after the host has answered, so the sizes stay real and only the files look used up:
    // 1000 in all, 0 left.
    if (!diskTakesFiles) {
        disk->f_files = 1000;
        disk->f_favail = 0;
    }
    return result;
}

namespace tovan {
namespace {

TEST(Volumes, ComeFromTheMachinesSettings) {
    const TemporaryFolder folder;
    folder.write("old", std::string(3 << 20, 'x'));
    const auto drive = RegistryKey::create(Hive::localMachine, u"SOFTWARE\\Tovan\\Drives\\t");
    EXPECT_TRUE(drive.set(u"Type", DRIVE_REMOVABLE));
    EXPECT_TRUE(drive.set(u"Folder", fromHostName(folder.host().native())));
    EXPECT_TRUE(drive.set(u"Label", u"STICK"));
    EXPECT_TRUE(drive.set(u"CapacityMB", 5));
    readVolumeSettings();
    EXPECT_EQ(GetDriveType(u"T:\\any\\path"), DRIVE_REMOVABLE);
    EXPECT_EQ(volumeLabel(u"t:"), u"STICK");
    // 5 MB are 5 << 20 bytes, and the file of 3 << 20 leaves 2 << 20 of them.
    EXPECT_EQ(GetDiskFreeSpaceEx(u"T:")->total, 5u << 20);
    EXPECT_EQ(GetDiskFreeSpaceEx(u"T:")->available, 2u << 20);
    EXPECT_EQ(std::ranges::count(volumes(), u'T', &Volume::letter), 1);

    RegistryKey::open(Hive::localMachine, u"SOFTWARE\\Tovan").deleteTree(u"Drives");
    readVolumeSettings();
    EXPECT_EQ(GetDriveType(u"T:"), DRIVE_NO_ROOT_DIR);
}

TEST(Volumes, TakeFreeLetters) {
    const char16_t first = attachVolume({.type = DRIVE_CDROM});
    const char16_t second = attachVolume({.type = DRIVE_CDROM});
    EXPECT_GE(first, u'D');
    EXPECT_GT(second, first);
    EXPECT_EQ(GetDriveType(std::u16string{first, u':', u'\\'}), DRIVE_CDROM);
    detachVolume(first);
    EXPECT_EQ(GetDriveType(std::u16string{first, u':'}), DRIVE_NO_ROOT_DIR);
    // The lowest free letter is given out again, though the one after it is still taken.
    EXPECT_EQ(attachVolume({}), first);
    detachVolume(first);
    detachVolume(second);
    // The letter of the root is refused, in lower case too, and 0 says so.
    EXPECT_EQ(attachVolume({.letter = u'c', .folder = "/tmp"}), 0);
}

TEST(Volumes, TellWhatTheDiskHolds) {
    EXPECT_EQ(GetDriveType(u"C:\\no\\such\\folder"), DRIVE_FIXED);
    EXPECT_EQ(GetDriveType(u"/Sched"), DRIVE_NO_ROOT_DIR);
    struct statvfs disk {};
    statvfs("/", &disk);
    EXPECT_EQ(GetDiskFreeSpaceEx(u"C:")->total, disk.f_blocks * disk.f_frsize);
    EXPECT_FALSE(GetDiskFreeSpaceEx(u"C:\\none"));

    EXPECT_TRUE(GetDiskFreeSpaceEx(u"C:")->takesFiles);
    diskTakesFiles = false;
    EXPECT_FALSE(GetDiskFreeSpaceEx(u"C:")->takesFiles);
    diskTakesFiles = true;
}

}  // namespace
}  // namespace tovan
