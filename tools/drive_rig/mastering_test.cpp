/*
 * Small cue sheets and their data files are built in a temporary folder, recorded as whole images
 * on a model CD-R, and read back. The outcome is checked from several sides: by the library's own
 * verify() and disc(), by the model's counters, by cd-info, by saving the disc to an image again
 * and by mounting it. The data files must be written before record() is called, since the sheet
 * names them. The last tests cover what must be refused or reported as failed.
 */
#include "outside/recorder/testing/image_fixtures.h"
#include "outside/recorder/testing/programs.h"
#include "tools/drive_rig/real_drive.h"

namespace tovan::recorder {
namespace {

using testing::AllOf;
using testing::HasSubstr;

/// The CDs that libburn cannot write.
class MasteredCds : public RealDrive {
  protected:
    // Every test starts with a blank CD-R of the usual size; those that need a small one insert it
    // over this.
    MasteredCds() { model.insert("CD-R"); }

    /// As MODE2/2336, without EDC.
    static std::string inForm(int form, const std::string& data) {
        // Each block is 8 bytes of subheader, then the data, then zeros up to 2336: 280 of them
        // after 2048 bytes, 4 after 2324. The data must be a multiple of the size, or the last
        // block comes out short. Bit 0x20 of the submode marks form 2.
        const std::size_t size = form == 1 ? kDataBlock : 2324;
        const char subMode = form == 1 ? 0x08 : 0x62;
        std::string blocks;
        for (std::size_t at = 0; at < data.size(); at += size)
            blocks += std::string{0, 0, subMode, 0, 0, 0, subMode, 0} + data.substr(at, size) +
                      std::string(2328 - size, '\0');
        return blocks;
    }
    Result record(const std::string& sheet, const WriteOptions& options = {}) {
        folder.write("source.cue", sheet);
        return finish(call(library::recordImage, job, folder.path(u"source.cue"), unit, options));
    }
    static std::string info() {
        return outputOf("cd-info --no-header --no-device-info --no-cddb --no-analyze /dev/sr0");
    }
    std::string videoCd() {
        // The volume fills blocks 0 to 299 and the film 300 to 759. At 75 blocks a second,
        // 00:04:00 is block 300 and 00:06:00 block 450, so the first 150 blocks of the film lie in
        // the pregap. Another volume size would need other times.
        folder.write("film.bin", inForm(1, volume.bytes()) + inForm(2, film));
        return "FILE film.bin BINARY\nTRACK 01 MODE2/2336\nINDEX 01 00:00:00\n"
               "TRACK 02 MODE2/2336\nINDEX 00 00:04:00\nINDEX 01 00:06:00\n";
    }

