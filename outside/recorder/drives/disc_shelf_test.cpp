/*
 * Runs a shelf on temporary folders and checks how it judges an image from its bytes and its note
 * together. The fixture records volumes held in memory, then swaps the image file while the note
 * stays as it was: an equal copy must keep what the note says, another volume must lose it. Tests
 * that record nothing copy the note of the blank disc where an image needs one. Unreadable disks
 * are imitated on a thread of their own.
 */
#include "outside/recorder/drives/disc_shelf.h"

#include <gtest/gtest.h>

#include <cstring>
#include <thread>

#include "outside/recorder/testing/image_fixtures.h"
#include "outside/recorder/testing/scratched_disk.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan::recorder {
namespace {

/// The blocks of a small image.
struct Volume : BlockSource {
    explicit Volume(std::string image) : bytes(std::move(image)) {}
    // Goes on where the last read ended and checks no bounds, so a track's length must not exceed
    // the bytes given here.
    void read(std::span<std::byte> into) override {
        std::memcpy(into.data(), &bytes[at], into.size());
        at += into.size();
    }
    const std::string bytes;
    std::size_t at = 0;
};

/// UDF without ISO 9660: all of its descriptors but one are the same on any disc.
std::string udfVolume(const std::string& label) {
    constexpr std::size_t kBlocks = 300, kLabelSize = 128;
    std::string image(kBlocks * kDataBlock, '\0');
    const auto put = [&](std::size_t block, std::size_t at, const std::string& text) {
        image.replace(block * kDataBlock + at, text.size(), text);
    };
    // Blocks 16 to 18, each name after a type byte that stays 0.
    for (std::size_t block = 16; const char* name : {"BEA01", "NSR02", "TEA01"})
        put(block++, 1, name);
    put(256, 0, "\2");
    // Little-endian, as udfDescriptors() reads it after the tag: 8 * 256 = 2048 bytes of
    // descriptors, beginning at block 32.
    put(256, 16, {0, 8, 0, 0, 32});
    put(32, 0, "\6");
    // The 8 says that each character takes one byte. It counts towards the length in the last byte
    // of the field, so "TINY" gives 5 there.
    put(32, 84, "\x08" + label);
    put(32, 84 + kLabelSize - 1, {static_cast<char>(label.size() + 1)});
    return image;
}

class RecordedDisc : public testing::Test {
  protected:
    void record(Medium medium, std::string image, bool damaged = false) {
        Recording recording;
        recording.tracks.emplace_back().track.length =
            static_cast<std::uint32_t>(image.size() / kDataBlock);
        recording.tracks.back().blocks = std::make_unique<Volume>(std::move(image));
        recording.damaged = damaged;
        // Has to come first: the other record() adds to whatever current() finds, which would
        // otherwise be the image of the last call.
        shelf.insertBlank(medium, 1, 0);
        record(std::move(recording));
    }

    void record(Recording recording) {
        Progress progress;
        // Answering that the disc is still in makes the shelf load the new image, so imagePath()
        // leads to it afterwards.
        shelf.record(
            shelf.current(), recording, {}, [] { return true; }, progress);
    }

    void replaceImage(const std::string& bytes) {
        // Puts a new file in the old one's place without telling the shelf. Needs an image to be
        // in, since the path of a blank disc is empty.
        rename(folder.write("other", bytes), shelf.imagePath());
    }

