/*
 * Checks that the library respects whoever else uses a drive: the person at the button, the kernel
 * with a mounted disc, a second job, and programs that hold the device. The model presses the
 * button and exchanges discs, asRoot mounts, and a plain open() plays the other program. Tests
 * compare the library's result with what the model or the kernel then shows, since a refusal
 * counts only if the disc and the tray stayed as they were. The fixtures are RealDrive under other
 * names, except MountedDiscs, which begins with a mounted disc.
 */
#include <fcntl.h>
#include <linux/cdrom.h>
#include <sys/ioctl.h>

#include "platform/testing/system_bus.h"
#include "platform/testing/wait_until.h"
#include "tools/drive_rig/real_drive.h"

/// The drive belongs to the person at its button too, to the desktop and to other programs.
namespace tovan::recorder {
namespace {

using Trays = RealDrive;

TEST_F(Trays, AreLockedWhenThatIsAskedForAndOnlyThen) {
    model.insert("CD-R");
    ASSERT_EQ(call(library::reserve, unit, true), Result::done);
    // The disc is read before the button is pressed, so that the tray is tried after the library
    // has used the drive. Reserving alone must not lock it.
    disc();
    EXPECT_TRUE(model.pressButton());
    EXPECT_EQ(move(MoveDisc::load), Result::done);
    disc();
    EXPECT_EQ(move(MoveDisc::eject), Result::done);
    EXPECT_TRUE(model.get("tray_open"));
    call(library::reserve, unit, false);

    model.insert("CD-R");
    EXPECT_EQ(call(library::lockTray, unit, true), Result::done);
    disc();
    EXPECT_FALSE(model.pressButton());
    // An idle drive is given back, and its spindle stops.
    EXPECT_TRUE(waitUntil([&] { return model.get("spindle_stops") && model.get("locked"); },
                          std::chrono::minutes(2)));
    // The lock has outlasted the idle time, in which the drive was given back; this call ends it.
    EXPECT_EQ(call(library::lockTray, unit, false), Result::done);
    EXPECT_TRUE(model.pressButton());
}

TEST_F(Trays, ThatDoNotMoveAreReported) {
    model.insert("CD-R");
    model.set("tray_stuck");
    EXPECT_EQ(move(MoveDisc::eject), Result::notPossible);
}

// Starts with "first" in a session that is left open, on a CD-RW that the kernel has mounted.
// Tests can thus continue the disc as well as erase it.
class MountedDiscs : public RealDrive {
  protected:
    void SetUp() override {
        model.insert("CD-RW");
        ASSERT_EQ(recordFile("first", kLeftOpen), Result::done);
        ASSERT_TRUE(reloadAndMount());
    }

