/*
 * Checks what the simulated recorder promises to readers while its discs change: which image they
 * get, how long its files stay open and what remains after a restart. The tests build small images
 * in a temporary folder and tell them apart by their fill bytes or lengths. Several hold a
 * Reserved, because only then does the drive keep to one opened image.
 */
#include "outside/recorder/drives/simulated_drive.h"

#include <gtest/gtest.h>

#include <array>
#include <thread>

#include "outside/recorder/testing/image_fixtures.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

// Looks for a race in which the monitor's disc() finds the old image and keeps it open after the
// new one is in. The next read would then return the other fill byte.
TEST(SimulatedDrive, ReadsTheDiscThatIsInWhileAnotherThreadWatches) {
    const TemporaryFolder folder;
    SimulatedDrive drive(folder.host() / "discs", folder.host() / "notes", {});
    const auto imageFilledWith = [&](char byte) {
        // A char becomes an int here, so the names are "0" and "1" and not control characters.
        const std::string name = std::to_string(byte);
        folder.write(name + ".bin", std::string(300 * kDataBlock, byte));
        return folder.write(
            name + ".cue",
            "FILE " + name + ".bin BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n");
    };
    const std::array images{imageFilledWith(0), imageFilledWith(1)};
    drive.insertImage(images[0]);
    const Reserved inUse(drive);
    // Taken once and used for both images, which works because they have the same layout.
    const Track track = drive.disc().tracks.at(0);
    // Declared last, so it is stopped and joined before the drive goes, also when an assertion
    // ends the test early.
    const std::jthread monitor([&](const std::stop_token& stop) {
        while (!stop.stop_requested()) drive.disc();
    });

    // Starts at 1 because image 0 is already in; the parity of change is thus the byte to expect.
    for (std::size_t change = 1; change < 200; ++change) {
        drive.insertImage(images[change % 2]);
        std::array<std::byte, kDataBlock> block;
        for (int look = 0; look < 50; ++look) {
            drive.read(track, track.start, block);
            ASSERT_EQ(std::size_t(block[0]), change % 2);
        }
    }
}

