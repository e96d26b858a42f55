/*
 * Checks what becomes of discs from other programs when they are copied, continued, imported and
 * saved. The usual test writes an image into a temporary folder, records it on a simulated drive
 * and looks at the result with the recorder's own readers or with programs such as 7z, xorriso and
 * cmp. record() puts in a blank each time, so addSession() goes on with the disc recorded last.
 * Refusals come as exceptions and are compared by way of resultOf().
 */
#include <gmock/gmock.h>

#include <random>
#include <thread>

#include "outside/recorder/data/iso_import.h"
#include "outside/recorder/drives/simulated_drive.h"
#include "outside/recorder/images/image_file.h"
#include "outside/recorder/jobs/copy.h"
#include "outside/recorder/jobs/data_project.h"
#include "outside/recorder/jobs/recorder.h"
#include "outside/recorder/jobs/save.h"
#include "outside/recorder/testing/image_fixtures.h"
#include "outside/recorder/testing/programs.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

using testing::HasSubstr;

/// Discs that other programs made are copied and continued.
class ForeignDiscs : public testing::Test {
  protected:
    void record(const std::filesystem::path& image, Medium medium = Medium::cdR) {
        drive->insertBlank(medium, 1, 0);
        recorder.record(copyOf(std::make_shared<ImageFile>(image)), {.flags = kLeaveOpen},
                        progress);
    }

    std::filesystem::path twoTracks(const std::string& first, const std::string& between,
                                    const std::string& second) {
        folder.write("1.iso", first);
        folder.write("2.iso", second);
        const auto track = [](const std::string& n) {
            return "FILE " + n + ".iso BINARY\nTRACK " + n + " MODE1/2048\nINDEX 01 00:00:00\n";
        };
        return folder.write("two.cue", track("1") + between + track("2"));
    }

    void addSession(const std::string& name) {
        const auto project = std::make_shared<DataProject>();
        if (const Result tied = project->continueSession(drive, 0); tied != Result::done)
            throw Failure(tied);
        project->importSession();
        const std::string file = folder.write(name, "new");
        // The lambda takes a tree that it can change, so withTree() gives it treeToChange() and
        // not the const one.
        project->withTree([&](FileTree& tree) { return tree.addFile("/" + name, file, 3, 0, 0); });
        recorder.record(project->recordingFor(*drive, {}, progress), {.flags = kLeaveOpen},
                        progress);
    }

    std::string image() const { return "'" + drive->imagePath().native() + "'"; }
    std::string extracted(const std::string& name) {
        return outputOf("7z x -so " + image() + " " + name);
    }

    // The order counts: the drive keeps its discs in the folder and the recorder uses the drive,
    // so each is made after what it needs and goes before it.
    TemporaryFolder folder;
    Progress progress;
    const std::shared_ptr<SimulatedDrive> drive = std::make_shared<SimulatedDrive>(
        folder.host() / "discs", folder.host() / "discs/.discs", SimulatedUnit());
    Recorder recorder{drive};
    const TinyVolume tiny;
};

