/*
 * Drives the pages that record, save and copy disc images against simulated drives, and compares
 * what ends up on a disc or in a file with the image it came from. A typical test selects a task,
 * chooses files through the page's buttons, calls run() and then leaves the outcome pane with a
 * CT_ message before the next run. Where timing matters, go() only starts the task, the test
 * changes files, discs or faults while it works, and finish() gathers the outcome. Answers to
 * message boxes are queued in `boxes` before the step that opens them, and take() hands over the
 * texts that were seen. Two tests build a Recording themselves, so that they can swap discs at
 * moments no page lets them reach.
 */
#include <malloc.h>

#include "platform/base/path_text.h"
#include "platform/dialogs/modal_run.h"
#include "platform/system/volumes.h"
#include "platform/testing/files_in_use.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/second_disk.h"
#include "platform/window/window_list.h"
#include "plugins/copy/burn_image/image_list.h"
#include "plugins/copy/common/video_folder_set.h"
#include "plugins/copy/testing/disc_scene.h"
#include "plugins/framework/drive_wait.h"
#include "plugins/framework/image_watch.h"
#include "plugins/framework/run_pane.h"

namespace tovan::caddeck {
namespace {

namespace fs = std::filesystem;

// On the burn page chooseImage() picks what is recorded. On the save page saves() picks the
// original and saveAs() the destination. Both are optional there: a disc in the drive can serve as
// the original, and the page proposes a destination of its own, which target() reads.
class Images : public DiscScene {
  protected:
    Images() : DiscScene({.plugin = kCaddeck}) {
        // The folder is made before its path is stored, so that the save page finds a destination
        // that exists. The last step leaves each test on the burn page; a test of another page has
        // to select it first.
        fs::create_directory(host("saved"));
        store(u"SaveImagePath", path("saved"));
        select(kBurnImageClass);
    }