    TinyVolume volume{.blocks = 300};
    const std::string film = noise(460 * 2324, 1);
};

TEST_F(MasteredCds, AVideoCdKeepsItsTracksAndFilm) {
    const std::string sheet = videoCd();
    // The test write goes to the same disc and must leave it blank for the real one.
    ASSERT_EQ(record(sheet, {.flags = kTestOnly}), Result::done);
    EXPECT_EQ(model.get("blocks_written"), 0);
    ASSERT_EQ(record(sheet), Result::done);
    EXPECT_EQ(verify(), Result::done);
    EXPECT_EQ(disc().state, DiscState::closed);
    EXPECT_EQ(model.get("xa_sessions"), 1);
    // cd-info adds the two seconds before block 0, so 00:06:00 appears as 00:08:00.
    EXPECT_THAT(info(), HasSubstr("2: 00:08:00  000450"));

    ASSERT_EQ(
        finish(call(library::saveImage, job, unit, folder.path(u"saved.cue"), ImageType::cue)),
        Result::done);
    EXPECT_THAT(folder.read("saved.cue"),
                AllOf(HasSubstr("TRACK 02 MODE2/2352"), HasSubstr("INDEX 00 00:04:00")));
    // The last block on the disc is 759, which is block 459 of the film. The 24 bytes skipped are
    // sync, header and subheader.
    EXPECT_TRUE(folder.read("saved.bin").substr(759 * kAudioBlock + 24, 2324) ==
                film.substr(459 * 2324));
}

TEST_F(MasteredCds, ACdExtraPlaysAndMounts) {
    // The second session begins 11,400 blocks after the end of the first: 6750 of lead-out, 4500
    // of lead-in and 150 of pregap. The volume holds absolute addresses, so it must know that it
    // starts at 12,020, the number cd-info shows below.
    volume.start = 620 + 11'400;
    folder.write("sound.bin", noise(620 * kAudioBlock, 2));
    folder.write("data.bin", inForm(1, volume.bytes()));
    ASSERT_EQ(
        record("CATALOG 1234567890128\nTITLE \"Café\"\nFILE sound.bin BINARY\n"
               "TRACK 01 AUDIO\nINDEX 01 00:00:00\n"
               "TRACK 02 AUDIO\nISRC DEABC2612345\nINDEX 00 00:04:00\nINDEX 01 00:04:20\n"
               "REM SESSION 02\nFILE data.bin BINARY\nTRACK 03 MODE2/2336\nINDEX 01 00:00:00\n"),
        Result::done);
    EXPECT_EQ(verify(), Result::done);
    const Disc made = disc();
    EXPECT_EQ(made.text.title, u"Café");
    // From 00:04:00 to 00:04:20 are 20 blocks.
    EXPECT_EQ(made.tracks.at(1).pregap, 20u);
    EXPECT_THAT(info(),
                AllOf(HasSubstr("1234567890128"), HasSubstr("DEABC2612345"), HasSubstr("012020")));
    ASSERT_TRUE(reloadAndMount());
    EXPECT_TRUE(outputOf(std::string("cat ") + kMountPoint + "old.txt") == volume.content());
}

TEST_F(MasteredCds, DataAndSoundOfOneSessionKeepTextsAndIndexes) {
    // 450 blocks are six seconds. The times of the sound file therefore move by six on the disc:
    // 00:02:00 becomes 00:08:00, and 00:05:07 becomes 00:11:07.
    volume.blocks = 450;
    folder.write("data.bin", volume.bytes());
    folder.write("sound.bin", noise(650 * kAudioBlock, 3));
    ASSERT_EQ(record("TITLE \"A Game\"\nFILE data.bin BINARY\nTRACK 01 MODE1/2048\n"
                     "INDEX 01 00:00:00\nFILE sound.bin BINARY\nTRACK 02 AUDIO\n"
                     "INDEX 00 00:00:00\nINDEX 01 00:02:00\nINDEX 02 00:05:07\n"),
              Result::done);
    EXPECT_EQ(verify(), Result::done);
    EXPECT_EQ(disc().text.title, u"A Game");
    ASSERT_EQ(
        finish(call(library::saveImage, job, unit, folder.path(u"saved.cue"), ImageType::cue)),
        Result::done);
    EXPECT_THAT(folder.read("saved.cue"),
                AllOf(HasSubstr("INDEX 01 00:08:00"), HasSubstr("INDEX 02 00:11:07")));
    ASSERT_TRUE(reloadAndMount());
    EXPECT_TRUE(outputOf(std::string("cat ") + kMountPoint + "old.txt") == volume.content());
}

TEST_F(MasteredCds, AnXaCdGrowsByFurtherSessions) {
    // Must be set before the first recording, as both sessions are expected to be XA.
    data.isXa = true;
    ASSERT_EQ(recordFile("one", kLeftOpen), Result::done);
    ASSERT_EQ(recordFile("two", kLeftOpen), Result::done);
    EXPECT_EQ(verify(), Result::done);
    EXPECT_EQ(model.get("xa_sessions"), 2);
    expectMountable({"one", "two"});
}

TEST_F(MasteredCds, AVideoCdIsCopiedFromDriveToDrive) {
    ASSERT_EQ(record(videoCd()), Result::done);
    const ModelDrive second{1};
    second.insert("CD-R");
    Unit target{};
    call(library::openUnit, 1, target);
    // Both rounds go to the same CD-R, and still a single XA session is expected after them.
    for (const WriteOptions& options : {WriteOptions(), WriteOptions{.flags = kVerify}})
        EXPECT_EQ(finish(call(library::copyDisc, job, unit, target, options)), Result::done);
    EXPECT_EQ(second.get("xa_sessions"), 1);
    EXPECT_EQ(second.get("broken_cue_sheets"), 0);
}

TEST_F(MasteredCds, WhatWouldMoveOrHideDamageIsRefusedUntouched) {
    const std::string sheet = videoCd();
    std::string damaged = folder.read("film.bin");
    // Hits the EDC of block 30, behind its subheader and data. The zeros that inForm leaves there
    // pass as no EDC, but a wrong one means damage.
    folder.write("film.bin", damaged.replace(30 * 2336 + 8 + kDataBlock, 4, "EDC?"));
    EXPECT_EQ(record(sheet), Result::fileDamaged);
    // The first track would have to be padded, and the second to move.
    folder.write("short.bin", inForm(2, film));
    EXPECT_EQ(record("FILE short.bin BINARY\nTRACK 01 MODE2/2336\nINDEX 01 00:00:00\n"
                     "TRACK 02 MODE2/2336\nINDEX 01 00:01:00\n"),
              Result::notPossible);
    EXPECT_EQ(model.get("cue_sheets"), 0);
}

TEST_F(MasteredCds, OverburningGoesAsFarAsItIsAllowed) {
    model.insert("CD-R", 800);
    EXPECT_EQ(recordFile("file", {.overburn = 10}), Result::doesNotFit);
    EXPECT_EQ(model.get("blocks_written"), 0);
    // The refusal before has written nothing, so the same disc can be used. Although it is to be
    // left open, an overburned disc ends up closed.
    ASSERT_EQ(recordFile("file", {.flags = kLeaveOpen, .overburn = 1000}), Result::done);
    EXPECT_EQ(verify(), Result::done);
    EXPECT_EQ(disc().state, DiscState::closed);
    expectMountable({"file"});
}

TEST_F(MasteredCds, ADriveThatDoesNotOverburnLeavesTheDiscBlank) {
    model.insert("CD-R", 800);
    model.set("refuses_overburning");
    // The caller allows it but the drive does not, and this must come out before anything is
    // written.
    EXPECT_EQ(recordFile("file", {.overburn = 1000}), Result::notPossible);
    EXPECT_TRUE(disc().blank());
}

TEST_F(MasteredCds, ALaterSessionThatIsRefusedHasCostTheDisc) {
    volume.start = 620 + 11'400;
    // The disc ends at block 12,220, while the volume reaches from 12,020 to 12,320. Only the
    // second session is too long, so the drive refuses it when the first is already written. Hence
    // writeFailed, and a disc no longer blank.
    model.insert("CD-R", static_cast<int>(volume.start) + 200);
    model.set("refuses_overburning");
    folder.write("sound.bin", noise(620 * kAudioBlock, 2));
    folder.write("data.bin", volume.bytes());
    EXPECT_EQ(record("FILE sound.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\nREM SESSION 02\n"
                     "FILE data.bin BINARY\nTRACK 02 MODE1/2048\nINDEX 01 00:00:00\n",
                     {.overburn = 1000}),
              Result::writeFailed);
    EXPECT_FALSE(disc().blank());
}

TEST_F(MasteredCds, AWriteErrorIsNoSuccess) {
    // Block 500 lies within the film, so the error strikes in the middle of writing. Afterwards
    // the drive must still be usable.
    model.set("write_error_at", 500);
    EXPECT_EQ(record(videoCd()), Result::writeFailed);
    expectStillWorking();
}

}  // namespace
}  // namespace tovan::recorder
