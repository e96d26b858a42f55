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

struct Volume : BlockSource {
    void read(std::span<std::byte> into) override {
        const std::string bytes = TinyVolume().bytes();
        std::memcpy(into.data(), bytes.data(), into.size());
    }
};

TEST(DiscShelfStamp, StandsStillUntilAnybodyChangesTheDisc) {
    const TemporaryFolder folder;
    const auto shelf = [&] { return DiscShelf(folder.host() / "discs", folder.host() / "notes"); };
    const DiscShelf watched = shelf();
    const auto settled = [&] {
        EXPECT_TRUE(waitUntil([&] { return watched.stamp() != 0; }));
        return watched.stamp();
    };

    shelf().insertBlank(Medium::cdR, 1, 0);
    const std::uint64_t blank = settled();
    EXPECT_EQ(watched.stamp(), blank);

    const auto image = folder.write("elsewhere/a.iso");
    folder.write("notes/next", image.native());
    rename(watched.notes() / "next", watched.notes() / "loaded");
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
    copy_file(shelf.notes() / "blank", shelf.notes() / "Photos.iso");
    folder.write("notes/loaded", "Photos.iso");
    EXPECT_EQ(shelf.current().disc.layers, 1);
}

/// Those of backups have another time.
TEST(DiscShelf, GoesOnWithACopyOfItsImageButNotWithAnother) {
    const TemporaryFolder folder;
    DiscShelf shelf(folder.host() / "discs", folder.host() / "notes");
    shelf.insertBlank(Medium::dvdPlusRw, 1, 0);
    Recording recording;
    recording.title = u"Photos";
    recording.tracks.emplace_back().track.length = 40;
    recording.tracks.back().blocks = std::make_unique<Volume>();
    Progress progress;
    shelf.record(
        shelf.current(), recording, {}, [] { return true; }, progress);
    const auto image = shelf.imagePath();
    ASSERT_FALSE(shelf.current().foreign);

    rename(folder.write("copy", readText(image).value()), image);
    last_write_time(image, last_write_time(image) - std::chrono::hours(24));
    EXPECT_FALSE(shelf.current().foreign);
    std::string other = TinyVolume().bytes();
    other.replace(other.find("TINY"), 4, "MINE");
    rename(folder.write("other", other), image);
    EXPECT_TRUE(shelf.current().foreign);
    EXPECT_EQ(shelf.current().disc.files.label, u"MINE");
}

TEST(DiscShelf, KnowsWhatAnImageHoldsWhoseDiskDoesNotGiveAllOfIt) {
    const TemporaryFolder folder;
    constexpr std::uint32_t kBlocks = 600;
    DiscShelf shelf(folder.host() / "discs", folder.host() / "notes");
    shelf.insertImage(folder.write("elsewhere/a.iso", TinyVolume{.blocks = kBlocks}.bytes()));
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
    copy_file(shelf.notes() / "blank", shelf.notes() / "Photos.iso");
    std::jthread([&] {
        constexpr std::uint32_t kVolume = 16 * kDataBlock;
        if (!scratchDisk(kVolume)) GTEST_SKIP() << "no seccomp filters here";
        EXPECT_THROW(shelf.current(), Failure);
        EXPECT_NO_THROW(shelf.markDamaged());
        EXPECT_EQ(shelf.imagePath(), folder.host() / "discs/Photos (damaged).iso");
        EXPECT_TRUE(exists(shelf.imagePath()));
    });
}

}  // namespace
}  // namespace tovan::recorder