    /// Stands in for UDisks2, which refuses like the kernel while a file is open.
    const SystemBusStandIn bus{[](sd_bus_message* call) {
        // Root is asked only for the Unmount of sr0 with a dictionary of options. Any other call
        // gets the same DeviceBusy as an unmount that the kernel refuses.
        const bool meant =
            sd_bus_message_is_method_call(call, "org.freedesktop.UDisks2.Filesystem", "Unmount") &&
            sd_bus_message_has_signature(call, "a{sv}") &&
            sd_bus_message_get_path(call) ==
                std::string("/org/freedesktop/UDisks2/block_devices/sr0");
        if (meant && asRoot("unmount"))
            sd_bus_reply_method_return(call, "");
        else
            sd_bus_reply_method_errorf(call, "org.freedesktop.UDisks2.Error.DeviceBusy", "Busy");
    }};
    const std::string mountedFile = std::string(kMountPoint) + "first";
};

TEST_F(MountedDiscs, AreListedAndReadAsTheyAre) {
    // The new library meets a disc that was mounted before it was loaded.
    restart();
    EXPECT_EQ(disc().files.label, u"TEST");
    EXPECT_EQ(finish(call(library::saveData, job, unit, folder.path(u"saved.iso"))), Result::done);
    EXPECT_TRUE(std::filesystem::exists(mountedFile));
    // The kernel keeps the tray locked while the disc is mounted, and reading has not undone that.
    EXPECT_FALSE(model.pressButton());
}

TEST_F(MountedDiscs, AreUnmountedToBeContinuedEjectedAndErased) {
    EXPECT_EQ(recordFile("second", kLeftOpen), Result::done);
    EXPECT_FALSE(std::filesystem::exists(mountedFile));
    ASSERT_TRUE(reloadAndMount());
    // This time the disc is mounted when the eject comes, so the eject has to unmount it first.
    ASSERT_TRUE(reloadAndMount());
    EXPECT_EQ(erase(), Result::done);
    EXPECT_FALSE(std::filesystem::exists(mountedFile));
}

TEST_F(MountedDiscs, ThatAreInUseStayAsTheyAre) {
    // The open file makes the kernel refuse the unmount, which reaches the library as DeviceBusy.
    const std::ifstream inUse(mountedFile);
    EXPECT_EQ(erase(), Result::mounted);
    EXPECT_EQ(move(MoveDisc::eject), Result::mounted);
    EXPECT_FALSE(disc().blank());
}

using TwoDrives = RealDrive;

TEST_F(TwoDrives, TheOneThatWaitsForTheOtherLeavesItsDiscAlone) {
    const ModelDrive other{1};
    Unit waiting{};
    call(library::openUnit, 1, waiting);
    Job second{};
    call(library::openJob, second);
    other.insert("CD-RW");
    model.insert("DVD+R");
    // The fixture's helpers use `unit` and `job`, so swapping these turns them to the second
    // drive. A failed ASSERT leaves only `work`, and the swap back still happens. `state` is not
    // swapped: it holds whichever job was asked last.
    const auto inOther = [&](const auto& work) {
        std::swap(unit, waiting);
        std::swap(job, second);
        work();
        std::swap(unit, waiting);
        std::swap(job, second);
    };
    inOther([&] { ASSERT_EQ(recordFile("kept"), Result::done); });

    ASSERT_NO_FATAL_FAILURE(beginAndStall());
    inOther([&] {
        ASSERT_EQ(beginFile("new", erasing()), Result::done);
        ASSERT_TRUE(waitUntil([&] {
            call(library::jobState, job, JobRequest::status, state);
            return state.stage == Stage::waiting;
        }));
        // The job is stopped before its turn has come, so the erasing it was given must not have
        // touched "kept".
        call(library::jobState, job, JobRequest::cancel, state);
        EXPECT_EQ(finish(), Result::cancelled);
        EXPECT_EQ(state.fate, DiscFate::unchanged);
        EXPECT_FALSE(disc().blank());
    });

    call(library::jobState, job, JobRequest::cancel, state);
    EXPECT_EQ(finish(), Result::cancelled);
    EXPECT_EQ(state.fate, DiscFate::begun);
}

using OtherPrograms = RealDrive;

TEST_F(OtherPrograms, ThatHoldTheDriveAreNotDisturbed) {
    model.insert("CD-R");
    // For a block device, O_EXCL without O_CREAT asks for sole use; a second such open fails while
    // this one lasts.
    Descriptor recording(open("/dev/sr0", O_RDWR | O_EXCL | O_NONBLOCK));
    ASSERT_TRUE(recording);
    restart();
    EXPECT_TRUE(call(library::writeAbilities, unit) & kWritesBdR);
    Disc found;
    EXPECT_EQ(call(library::readDisc, unit, found), Result::busy);
    EXPECT_EQ(call(library::reserve, unit, true), Result::busy);
    EXPECT_EQ(move(MoveDisc::eject), Result::busy);
    recording.close();

    EXPECT_EQ(call(library::reserve, unit, true), Result::done);
    // Now the library has sole use, and the other program is the one refused.
    EXPECT_FALSE(Descriptor(open("/dev/sr0", O_RDWR | O_EXCL | O_NONBLOCK)));
}

TEST_F(OtherPrograms, DoNotHideAChangeOfTheDisc) {
    model.insert("CD-R");
    EXPECT_EQ(disc().medium, Medium::cdR);
    model.insert("DVD+R");
    // The ioctl clears the kernel's notice of a change as it reports it. Once it no longer returns
    // 1, the library cannot learn of the new disc from there.
    const Descriptor looking(open("/dev/sr0", O_RDONLY | O_NONBLOCK));
    while (ioctl(looking.get(), CDROM_MEDIA_CHANGED, CDSL_CURRENT) == 1) continue;
    EXPECT_EQ(disc().medium, Medium::dvdPlusR);
}

TEST_F(OtherPrograms, KeepWhatTheyRecordedOnADiscThatWasBlank) {
    model.insert("DVD+RW");
    ASSERT_EQ(recordFile("theirs"), Result::done);
    model.keep();
    model.insert("DVD+RW");
    ASSERT_TRUE(disc().blank());
    // The library has just seen a blank disc and is told of no change, so it has to look again
    // before it writes.
    model.becomeKept();
    EXPECT_EQ(recordFile("ours"), Result::notBlank);
    expectMountable({"theirs"});
}

TEST_F(RealDrive, WithoutPermissionIsListedAndSaysSo) {
    model.insert("CD-R");
    ASSERT_TRUE(asRoot("write-protect"));
    // The rights are taken away first, so that the new library opens the unit without them.
    restart();
    std::u16string name;
    call(library::unitName, unit, name);
    EXPECT_EQ(name, u"MODEL MMC recorder");
    Disc found;
    EXPECT_EQ(call(library::readDisc, unit, found), Result::noPermission);
    EXPECT_EQ(call(library::lockTray, unit, true), Result::noPermission);
}

}  // namespace
}  // namespace tovan::recorder