TEST_F(ForeignDiscs, KeepFilesNearTheirDescriptorsInACopy) {
    const TinyVolume newest{.start = 11'440, .name = "NEW.TXT;1"};
    record(twoTracks(tiny.bytes(), "REM SESSION 02\n", newest.bytes()));
    EXPECT_TRUE(extracted("NEW.TXT") == newest.content());
    // Read by block number and not by name, which shows that all 17 blocks are where the older
    // volume has them.
    EXPECT_TRUE(bytesOf(*drive, {.start = tiny.fileBlock(), .length = 17}) == tiny.content());
}

TEST_F(ForeignDiscs, AreReadByAJobAndAWindowAtOnce) {
    const auto path = folder.write("tiny.iso", tiny.bytes());
    const auto readOften = [&] {
        ImageFile image(path);
        const Track session = image.disc().tracks.front();
        // ASSERT_TRUE returns from the lambda, so a failure ends the rounds of its own thread
        // only.
        for (int round = 0; round < 3000; ++round) ASSERT_TRUE(importSession(image, session));
    };
    // They join at the end of the test, before the path that they read is gone.
    const std::jthread first(readOften), second(readOften), third(readOften);
}

TEST_F(ForeignDiscs, KeepTheirDescriptorsWhenTheLastTrackHasNone) {
    const std::string other(40 * kDataBlock, 'x');
    // First both tracks share a session, then the second has one to itself.
    for (const char* between : {"", "REM SESSION 02\n"}) {
        record(twoTracks(tiny.bytes(), between, other));
        EXPECT_TRUE(bytesOf(*drive, {.length = tiny.blocks}) == tiny.bytes()) << between;
    }
}

TEST_F(ForeignDiscs, KeepFilesNearTheirDescriptorsUnderANewSession) {
    record(folder.write("old.iso", tiny.bytes()), Medium::dvdPlusRw);
    addSession("new.txt");
    EXPECT_EQ(extracted("new.txt"), "new");
    // The old file is still found after the new session, so its entry was carried over.
    EXPECT_TRUE(extracted("OLD.TXT") == tiny.content());
}

TEST_F(ForeignDiscs, GetNoSessionThatWouldLoseOrHideFiles) {
    std::string bridge = tiny.bytes();
    // These names at byte 1 of blocks 18 to 20 mark a volume as UDF, which continueSession()
    // refuses. The first goes to 18 * 2048 + 1 = 36865.
    for (std::size_t block = 18; const char* name : {"BEA01", "NSR02", "TEA01"})
        bridge.replace(block++ * kDataBlock + 1, 5, name);
    const std::pair<std::string, Result> cases[] = {
        {TinyVolume{.fileFirst = true}.bytes(), Result::notPossible},
        {bridge, Result::notPossible}};
    for (const auto& [bytes, result] : cases) {
        record(folder.write("old.iso", bytes), Medium::dvdPlusRw);
        EXPECT_EQ(resultOf([&] { addSession("new.txt"); }), result);
        // cmp prints nothing for equal files, so an empty answer shows that the refused session
        // left the disc as it was.
        EXPECT_EQ(outputOf("cmp " + image() + " " + folder.host().native() + "/old.iso"), "");
    }
}

TEST_F(ForeignDiscs, WithFoldersThatCannotBeReadAreNotImported) {
    const std::string circle = TinyVolume{.name = "LOOP", .loops = true}.bytes();
    std::string beyondTheEnd = circle;
    // In a directory record of ISO 9660 the name is at byte 33 and the block of the extent at byte
    // 2, lowest byte first. So the byte 31 before the name is that lowest one, and 100 sends the
    // folder past the end.
    constexpr std::size_t kNameBehindExtent = 31;
    beyondTheEnd[circle.find("LOOP") - kNameBehindExtent] = 100;
    for (const std::string& bytes : {beyondTheEnd, circle}) {
        record(folder.write("old.iso", bytes));
        // addSession() does not look at what importSession() returns, so this failure has to come
        // as an exception.
        EXPECT_EQ(resultOf([&] { addSession("new.txt"); }), Result::importFailed);
    }
}

TEST_F(ForeignDiscs, HaveOnlyTheFilesThatWereWrittenToTheirEnd) {
    ImageFile image(folder.write("tiny.iso", tiny.bytes()));
    const auto files = [&](std::uint32_t missing) {
        Disc stopped = image.disc();
        // Only the disc is shortened, not the session given to importSession(). The file reaches
        // the last block, so one missing block is enough to leave it out.
        stopped.tracks.front().length -= missing;
        FileTree tree;
        fillTree(importSession(image, image.disc().tracks.front()).get(), stopped, {}, tree);
        return tree.root().size();
    };
    EXPECT_EQ(files(0), 1u);
    EXPECT_EQ(files(1), 0u);
}

TEST_F(ForeignDiscs, KeepNamesWithBackslashesInANewSession) {
    folder.write("tree/a\\b/c\\d", "old");
    outputOf("cd " + folder.host().native() + "; xorriso -as mkisofs -R -o old.iso tree");
    record(folder.host() / "old.iso");
    addSession("new.txt");
    EXPECT_THAT(outputOf("xorriso -indev stdio:" + image() + " -find / -type f"),
                HasSubstr("'/a\\b/c\\d'\n'/new.txt'"));
}

TEST_F(ForeignDiscs, KeepTheIndexesOfTheirTracks) {
    // Index 1 at frame 10 leaves 10 blocks before it; index 2 is at 2 * 75 = 150 and index 3 at 3
    // * 75 + 1 = 226, all within the 400 blocks.
    const std::string indexes =
        "    INDEX 01 00:00:10\n    INDEX 02 00:02:00\n    INDEX 03 00:03:01\n";
    folder.write("a.bin", std::string(400 * kAudioBlock, 'a'));
    record(folder.write("a.cue", "FILE a.bin BINARY\nTRACK 01 AUDIO\n" + indexes));
    saveDisc(drive, folder.host() / "saved.gi", ImageType::gi, progress);
    record(folder.host() / "saved.gi");
    EXPECT_THAT(outputOf("cat " + image()), HasSubstr(indexes));
}

TEST_F(ForeignDiscs, AreSavedBesideFilesThatBelongToNoSheet) {
    const std::string sound(400 * kAudioBlock, 'a');
    folder.write("a.bin", sound);
    record(folder.write("a.cue", "TITLE A\nFILE a.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00"));
    // Each has the base name of the sheet n.cue, so files named after the sheet would collide with
    // it.
    for (const std::string other : {"bin/n.bin", "cdt/n.cdt"}) {
        const auto sheet = folder.write(other, "precious").replace_extension(".cue");
        // The second time it replaces its own files.
        for (int i = 0; i < 2; ++i) saveDisc(drive, sheet, ImageType::cue, progress);
        EXPECT_EQ(folder.read(other), "precious");
        // Counted after both rounds, so the second save has added no further names.
        EXPECT_EQ(outputOf("ls " + sheet.parent_path().native() + " | wc -l"), "4\n");
        ImageFile saved(sheet);
        EXPECT_TRUE(bytesOf(saved, saved.disc().tracks[0]) == sound);
    }
}

TEST_F(ForeignDiscs, OfMode2KeepTheirBlocksAndTracks) {
    // As on a Video CD: a file system in form 1, and a film in form 2.
    const std::string volume = tiny.bytes();
    const std::string noEdc(4, '\0');
    std::minstd_rand random;
    std::string raw;
    for (std::uint32_t block = 0; block < 100; ++block) {
        const auto bcd = [](std::uint32_t n) { return static_cast<char>(n / 10 * 16 + n % 10); };
        const char form = block < tiny.blocks ? 0x08 : 0x62;
        // A raw block begins with 12 bytes of sync, the time in BCD, the mode and the subheader
        // twice, 24 bytes in all. Block 99 has second 2 + 99 / 75 = 3 and frame 24, written as
        // 0x24.
        raw += '\0' + std::string(10, '\xFF') + std::string{0, 0, bcd(2 + block / 75)} +
               std::string{bcd(block % 75), 2, 0, 0, form, 0, 0, 0, form, 0};
        // Behind the 24 bytes, form 1 has 2048 + 4 bytes and then 276 random ones, and form 2 has
        // 2328 random ones. A copy that worked out the error correction anew would not match them.
        if (block < tiny.blocks) raw += volume.substr(block * kDataBlock, kDataBlock) + noEdc;
        while (raw.size() % kAudioBlock) raw += static_cast<char>(random());
    }
    const std::string tracks =
        "  TRACK 01 MODE2/2352\n    INDEX 01 00:00:00\n"
        "  TRACK 02 MODE2/2352\n    INDEX 00 00:00:40\n    INDEX 01 00:00:50\n";
    folder.write("film.bin", raw);
    const auto sheet = folder.write("film.cue", "FILE film.bin BINARY\n" + tracks);
    record(sheet);
    EXPECT_NO_THROW(recorder.verify(progress));
    EXPECT_EQ(drive->disc().files.label, u"TINY");

    saveDisc(drive, folder.host() / "saved.gi", ImageType::gi, progress);
    record(folder.host() / "saved.gi");
    saveDisc(drive, folder.host() / "saved.cue", ImageType::cue, progress);
    EXPECT_THAT(folder.read("saved.cue"), HasSubstr(tracks));
    // After two recordings and two kinds of image the bytes are still those made above, random
    // ones included.
    EXPECT_TRUE(folder.read("saved.bin") == raw);

    EXPECT_NE(resultOf([&] { saveDisc(drive, folder.host() / "a.iso", ImageType::iso, progress); }),
              Result::done);
    EXPECT_EQ(resultOf([&] { record(sheet, Medium::dvdPlusR); }), Result::notPossible);
    // record() puts in the blank first, and the refusal comes before a block is written.
    EXPECT_TRUE(drive->disc().blank());
}

}  // namespace
}  // namespace tovan::recorder
