/*
 * Records two films and a boot file into memory and deletes the films after the first 100 blocks,
 * so that one of them breaks while the track is being read. One test continues the disc and
 * expects the mark to leave that film out; the other writes the mended folders over the old ones
 * and expects them not to name it.
 */
#include "outside/recorder/data/data_image.h"

#include <gtest/gtest.h>

#include "outside/recorder/data/iso_import.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

/// Whose blocks were written once, and for good.
struct WrittenDisc : DiscReader {
    Disc disc() override { return {.medium = Medium::dvdMinusR, .tracks = {track}}; }
    void read(const Track&, std::uint32_t block, std::span<std::byte> into) override {
        // Indexed from the beginning of the disc, which fits because the track starts at block 0.
        std::copy_n(blocks.begin() + block * kDataBlock, into.size(), into.begin());
    }

    Track track;
    std::vector<std::byte> blocks;
};

/// The library reads ahead, but never as far as the second of two films, whichever comes first.
class BrokenFilms : public testing::Test {
  protected:
    BrokenFilms() {
        for (const char* const name : {"film 1", "film 2"}) add(name, 20'000'000);
        add("boot", 2048);
        tree.setBoot({BootMedia::noEmulation, folder.host() / "boot", 2048, 1984, 0});
    }
    void add(const std::string& name, std::size_t size) {
        tree.addFile('/' + name, folder.write(name, std::string(size, 'x')), size, 0, 0);
    }
    void record(std::uint32_t padding) {
        // The image ends with this method, while the recording keeps what it needs to read and to
        // mend.
        const DataImage image(tree, {}, {.padding = padding});
        recording = image.recording(*progress);
        disc->track.length = image.blocks();
        disc->blocks.resize(std::size_t{image.blocks()} * kDataBlock);
        const auto begun = std::span(disc->blocks).first(100 * kDataBlock);
        recording.tracks.front().blocks->read(begun);
        // A film that is open already stays readable on Linux after its removal; the one not yet
        // opened is missing.
        for (const char* const name : {"film 1", "film 2"})
            std::filesystem::remove(folder.host() / name);
        recording.tracks.front().blocks->read(std::span(disc->blocks).subspan(begun.size()));
    }
    /// Without the folder itself.
    std::uint32_t filesWithout(const BrokenFiles& broken) const {
        FileTree found;
        fillTree(importSession(*disc, disc->track).get(), disc->disc(), broken, found);
        return static_cast<std::uint32_t>(found.root().size());
    }

    const TemporaryFolder folder;
    FileTree tree;
    // Declared before the recording and so destroyed after it, as the track's blocks point to it.
    const std::shared_ptr<Progress> progress = std::make_shared<Progress>();
    const std::shared_ptr<WrittenDisc> disc = std::make_shared<WrittenDisc>();
    Recording recording;
};

TEST_F(BrokenFilms, AreMarkedForWhoContinuesTheDisc) {
    record(10);
    // The folders went out before the film broke, so without the mark they still name all three
    // files.
    EXPECT_EQ(filesWithout({}), 3u);
    EXPECT_EQ(filesWithout(BrokenFiles::on(*disc, disc->track, 10)), 2u);
}

TEST_F(BrokenFilms, AreNotInTheFoldersThatAreWrittenAnew) {
    record(0);
    const auto mended = recording.mended(disc, disc->track);
    ASSERT_TRUE(mended);
    NewTrack& folders = mended->tracks.front();
    // The length has to be total(), which rounds up to whole chunks, so old blocks behind the
    // folders are written again unchanged.
    folders.blocks->read(std::span(disc->blocks).first(folders.total() * kDataBlock));
    EXPECT_EQ(filesWithout({}), 2u);
}

}  // namespace
}  // namespace tovan::recorder