    const TemporaryFolder folder;
    DiscShelf shelf{folder.host() / "discs", folder.host() / "notes"};
};

TEST(DiscShelfStamp, StandsStillUntilAnybodyChangesTheDisc) {
    const TemporaryFolder folder;
    // Each call makes another shelf on the same folders, as a second process would have. They
    // share the notes, but not which image is in.
    const auto shelf = [&] { return DiscShelf(folder.host() / "discs", folder.host() / "notes"); };
    DiscShelf watched = shelf();
    const auto settled = [&] {
        // A stamp of 0 settles nothing, so two discs are compared only once there is another
        // number.
        EXPECT_TRUE(waitUntil([&] { return watched.stamp() != 0; }));
        return watched.stamp();
    };

    // The watched shelf begins with a blank disc too, so it notices this by the notes folder
    // alone.
    shelf().insertBlank(Medium::cdR, 1, 0);
    const std::uint64_t blank = settled();
    EXPECT_EQ(watched.stamp(), blank);

    watched.insertImage(folder.write("elsewhere/a.iso"));
    EXPECT_NE(watched.stamp(), blank);
    const std::uint64_t loaded = settled();
    EXPECT_NE(loaded, blank);

    folder.write("elsewhere/a.iso", "rewritten in place");
    EXPECT_NE(watched.stamp(), loaded);
}

TEST(DiscShelf, HasADiscOfTheUsualSizeOnceALargerOneWasTakenAway) {
    const TemporaryFolder folder;
    DiscShelf shelf(folder.host() / "discs", folder.host() / "notes");
    shelf.insertBlank(Medium::dvdPlusR, 2, 0);
    EXPECT_EQ(shelf.current().disc.layers, 2);
    // Gives a two-layer note to an image that does not exist. Only the note of a blank disc may
    // decide what replaces a lost one, so one layer is expected below.
    copy_file(shelf.notes() / "blank", shelf.notes() / "Photos.iso");
    shelf.insertImage(shelf.folder() / "Photos.iso");
    EXPECT_EQ(shelf.current().disc.layers, 1);
}

/// Those of backups have another time.
TEST_F(RecordedDisc, GoesOnWithACopyOfItsImageButNotWithAnother) {
    std::string other = TinyVolume().bytes();
    // As long as the old name, so both volumes use the same number of blocks and only the mark in
    // the note can tell them apart. The UDF pair differs only in the descriptors at block 32,
    // which the mark must therefore include.
    other.replace(other.find("TINY"), 4, "MINE");
    for (const auto& [first, second] :
         {std::pair(TinyVolume().bytes(), other), {udfVolume("TINY"), udfVolume("MINE")}}) {
        record(Medium::dvdPlusRw, first, true);
        const auto image = shelf.imagePath();
        ASSERT_FALSE(shelf.current().foreign);

        replaceImage(readText(image).value());
        last_write_time(image, last_write_time(image) - std::chrono::hours(24));
        EXPECT_FALSE(shelf.current().foreign);
        EXPECT_TRUE(shelf.current().disc.damaged);
        EXPECT_TRUE(shelf.isMarkedDamaged(image, shelf.current().disc));
        replaceImage(second);
        EXPECT_TRUE(shelf.current().foreign);
        EXPECT_EQ(shelf.current().disc.files.label, u"MINE");
        EXPECT_FALSE(shelf.current().disc.damaged);
        EXPECT_FALSE(shelf.isMarkedDamaged(image, shelf.current().disc));
    }
}

TEST_F(RecordedDisc, StaysWhatItIsWhenItsSheetIsCorrected) {
    const auto song = [](const char16_t* title) {
        NewTrack track;
        track.track = {.audio = true, .length = 300, .text = {.title = title}};
        track.blocks = std::make_unique<Volume>(std::string(300 * kAudioBlock, 's'));
        return track;
    };
    const auto replace = [&](const std::string& was, const std::string& is) {
        std::string sheet = readText(shelf.imagePath()).value();
        // The text must be in the sheet: replace() throws when find() has found nothing.
        replaceImage(sheet.replace(sheet.find(was), was.size(), is));
    };
    shelf.insertBlank(Medium::cdRw, 1, 0);
    Recording recording;
    recording.damaged = true;
    recording.tracks.push_back(song(u"Dusk"));
    record(std::move(recording));
    const Disc before = shelf.current().disc;
    replace("Dusk", "Dawn");

    const ShelfDisc corrected = shelf.current();
    EXPECT_FALSE(corrected.foreign);
    Disc expected = before;
    expected.tracks[0].text.title = u"Dawn";
    EXPECT_EQ(corrected.disc, expected);
    // No sheet tells this; it comes from the note, which has to outlive the correction.
    EXPECT_TRUE(corrected.disc.damaged);
    Recording more;
    more.tracks.push_back(song(u"Night"));
    // No blank disc is put in between, so this adds a second track to the corrected sheet, whose
    // new title must survive.
    record(std::move(more));
    EXPECT_FALSE(shelf.current().foreign);
    ASSERT_EQ(shelf.current().disc.tracks.size(), 2u);
    EXPECT_EQ(shelf.current().disc.tracks[0].text.title, u"Dawn");

    // Nothing can be added to blocks that lie elsewhere, nor may another image's be erased.
    copy_file(shelf.imagePath().replace_extension(".bin"), folder.host() / "discs/Other.bin");
    // The copy holds the same bytes and the note still fits; the name of the .bin alone makes the
    // disc foreign.
    replace(shelf.imagePath().stem().native() + ".bin", "Other.bin");
    EXPECT_TRUE(shelf.current().foreign);
}

TEST(DiscShelf, KnowsWhatAnImageHoldsWhoseDiskDoesNotGiveAllOfIt) {
    const TemporaryFolder folder;
    constexpr std::uint32_t kBlocks = 600;
    DiscShelf shelf(folder.host() / "discs", folder.host() / "notes");
    shelf.insertImage(folder.write("elsewhere/a.iso", TinyVolume{.blocks = kBlocks}.bytes()));
    // A seccomp filter lasts as long as its thread, so the test's own thread must not get it. The
    // unnamed jthread is joined at the end of this statement, while the shelf still exists.
    std::jthread([&] {
        if (!scratchDisk((kBlocks - 1) * kDataBlock)) GTEST_SKIP() << "no seccomp filters here";
        EXPECT_NO_THROW(EXPECT_EQ(shelf.current().disc.files.label, u"TINY"));
    });
}

TEST(DiscShelf, MarksAnImageAsDamagedWhoseDiskDoesNotEvenGiveItsVolume) {
    const TemporaryFolder folder;
    DiscShelf shelf(folder.host() / "discs", folder.host() / "notes");
    shelf.insertBlank(Medium::dvdPlusR, 1, 0);
    shelf.insertImage(folder.write("discs/Photos.iso", TinyVolume{.blocks = 600}.bytes()));
    // markDamaged() does nothing for an image without a note, and this one was never recorded.
    copy_file(shelf.notes() / "blank", shelf.notes() / "Photos.iso");
    std::jthread([&] {
        constexpr std::uint32_t kVolume = 16 * kDataBlock;
        if (!scratchDisk(kVolume)) GTEST_SKIP() << "no seccomp filters here";
        // The file is there but cannot be read, so this is a failure and not a lost disc.
        // markDamaged() still works, as it goes by the note and leaves out a mark it cannot
        // compute.
        EXPECT_THROW(shelf.current(), Failure);
        EXPECT_NO_THROW(shelf.markDamaged());
        EXPECT_EQ(shelf.imagePath(), folder.host() / "discs/Photos (damaged).iso");
        EXPECT_TRUE(exists(shelf.imagePath()));
    });
}

}  // namespace
}  // namespace tovan::recorder