    void chooseImage(const std::string& name) { chooseFile(u"burnimagejob.browse.button", name); }
    void saveAs(const std::string& name) { chooseFile(u"saveimagejob.browse.btn", name); }
    void saves(const std::string& original) { chooseFile(u"saveimagejob.eject.btn", original); }
    // Reads entry 0 of the list, which is the newest image and not necessarily the chosen one. An
    // empty list gives an empty string, so a test that expects a name fails instead of crashing.
    std::string firstImage() const {
        return toUtf8(ComboBox(control(u"burnimagejob.images.combobox")).text(0).value_or(u""));
    }
    std::u16string target() const { return ui().GetString(TPST_CurrentPath); }
    // Runs the chosen task from its page, so no other outcome may still be showing. It leaves the
    // Error pane again, which makes calls in a row possible, and then expects the simulated drive
    // to be free, since a failed task must not keep its claim on it.
    void failsWith(const std::string& reason) {
        EXPECT_EQ(run(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr(reason));
        send(CT_Error_Cancel);
        expectAllFree({simulated});
    }

    void writeVideoCd() const {
        std::string video;
        // Each block is 8 bytes of header and 2328 of content, together the 2336 that MODE2/2336
        // promises. Index 00:04:00 is 4 × 75 = 300 blocks into the file, so track 1 has 300 of the
        // 700 blocks and track 2 has the other 400.
        for (int block = 0; block < 700; ++block)
            video += "\1\1b\17\1\1b\17" + std::string(2328, 'v');
        files.write("video.bin", video);
        files.write("video.cue",
                    "FILE \"video.bin\" BINARY\n  TRACK 01 MODE2/2336\n    INDEX 01 00:00:00\n"
                    "  TRACK 02 MODE2/2336\n    INDEX 01 00:04:00\n");
    }

    /// A CD-RW with data on it, which `unit` is left with.
    std::u16string useRewritable(Unit unit, std::uint32_t capacity = 0) {
        EXPECT_FALSE(IsWindowVisible(control(u"burnimagejob.eject.button"))) << "it has no tray";
        // Entry 1 is the second drive, so a caller has to add `unit` before this is called.
        choose(u"burnimagejob.drive.combobox", 1);
        insert(unit, {.medium = Medium::cdRw, .capacity = capacity});
        chooseImage("mixed.cue");
        EXPECT_EQ(run(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
        // Inserting the recorded image again stands for a user who comes back with a used disc.
        // The path is returned so that a test can check later, with expectSame(), whether the disc
        // still holds mixed.cue or has been overwritten.
        const std::u16string used = imageIn(unit);
        insert(unit, {.image = used});
        return used;
    }
};

TEST_F(Images, OfOtherProgramsAreRecordedAndSavedAgain) {
    keep("burn-empty");
    failsWith("Choose an image first");
    // Only data.iso is saved in both formats, because an ISO cannot hold audio tracks. The capital
    // letters in again.ISO show that the type is recognized in either case.
    const std::pair<std::string, std::string> cases[] = {{"data.iso", "again.ISO"},
                                                         {"data.iso", "data.gi"},
                                                         {"audio.cue", "audio.gi"},
                                                         {"mixed.cue", "mixed.gi"}};
    // Each round records the original, saves the same original under a new name and returns to the
    // burn page, where the image just saved must head the list. Both Done messages are needed,
    // since the page behind an outcome is used right afterwards.
    for (const auto& [original, saved] : cases) {
        SCOPED_TRACE(saved);
        chooseImage(original);
        EXPECT_THAT(status(), HasSubstr("ready to record"));
        keep("burn");
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        EXPECT_THAT(paneText(), HasSubstr(toUtf8(fileName(imageIn(simulated)))));
        expectSame(imageIn(simulated), original);
        send(CT_Complete_Done);

        select(kSaveImageClass);
        saves(original);
        saveAs(saved);
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        EXPECT_THAT(paneText(), HasSubstr(saved));
        expectSame(path(saved), original);
        send(CT_Complete_Done);
        keep("save");
        select(kBurnImageClass);
        EXPECT_THAT(firstImage(), testing::EndsWith(saved));
    }
    chooseImage("audio.cue");
    EXPECT_THAT(status(), HasSubstr("0:09 ready to record"));
    // The same length as the 0:09 in the status, here as a plain number of seconds.
    EXPECT_EQ(ui().GetLong(TPLT_UsedTime), 9);
    EXPECT_EQ(text(u"burnimagejob.image.text"), "Audio CD, Second summer, 2 tracks, 0:09");
    chooseImage("data.iso");
    EXPECT_THAT(text(u"burnimagejob.image.text"), testing::StartsWith("Data disc, PAPERS, "));
    // An ISO is a plain copy, equal byte for byte. A GI of the same disc has other bytes, although
    // expectSame() has just found the same content in it.
    EXPECT_TRUE(files.read("again.ISO") == files.read("data.iso"));
    EXPECT_FALSE(files.read("data.gi") == files.read("data.iso"));
}

TEST_F(Images, TellWhatBecomesOfTheirTitles) {
    std::string sheet = files.read("audio.cue");
    // The 13 is the length of “Second summer”. Should the sheet ever lose that title, find()
    // returns npos and replace() throws, so the test cannot pass with an unchanged sheet.
    sheet.replace(sheet.find("Second summer"), 13, "Żółw");
    files.write("titles.cue", sheet);
    chooseImage("titles.cue");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    // The letter ó is part of Latin-1 and stays, while Ż and ł are not and turn into Z and l. The
    // pane has to tell the user about the change.
    EXPECT_THAT(paneText(), HasSubstr("“Żółw” as “Zólw”"));
}

TEST_F(Images, ThatAreOpenedStandFirstByTheirMainFile) {
    for (const char* name : {"movie.gi", "Two.GI"}) files.write(name);
    // A number in brackets leads to the main file only if a space stands before it, it is not 0
    // and the main file exists. So “movie (2).gi” becomes movie.gi, but “movie(2).gi”, “movie
    // (0).gi” and “other (2).gi” stay as they are. A .bin leads to the cue sheet of the same name
    // if there is one. The opened parts need not exist themselves: only movie.gi and Two.GI are
    // written here.
    const std::pair<std::string, std::string> cases[] = {
        {"movie (2).gi", "movie.gi"},     {"Two (12).GI", "Two.GI"},
        {"movie (0).gi", "movie (0).gi"}, {"movie(2).gi", "movie(2).gi"},
        {"other (2).gi", "other (2).gi"}, {"audio.bin", "audio.cue"},
        {"lonely.bin", "lonely.bin"}};
    // The checks after this loop are about lonely.bin, which is the last case and was never
    // written, so new cases belong before it.
    for (const auto& [opened, main] : cases) {
        EXPECT_EQ(send(CT_LoadProject, path(opened)), 0);
        EXPECT_THAT(firstImage(), testing::EndsWith('/' + main));
    }
    EXPECT_THAT(text(u"burnimagejob.problem.text"), HasSubstr("lonely.bin is not there any more"));
    EXPECT_FALSE(IsWindowVisible(control(u"burnimagejob.image.text"))) << "it would cover this";
    EXPECT_EQ(status(), "Choose another disc image");
    failsWith("lonely.bin is not there any more");
    // The sheet is still there but its sound is not, so the message has to name both files: the
    // one that was opened and the one that is missing.
    std::filesystem::remove(host("audio.bin"));
    send(CT_LoadProject, path("audio.cue"));
    EXPECT_THAT(text(u"burnimagejob.problem.text"), HasSubstr("“audio.cue” needs “audio.bin”"));
    failsWith("“audio.cue” needs “audio.bin”");

    // Opening VIDEO_TS.IFO takes in its whole folder, subfolders too. Each size is rounded down to
    // whole KB before it is added: 1023 / 1024 gives 0 and 5000 / 1024 gives 4, together 4. Adding
    // first would give 6023 / 1024 = 5.
    files.write("film/VIDEO_TS.IFO", std::string(1023, 'x'));
    files.write("film/more/title.vob", std::string(5000, 'x'));
    send(CT_LoadProject, path("film/VIDEO_TS.IFO"));
    EXPECT_EQ(ui().GetLong(TPLT_UsedKB), 4);
}

TEST_F(Images, StayChosenWhateverOtherTasksDoMeanwhile) {
    // Each chosen image goes to the top of the list, so audio.cue is entry 0 afterwards and
    // data.iso entry 1, which is then chosen.
    for (const char* name : {"data.iso", "audio.cue"}) chooseImage(name);
    choose(u"burnimagejob.images.combobox", 1);
    insert(simulated, "mixed.cue");
    select(kSaveImageClass);
    saveAs("newest.gi");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    select(kBurnImageClass);
    // The saved image pushes data.iso from entry 1 to entry 2. The recording that follows must
    // still be of data.iso, so the page has to keep the image itself and not its position.
    EXPECT_THAT(firstImage(), testing::EndsWith("newest.gi"));
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    expectSame(imageIn(simulated), "data.iso");
}

TEST_F(Images, TellWhatTheyWaitFor) {
    select(kSaveImageClass);
    insert(simulated, "data.iso");
    const plugin::TaskHost host = taskHost(kSaveImageWindow);
    // Polls, because the pane may fill in its text some time after waitFor() has returned.
    const auto names = [&](const std::string& file) {
        return comesTo([&] { return paneText().find(file) != std::string::npos; });
    };
    // This local hides the fixture's run() for the rest of the test. No task is started here; the
    // pane is only told what to wait for.
    plugin::RunPane run(host, [] {});
    const auto drive = findDrive(*launcher.suite().GetEngine(), launcher.drivePath());
    run.waitFor(plugin::waitingForDrive(host, drive.get()));
    EXPECT_TRUE(names("Waiting for ")) << paneText();
    EXPECT_TRUE(names("data.iso")) << paneText();
    // The pane is still showing the wait for the drive, and has to turn to the file without being
    // closed in between.
    run.waitFor(plugin::waitingFor(host, path("saved/new.gi")));
    EXPECT_TRUE(names("new.gi")) << paneText();
}

TEST_F(Images, GoOnNoDiscThatAnotherTaskHasLeftOnTheTray) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    settle();
    choose(u"burnimagejob.drive.combobox", 1);
    chooseImage("data.iso");
    // Claims the drive as another task would, so that go() can only wait, then puts the disc out
    // on the tray or leaves it inside, and gives the drive back. A failed ASSERT leaves just this
    // lambda, and the test itself goes on.
    const auto recordAfter = [&](const recorder::SimulatedDisc& left, bool isOnTray) {
        insert(real, left);
        ASSERT_TRUE(claimElsewhere(real));
        go();
        ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “"); }));
        const auto eject = static_cast<std::uint32_t>(recorder::MoveDisc::eject);
        if (isOnTray) qv(library::moveDisc, real, eject | recorder::kWaitForTray);
        elsewhere().UnusePaths();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
    };
    // A blank disc that stayed in the drive is used without a question. One that lies on the open
    // tray belongs to the other task, so the user must be asked for a disc instead.
    recordAfter({Medium::cdR}, false);
    EXPECT_THAT(boxes.take(), IsEmpty());
    // Runs while the question is up: the tray must still be open at that point, and the blank goes
    // in before OK is pressed. PostMessage() returns at once, so the box closes only after this
    // handler is done.
    boxes.will([&](HWND question) {
        EXPECT_EQ(qv(library::trayState, real), recorder::TrayState::open);
        insert(real, {Medium::cdR});
        PostMessage(question, WM_COMMAND, IDOK);
    });
    recordAfter({.image = path("audio.cue")}, true);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Insert a")));
}

TEST_F(Images, AreFollowedWhileTheirPageIsSeen) {
    const std::string whole = files.read("data.iso");
    const auto expectStatus = [this](const char* expected) {
        EXPECT_TRUE(comesTo([&] { return status().find(expected) != std::string::npos; }))
            << expected << ", but " << status();
    };
    // Half an image still states its full size near its start, which is how the page can call it
    // incomplete rather than damaged.
    files.write("new.iso", whole.substr(0, whole.size() / 2));
    chooseImage("new.iso");
    EXPECT_THAT(text(u"burnimagejob.problem.text"), HasSubstr("incomplete"));
    // From here on no message tells the page about the files. It must notice by itself that they
    // were completed, removed or brought back, so expectStatus() polls.
    files.write("new.iso", whole);
    expectStatus("ready to record");
    EXPECT_FALSE(IsWindowVisible(control(u"burnimagejob.problem.text")));
    // What a cue sheet lacks may come later.
    const std::string sound = files.read("audio.bin");
    fs::remove(host("audio.bin"));
    send(CT_LoadProject, path("audio.cue"));
    expectStatus("Choose another disc image");
    files.write("audio.bin", sound);
    expectStatus("ready to record");

    select(kExactCopyClass);
    chooseFile(u"exactcopy.source.eject.button", "new.iso");
    // The status to come back to is noted from the page instead of being spelled out, as the text
    // matters less here than its return.
    const std::string ready = status();
    fs::remove(host("new.iso"));
    expectStatus("Choose another disc image");
    files.write("new.iso", whole);
    expectStatus(ready.c_str());
}

TEST_F(Images, AreUsableAgainOnceTheirMissingFileIsBack) {
    for (const auto& [task, button] : {std::pair(kExactCopyClass, u"exactcopy.source.eject.button"),
                                       std::pair(kSaveImageClass, u"saveimagejob.eject.btn")}) {
        select(task);
        chooseFile(button, "audio.cue");
        fs::rename(host("audio.bin"), host("away"));
        // The file vanished after it was chosen, so the task must not start at all: a box gives
        // the reason and no pane opens. The burn page, by contrast, reports the same loss in its
        // Error pane.
        EXPECT_EQ(run(), DLG_None);
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“audio.cue” needs “audio.bin”")));
        EXPECT_EQ(status(), "Choose another disc image");
        // The page has long looked at it once more.
        for (int second = 0; second < 5; ++second) settle();
        fs::rename(host("away"), host("audio.bin"));
        // Accepts whatever else the status says, since the two tasks have different texts once
        // their original is usable.
        EXPECT_TRUE(comesTo([&] { return status() != "Choose another disc image"; }));
    }
}

TEST_F(Images, AreLookedAtAgainOnceTheirSilentDiskAnswers) {
    int news = 0;
    const plugin::TaskHost host = taskHost(kSaveImageWindow);
    // data.iso is not touched in this test, so the news cannot come from a change of the file. It
    // has to come from the watch comparing what it was told with what it finds.
    plugin::ImageWatch watch(host, [&] { ++news; });
    const auto follow = [&](bool isUsable, const UnusableFile& culprit = {}) {
        watch.follow(path("data.iso"), isUsable, culprit);
    };
    // The image is given before begin(), so the watch has something to look at from its first
    // round. Later calls of follow() replace this answer while the watch is running.
    follow(true);
    watch.begin();
    EXPECT_TRUE(comesTo([&] { return news == 1; }));
    follow(false);
    EXPECT_TRUE(comesTo([&] { return news == 2; })) << "nobody knows yet whether it can be used";
    // Now the trouble has a named file and a kind. The file is in fact in order, so the watch must
    // report once more.
    follow(false, {path("data.iso"), FileTrouble::damaged});
    EXPECT_TRUE(comesTo([&] { return news == 3; }));
}

TEST_F(Images, ThatAreOpenedTakeThePlaceOfTheLastOutcome) {
    chooseImage("data.iso");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    send(CT_LoadProject, path("audio.cue"));
    // No Done was sent, so opening an image has to close the outcome of the last recording by
    // itself.
    EXPECT_EQ(pane(), DLG_None);
}

TEST_F(Images, OfFileSystemsThatNobodyKnowsAreVerifiedToo) {
    // Part of an ordinary file, cut to exactly 1000 data blocks, makes an image of whole blocks
    // that holds no known file system. Verification therefore cannot depend on finding files in
    // it.
    files.write("disk.img", files.read("data/numbers").substr(0, 1000 * recorder::kDataBlock));
    chooseImage("disk.img");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("Verified"));
}

TEST_F(Images, ThatCannotBeRecordedBlameNoRecorder) {
    writeSessionsOfUdf();
    chooseImage("udf.cue");
    // The reason must speak of the image and not of the drive. failsWith() also checks that the
    // refusal has left the drive free.
    failsWith("of a kind that cannot be used here");
}

TEST_F(Images, LargerThanAnyDiscAreRefusedAsThePageSays) {
    fs::copy_file(host("data.iso"), host("huge.iso"));
    // Growing a file this way writes no data, so on most file systems it takes next to no room on
    // the disk that runs the test.
    fs::resize_file(host("huge.iso"), 60'000'000'000);
    files.write("long.bin");
    // 85 minutes × 60 seconds × 75 blocks × 2352 bytes is 899,640,000 bytes, which still fits into
    // an int. As a playing time this is the 1:25:00 expected below.
    fs::resize_file(host("long.bin"), 85 * 60 * 75 * 2352);
    files.write("long.cue", "FILE \"long.bin\" BINARY\n  TRACK 01 AUDIO\n    INDEX 01 00:00:00\n");
    const std::pair<GUID, std::u16string_view> tasks[] = {
        {kBurnImageClass, u"burnimagejob.browse.button"},
        {kExactCopyClass, u"exactcopy.source.eject.button"}};
    for (const auto& [task, button] : tasks) {
        select(task);
        // The second value is how the error states the size: data in GB, sound as a time.
        for (const auto& [name, size] : {std::pair("huge.iso", "GB"), {"long.cue", "1:25:00"}}) {
            SCOPED_TRACE(toUtf8(button) + name);
            chooseFile(button, name);
            EXPECT_EQ(status(), "Too large for a new image");
            EXPECT_EQ(run(), DLG_Error);
            EXPECT_THAT(paneText(), testing::AllOf(HasSubstr(size), HasSubstr("is too large")));
            send(CT_Error_Cancel);
            // Leaving the Error pane must bring the page's own verdict back. It is polled because
            // the page may look at the image again first.
            EXPECT_TRUE(comesTo([&] { return status() == "Too large for a new image"; }));
        }
    }
}

TEST_F(Images, ThatFindNoRoomForTheNewOneSaySo) {
    chooseImage("mixed.cue");
    // The disk is filled only after the image was chosen, and stays full until the test ends, so
    // the run inside failsWith() is what meets it.
    const FullDisk full(2'000'000);
    failsWith("not enough room");
}

TEST_F(Images, ThatAreDamagedTakeTheBlameInsteadOfTheDisc) {
    const Unit second = addDrive();
    choose(u"burnimagejob.drive.combobox", 1);
    insert(second, {Medium::cdR});
    chooseImage("mixed.cue");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    // A recorded disc in the simulator is itself a sheet with a .bin beside it, so it can be
    // altered and then opened as an image. The blank that replaces it in the drive is what the
    // next run would record on.
    const fs::path sheet = toHostPath(imageIn(second));
    insert(second, {Medium::cdR});
    // An fstream opens for reading and writing by default and keeps the content, whereas an
    // ofstream would empty the file. Three bytes change within block 500, at 500 × 2352 + 100 =
    // 1,176,100, and the size stays the same, so only reading the block reveals the damage.
    std::fstream(fs::path(sheet).replace_extension(".bin")).seekp(500 * 2352 + 100) << "rot";
    send(CT_LoadProject, fromHostPath(sheet.native()));
    failsWith("“" + sheet.stem().string() + ".bin” is damaged");

    chooseImage("audio.cue");
    // The stall holds the recording partway so that the sound can be cut off beneath it. The fault
    // is lifted only after the cut; in the other order the recording could finish before the file
    // has changed.
    setFaults(second, {.stallsAfter = 100});
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Recording"); })) << paneText();
    fs::resize_file(host("audio.bin"), 0);
    setFaults(second, {});
    EXPECT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("changed by another program"));
}

TEST_F(Images, ThatCannotBeReadAnyMoreKeepNobodyFromRecordingOthers) {
    files.write("cut.iso", files.read("data.iso"));
    insert(simulated, "cut.iso");
    settle();
    // Writing without content empties the file behind the disc in the drive. settle() comes before
    // it, so the disc was there in good order first and then became unreadable.
    files.write("cut.iso");
    chooseImage("audio.cue");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    expectSame(imageIn(simulated), "audio.cue");
}

TEST_F(Images, NameTheFileOfAnAlbumThatIsDamaged) {
    // Reads audio.bin as raw CD sound, and the names appended to the command are its outputs, each
    // with the whole sound. With “-v error” ffmpeg prints nothing when all goes well, hence the
    // empty output that is expected.
    const std::string flac =
        "cd " + files.host().native() + "; ffmpeg -v error -f s16le -ar 44100 -ac 2 -i audio.bin ";
    ASSERT_EQ(recorder::outputOf(flac + "01.flac 02.flac"), "");
    std::string bytes = files.read("02.flac");
    // Puts 3000 bytes of x in place of 3000 others in the middle, so the length and the start of
    // the file stay valid and the damage shows only when the sound is decoded. The first file
    // stays good, so the message has to pick the right one of two.
    files.write("02.flac", bytes.replace(bytes.size() / 2, 3000, 3000, 'x'));
    files.write("album.cue",
                "FILE 01.flac WAVE\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
                "FILE 02.flac WAVE\nTRACK 02 AUDIO\nINDEX 01 00:00:00\n");
    chooseImage("album.cue");
    failsWith("“02.flac” is damaged.");
    select(kSaveImageClass);
    saves("album.cue");
    saveAs("saved/album.gi");
    failsWith("“02.flac” is damaged.");
    select(kExactCopyClass);
    chooseFile(u"exactcopy.source.eject.button", "album.cue");
    failsWith("“02.flac” is damaged.");
}

TEST_F(Images, MadeForALongerSongDoNotBlameIt) {
    ASSERT_EQ(recorder::outputOf("cd " + files.host().native() +
                                 "; ffmpeg -v error -f s16le -ar 44100 -ac 2 -i audio.bin 01.flac"),
              "");
    // Track 2 is to start at 20 seconds, but audio.bin makes a disc of just 0:09. The sheet is
    // therefore at fault, and the intact 01.flac must not be called damaged.
    files.write("longer.cue",
                "FILE 01.flac WAVE\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
                "TRACK 02 AUDIO\nINDEX 01 00:20:00\n");
    chooseImage("longer.cue");
    EXPECT_THAT(text(u"burnimagejob.problem.text"),
                HasSubstr("The cue sheet “longer.cue” does not fit “01.flac”"));
}

TEST_F(Images, AreRecordedOnRetryAfterTheDiscWasTooSmall) {
    const Unit second = addDrive();
    choose(u"burnimagejob.drive.combobox", 1);
    chooseImage("data.iso");
    insert(second, {.medium = Medium::cdR, .capacity = 1000});
    EXPECT_EQ(run(), DLG_Error);
    EXPECT_THAT(paneText(), testing::ContainsRegex("too small.*holds .*MB"));
    // The larger blank goes in before Retry, which starts the task again by itself. So finish()
    // follows without another go().
    insert(second, {Medium::cdR});
    send(CT_Error_Retry);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    expectSame(imageIn(second), "data.iso");
}

TEST_F(Images, GoOnAUsedRewritableDiscOnceThePromptHasErasedIt) {
    const Unit second = addDrive();
    useRewritable(second);
    chooseImage("data.iso");
    boxes.willPress({IDYES});
    // The text after << is only evaluated on failure, so the boxes are taken and printed just when
    // the recording did not complete.
    ASSERT_EQ(run(), DLG_Complete) << testing::PrintToString(boxes.take());
    expectSame(imageIn(second), "data.iso");
}

TEST_F(Images, AreNotRecordedOverADiscThatIsStillToBeSavedWithoutAWarning) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    settle();
    choose(u"burnimagejob.drive.combobox", 1);
    // Records on a fresh CD-RW each time and returns the path of the disc, so it can be put in
    // again later.
    const auto rewritableWith = [&](const std::string& image) {
        insert(real, {Medium::cdRw});
        chooseImage(image);
        EXPECT_EQ(run(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
        return imageIn(real);
    };
    const std::u16string photos = rewritableWith("mixed.cue");
    const std::u16string old = rewritableWith("audio.cue");
    chooseImage("data.iso");
    // Forgets the boxes seen so far, so that the lists checked below begin with the ones this test
    // is about.
    boxes.take();

    insert(real, {.image = photos});
    // The empty handler answers nothing and so leaves the erase question open. The test puts it
    // off and starts the save task, which then waits for the recording to give up the drive.
    boxes.will([](HWND) {});
    go();
    ASSERT_TRUE(comesTo([] { return bool(ModalRun::openDialog()); }));
    EXPECT_THAT(boxes.take(), ElementsAre(testing::StartsWith("This disc is not blank")));
    putOffDialog();
    select(kSaveImageClass);
    choose(u"saveimagejob.drive.combobox", 1);
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “Record image”"); }));

    // The handler runs after bring() has returned, so it holds its own copy of the path instead of
    // a reference to the argument.
    const auto bring = [&](const std::u16string& disc) {
        boxes.will([&, disc](HWND request) {
            insert(real, {.image = disc});
            PostMessage(request, WM_COMMAND, IDOK);
        });
    };
    // Four answers for the four boxes expected below, in that order: do not erase the disc the
    // save task wants, insert the old disc instead, allow that one to be erased, and finally put
    // the original back for the save task. They are queued before the burn page returns, as the
    // boxes may open from then on.
    boxes.willPress({IDNO});
    bring(old);
    boxes.willPress({IDYES});
    bring(photos);
    select(kBurnImageClass);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    // Noted before the save task finishes, because its request puts the photos back and imageIn()
    // would then give the path of the wrong disc.
    const std::u16string recorded = imageIn(real);
    select(kSaveImageClass);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(),
                ElementsAre(testing::StartsWith("“Save image” is still waiting to read this disc"),
                            HasSubstr("Insert"), testing::StartsWith("This disc is not blank"),
                            HasSubstr("Insert the original")));
    expectSame(recorded, "data.iso");
    expectSame(ui().GetString(TPST_CurrentPath), "mixed.cue");
}

TEST_F(Images, CostNoDiscThatWouldBeTooSmallOnceItIsErased) {
    const Unit second = addDrive();
    const std::u16string used = useRewritable(second, 5000);
    fs::copy_file(host("data.iso"), host("large.iso"));
    // The file grows well past what the used disc holds. The message counts in units of 1,048,576
    // bytes: 20,000,000 / 1,048,576 is about 19.07, hence the 19. Since erasing would gain
    // nothing, the disc must keep its content.
    fs::resize_file(host("large.iso"), 20'000'000);
    chooseImage("large.iso");
    boxes.willPress({IDCANCEL});
    EXPECT_EQ(run(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("needs a disc that holds 19")));
    expectSame(used, "mixed.cue");
}

TEST_F(Images, AreRecordedEvenIfTheDiscIsSwappedAtTheWorstMoment) {
    const Unit second = addDrive();
    const std::u16string used = useRewritable(second);
    const TaskHost host = taskHost(kBurnImageWindow);
    const Drive drive = findDrive(*launcher.suite().GetEngine(), pathOf(second));
    const auto task = createEngineObject<Ostrel::IRecordImageTaskQv>(Ostrel::kRecordImageTaskQv);
    task->put_ImageFilePath(path("data.iso"));
    // The callbacks below hold these locals by reference, so a round changes its behavior by
    // assigning to them, without a new Recording. They are declared before it and so outlive it.
    bool swapsInUsed = false;
    std::function<void()> beforeVerifying = [] {};
    std::vector<Outcome> ends;
    Recording recording(host, task.get(),
                        {.start =
                             [&](StartDiscTaskType what) {
                                 if (what == SDTT_VerifyDataOnly) beforeVerifying();
                                 return task.query<Ostrel::IDiscTaskQv>()->Start(what);
                             },
                         .canVerify = [] { return true; },
                         .acceptsDiscs =
                             [&] {
                                 // Works once: exchange() clears the flag as it reads it, so the
                                 // disc the user is asked for afterwards is not swapped again.
                                 if (std::exchange(swapsInUsed, false))
                                     insert(second, {.image = used});
                                 return true;
                             },
                         .failure = [](HRESULT, bool) { return std::optional<Failure>(); },
                         .ended = [&](Outcome outcome) { ends.push_back(outcome); }});
    // Each round starts with a fresh blank. The used disc, if wanted, replaces it only once the
    // recording has begun and asks whether discs are acceptable.
    const auto record = [&] {
        insert(second, {Medium::cdR});
        recording.start(drive);
        return finish();
    };

    // The blank has been swapped for a disc with data. The user refuses to erase it and then
    // cancels the request for another one, so the run ends without an outcome and the disc is
    // unharmed.
    swapsInUsed = true;
    boxes.willPress({IDNO, IDCANCEL});
    EXPECT_EQ(record(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("want to erase it"), HasSubstr("Insert")));
    expectSame(used, "mixed.cue");

    swapsInUsed = true;
    boxes.willPress({IDYES});
    EXPECT_EQ(record(), DLG_Complete) << paneText();
    expectSame(imageIn(second), "data.iso");
    boxes.take();

    // The next two rounds strike between recording and verifying: first another disc lies in the
    // drive, then the file behind the recorded one is gone. Each has a message of its own.
    beforeVerifying = [&] { insert(second, {Medium::cdR}); };
    EXPECT_EQ(record(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("A disc was taken out"));
    beforeVerifying = [&] { fs::remove(toHostPath(imageIn(second))); };
    EXPECT_EQ(record(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("is not there any more"));
    // The drive reads the new disc again.
    beforeVerifying = [&] {
        setFaults(second, {.slowStarts = 1'000'000});
        insert(second, {.image = imageIn(second)});
        ui().progressPane().SetBool(launcher::progress_prop::kAborted, true);
    };
    EXPECT_EQ(record(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("because you canceled"));
    EXPECT_THAT(boxes.take(), IsEmpty());
    // One outcome for each round, in order. In the last one the pane says Complete, because the
    // disc was already recorded, while the caller is told that it was canceled, because the
    // verification was cut short.
    EXPECT_THAT(ends, ElementsAre(Outcome::cancelled, Outcome::completed, Outcome::failed,
                                  Outcome::failed, Outcome::cancelled));
    // After canceled and failed rounds too, the drive has to be free for other tasks.
    EXPECT_TRUE(claimElsewhere(second));
}

TEST_F(Images, ThatTheRecorderCannotLayOutSpoilNoDisc) {
    writeVideoCd();
    const TaskHost host = taskHost(kBurnImageWindow);
    const Unit second = addDrive();
    const auto task = createEngineObject<Ostrel::RecordImageTaskQv>(Ostrel::kRecordImageTaskQv);
    task->put_EnableExtendedImageFormats(true);
    task->put_ImageFilePath(path("video.cue"));
    Recording recording(
        host, task.get(),
        {.start =
             [&](StartDiscTaskType what) { return task.query<Ostrel::IDiscTaskQv>()->Start(what); },
         .canVerify = [] { return true; },
         .acceptsDiscs = [&] { return insert(second, {Medium::dvdPlusR}), true; },
         .failure = [](HRESULT, bool) { return std::optional<Failure>(); },
         .ended = [](Outcome) {}});
    // The CD-R only gets the recording started. acceptsDiscs then puts a DVD+R in its place, and
    // the tracks of a Video CD have no counterpart on a DVD, so the recorder has to refuse before
    // it writes.
    insert(second, {Medium::cdR});
    recording.start(findDrive(*launcher.suite().GetEngine(), pathOf(second)));
    EXPECT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("nothing was recorded"));
}

TEST_F(Images, OfAVideoSetAreRecordedInTurnAndThenDeleted) {
    // Gives each disc of the set a file of its own, VTS_01_1.VOB and VTS_02_1.VOB, so the disc
    // left in the drive tells which one came last.
    for (const std::string disc : {"1", "2"}) {
        files.write("set/VIDEO_TS/Disk" + disc + "/DVDVolume/VIDEO_TS/VTS_0" + disc + "_1.VOB",
                    "x");
    }
    // The whole set is deleted in the end, and a link inside it leads to a folder outside. Only
    // the link may go: the last check makes sure that data/letter.txt has survived.
    fs::create_directory_symlink(host("data"), host("set/link"));
    const TaskHost host = taskHost(kBurnImageWindow);
    std::optional<Outcome> end;
    VideoFolderSet set(host, [&](Outcome outcome) { end = outcome; });
    set.start(path("set"), 2, findDrive(*launcher.suite().GetEngine(), launcher.drivePath()));
    ASSERT_TRUE(comesTo([&] { return end.has_value(); }));
    EXPECT_EQ(end, Outcome::completed) << paneText();
    EXPECT_THAT(blocksOf(imageIn(simulated)).second, HasSubstr("VTS_02_1.VOB"));
    EXPECT_FALSE(GetFileAttributes(path("set")));
    EXPECT_EQ(files.read("data/letter.txt"), "Dear all");
}

TEST_F(Images, ReplaceNoFileWithoutAsking) {
    insert(simulated, "data.iso");
    select(kSaveImageClass);
    const std::u16string proposed = target();
    EXPECT_THAT(toUtf8(proposed), testing::ContainsRegex(R"(saved\\Image_[0-9]{6}_[0-9]{4}\.gi$)"));
    // Takes the proposed name away after the page has shown it. The save must move on to another
    // name, which target() then gives, and leave the 4 bytes of “mine” as they are.
    std::ofstream(toHostPath(proposed)) << "mine";
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    keep("save-complete");
    expectSame(target(), "data.iso");
    EXPECT_EQ(fs::file_size(toHostPath(proposed)), 4u);
    send(CT_Complete_Done);
    EXPECT_FALSE(GetFileAttributes(target()));

    const std::u16string before = target();
    files.write("old.iso", "mine");
    willChoose(path("old.iso"));
    // Pressing Enter twice replaces nothing.
    boxes.will(
        [this](HWND) { launcher.desktop.then([this] { launcher.desktop.tap(VK_RETURN); }); });
    boxes.willPress({IDCANCEL});
    SetFocus(control(u"mainSel.cmb"));
    // End moves to the last entry of the list, which opens the file dialog, so the whole way is
    // taken by keyboard.
    launcher.desktop.tap(VK_END);
    EXPECT_THAT(boxes.take(), ElementsAre(testing::_, HasSubstr("already exists"), testing::_));
    EXPECT_EQ(target(), before);

    willChoose(path("old.iso"));
    boxes.willPress({IDYES});
    click(u"saveimagejob.browse.btn");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    EXPECT_TRUE(files.read("old.iso") == files.read("data.iso"));

    // Another name has the type that was chosen.
    send(CT_Complete_Done);
    // No brings the file dialog back, and the bare name “new” then gets .iso, the type that the
    // refused old.iso had.
    willChoose(path("old.iso"));
    boxes.willPress({IDNO});
    willChoose(path("new"));
    click(u"saveimagejob.browse.btn");
    EXPECT_EQ(target(), path("new.iso"));

    // What looks like a type in a name is none of an image.
    for (const auto& [typed, saved] : {std::pair("a.iso", "a.iso"), {"Vol. 2", "Vol. 2.iso"}}) {
        saveAs(typed);
        EXPECT_EQ(target(), path(saved));
    }
}

TEST_F(Images, KeepTheNameThatWasChosenUntilOneIsSavedThere) {
    select(kSaveImageClass);
    saves("data.iso");
    saveAs("Party.iso");
    // The name shows in three places that have to agree: the stored target, the edit field and the
    // format in the status.
    const auto expectKept = [&](const char* after) {
        EXPECT_EQ(target(), path("Party.iso")) << after;
        EXPECT_THAT(text(u"saveimagejob.path.edit"), testing::EndsWith("/Party.iso")) << after;
        EXPECT_THAT(status(), HasSubstr("ISO")) << after;
    };
    setFaults(simulated, {.readErrorAfter = 500});
    failsWith("could not be read");
    expectKept("a failure");

    setFaults(simulated, {.readStallsAfter = 500});
    // What turns up there meanwhile is left alone, and the next image may have the name again.
    files.write("Party.iso", "mine");
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Saving"); })) << paneText();
    cancel();
    EXPECT_EQ(finish(), DLG_None) << paneText();
    setFaults(simulated, {});
    EXPECT_EQ(files.read("Party.iso"), "mine");
    expectKept("Cancel");
    fs::remove(host("Party.iso"));

    select(kBurnImageClass);
    select(kSaveImageClass);
    expectKept("a look at another task");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    EXPECT_TRUE(files.read("Party.iso") == files.read("data.iso"));
    send(CT_Complete_Done);
    // Once an image was saved there, the chosen name is used up and the page proposes one of its
    // own again.
    EXPECT_THAT(toUtf8(target()), testing::ContainsRegex("Image_[0-9_]+\\.gi$"));
}

TEST_F(Images, WhoseFolderVanishesBlameNothingElse) {
    insert(simulated, "data.iso");
    select(kSaveImageClass);
    setFaults(simulated, {.readStallsAfter = 500});
    go();
    EXPECT_TRUE(comesTo([&] { return paneText().starts_with("Saving"); })) << paneText();
    // The folder is moved while the save is held up, and only then may the drive go on. The
    // message must name the missing folder and not the disc or the drive.
    fs::rename(host("saved"), host("away"));
    setFaults(simulated, {});
    EXPECT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("/saved is not there any more. Check whether its disk"));
}

TEST_F(Images, AreSavedOnTheChosenDiskOrNotAtAll) {
    const SecondDisk nas(files.host() / "Nas");
    if (!nas.isAnother()) GTEST_SKIP() << "there is no second disk";
    insert(simulated, "data.iso");
    select(kSaveImageClass);
    saveAs("Nas/data.iso");
    const GUID home = launcher.tasks().GetCategoryTask(u"Home", 0)->guid;
    // An unplugged disk leaves either an empty folder at its mount point or nothing. The second
    // round chooses no name again: after a save the page goes on proposing names on Nas, which it
    // relies on.
    for (const bool leavesFolder : {true, false}) {
        nas.unplug(leavesFolder);
        select(home);
        select(kSaveImageClass);
        EXPECT_TRUE(comesTo([&] { return status() == "This destination is not connected"; }));
        EXPECT_EQ(run(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr("/Nas is not connected, so nothing was saved"));
        // Nothing may be written into the empty folder, and no folder may be made where the disk
        // used to be, or the image would land on the wrong disk. The || keeps is_empty() from
        // being called on a path that does not exist, where it would throw.
        EXPECT_EQ(fs::exists(host("Nas")), leavesFolder);
        EXPECT_TRUE(!leavesFolder || fs::is_empty(host("Nas")));
        send(CT_Error_Cancel);
        EXPECT_THAT(toUtf8(target()), HasSubstr("Nas\\")) << "it is still the chosen one";
        select(home);
        select(kSaveImageClass);
        // The page has been shown without the disk, and the disk comes back only afterwards. The
        // run has to look again instead of trusting what the page found.
        nas.plugIn();
        EXPECT_EQ(run(), DLG_Complete) << paneText();
        EXPECT_FALSE(fs::is_empty(nas.content()));
        send(CT_Complete_Done);
    }
}

TEST_F(Images, AwaitNoDiskFromWhichOneWasOnlyRead) {
    const SecondDisk stick(files.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    files.write("Stick/data.iso", files.read("data.iso"));
    chooseImage("Stick/data.iso");
    select(kSaveImageClass);
    saves("data.iso");
    // The page proposes the folder of the last image that was opened. Nobody chose it for saving,
    // so once the disk is gone the proposal moves elsewhere, unlike a destination that the user
    // picked.
    EXPECT_THAT(toUtf8(target()), HasSubstr("Stick\\"));
    stick.unplug();
    select(kBurnImageClass);
    select(kSaveImageClass);
    EXPECT_TRUE(comesTo([&] { return target().find(u"Stick\\") == target().npos; }));
    EXPECT_THAT(status(), HasSubstr("GI"));
}

TEST_F(Images, SayThatTheirDiskIsGoneInWhateverTaskReadsThem) {
    const SecondDisk stick(files.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    // Each task is held up by the fault that fits its work: writing for the burn page, reading for
    // the other two.
    const std::tuple<GUID, std::u16string_view, recorder::SimulatedFaults> tasks[] = {
        {kBurnImageClass, u"burnimagejob.browse.button", {.stallsAfter = 100}},
        {kExactCopyClass, u"exactcopy.source.eject.button", {.readStallsAfter = 100}},
        {kSaveImageClass, u"saveimagejob.eject.btn", {.readStallsAfter = 100}}};
    for (const auto& [task, button, stall] : tasks) {
        SCOPED_TRACE(toUtf8(button));
        // Written anew for each task, because every round ends with the audio.bin on the stick cut
        // to nothing.
        for (const std::string name : {"audio.cue", "audio.bin"})
            files.write("Stick/" + name, files.read(name));
        select(task);
        chooseFile(button, "Stick/audio.cue");
        setFaults(simulated, stall);
        go();
        // On a busy machine, it may wait for the disk before it has opened the image.
        ASSERT_TRUE(comesTo([&] {
            return paneText().find(" of ") != std::string::npos &&
                   !filesInUse(stick.content()).empty();
        })) << paneText();
        stick.unplug();
        // What is open could still be read else.
        fs::resize_file(stick.content() / "audio.bin", 0);
        setFaults(simulated, {});
        EXPECT_EQ(finish(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr("“audio.bin” could not be read, because its disk "
                                          "was disconnected"));
        send(CT_Error_Cancel);
        stick.plugIn();
    }
}

TEST_F(Images, AreProposedOnlyWhileTheyAreThere) {
    select(kSaveImageClass);
    saves("data.iso");
    for (const char* name : {"older.iso", "newer.iso"}) {
        saveAs(name);
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
    }
    // Looks at the chosen entry of the burn page and returns to the save page, so that the caller
    // can go on saving.
    const auto proposed = [&] {
        select(kBurnImageClass);
        const ComboBox box(control(u"burnimagejob.images.combobox"));
        const std::string shown = toUtf8(box.text(box.selected()).value_or(u""));
        select(kSaveImageClass);
        return shown;
    };
    EXPECT_THAT(proposed(), testing::EndsWith("newer.iso"));
    fs::remove(host("newer.iso"));
    EXPECT_THAT(proposed(), testing::EndsWith("older.iso"));
    fs::remove(host("older.iso"));
    // data.iso still exists, but it only served as an original and was not saved or chosen on the
    // burn page, so it is not proposed.
    EXPECT_EQ(proposed(), "Choose the image to record");
    select(kBurnImageClass);
    EXPECT_EQ(status(), "Choose a disc image first");
}

TEST_F(Images, ThatCannotBeSavedLeaveNothingAndSayWhy) {
    select(kSaveImageClass);
    // Without an original there is nothing to run: one box says so, no pane opens, and the drive
    // stays unclaimed.
    EXPECT_EQ(run(), DLG_None);
    EXPECT_EQ(boxes.take().size(), 1u);
    expectAllFree({simulated});

    writeVideoCd();
    saves("video.cue");
    saveAs("saved/video.iso");
    failsWith("such as a Video CD");
    writeSessionsOfUdf();
    saves("udf.cue");
    saveAs("saved/udf.iso");
    failsWith("cannot be copied");

    saves("mixed.cue");
    saveAs("saved/sound.iso");
    EXPECT_EQ(status(), "Not possible as ISO, only as GI");
    failsWith("cannot hold audio CD tracks");
    saveAs("saved/sound.gi");
    setFaults(simulated, {.readErrorAfter = 500});
    failsWith("could not be read");
    setFaults(simulated, {});
    {
        // The braces end the full disk before the next step, which needs a different reason for
        // failing.
        const FullDisk full(2'000'000);
        failsWith("became full");
    }
    // remove() takes only an empty folder and throws on one with content. So this also proves that
    // none of the failed saves above has left a file behind.
    ASSERT_TRUE(fs::remove(host("saved")));
    failsWith("cannot save the image in this folder");

    fs::create_directory(host("tight"));
    const char16_t letter = attachVolume({.folder = host("tight"), .capacity = 4'000'000});
    willChoose(letter + std::u16string(u":\\big.gi"));
    click(u"saveimagejob.browse.btn");
    EXPECT_EQ(run(), DLG_Error);
    EXPECT_THAT(paneText(), testing::ContainsRegex("it needs .*MB"));
    // Attaches the same letter and folder without a limit, so Retry now finds room. The stall set
    // before Retry keeps the save going long enough to see that it holds the drive.
    attachVolume({.letter = letter, .folder = host("tight")});
    setFaults(simulated, {.readStallsAfter = 500});
    send(CT_Error_Retry);
    EXPECT_TRUE(comesTo([&] { return paneText().starts_with("Saving"); })) << paneText();
    EXPECT_FALSE(claimElsewhere(simulated));
    setFaults(simulated, {});
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    expectSame(path("tight/big.gi"), "mixed.cue");
    // Gives the letter back, as it was attached by hand and no object does so at the end of the
    // test.
    detachVolume(letter);
}

TEST_F(Images, OfDamagedDiscsAreNotSavedAsGoodOnes) {
    chooseImage("data.iso");
    setFaults(simulated, {.readErrorAfter = 100});
    ASSERT_EQ(run(), DLG_Error);
    setFaults(simulated, {});
    const std::u16string damaged = imageIn(simulated);
    // The mark in the file name is how a disc whose recording failed can be told from a good one.
    // The path is taken before the Error pane is left.
    ASSERT_THAT(toUtf8(damaged), HasSubstr("(damaged)"));
    send(CT_Error_Cancel);

    select(kSaveImageClass);
    willChoose(damaged);
    click(u"saveimagejob.eject.btn");
    finish();
    // Both formats must carry the warning. The save itself succeeds, so the pane says Complete and
    // tells of the damage there.
    for (const char* name : {"Party.iso", "Party.gi"}) {
        saveAs(name);
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        EXPECT_THAT(paneText(), HasSubstr("Like the original, it is damaged."));
        send(CT_Complete_Done);
    }
}

TEST_F(Images, SayThatOtherProgramsOpenNoGi) {
    select(kSaveImageClass);
    const auto note = [&] { return text(u"saveimagejob.step3.text"); };
    for (const char* original : {"data.iso", "audio.cue", "mixed.cue"}) {
        saves(original);
        EXPECT_THAT(note(), HasSubstr("Other programs cannot open a GI image")) << original;
        // ISO is suggested just for data.iso, as the other two have audio tracks. The name is
        // turned into a string because == on two const char* would compare addresses.
        EXPECT_EQ(note().find("choose ISO") != std::string::npos,
                  std::string(original) == "data.iso");
    }
    saveAs("new.iso");
    EXPECT_THAT(note(), HasSubstr("Other programs open an ISO image too"));
}

TEST_F(Images, ThatWereSeenAsTheOriginalStayIt) {
    // As the recorder remembers it from the last start.
    insert(simulated, "audio.cue");
    const std::pair<GUID, std::u16string_view> tasks[] = {
        {kExactCopyClass, u"exactcopy.source.image.edit"},
        {kSaveImageClass, u"saveimagejob.image.edit"}};
    // Visits both pages and stays on the last one, the save page. The run at the end of the test
    // relies on that, so the order of `tasks` matters.
    const auto expectSeen = [&] {
        for (const auto& [task, image] : tasks) {
            select(task);
            EXPECT_TRUE(comesTo([&] { return text(image).ends_with("/audio.cue"); }))
                << text(image);
        }
    };
    expectSeen();
    // Another task puts it out while the page is up.
    insert(simulated, {Medium::cdR});
    settle();
    expectSeen();
    // Recording puts another disc into the same drive, which is a stronger test than the blank
    // before: audio.cue must stay the original although data.iso now lies there.
    select(kBurnImageClass);
    chooseImage("data.iso");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    expectSeen();
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    expectSame(target(), "audio.cue");
}

TEST_F(Images, NeedNoMoreRoomThanTheirPageSays) {
    fs::create_directory(host("tight"));
    const char16_t letter = attachVolume({.folder = host("tight"), .capacity = 1'000'000});
    select(kSaveImageClass);
    saves("data.iso");
    willChoose(letter + std::u16string(u":\\new.iso"));
    click(u"saveimagejob.browse.btn");
    const std::string line = text(u"saveimagejob.disc.text");
    // Takes what follows the last comma, so a line that ends in “, 5 MB” would give “5 MB”. The
    // error has to state the very same size, followed by its full stop.
    const std::string size = line.substr(line.rfind(", ") + 2);
    EXPECT_EQ(run(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("it needs " + size + '.')) << line;
    detachVolume(letter);
}

TEST_F(Images, RecordedFiftyTimesLeaveMemoryAndHandlesWhereTheyWere) {
    // Listing /proc/self/fd opens a descriptor that is counted too. That happens in every count,
    // so comparing two of them stays fair.
    const auto countIn = [](const char* folder) {
        return std::distance(fs::directory_iterator(folder), {});
    };
    // Large blocks are mapped and counted apart. Under the sanitizers LeakSanitizer does this part.
    const auto heap = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    const auto record = [&](int times) {
        for (int disc = 0; disc < times; ++disc) {
            ASSERT_EQ(run(), DLG_Complete) << paneText();
            send(CT_Complete_Done);
        }
        // The page looks at its image every other second, and keeps a window for that.
        for (int second = 0; second < 3; ++second) settle();
    };
    chooseImage("audio.cue");
    // Caches fill first.
    record(5);
    const auto descriptors = countIn("/proc/self/fd");
    const auto threads = countIn("/proc/self/task");
    const std::size_t windows = topLevelWindows().size();
    const std::size_t bytes = heap();

    record(50);
    // These counts are polled, since threads and descriptors may take a moment to go after the
    // last disc. Fewer than before is fine, so <= is used rather than ==.
    EXPECT_TRUE(comesTo([&] { return countIn("/proc/self/fd") <= descriptors; }));
    EXPECT_TRUE(comesTo([&] { return countIn("/proc/self/task") <= threads; }));
    // The page looks at its image now and then, which takes one.
    EXPECT_TRUE(comesTo([&] { return topLevelWindows().size() <= windows; }));
    // Each disc has a new name, whose layout goes into the fonts' cache: 5 KB, until that is full.
    constexpr std::size_t kGrowth = 50 * 16'000;
    EXPECT_TRUE(comesTo([&] { return heap() < bytes + kGrowth; }));
}

}  // namespace
}  // namespace tovan::caddeck