TEST(SimulatedDrive, TakesTheDiscThatPeopleExpectForASize) {
    const TemporaryFolder folder;
    SimulatedDrive drive(folder.host() / "discs", folder.host() / "notes", {.changesDiscs = true});
    drive.insertBlank(Medium::cdR, 1, 0);
    constexpr std::array kAll{Medium::cdR,      Medium::cdRw, Medium::dvdMinusR, Medium::dvdPlusRw,
                              Medium::dvdPlusR, Medium::bdRe, Medium::bdR,       Medium::hdDvdR};
    // The rows run in order on one drive, each starting with the disc of the row before. At 2048
    // bytes a block, 2,000,000 blocks are about 4.1 GB and fit one DVD layer, while 2,500,000 are
    // about 5.1 GB and need two. Rewritable media are on offer too, but no row expects one.
    const struct {
        std::uint32_t blocks;
        Medium medium;
        int layers;
    } kDiscs[] = {{300'000, Medium::cdR, 1},
                  {2'000'000, Medium::dvdMinusR, 1},
                  {2'500'000, Medium::dvdMinusR, 2},
                  {5'000'000, Medium::bdR, 1},
                  {20'000'000, Medium::bdR, 2},
                  // Not the large one that is still in.
                  {500, Medium::cdR, 1}};
    for (const auto& [blocks, medium, layers] : kDiscs) {
        SCOPED_TRACE(blocks);
        ASSERT_TRUE(drive.changeDisc(kAll, blocks));
        EXPECT_EQ(drive.disc().medium, medium);
        EXPECT_EQ(drive.disc().layers, layers);
    }
}

/// Whether this process has a file below that folder open.
bool isInUse(const std::filesystem::path& folder) {
    for (const auto& each : std::filesystem::directory_iterator("/proc/self/fd")) {
        std::error_code closed;
        // A descriptor may be closed during the loop; the error code then yields an empty path
        // instead of an exception. The added slash keeps a folder such as "usb2" from matching
        // "usb".
        if (read_symlink(each, closed).native().starts_with(folder.native() + '/')) return true;
    }
    return false;
}

TEST(SimulatedDrive, HasAnImageOpenOnlyWhileItIsInUse) {
    const TemporaryFolder folder;
    const auto disk = folder.host() / "usb";
    const auto writeFilledWith = [&](char byte) {
        folder.write("usb/next", std::string(16 * kDataBlock, byte));
        // Renaming puts a new file in place of the old, which lives on for whoever has it open.
        // Writing into a.bin directly would change the bytes under the reader as well.
        rename(disk / "next", disk / "a.bin");
    };
    writeFilledWith(1);
    SimulatedDrive drive(folder.host() / "discs", folder.host() / "notes", {});
    drive.insertImage(
        folder.write("usb/a.cue", "FILE a.bin BINARY\nTRACK 01 MODE1/2048\nINDEX 01 00:00:00\n"));
    const auto firstByte = [&] {
        const Track track = drive.disc().tracks.at(0);
        std::array<std::byte, kDataBlock> block;
        drive.read(track, track.start, block);
        return int(block[0]);
    };
    EXPECT_EQ(firstByte(), 1);
    EXPECT_FALSE(isInUse(disk));
    {
        const Reserved inUse(drive);
        EXPECT_EQ(firstByte(), 1);
        EXPECT_TRUE(isInUse(disk));
        writeFilledWith(2);
        // disc() already looks at the new file here, but the read still goes to the one opened
        // under the reservation.
        EXPECT_EQ(firstByte(), 1);
    }
    EXPECT_FALSE(isInUse(disk));
    EXPECT_EQ(firstByte(), 2);
    const Reserved inUse(drive);
    EXPECT_EQ(firstByte(), 2);
    // Ejecting closes the files even though the reservation goes on.
    drive.move(MoveDisc::eject);
    EXPECT_FALSE(isInUse(disk));
}

TEST(SimulatedDrive, TellsAReaderOfTheFilesThatItWillRead) {
    const TemporaryFolder folder;
    folder.write("a.bin", std::string(std::size_t{300} * kAudioBlock, 1));
    SimulatedDrive drive(folder.host() / "discs", folder.host() / "notes", {});
    drive.insertImage(
        folder.write("a.cue", "FILE a.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"));
    const Reserved inUse(drive);
    const Disc told = drive.disc();
    // Shortens the very file that is open, unlike a rename. disc() then finds 200 blocks,
    // discToRead() still tells of the 300 it began with, and refuseChanged() has to throw.
    resize_file(folder.host() / "a.bin", std::uintmax_t{200} * kAudioBlock);
    EXPECT_EQ(drive.disc().tracks.at(0).length, 200u);
    EXPECT_EQ(drive.discToRead(), told);
    EXPECT_THROW(drive.refuseChanged(), Failure);
}

TEST(SimulatedDrive, KnowsItsImageAlsoWhenItIsPutOutButNotInAnotherProgram) {
    const TemporaryFolder folder;
    const auto image = folder.write("usb/a.iso", TinyVolume().bytes());
    const auto start = [&] {
        return std::make_unique<SimulatedDrive>(folder.host() / "discs", folder.host() / "notes",
                                                SimulatedUnit());
    };
    auto drive = start();
    drive->insertImage(image);
    drive->move(MoveDisc::eject);
    EXPECT_EQ(drive->imagePath(), image);
    drive->move(MoveDisc::load);
    EXPECT_FALSE(drive->disc().blank());

    // As after a crash: the disk of that image may be away by now.
    drive = start();
    EXPECT_EQ(drive->imagePath(), "");
    EXPECT_TRUE(drive->disc().blank());
}

TEST(SimulatedDrive, GivesBackOnlyWhatWasBorrowed) {
    const TemporaryFolder folder;
    const auto image = folder.write("usb/a.iso", TinyVolume().bytes());
    SimulatedDrive drive(folder.host() / "discs", folder.host() / "notes", {});
    for (const bool isBorrowed : {true, false}) {
        for (const MoveDisc tray : {MoveDisc::load, MoveDisc::eject}) {
            drive.insertImage(image, nullptr, isBorrowed);
            // Loading changes nothing, as insertImage() has closed the tray; ejecting checks that
            // a borrowed image can also be given back from an open one.
            drive.move(tray);
            const TrayState before = drive.tray();
            EXPECT_EQ(drive.takeOutBorrowed(), isBorrowed);
            EXPECT_EQ(drive.imagePath(), isBorrowed ? "" : image);
            EXPECT_EQ(drive.tray(), before);
        }
    }
    // Whoever has put it in since then does not want it taken out.
    drive.insertImage(image, nullptr, true);
    // The same image again, but not borrowed this time, which must replace the earlier mark.
    drive.insertImage(image);
    EXPECT_FALSE(drive.takeOutBorrowed());
}

}  // namespace
}  // namespace tovan::recorder
