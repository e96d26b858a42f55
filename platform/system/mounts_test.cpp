/*
 * Builds a small imitation of sysfs in a temporary folder and checks what is concluded from it
 * about disks. The link under dev/block that bears the device number of the temporary folder's own
 * file system is pointed at one invented device after another, so that real calls of stat lead to
 * them. The steps build on each other: the ids are asked for the device that was linked last.
 */
#include "platform/system/mounts.h"

#include <gtest/gtest.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>

#include <filesystem>

#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

TEST(Mounts, TellWhichDisksCanBeUnplugged) {
    const TemporaryFolder sysfs;
    struct stat facts {};
    ASSERT_EQ(stat(sysfs.host().c_str(), &facts), 0);
    const fs::path number =
        sysfs.host() / "dev/block" /
        (std::to_string(major(facts.st_dev)) + ':' + std::to_string(minor(facts.st_dev)));
    fs::create_directories(number.parent_path());
    // Makes the device, points the link at it and asks. The old link must go first, since
    // create_symlink fails on a name that exists.
    const auto liesOn = [&](const std::string& device) {
        fs::create_directories(sysfs.host() / device);
        fs::remove(number);
        fs::create_symlink(sysfs.host() / device, number);
        return isOnRemovableDisk(sysfs.host(), sysfs.host());
    };
    // No link exists yet, so the number leads to no device.
    EXPECT_FALSE(isOnRemovableDisk(sysfs.host(), sysfs.host())) << "a network share";
    EXPECT_FALSE(liesOn("devices/pci0/ata1/block/sda/sda1"));
    // The folder "usb2" in the path decides; there is no file "removable" here.
    EXPECT_TRUE(liesOn("devices/pci0/usb2/2-1/block/sdb/sdb1"));
    // The mark belongs to the disk sdc, while the link leads to its partition sdc1, so the parent
    // folder must be looked at too.
    sysfs.write("devices/pci0/reader/block/sdc/removable", "1\n");
    EXPECT_TRUE(liesOn("devices/pci0/reader/block/sdc/sdc1"));
    const fs::path ids = sysfs.host() / "by-uuid";
    fs::create_directories(ids);
    // These links lead nowhere, which does not matter: only the last name of the target is
    // compared.
    fs::create_symlink("../../sda1", ids / "home");
    fs::create_symlink("../../sdc1", ids / "card");
    const auto id = [&] { return idOfRemovableDisk(facts.st_dev, sysfs.host(), ids); };
    EXPECT_EQ(id(), "card");
    EXPECT_FALSE(liesOn("devices/pci0/ata1/block/sda/sda1"));
    // "home" does name sda1, but a disk that stays in place gets no id.
    EXPECT_EQ(id(), "");
    fs::create_symlink("../../loop0", ids / "image");
    EXPECT_FALSE(liesOn("devices/virtual/block/loop0"));
    // An image has an id although it does not count as a disk that can be unplugged.
    EXPECT_EQ(id(), "image");

    struct statfs system {};
    std::error_code failed;
    const fs::path own = fs::canonical("/sys/dev/block" / number.filename(), failed);
    if (statfs(sysfs.host().c_str(), &system) == 0 && system.f_type == EXT4_SUPER_MAGIC &&
        !mountedFolder("/dev/" + own.filename().native()).empty()) {
        // Takes the real name of the device, placed below a USB port. None of the links above is
        // meant for it, so the file system itself has to tell the id.
        EXPECT_TRUE(liesOn("devices/pci0/usb2/2-1/block/" + own.filename().native()));
        EXPECT_NE(id(), "") << "without udev";
        // The answer has been stored by the calls before, so nothing has to be waited for.
        EXPECT_EQ(knownIdOfRemovableDisk(facts.st_dev, sysfs.host(), ids), id());
    }

    fs::create_directories(sysfs.host() / "devices/virtual/block/dm-0/slaves");
    EXPECT_FALSE(liesOn("devices/virtual/block/dm-0"));
    fs::create_symlink(sysfs.host() / "devices/pci0/usb2/2-1/block/sdb/sdb1",
                       sysfs.host() / "devices/virtual/block/dm-0/slaves/sdb1");
    // dm-0 shows no sign of USB itself; the answer comes from the stick below it, found through
    // "slaves".
    EXPECT_TRUE(liesOn("devices/virtual/block/dm-0")) << "an encrypted stick";

    // 8:17 is the number linked to sdb1 below. Major number 0 stands for file systems without a
    // device.
    const dev_t stick = makedev(8, 17), share = makedev(0, 55);
    EXPECT_TRUE(lacksDevice(stick, sysfs.host()));
    fs::create_symlink(sysfs.host() / "devices/pci0/usb2/2-1/block/sdb/sdb1",
                       sysfs.host() / "dev/block/8:17");
    EXPECT_FALSE(lacksDevice(stick, sysfs.host()));
    // The link 8:17 stays but now leads nowhere, which counts as gone just like a missing link.
    fs::remove_all(sysfs.host() / "devices/pci0/usb2");
    EXPECT_TRUE(lacksDevice(stick, sysfs.host()));
    EXPECT_FALSE(lacksDevice(share, sysfs.host()));
}

}  // namespace
}  // namespace tovan
