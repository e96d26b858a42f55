/*
 * Drives the page that copies discs, and in shared cases the one that saves images, through
 * controls and commands, and then compares what lies in the recorder or on the disk with the
 * original. The fixtures differ in their drives: one simulated recorder, a second drive beside it,
 * two drives that pass for real ones, or an audio task that competes for the same recorder. A case
 * inserts discs, sets faults, runs the task and checks the pane, the message boxes and the images.
 * Answers to boxes are queued before the command that raises them, and a finished pane is left
 * with Done or Cancel before the next run. Many cases run twice, with the StagedCopy setting off
 * and on.
 */
#include "engine/interfaces/engine_values.h"
#include "launcher/frames/mini/mini_frame.h"
#include "launcher/frames/mini/mini_view.h"
#include "launcher/hubapi/hub_config.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/system/volumes.h"
#include "platform/testing/full_disk.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/copy/common/insert_media_task.h"
#include "plugins/copy/exact_copy/disc_label.h"
#include "plugins/copy/testing/disc_scene.h"

namespace tovan::caddeck {
namespace {

constexpr std::u16string_view kSource = u"exactcopy.source.drive.combobox";
constexpr std::u16string_view kRecorder = u"exactcopy.dest.drive.combobox";

// Opens the copy task with the simulated recorder as its one drive, in English unless a derived
// fixture passes another language.
class Copy : public DiscScene {
  protected:
    explicit Copy(std::u16string language = u"ENU")
        : DiscScene({.plugin = kCaddeck, .task = kExactCopyClass, .language = language}) {}

    // Makes eight copies, four originals with and without verifying, and expects them to need no
    // message box. The drives are checked after Done, because the complete pane may still be using
    // them.
    void copiesEveryKind(Unit source, Unit recorder) {
        for (const std::string original : {"data.iso", "audio.cue", "mixed.cue", "extra.cue"}) {
            for (const bool verifies : {true, false}) {
                SCOPED_TRACE(original + (verifies ? " verified" : ""));
                store(u"VerifyData", verifies);
                // The simulated recorder gets no blank here: when it is also the source, its disc
                // is the original.
                if (recorder != simulated) insert(recorder, {Medium::cdR});
                copies(original);
                ASSERT_EQ(run(), DLG_Complete) << paneText();
                // An audio CD does not report that it was verified, even with the setting on, so
                // audio.cue expects no such text in both rounds.
                EXPECT_EQ(paneText().find("Verified") != std::string::npos,
                          verifies && original != "audio.cue");
                EXPECT_EQ(qv(library::trayState, source), recorder::TrayState::open);
                expectSame(imageIn(recorder), original);
                send(CT_Complete_Done);
                expectAllFree({source, recorder});
            }
        }
        EXPECT_THAT(boxes.take(), IsEmpty());
    }
    void copies(const std::string& original) {
        chooseFile(u"exactcopy.source.eject.button", original);
    }
    // Polls, because the page learns of a disc some time after it was inserted. Just the beginning
    // is compared, so callers may leave out title, tracks or length.
    bool shows(const std::string& content) {
        return comesTo([&] { return text(u"exactcopy.source.disc.text").starts_with(content); });
    }
};

/// From the simulated recorder to a drive that asks for its discs.
class CopyWithTwo : public Copy {
  protected:
    // Row 0 of the combo boxes is the simulated recorder and row 1 is `second`, which already
    // exists here because members are initialised before the constructor's body.
    CopyWithTwo() {
        choose(kRecorder, 1);
        insert(simulated, "data.iso");
        insert(second, {Medium::cdR});
    }

    // Inserts the original anew, since an earlier run may have ejected it, but leaves the disc in
    // `second` to the caller. The fault has to be set before the call. Ends with the error pane
    // closed and both drives free.
    void failsWith(const std::string& reason) {
        insert(simulated, "data.iso");
        EXPECT_EQ(run(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr(reason));
        send(CT_Error_Cancel);
        expectAllFree({simulated, second});
    }
    // Shows that a failure has left nothing behind: with the faults gone, the same page must
    // complete a copy. The fresh blank at the end lets a caller start its next failure without
    // preparing the recorder.
    void expectThatItWorksAgain() {
        setFaults(simulated, {});
        setFaults(second, {});
        insert(simulated, "data.iso");
        insert(second, {Medium::cdR});
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        expectSame(imageIn(second), "data.iso");
        send(CT_Complete_Done);
        insert(second, {Medium::cdR});
    }

    /// And to another task, before the launcher hears anything of the reading.
    void goAndLeave() {
        send(CT_Go);
        launcher.tasks().ActivateTask(kSaveImageClass);
    }
    /// With one drive. Does `meanwhile` when the copy waits for its blank disc, and then goes back
    /// to it.
    void copyInBackground(const std::function<void()>& meanwhile) {
        // Row 1 in both boxes makes `second` source and recorder at once, so the copy has to stop
        // for a blank disc after the reading.
        choose(kSource, 1);
        choose(kRecorder, 1);
        MessageWindow later;
        bool hasWaited = false;
        // Puts itself off again until the task calls for the user. It runs from the message loop,
        // as the test itself is busy waiting below.
        const std::function<void()> look = [&] {
            if (!launcher.tasks().isCalling(kExactCopyClass)) return later.later(100, look);
            meanwhile();
            // Set after `meanwhile` has returned, so the test cannot go on while its checks are
            // still running.
            hasWaited = true;
            select(kExactCopyClass);
        };
        later.later(100, look);
        goAndLeave();
        // `look` holds references to the locals of this method, so the method has to wait here
        // until the last call is under way.
        EXPECT_TRUE(comesTo([&] { return hasWaited; }));
    }

    // Asks the engine's own object for the drive, not the page, whether the tray is still held
    // shut.
    bool isLocked(Unit unit) {
        return isSet(findDrive(*launcher.suite().GetEngine(), pathOf(unit)),
                     &Ostrel::IDriveQv::get_LockTray);
    }

    // Added after the launcher of the base class is up, so the page sees a drive arrive, as when
    // one is plugged in.
    const Unit second = addDrive();
};

// With a single drive there is nothing to choose: the source box is disabled and the recorder box
// hidden. Verifying is expected to be on from the start.
TEST_F(Copy, CopiesEveryKindOfDiscWithOneDrive) {
    EXPECT_EQ(storedNumber(u"VerifyData"), 1);
    EXPECT_FALSE(IsWindowEnabled(control(kSource)));
    EXPECT_FALSE(IsWindowVisible(control(kRecorder)));
    EXPECT_THAT(status(), HasSubstr("Choose a disc image"));
    keep("copy-empty");
    // The answer to the file dialog has to wait before the click, which does not return until the
    // dialog is closed.
    willChoose(path("audio.cue"));
    click(u"exactcopy.source.eject.button");
    boxes.take();
    EXPECT_TRUE(shows("Audio CD, Second summer, 2 tracks, 0:09"));
    EXPECT_THAT(text(u"exactcopy.source.image.edit"), testing::EndsWith("/audio.cue"));
    EXPECT_THAT(text(u"exactcopy.step2.1drive.text"), HasSubstr("A new disc image in"));
    keep("copy-one-drive");

    // The same unit in both roles means that the image just written takes the place of the
    // original, so each round chooses its original anew.
    copiesEveryKind(simulated, simulated);
}

TEST_F(CopyWithTwo, CopiesEveryKindOfDisc) {
    EXPECT_TRUE(shows("Data disc, PAPERS"));
    EXPECT_THAT(status(), HasSubstr("drive to drive"));
    keep("copy-two-drives");
    copiesEveryKind(simulated, second);

    // After a new project the task's current path is the simulated recorder, the source drive, and
    // not the drive that was recorded on.
    click(u"exactcopy.newProject.button");
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), pathOf(simulated));
}

// In a simulated recorder the new image replaces the original as the disc in the drive. The page
// must go on naming the chosen file, or a second run would copy the copy.
TEST_F(Copy, KeepsItsOriginalAndNeverTakesTheNewImageForIt) {
    boxes.willPress({IDCANCEL});
    EXPECT_EQ(run(), DLG_None) << "there is none yet";
    EXPECT_EQ(boxes.take().size(), 1u);

    // From here on the original is remembered: the second run below starts without another insert.
    insert(simulated, "data.iso");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    settle();
    EXPECT_GT(ui().GetLong(TPLT_UsedKB), 0);
    send(CT_Complete_Done);
    settle();
    EXPECT_THAT(text(u"exactcopy.source.image.edit"), testing::EndsWith("/data.iso"));
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    // Kept so that the last line can show that the third copy, of another original, went to a new
    // file and left this one as it was.
    const std::u16string second = imageIn(simulated);
    send(CT_Complete_Done);

    chooseFile(u"exactcopy.source.eject.button", "audio.cue");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    expectSame(imageIn(simulated), "audio.cue");
    expectSame(second, "data.iso");
}

// Choosing an image for a drive that another task holds must work, but must not touch the drive.
// The job then waits and begins by itself once the drive is let go. Both pages go through the same
// steps.
TEST_F(Copy, AndSavingTakeTheirImageWhileAnotherTaskHasTheRecorder) {
    struct Case {
        GUID task;
        std::u16string_view button, image;
    };
    for (const auto& [task, button, image] :
         {Case{kExactCopyClass, u"exactcopy.source.eject.button", u"exactcopy.source.image.edit"},
          Case{kSaveImageClass, u"saveimagejob.eject.btn", u"saveimagejob.image.edit"}}) {
        SCOPED_TRACE(toUtf8(button));
        insert(simulated, {Medium::cdR});
        settle();
        select(task);
        // Put in before the other task claims the drive; the page must not offer this disc as its
        // own.
        insert(simulated, "data.iso");
        ASSERT_TRUE(claimElsewhere(simulated));
        EXPECT_EQ(text(image), "No disc image chosen") << "that one is the other task's";
        EXPECT_EQ(status(), "Choose a disc image first");
        willChoose(path("audio.cue"));
        click(button);
        EXPECT_THAT(text(image), testing::EndsWith("/audio.cue"));
        EXPECT_THAT(status(), HasSubstr("” finishes first"));
        keep("copy-begins-later");
        go();
        ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “"); }));
        EXPECT_EQ(status(), "") << "it has been started";
        // Neither the choice nor the start has changed what the other task has in the drive.
        EXPECT_EQ(imageIn(simulated), path("data.iso"));
        // Nothing is pressed after this: letting go is enough to set the waiting job off.
        elsewhere().UnusePaths();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        // Saving leaves its result in the file that the task names as its current path, copying in
        // the recorder.
        expectSame(task == kSaveImageClass ? ui().GetString(TPST_CurrentPath) : imageIn(simulated),
                   "audio.cue");
        send(CT_Complete_Done);
    }
}

// The owner of the recorder changes while the file dialog is open. Whichever way it changes, the
// file picked in that dialog must arrive on the page and be copied.
TEST_F(Copy, AndSavingKeepWhatIsChosenWhileAnotherTaskTakesTheRecorderOrLetsGoOfIt) {
    struct Case {
        GUID task;
        std::u16string_view button, image, disc;
    };
    for (const auto& [task, button, image, disc] :
         {Case{kExactCopyClass, u"exactcopy.source.eject.button", u"exactcopy.source.image.edit",
               u"exactcopy.source.disc.text"},
          Case{kSaveImageClass, u"saveimagejob.eject.btn", u"saveimagejob.image.edit",
               u"saveimagejob.disc.text"}}) {
        select(task);
        for (const bool isTakenBefore : {true, false}) {
            SCOPED_TRACE(toUtf8(button) + (isTakenBefore ? " lets go" : " takes"));
            if (isTakenBefore) claimElsewhere(simulated);
            // Runs while the dialog is up: it changes the disc and the claim, gives the page time
            // to notice, and then types the path over the proposed name and confirms.
            boxes.will([&](HWND) {
                insert(simulated, {Medium::cdR});
                // Both branches are cast to void because the operands of ?: need a common type.
                isTakenBefore ? void(elsewhere().UnusePaths()) : void(claimElsewhere(simulated));
                settle();
                launcher.desktop.tap('A', {VK_CONTROL});
                launcher.desktop.type(path("audio.cue"));
                launcher.desktop.tap(VK_RETURN);
            });
            click(button);
            const auto shows = [&](std::u16string_view id, const char* expected) {
                return comesTo([&] { return text(id).find(expected) != std::string::npos; });
            };
            EXPECT_TRUE(shows(image, "/audio.cue")) << text(image);
            EXPECT_TRUE(shows(disc, "Audio CD, Second summer")) << text(disc);
            // In the round that takes the recorder the claim is still held here, and the run would
            // wait for it without end.
            elsewhere().UnusePaths();
            ASSERT_EQ(run(), DLG_Complete) << paneText();
            send(CT_Complete_Done);
        }
    }
}

// Room is checked before the first block is read. The read error at 0 would show up if the order
// were reversed, because the pane would then blame the original.
TEST_F(Copy, ReadsNothingWithoutRoomForTheNewDisc) {
    insert(simulated, "data.iso");
    // Stands in for the disk of the home folder with next to no capacity, so the shortage does not
    // depend on the machine.
    const char16_t home = attachVolume({.folder = std::getenv("HOME"), .capacity = 1});
    setFaults(simulated, {.readErrorAfter = 0});
    EXPECT_EQ(run(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("the copy needs 8"));
    detachVolume(home);
    setFaults(simulated, {});
    // The retry repeats the whole start, including the check for room, so freeing the disk is
    // enough.
    send(CT_Error_Retry);
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
}

// Without its folder the engine cannot create a temporary file although the disk has room. The
// message must tell these two cases apart.
TEST_F(Copy, BlamesNoMissingRoomWhenTemporaryFilesCannotBeSaved) {
    insert(simulated, "data.iso");
    const std::filesystem::path staging = toHostPath(launcher::GetAppDataFolder() + u"\\Staging");
    const std::filesystem::path away = staging.parent_path() / "Away";
    // Moved away and not deleted, so that the rename further down restores it for the retry.
    std::filesystem::rename(staging, away);
    EXPECT_EQ(run(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("no temporary file can be saved"));
    std::filesystem::rename(away, staging);
    send(CT_Error_Retry);
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
}

// The write fails at once, after the simulated recorder had to give up the original for a new
// image. Leaving the error pane must bring the chosen original back to the page.
TEST_F(Copy, StillHasTheChosenImageAfterAFailure) {
    insert(simulated, "data.iso");
    setFaults(simulated, {.writeErrorAfter = 0});
    ASSERT_EQ(run(), DLG_Error);
    send(CT_Error_Cancel);
    EXPECT_TRUE(shows("Data disc, PAPERS"));
}

// The simulated recorder is shared by three tasks, and each has its own idea of what is in it. The
// copy must hold on to audio.cue through another choice, through recordings, and between a failure
// and its retry.
TEST_F(Copy, StillHasTheChosenImageWhateverOtherTasksDoMeanwhile) {
    copies("audio.cue");
    select(kSaveImageClass);
    chooseFile(u"saveimagejob.eject.btn", "mixed.cue");
    select(kExactCopyClass);
    // Puts a different disc into the shared drive by way of another task, and comes back to the
    // copy page.
    const auto recordsElsewhere = [&] {
        select(kBurnImageClass);
        willChoose(path("data.iso"));
        click(u"burnimagejob.browse.button");
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
        select(kExactCopyClass);
    };
    EXPECT_TRUE(shows("Audio CD, Second summer"));
    recordsElsewhere();
    EXPECT_TRUE(shows("Audio CD, Second summer"));
    setFaults(simulated, {.readErrorAfter = 0});
    EXPECT_EQ(run(), DLG_Error);
    setFaults(simulated, {});
    // The drive now holds the result of the other task, so a retry that simply read the drive
    // would copy data.iso.
    recordsElsewhere();
    send(CT_Error_Retry);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    expectSame(imageIn(simulated), "audio.cue");
}

// The chosen image belongs to row 0, the simulated recorder. Choosing row 1, losing that drive,
// losing the file or a disc from another task must not make the page forget or replace the choice.
TEST_F(Copy, AndSavingKeepTheChosenImageWhateverDriveIsChosenBesideIt) {
    struct Case {
        GUID task;
        std::u16string_view button, box, disc, problem;
    };
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    const std::u16string letter = pathOf(real).substr(0, 1);
    // Gives the page several chances to look at its drives, since a wrong refresh may come later
    // than the first one.
    const auto lookOften = [this] {
        for (int second = 0; second < 5; ++second) settle();
    };
    for (const auto& [task, button, box, disc, problem] :
         {Case{kExactCopyClass, u"exactcopy.source.eject.button", kSource,
               u"exactcopy.source.disc.text", u"exactcopy.problem.text"},
          Case{kSaveImageClass, u"saveimagejob.eject.btn", u"saveimagejob.drive.combobox",
               u"saveimagejob.disc.text", u"saveimagejob.problem.text"}}) {
        SCOPED_TRACE(toUtf8(button));
        const auto shows = [&](const char* expected) {
            return comesTo([&] { return text(disc).find(expected) != std::string::npos; });
        };
        select(task);
        // A copy of the cue under its own name, so that it can be deleted without harm to the
        // later rounds.
        files.write("album.cue", files.read("audio.cue"));
        chooseFile(button, "album.cue");
        choose(box, 1);
        // Copied before the volume is detached, as the same description is needed to attach it
        // again.
        const Volume unplugged = *findVolume(letter[0]);
        detachVolume(letter[0]);
        settle();
        // The file goes while the page shows a drive that is itself gone, so the page cannot
        // notice until row 0 is chosen again.
        std::filesystem::remove(host("album.cue"));
        lookOften();
        attachVolume(unplugged);
        lookOften();
        choose(box, 0);
        // The page must name the missing file, not fall back to an empty drive.
        EXPECT_TRUE(comesTo([&] { return text(problem).find("album.cue") != std::string::npos; }));
        EXPECT_TRUE(comesTo([&] { return status() == "Choose another disc image"; })) << status();

        // Once the file is back, the page must recover without another choice.
        files.write("album.cue", files.read("audio.cue"));
        EXPECT_TRUE(shows("Second summer")) << text(disc);
        choose(box, 1);
        // Another task's.
        insert(simulated, "data.iso");
        lookOften();
        choose(box, 0);
        EXPECT_TRUE(shows("Second summer")) << text(disc);
    }
}

// The chosen file disappears while the drive holds data.iso. A run has to refuse and say which
// file is gone; reading the disc that happens to be there would copy the wrong original.
TEST_F(Copy, AndSavingReadNoOtherImageWhileTheChosenOneIsGone) {
    struct Case {
        GUID task;
        std::u16string_view button, image, problem;
    };
    for (const auto& [task, button, image, problem] :
         {Case{kExactCopyClass, u"exactcopy.source.eject.button", u"exactcopy.source.image.edit",
               u"exactcopy.problem.text"},
          Case{kSaveImageClass, u"saveimagejob.eject.btn", u"saveimagejob.image.edit",
               u"saveimagejob.problem.text"}}) {
        SCOPED_TRACE(toUtf8(button));
        // In a folder of their own, so that one rename takes away both files and another brings
        // them back.
        files.write("album/audio.bin", files.read("audio.bin"));
        files.write("album/audio.cue", files.read("audio.cue"));
        select(task);
        chooseFile(button, "album/audio.cue");
        insert(simulated, "data.iso");
        std::filesystem::rename(host("album"), host("renamed"));
        // Twice, because the first refusal must not clear the choice and let the second attempt
        // take the disc in the drive.
        for (const char* attempt : {"first", "second"}) {
            // Looks at the page while the box is still open, and then posts the OK, so that this
            // handler has returned before the box closes.
            boxes.will([&](HWND box) {
                EXPECT_EQ(status(), "Choose another disc image") << "the page knows it as well";
                PostMessage(box, WM_COMMAND, IDOK);
            });
            EXPECT_EQ(run(), DLG_None) << attempt;
            // Box and page give the same reason, word for word.
            EXPECT_THAT(boxes.take(), ElementsAre(text(problem))) << attempt;
            EXPECT_THAT(text(problem), HasSubstr("audio.cue is not there any more")) << attempt;
            EXPECT_THAT(text(image), testing::EndsWith("album/audio.cue")) << attempt;
            EXPECT_EQ(status(), "Choose another disc image") << attempt;
            keep("original-gone");
        }
        std::filesystem::rename(host("renamed"), host("album"));
        // Leaving the page and returning makes it look at the file again.
        select(kBurnImageClass);
        select(task);
        EXPECT_TRUE(comesTo([&] { return status() != "Choose another disc image"; }));
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        expectSame(task == kSaveImageClass ? ui().GetString(TPST_CurrentPath) : imageIn(simulated),
                   "audio.cue");
        send(CT_Complete_Done);
    }
}

// A disk that does not wake up must not hang the job. Cancelling has to free the drive, leave its
// disc alone and raise no box; afterwards the same choice still works.
TEST_F(Copy, AndSavingCanBeStoppedWhileTheDiskOfTheirImageSleeps) {
    for (const auto& [task, button] : {std::pair(kExactCopyClass, u"exactcopy.source.eject.button"),
                                       std::pair(kSaveImageClass, u"saveimagejob.eject.btn")}) {
        SCOPED_TRACE(toUtf8(button));
        files.write("nas/audio.bin", files.read("audio.bin"));
        files.write("nas/audio.cue", files.read("audio.cue"));
        select(task);
        chooseFile(button, "nas/audio.cue");
        insert(simulated, "data.iso");
        // Accesses to this folder now hang until the fault is cleared.
        setFaults(simulated, {.sleepingFolder = path("nas")});
        go();
        // A busy machine may take its time for the target as well.
        ASSERT_TRUE(comesTo([&] { return paneText().find("audio.cue") != std::string::npos; }));
        EXPECT_THAT(paneText(), testing::StartsWith("Waiting for"));
        click(u"actionCancel.btn");
        EXPECT_EQ(finish(), DLG_None);
        expectAllFree({simulated});
        setFaults(simulated, {});
        settle();
        EXPECT_EQ(imageIn(simulated), path("data.iso"));
        EXPECT_THAT(boxes.take(), IsEmpty());

        // No new choice is made before this run, so it also shows that the cancel has kept the
        // original.
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        expectSame(task == kSaveImageClass ? ui().GetString(TPST_CurrentPath) : imageIn(simulated),
                   "audio.cue");
        send(CT_Complete_Done);
    }
}

// The complete pane keeps the image on the hard disk. Making another must record from it in five
// situations: without the original, after a failed write, behind another task, and finally with a
// damaged image, which has to be reported.
TEST_F(Copy, MakesAnotherWithoutReadingAgain) {
    // Under a name of its own, as the original is deleted further down while data.iso is still
    // needed for comparison.
    files.write("lent.iso", files.read("data.iso"));
    insert(simulated, "lent.iso");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    keep("copy-complete");
    const std::u16string first = imageIn(simulated);
    // The image of the copy outlives the recording, which is what the rest of this case relies on.
    EXPECT_EQ(stagedImages(), 1);

    std::filesystem::remove(host("lent.iso"));
    // Verifying reads the new disc in the same drive and would run into the read error that is set
    // next.
    store(u"VerifyData", 0);
    // Together with the deleted file this makes a second reading of the original impossible to
    // miss.
    setFaults(simulated, {.readErrorAfter = 0});
    send(CT_Complete_MakeAnother);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_GT(ui().GetLong(TPLT_UsedKB), 0);
    EXPECT_NE(imageIn(simulated), first);
    setFaults(simulated, {});
    expectSame(imageIn(simulated), "data.iso");

    // The write breaks off midway. The retry must succeed from the kept image, since lent.iso no
    // longer exists.
    setFaults(simulated, {.writeErrorAfter = 200});
    send(CT_Complete_MakeAnother);
    ASSERT_EQ(finish(), DLG_Error);
    setFaults(simulated, {});
    send(CT_Error_Retry);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    expectSame(imageIn(simulated), "data.iso");

    // Making another has to queue for the recorder like a first copy does, and go on once the
    // other task lets go.
    ASSERT_TRUE(claimElsewhere(simulated));
    launcher.tasks().beginCommand(CT_Complete_MakeAnother);
    EXPECT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “"); }));
    elsewhere().UnusePaths();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    expectSame(imageIn(simulated), "data.iso");

    const std::u16string staging = launcher::GetAppDataFolder() + u"\\Staging";
    // Cut to one byte and not deleted: the file still exists, so StagedCopy::hasImage() stays true
    // and the damage comes to light when it is recorded.
    for (const auto& each : std::filesystem::recursive_directory_iterator(toHostPath(staging)))
        if (each.is_regular_file()) std::filesystem::resize_file(each, 1);
    send(CT_Complete_MakeAnother);
    ASSERT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("its copy on the hard disk is damaged"));
    send(CT_Error_Cancel);
    expectAllFree({simulated});
}

// Goes through the ways a copy can fail, directly and by way of an image, and expects a message
// that names the right culprit: the original, the recorder, the size of the blank, the verifying
// or the hard disk.
TEST_F(CopyWithTwo, TellsWhatWentWrongAndThenWorks) {
    for (const bool staged : {false, true}) {
        SCOPED_TRACE(staged ? "staged" : "direct");
        store(u"StagedCopy", staged);
        setFaults(simulated, {.readErrorAfter = 200});
        failsWith("“data.iso” could not be read");
        expectThatItWorksAgain();

        setFaults(second, {.writeErrorAfter = 200});
        failsWith("disc image could not be finished");
        // Cleared by hand, because the next failure comes from the small blank alone.
        setFaults(second, {});
        insert(second, {.medium = Medium::cdR, .capacity = 1000});
        failsWith("too small");

        insert(second, {Medium::cdR});
        // The recorder is read just for the comparison after recording, so a read error there hits
        // the verifying and not the copying.
        setFaults(second, {.readErrorAfter = 200});
        failsWith("could not be verified");
        EXPECT_FALSE(isLocked(simulated) || isLocked(second));
    }
    {
        // StagedCopy is still on from the last round, so the image of the original meets this
        // limit. The block ends before the copy below needs the room again.
        const FullDisk full(2'000'000);
        failsWith("hard disk became full");
    }
    expectThatItWorksAgain();
    // The failures are told on the pane; a box on top of them would be a second message.
    EXPECT_THAT(boxes.take(), IsEmpty());
}

// An incomplete original may be copied, but not without a question. The first answer is the Return
// key, which shows that the default is not to go on; the second is a clear yes.
TEST_F(CopyWithTwo, WarnsOfAnOriginalWhoseRecordingWasStopped) {
    setFaults(simulated, {.discIncomplete = true});
    for (const bool staged : {false, true}) {
        SCOPED_TRACE(staged ? "staged" : "direct");
        store(u"StagedCopy", staged);
        insert(simulated, "data.iso");
        insert(second, {Medium::cdR});
        boxes.will([this](HWND) { launcher.desktop.tap(VK_RETURN); });
        boxes.willPress({IDYES});
        EXPECT_EQ(run(), DLG_None);
        // After the no, the blank must still be blank.
        EXPECT_EQ(imageIn(second), u"");
        insert(simulated, "data.iso");
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        // The copy inherits the gap, so even a successful run has to say so.
        EXPECT_THAT(paneText(), HasSubstr("Like the original, it is incomplete"));
        const auto question = HasSubstr("seems to be incomplete");
        EXPECT_THAT(boxes.take(), ElementsAre(question, question));
        send(CT_Complete_Done);
    }
}

// A disc whose recording was stopped can look empty. The page must explain this and not ask for an
// original. The third pair takes the source drive itself as recorder, which is tried by way of an
// image.
TEST_F(CopyWithTwo, DoesNotCallAnOriginalBlankWhoseRecordingWasStopped) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    settle();
    setFaults(real, {.discIncomplete = true});
    choose(kSource, 2);
    for (const auto& [recorder, staged] : {std::pair(1, false), {1, true}, {2, true}}) {
        SCOPED_TRACE(testing::Message() << recorder << ' ' << staged);
        store(u"StagedCopy", staged);
        choose(kRecorder, recorder);
        insert(real, {Medium::dvdPlusRw});
        EXPECT_EQ(run(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr("recording of this disc was stopped"));
        EXPECT_THAT(boxes.take(), IsEmpty());
        send(CT_Error_Cancel);
    }
}

// The disc becomes unreadable after the page has already shown it. The page has to correct itself
// and ask for an original before a run can start.
TEST_F(CopyWithTwo, AsksForAnotherOriginalWhereTheDriveCannotReadIt) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    files.write("scratched.iso", files.read("data.iso"));
    insert(real, "scratched.iso");
    settle();
    choose(kSource, 2);
    choose(kRecorder, 1);
    EXPECT_TRUE(shows("Data disc, PAPERS"));
    // Writing without content empties the file behind the drive, as if its disc had become
    // unreadable.
    files.write("scratched.iso");
    EXPECT_TRUE(comesTo([&] { return shows("Unknown or unreadable disc"); }));
    EXPECT_EQ(status(), "Insert the original first");
}

// The original never gets ready within the test, so the run would wait without end. A cancel must
// get through, twice, and leave both drives free and the blank untouched.
TEST_F(CopyWithTwo, CanBeStoppedWhileTheDriveOfTheOriginalDoesNotGetReady) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    insert(real, "data.iso");
    settle();
    choose(kSource, 2);
    choose(kRecorder, 1);
    setFaults(real, {.slowStarts = 1'000'000});
    // Once it is known to start up, the recording waits for it, and tells of the stop.
    for (int time = 1; time <= 2; ++time) {
        SCOPED_TRACE(time);
        go();
        ASSERT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
        click(u"actionCancel.btn");
        EXPECT_EQ(finish(), DLG_None);
        // Each() also accepts an empty list: the first stop may come without a box, but a box that
        // does come must say this.
        EXPECT_THAT(boxes.take(), testing::Each(HasSubstr("no disc image was made")));
        EXPECT_EQ(imageIn(second), u"");
        expectAllFree({real, second});
    }
}

// While another task holds the drive, its disc may be changed. A waiting job that then finds a
// disc other than the one its page has shown must ask, and must not read what the other task left
// behind. Four pairs cover a changed, a new, a removed and an unchanged disc.
TEST_F(CopyWithTwo, AndSavingReadNothingThatAnotherTaskHasLeftInTheDrive) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    settle();
    struct Case {
        GUID task;
        std::u16string_view box, disc;
    };
    for (const auto& [task, box, disc] :
         {Case{kExactCopyClass, kSource, u"exactcopy.source.disc.text"},
          Case{kSaveImageClass, u"saveimagejob.drive.combobox", u"saveimagejob.disc.text"}}) {
        SCOPED_TRACE(toUtf8(box));
        select(task);
        choose(box, 2);
        if (task == kExactCopyClass) choose(kRecorder, 1);
        struct Drive {
            std::string before, after;
        };
        for (const auto& [before, after] : {Drive{"data.iso", "audio.cue"}, Drive{"", "audio.cue"},
                                            Drive{"data.iso", ""}, Drive{"data.iso", "data.iso"}}) {
            SCOPED_TRACE("“" + before + "”, then “" + after + "”");
            // An empty name stands for no disc. The eject waits for the tray, since the page
            // should not see a drive that is still moving.
            const auto put = [&](const std::string& image) {
                if (!image.empty()) return insert(real, image);
                const auto eject = static_cast<std::uint32_t>(recorder::MoveDisc::eject);
                qv(library::moveDisc, real, eject | recorder::kWaitForTray);
            };
            put(before);
            settle();
            ASSERT_TRUE(claimElsewhere(real));
            EXPECT_THAT(text(disc), testing::StartsWith("In use by "));
            EXPECT_THAT(status(), HasSubstr("” finishes first"));
            keep("copy-drive-in-use");
            go();
            ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “"); }));
            // The change is made while the job already waits. Inserting the same image again would
            // count as a change of its own, so the unchanged case leaves the drive alone.
            if (after != before) put(after);
            if (after != before)
                boxes.will([&](HWND question) {
                    // Answers with a third disc. If the result is mixed.cue, the job has read what
                    // was given to it, and not the audio.cue of the other task.
                    insert(real, "mixed.cue");
                    PostMessage(question, WM_COMMAND, IDOK);
                });
            elsewhere().UnusePaths();
            ASSERT_EQ(finish(), DLG_Complete) << paneText();
            // The question comes exactly when the disc has changed: three of the four pairs expect
            // one box, the last none.
            EXPECT_EQ(boxes.take().size(), after == before ? 0 : 1);
            expectSame(task == kSaveImageClass ? ui().GetString(TPST_CurrentPath) : imageIn(second),
                       after == before ? before : "mixed.cue");
            send(CT_Complete_Done);
            expectAllFree({real, second});
            // The blank has been used up, and the next pair needs another.
            insert(second, {Medium::cdR});
        }
    }
}

// With the original still in its drive, another copy needs just a new blank. A finished copy that
// is still in the recorder is a used disc and must not be described as the original.
TEST_F(CopyWithTwo, MakesAnotherOfTheSameOriginalWithoutAQuestion) {
    for (const bool staged : {false, true}) {
        SCOPED_TRACE(staged ? "staged" : "direct");
        store(u"StagedCopy", staged);
        copies("data.iso");
        insert(second, {Medium::cdRw});
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        const std::u16string first = imageIn(second);
        insert(second, {Medium::cdRw});
        send(CT_Complete_MakeAnother);
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_THAT(boxes.take(), IsEmpty());
        // A different file shows that a second disc was recorded and the first not just reported
        // again.
        EXPECT_NE(imageIn(second), first);
        expectSame(imageIn(second), "data.iso");

        // Left on the tray, the copy is one, and not called the original.
        insert(second, {.image = imageIn(second)});
        boxes.willPress({IDNO});
        send(CT_Complete_MakeAnother);
        EXPECT_EQ(finish(), DLG_None);
        EXPECT_THAT(boxes.take(), testing::Not(testing::Contains(HasSubstr("original"))));
    }
}

// The disc arrives so shortly before the start that the page still says there is none. By the time
// a question appears, the progress pane must have replaced that form, or the question would
// contradict the page below it.
TEST_F(CopyWithTwo, NeverAsksAboveAFormThatIsOutdated) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    const Unit other = launcher.add({.folder = files.path(u"other"), .passesForReal = true});
    insert(other, {Medium::cdRw});
    insert(simulated, "data.iso");
    settle();
    choose(kRecorder, 3);
    // This first copy makes the disc in `other` a used one, which is what raises the question
    // about a blank later on.
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    // The finished disc is loaded again, so that the recorder is ready and its contents are known.
    qv(library::moveDisc, other, static_cast<std::uint32_t>(recorder::MoveDisc::load));
    qv(library::moveDisc, real,
       static_cast<std::uint32_t>(recorder::MoveDisc::eject) | recorder::kWaitForTray);
    choose(kSource, 2);
    settle();
    ASSERT_EQ(text(u"exactcopy.source.disc.text"), "No disc");
    // Delays the drive long enough for the start to come before the page has recognised the disc.
    setFaults(real, {.slowStarts = 20});
    insert(real, "data.iso");
    boxes.will([&](HWND question) {
        EXPECT_EQ(pane(), DLG_Progress);
        EXPECT_EQ(status(), "");
        keep("copy-asks", frame());
        PostMessage(question, WM_COMMAND, IDNO);
    });
    // After the no to the question, the prompt for another disc is cancelled and the giving up
    // confirmed.
    boxes.willPress({IDCANCEL, IDYES});
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), testing::Contains(HasSubstr("not blank")));
    // The page has caught up once the run is over.
    EXPECT_THAT(text(u"exactcopy.source.disc.text"), HasSubstr("PAPERS"));
}

// The status bar follows the recorder box: row 2 is the real drive with a blank, row 0 the
// simulated recorder with the original.
TEST_F(CopyWithTwo, TheBarTellsOfTheDiscInTheDriveThatItNames) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    settle();
    insert(real, {Medium::cdR});
    for (const auto& [row, disc] : {std::pair(2, "CD-R"), {0, "Data disc"}}) {
        choose(kRecorder, row);
        EXPECT_TRUE(comesTo([&] { return text(u"mediaStatus.stxt").starts_with(disc); }))
            << text(u"mediaStatus.stxt");
    }
}

/// From one real drive to another.
class CopyFromDriveToDrive : public Copy {
  protected:
    // The two drives are already there, as members are initialised first; settling lets the page
    // list them before rows 1 and 2 are chosen.
    CopyFromDriveToDrive() {
        settle();
        choose(kSource, 1);
        choose(kRecorder, 2);
        insert(source, "data.iso");
        insert(recorder, {Medium::cdR});
    }
    Unit addReal(std::u16string_view folder) {
        return launcher.add({.folder = files.path(folder), .passesForReal = true});
    }
    bool saysOfTarget(const char* expected) {
        return comesTo([=, this] { return target().starts_with(expected); });
    }
    // Read anew on each call, because the page updates it while the callers wait.
    std::string target() const { return text(u"exactcopy.dest.disc.text"); }
    /// A disc with "data.iso", which a copy on the same kind of disc looks like.
    std::u16string recordOn(Medium medium) {
        insert(recorder, {medium});
        EXPECT_EQ(run(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
        return imageIn(recorder);
    }

    // The order of these two lines decides their rows in the combo boxes: source is row 1,
    // recorder row 2.
    const Unit source = addReal(u"source");
    const Unit recorder = addReal(u"recorder");
};

// Another task chooses its own recorder in its own box. This page must keep row 2 and still record
// there.
TEST_F(CopyFromDriveToDrive, KeepsItsTargetWhateverAnotherTaskRecordsOn) {
    EXPECT_TRUE(saysOfTarget("CD-R")) << target();
    select(kBurnImageClass);
    choose(u"burnimagejob.drive.combobox", 1);
    select(kExactCopyClass);
    EXPECT_TRUE(saysOfTarget("CD-R")) << target();
    EXPECT_THAT(status(), HasSubstr("drive to drive"));
    EXPECT_EQ(ComboBox(control(kRecorder)).selected(), 2);
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    expectSame(imageIn(recorder), "data.iso");
}

// With both drives gone, neither has anything left to be told by. The page must report a missing
// recorder and not take the two for a copy within one drive.
TEST_F(CopyFromDriveToDrive, TakesNoTwoMissingDrivesForOne) {
    for (const Unit drive : {source, recorder}) detachVolume(pathOf(drive).front());
    EXPECT_TRUE(saysOfTarget("This drive is not connected")) << target();
}

// A used DVD+RW could be erased, but an audio CD cannot go on it. The run has to ask for a
// suitable disc at once, without offering an erasure that would not help.
TEST_F(CopyFromDriveToDrive, OffersToEraseNoDiscThatWouldNotDo) {
    const std::u16string dvd = recordOn(Medium::dvdPlusRw);
    insert(source, {.image = dvd});
    insert(recorder, {Medium::dvdPlusRw});
    // Makes the run stop on the error pane, from where both discs can be exchanged before the
    // retry.
    setFaults(source, {.readErrorAfter = 200});
    ASSERT_EQ(run(), DLG_Error);
    setFaults(source, {});

    insert(source, "audio.cue");
    insert(recorder, {.image = dvd});
    boxes.will([&](HWND request) {
        insert(recorder, {Medium::cdR});
        PostMessage(request, WM_COMMAND, IDOK);
    });
    send(CT_Error_Retry);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("The DVD+RW that was in the drive does not suit")));
    // The rejected disc still has its old contents.
    expectSame(dvd, "data.iso");
}

// `earlier` first served as the original of another copy. For mixed.cue it is just a used disc, so
// the question must speak of erasing and must not warn of an original.
TEST_F(CopyFromDriveToDrive, TakesTheOriginalOfAnEarlierCopyForAUsedDisc) {
    const std::u16string earlier = recordOn(Medium::cdRw);
    insert(source, {.image = earlier});
    recordOn(Medium::cdRw);

    insert(source, "mixed.cue");
    insert(recorder, {.image = earlier});
    boxes.willPress({IDYES});
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(testing::AllOf(HasSubstr("erase"),
                                                         testing::Not(HasSubstr("original")))));
}

// Making another reads the drive again, so a different disc there would give a different copy. The
// run has to insist on the original of the first copy and accept it without a question when it is
// there.
TEST_F(CopyFromDriveToDrive, MakesAnotherOnlyOfTheSameOriginal) {
    const std::u16string original = recordOn(Medium::cdRw);
    insert(source, {.image = original});
    insert(recorder, {Medium::cdR});
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    // It lies on the open tray.
    insert(recorder, {Medium::cdR});
    send(CT_Complete_MakeAnother);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());

    const auto request = HasSubstr("insert the same original");
    insert(source, "audio.cue");
    insert(recorder, {Medium::cdR});
    // The first request is confirmed without changing the disc, so a second one must follow; that
    // one is answered with the right original.
    boxes.willPress({IDOK});
    boxes.will([&](HWND box) {
        // What comes in before the tray is out would go out with it.
        EXPECT_TRUE(
            waitUntil([&] { return qv(library::trayState, source) == recorder::TrayState::open; }));
        insert(source, {.image = original});
        PostMessage(box, WM_COMMAND, IDOK);
    });
    send(CT_Complete_MakeAnother);
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(request, request));
    expectSame(imageIn(recorder), "data.iso");

    insert(source, "audio.cue");
    // Giving up at the request ends the run without an error and frees both drives.
    boxes.willPress({IDCANCEL});
    send(CT_Complete_MakeAnother);
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(request));
    expectAllFree({source, recorder});
}

// Stops a copy while recording, right after its start, at the prompt for the blank, at the prompt
// for the original and while verifying. After the stops the drives have to be free, and further
// copies show that nothing stays behind.
TEST_F(CopyWithTwo, CanBeCancelledInEveryPhase) {
    store(u"StagedCopy", 1);
    // Holds the recording in its middle, so that the cancel is sure to find it there.
    setFaults(second, {.stallsAfter = 200});
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Recording"); })) << paneText();
    keep("copy-progress", frame());
    cancel();
    EXPECT_EQ(finish(), DLG_None);
    expectAllFree({simulated, second});
    expectThatItWorksAgain();

    // However fast the reading is, no blank disc is touched after a cancel.
    send(CT_Go);
    // Sets the flag directly, before the launcher can handle a message, so that the cancel is
    // waiting when the reading ends.
    ui().progressPane().SetBool(launcher::progress_prop::kAborted, true);
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_EQ(imageIn(second), u"");
    expectAllFree({simulated, second});

    // The prompt for the blank disc
    insert(simulated, "data.iso");
    // A disc with contents that cannot be erased, so the run has to ask for a blank one.
    insert(second, "audio.cue");
    boxes.take();
    EXPECT_EQ(run(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("blank")));
    expectAllFree({simulated, second});

    // The prompt for the original asks before it gives up.
    insert(simulated, {Medium::cdR});
    settle();
    click(u"exactcopy.newProject.button");
    choose(kRecorder, 1);
    // Cancel, then no to giving up, which brings the prompt back; then cancel and yes. That makes
    // the four boxes counted below.
    boxes.willPress({IDCANCEL, IDNO, IDCANCEL, IDYES});
    send(CT_Error_Retry);
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_EQ(boxes.take().size(), 4u);
    expectAllFree({simulated, second});

    store(u"StagedCopy", 0);
    expectThatItWorksAgain();
    go();
    // The verifying may be so short that its text is never seen, so the complete pane is accepted
    // as well.
    ASSERT_TRUE(
        comesTo([&] { return paneText().starts_with("Verifying") || pane() == DLG_Complete; }));
    if (pane() == DLG_Progress) cancel();
    // The verifying may be over first.
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), testing::AnyOf(HasSubstr("was not verified"), HasSubstr("Verified")));
    send(CT_Complete_Done);
    expectAllFree({simulated, second});
    expectThatItWorksAgain();
}

// The cancel arrives when the recording is already done but the task has not heard of it. The disc
// is good, so the run must end as complete and unverified, not as cancelled.
TEST_F(CopyWithTwo, SaysThatADiscIsUncheckedWhenItsVerifyingIsCancelled) {
    setFaults(second, {.stallsAfter = 1000});
    send(CT_Go);
    // Some progress shows that the recorder is really writing before it is released again.
    ASSERT_TRUE(comesTo([&] {
        return paneText().starts_with("Recording") &&
               ui().progressPane().GetLong(launcher::progress_prop::kPercent) > 0;
    })) << paneText();
    setFaults(second, {});
    // No time passes for the launcher, so the task learns of the end and of the cancel at once.
    ASSERT_TRUE(waitUntil([&] { return !imageIn(second).empty(); }));
    ui().progressPane().SetBool(launcher::progress_prop::kAborted, true);
    ASSERT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), HasSubstr("was not verified"));
    keep("copy-unchecked");
    EXPECT_FALSE(isLocked(simulated) || isLocked(second));
    expectSame(imageIn(second), "data.iso");
}

// Taking the disc out during the verifying says nothing about its quality. The message must call
// it complete, and must not say that the verifying failed.
TEST_F(CopyWithTwo, BlamesNoDiscThatWasTakenOutBeforeItWasVerified) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    insert(real, {Medium::cdR});
    settle();
    choose(kRecorder, 2);
    // Stops the verifying at its first read, so there is time to take the disc out.
    setFaults(real, {.readStallsAfter = 0});
    send(CT_Go);
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Verifying"); })) << paneText();
    EXPECT_TRUE(comesTo([&] { return ui().progressPane().hasFlag(PSFT_OnlyVerifies); }))
        << "a stop leaves a complete disc";
    // Replaces the stall: the read goes on and finds no disc.
    setFaults(real, {.discGoneAfter = 0});
    ASSERT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("complete, but not verified. A disc was taken out"));
    keep("copy-taken-out");
    send(CT_Error_Cancel);
    // The check that follows looks into `second`, so that drive has to be the recorder again.
    choose(kRecorder, 1);
    expectThatItWorksAgain();
}

// A copy becomes one session, so an original with several data sessions deserves a remark.
// extra.cue is the counterexample, for which there must be none. Copying both ways and saving are
// tried with each.
TEST_F(CopyWithTwo, TellsOfSessionsThatTheCopyJoins) {
    // Two sessions with one data track each, both taken from data.iso.
    files.write("sessions.cue",
                "FILE \"data.iso\" BINARY\n  TRACK 01 MODE1/2048\n    INDEX 01 00:00:00\n"
                "REM SESSION 02\nFILE \"data.iso\" BINARY\n  TRACK 02 MODE1/2048\n"
                "    INDEX 01 00:00:00\n");
    for (const std::string original : {"sessions.cue", "extra.cue"}) {
        const auto expectRemark = [&] {
            ASSERT_EQ(run(), DLG_Complete) << paneText();
            EXPECT_EQ(paneText().find("several sessions") != std::string::npos,
                      original == "sessions.cue")
                << original << paneText();
            send(CT_Complete_Done);
        };
        for (const bool staged : {false, true}) {
            store(u"StagedCopy", staged);
            copies(original);
            insert(second, {Medium::cdR});
            expectRemark();
        }
        // The saved image goes to the folder of the test, where it is cleared away with the rest.
        store(u"SaveImagePath", files.path(u""));
        select(kSaveImageClass);
        chooseFile(u"saveimagejob.eject.btn", original);
        expectRemark();
        select(kExactCopyClass);
    }
}

// The fault lies in the kind of original, so the message must not send the user to look for
// another recorder. Both ways of copying have to notice it.
TEST_F(CopyWithTwo, BlamesNoRecorderForAnOriginalThatCannotBeCopied) {
    writeSessionsOfUdf();
    for (const bool staged : {false, true}) {
        store(u"StagedCopy", staged);
        copies("udf.cue");
        EXPECT_EQ(run(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr("This kind of disc image cannot be copied"));
        send(CT_Error_Cancel);
    }
}

// Windows asks before the session ends, and a refusal costs the user time. The copy may refuse
// while it records or verifies, but not when it is finished or just waits for a disc.
TEST_F(CopyWithTwo, HoldsUpTheEndOfTheSessionOnlyWhileItWorks) {
    const auto mayEnd = [&] {
        constexpr LPARAM kInsistentLogOff = INT32_MIN | 0x40000000;
        // A nonzero answer to this message allows the session to end.
        return SendMessage(frame(), WM_QUERYENDSESSION, 0, kInsistentLogOff) != 0;
    };
    setFaults(second, {.stallsAfter = 200});
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Recording"); })) << paneText();
    EXPECT_FALSE(mayEnd());
    setFaults(second, {});
    // Polled, because permission comes some time after the recorder is released, at the end of the
    // verifying.
    ASSERT_TRUE(comesTo(mayEnd));
    EXPECT_THAT(paneText(), HasSubstr("Verified"));
    EXPECT_FALSE(isLocked(simulated) || isLocked(second));
    send(CT_Complete_Done);

    // In the background it waits for somebody who may never come.
    insert(second, "data.iso");
    copyInBackground([&] { EXPECT_TRUE(mayEnd()); });
}

// Follows one CD-RW through its contents: mixed.cue, then data.iso, then audio.cue. Before each
// change a no must leave the old contents and a yes must replace them.
TEST_F(CopyWithTwo, ErasesAUsedRewritableDiscOnlyWhenToldTo) {
    insert(second, {Medium::cdRw});
    copies("mixed.cue");
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("PAPERS.cue"));
    send(CT_Complete_Done);

    // `before` is what the disc holds at the start of a round. The second round expects data.iso,
    // because the first has recorded it.
    for (const auto& [staged, before, original] :
         {std::tuple(false, "mixed.cue", "data.iso"), std::tuple(true, "data.iso", "audio.cue")}) {
        SCOPED_TRACE(original);
        store(u"StagedCopy", staged);
        // The disc is put back in with its own contents, as the run before has ejected it.
        insert(second, {.image = imageIn(second)});
        copies(original);
        boxes.willPress({IDNO});
        EXPECT_EQ(run(), DLG_None);
        EXPECT_THAT(boxes.take(), testing::Contains(HasSubstr("erase")));
        expectAllFree({simulated, second});
        expectSame(imageIn(second), before);

        insert(second, {.image = imageIn(second)});
        boxes.willPress({IDYES});
        ASSERT_EQ(run(), DLG_Complete) << testing::PrintToString(boxes.take());
        expectSame(imageIn(second), original);
        send(CT_Complete_Done);
    }
}

// With one drive the user may put the original back when asked for the blank. The question must
// name it as the original; a no has to lead to another prompt, and a yes may erase it, since it
// has been read into an image.
TEST_F(CopyWithTwo, ErasesWhatMayBeTheOriginalOnlyWhenToldTo) {
    insert(second, {Medium::cdRw});
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    const std::u16string original = imageIn(second);
    choose(kSource, 1);
    choose(kRecorder, 1);
    insert(second, {.image = original});
    willChoose(original);
    click(u"exactcopy.source.eject.button");
    boxes.take();
    // Plays the user who closes the tray again on the disc that has just come out.
    const auto putBack = [&](HWND prompt) {
        insert(second, {.image = original});
        PostMessage(prompt, WM_COMMAND, IDOK);
    };
    boxes.will(putBack);
    // Refuses the erasing of the original, after which the next box asks for a disc once more.
    boxes.willPress({IDNO});
    boxes.will([&](HWND prompt) {
        insert(second, {Medium::cdR});
        PostMessage(prompt, WM_COMMAND, IDOK);
    });
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Insert"),
                                          HasSubstr("the original, which has been read completely"),
                                          HasSubstr("for the copy")));
    expectSame(imageIn(second), "data.iso");
    // The disc that was refused still has its contents.
    expectSame(original, "data.iso");
    send(CT_Complete_Done);

    // It may also be a copy that was broken off.
    insert(second, {.image = original});
    boxes.will(putBack);
    // This time the same disc is released for erasing, and the image on the hard disk is what gets
    // recorded on it.
    boxes.willPress({IDYES});
    ASSERT_EQ(run(), DLG_Complete) << testing::PrintToString(boxes.take());
    boxes.take();
    expectSame(imageIn(second), "data.iso");
}

// A disc that looks like the original lies in the recorder. The warning has to say whether the
// original was read already, because that decides what an erasure would cost.
TEST_F(CopyWithTwo, WarnsOfAnOriginalThatHasComeIntoTheOtherDrive) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    settle();
    // Nothing tells these apart, so each stands for the original in its drive.
    for (const auto& [row, unit] : {std::pair(1, second), {2, real}}) {
        choose(kRecorder, row);
        copies("data.iso");
        insert(unit, {Medium::cdRw});
        ASSERT_EQ(run(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
    }
    const std::u16string inReader = imageIn(real);
    const std::u16string inRecorder = imageIn(second);
    // A new project forgets the original of the round before; otherwise that one would colour the
    // next warning.
    const auto beginAnew = [&] {
        click(u"exactcopy.newProject.button");
        choose(kSource, 2);
        choose(kRecorder, 1);
    };
    const auto expectWarning = [&](bool isRead) {
        const std::string state = isRead ? "which has been read" : "and has not been read";
        EXPECT_THAT(boxes.take(), testing::Contains(HasSubstr("like the original, " + state)));
        expectSame(inRecorder, "data.iso");
    };
    for (const bool isStaged : {false, true}) {
        store(u"StagedCopy", isStaged);
        // A copy that was broken off looks like its original.
        for (const std::u16string& source : {inReader, path("audio.cue")}) {
            SCOPED_TRACE(toUtf8(source) + (isStaged ? " staged" : ""));
            beginAnew();
            insert(real, {.image = inReader});
            insert(second, {Medium::cdRw});
            setFaults(real, {.readErrorAfter = 200});
            ASSERT_EQ(run(), DLG_Error);
            EXPECT_THAT(paneText(), HasSubstr("The original is unchanged."));
            setFaults(real, {});
            insert(real, {.image = source});
            insert(second, {.image = inRecorder});
            // No to the warning, then cancel at the prompt for another disc.
            boxes.willPress({IDNO, IDCANCEL});
            send(CT_Error_Retry);
            EXPECT_EQ(finish(), DLG_None);
            // "Has been read" holds in one of the four rounds: by way of an image, and with the
            // original still in the reader. A direct copy asks before it has read the disc.
            expectWarning(isStaged && source == inReader);
        }
    }

    // Two that look alike from the beginning
    store(u"StagedCopy", 0);
    beginAnew();
    insert(real, {.image = inReader});
    insert(second, {.image = inRecorder});
    boxes.willPress({IDNO, IDCANCEL});
    EXPECT_EQ(run(), DLG_None);
    expectWarning(false);

    // Who has it erased all the same hears no more that it is unchanged.
    insert(real, {.image = inReader});
    insert(second, {Medium::cdRw});
    setFaults(real, {.readErrorAfter = 200});
    ASSERT_EQ(run(), DLG_Error);
    // Its disc is erased once the first blocks of the source have been read.
    files.write("large.iso", files.read("data.iso"));
    std::filesystem::resize_file(host("large.iso"), 60'000'000);
    insert(real, "large.iso");
    insert(second, {.image = inRecorder});
    setFaults(real, {.readErrorAfter = 25'000});
    boxes.willPress({IDYES});
    send(CT_Error_Retry);
    EXPECT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), testing::AllOf(HasSubstr("could not be read to its end"),
                                           testing::Not(HasSubstr("unchanged"))));
}

// The check for the recorder comes before the reading, as a DVD could otherwise be read for a long
// time in vain.
TEST_F(Copy, RefusesADvdThatTheDriveCannotWriteBeforeItReads) {
    const Unit cdOnly = addDrive(recorder::kWritesCdR);
    choose(kSource, 1);
    choose(kRecorder, 1);
    // A billion bytes do not fit on a CD, so the image counts as a DVD.
    std::filesystem::resize_file(host("data.iso"), 1'000'000'000);
    insert(cdOnly, "data.iso");
    // Would replace the expected message with one about reading if the drive were read first.
    setFaults(cdOnly, {.readErrorAfter = 100});
    EXPECT_EQ(run(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("cannot be copied with this drive"));
    keep("copy-error");
    send(CT_Error_Cancel);
    expectAllFree({cdOnly});
}

// Once started, a copy must not depend on its page being shown: it is left for another task, and
// then for the player in the small window.
TEST_F(CopyWithTwo, GoesOnToItsEndWhateverIsOnTheScreen) {
    store(u"StagedCopy", 1);
    // Taken now, since ui() follows the task that is shown, and the checks below look at the copy
    // while it is in the background.
    launcher::HubTaskUI& copy = ui();
    const auto goesOn = [&] {
        ASSERT_TRUE(comesTo([&] { return copy.completePane().isShown(); }));
        EXPECT_TRUE(launcher.tasks().isCalling(kExactCopyClass));
        expectSame(imageIn(second), "data.iso");
    };
    goAndLeave();
    goesOn();
    select(kExactCopyClass);
    // Coming back to the page counts as having seen the news of the finished copy.
    EXPECT_TRUE(comesTo([&] { return !launcher.tasks().news().hasUnread(kExactCopyClass); }));
    send(CT_Complete_Done);

    // In the small window, behind the player
    insert(simulated, "data.iso");
    insert(second, {Medium::cdR});
    launcher.tasks().ActivateMiniTask(kExactCopyClass);
    send(CT_Go);
    launcher.tasks().ActivateMiniTask(launcher::TaskMgr::GetMiniAudioTaskId());
    goesOn();
}

// In the background the copy must not open a prompt over another page. It calls for the user,
// keeps its drive, and asks when its page is opened.
TEST_F(CopyWithTwo, AsksForTheBlankDiscOnceTheUserHasCome) {
    insert(second, "data.iso");
    copyInBackground([&] {
        EXPECT_TRUE(launcher.tasks().isCalling(kExactCopyClass));
        // The waiting copy still owns the drive, so another task cannot take it.
        EXPECT_FALSE(claimElsewhere(second));
        EXPECT_THAT(boxes.take(), IsEmpty());
        // Queued now for the prompt that appears when copyInBackground() returns to the page.
        boxes.will([&](HWND prompt) {
            insert(second, {Medium::cdR});
            PostMessage(prompt, WM_COMMAND, IDOK);
        });
    });
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    expectSame(imageIn(second), "data.iso");
}

// Goes the other way round than the fixture, from `second` to the simulated recorder, so the
// choice made on the large page has to carry over to the small window.
TEST_F(CopyWithTwo, CopiesInMiniMode) {
    choose(kSource, 1);
    choose(kRecorder, 0);
    insert(second, "data.iso");
    SendMessage(frame(), WM_COMMAND, launcher::menu::kMiniMode);
    settle();
    launcher::MiniFrame& mini = *launcher.suite().miniFrame();
    keep("copy-mini", mini);
    // The large page is hidden, so the copy has to be started from the button of the small window.
    EXPECT_FALSE(IsWindowVisible(control(kSource)));
    click(*mini.view().FindChildWindow(u"miniAction.btn"));
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    expectSame(imageIn(simulated), "data.iso");
}

// Two originals in a row show that the small window takes a new choice after a finished copy.
TEST_F(Copy, LetsItsImageBeChosenInMiniMode) {
    SendMessage(frame(), WM_COMMAND, launcher::menu::kMiniMode);
    settle();
    launcher::MiniFrame& mini = *launcher.suite().miniFrame();
    for (const char* image : {"data.iso", "audio.cue"}) {
        SCOPED_TRACE(image);
        willChoose(path(image));
        click(*mini.view().FindChildWindow(u"miniOpenFile.btn"));
        finish();
        keep("copy-mini-image", mini);
        click(*mini.view().FindChildWindow(u"miniAction.btn"));
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        expectSame(imageIn(simulated), image);
        send(CT_Complete_Done);
        settle();
    }
}

// The small window must refuse an image that is too long, and drop the remark once a fitting one
// is chosen.
TEST_F(Copy, SaysInMiniModeThatItsImageIsTooLong) {
    files.write("long.bin");
    // CD audio has 75 sectors of 2352 bytes a second, so 95 minutes are 427,500 sectors or
    // 1,005,480,000 bytes, more than a CD holds. The file has no contents of its own, as resizing
    // fills it with zeros.
    std::filesystem::resize_file(host("long.bin"), std::uintmax_t{95 * 60 * 75} * 2352);
    files.write("long.cue", "FILE \"long.bin\" BINARY\n  TRACK 01 AUDIO\n    INDEX 01 00:00:00\n");
    SendMessage(frame(), WM_COMMAND, launcher::menu::kMiniMode);
    settle();
    for (const auto& [image, said] : {std::pair("long.cue", "Too large for a new image"),
                                      {"audio.cue", "Audio CD, Second summer, 2 tracks, 0:09"}}) {
        willChoose(path(image));
        click(*launcher.suite().miniFrame()->view().FindChildWindow(u"miniOpenFile.btn"));
        finish();
        EXPECT_EQ(text(u"exactcopymini.source.disc.text"), said);
    }
}

/// Stands for a label program, of which none is installed.
struct Labeler : ComObject<IHubDiscLabeler> {
    // Writes down what it is told, in order, as text. The field is ignored, so the test compares
    // values and their sequence, not the fields that they were meant for.
    HRESULT SetString(LabelField, std::u16string_view text) override { return note(text); }
    HRESULT SetULong(LabelField, DWORD value) override { return note(format(u"%u", value)); }
    HRESULT AddAudioTrackInfo(std::u16string_view title, std::u16string_view, LONG) override {
        return note(title);
    }
    HRESULT AddDataTrackInfo(std::u16string_view) override { return E_NOTIMPL; }
    HRESULT LaunchData() override { return note(u"data"); }
    HRESULT LaunchAudio() override { return note(u"audio"); }
    HRESULT Launch() override { return E_NOTIMPL; }
    HRESULT IsInstalled(VARIANT_BOOL* installed) override { return *installed = true, S_OK; }
    // The comma operator adds the text first and then gives S_OK as the result.
    HRESULT note(std::u16string_view text) { return heard.push_back(toUtf8(text)), S_OK; }

    std::vector<std::string> heard;
};

// Starts the label from the disc in the drive and compares all that the label program hears. The
// last entry tells whether it was started for audio or for data.
TEST_F(Copy, LabelsACopyAfterItsOriginal) {
    const auto labelOf = [&](const std::string& original, const std::string& shown) {
        copies(original);
        EXPECT_TRUE(shows(shown));
        insert(simulated, original);
        const auto drive = findDrive(*launcher.suite().GetEngine(), launcher.drivePath());
        const auto labeler = makeObject<Labeler>();
        DiscLabel::of(discIn(drive)).launch(taskHost(kExactCopyWindow), *labeler);
        return labeler->heard;
    };
    EXPECT_THAT(labelOf("audio.cue", "Audio"),
                ElementsAre("Open road", "Track 2", "Second summer", "Ida Vale", "9", "audio"));
    EXPECT_THAT(labelOf("data.iso", "Data"),
                ElementsAre("PAPERS", std::to_string(files.read("data.iso").size() / 1024),
                            testing::_, "data"));
}

// Loads the audio plugin beside the copy and leaves its audio CD task with one song, ready to
// record. Both tasks begin with the simulated recorder, which is what makes them compete.
struct CopyBesideAudio : DiscScene {
    CopyBesideAudio() : DiscScene({.plugin = kCaddeck, .others = {kBrantor}}) {
        makeObject<launcher::HubConfig>(kBrantor.progId)
            ->SetConfigItemLong(true, u"WarnAudioCDClosed", 0);
        // Eight seconds of a stereo tone, long enough to be a track and quick to record.
        recorder::outputOf("ffmpeg -v error -f lavfi -i sine=d=8 -ac 2 " + host("song.wav"));
        select(brantor::kAudioCDTaskClass);
        willChoose(path("song.wav"));
        send(CT_OpenAddFiles);
        finish();
    }

    void chooseOriginal(const std::string& name) {
        select(kExactCopyClass);
        chooseFile(u"exactcopy.source.eject.button", name);
    }
    // Starts the task that is shown and waits until it names the one it waits for, so the test
    // goes on with the queue in a known state.
    void goAndWaitFor(const std::string& owner) {
        go();
        ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “" + owner + "”"); }))
            << paneText();
    }
    // Starts the task and leaves it stuck in its recording. It keeps the drive until the test
    // clears the faults of `unit` or cancels it.
    void startUntilItWrites(Unit unit) {
        setFaults(unit, {.stallsAfter = 200});
        go();
        ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Recording\n"); })) << paneText();
    }
};

// The folder of the last chosen image is shared by the copy page, the converting page and the
// launcher's own prompt.
TEST_F(CopyBesideAudio, AllDialogsForImagesBeginWhereOneWasChosenLast) {
    for (const std::string name : {"first", "second", "third"}) {
        files.write("originals/audio.bin", files.read("audio.bin"));
        files.write("originals/" + name + ".cue", files.read("audio.cue"));
    }
    chooseOriginal("originals/first.cue");
    select(brantor::kConvertTaskClass);
    // Just a name without its folder: it can be found if the dialog opens in "originals", where
    // the copy page chose last.
    willChoose(u"second.cue");
    click(u"convertTask.source.eject.button");
    EXPECT_TRUE(comesTo(
        [&] { return text(u"convertTask.source.image.edit").ends_with("/originals/second.cue"); }));
    // As the launcher asks for a disc.
    willChoose(u"third.cue");
    PromptMediaResult answer{};
    taskHost(brantor::kConvertWindow)
        .dialogs()
        .PromptForMedia(findDrive(*launcher.suite().GetEngine(), pathOf(simulated)).get(),
                        NMT_NONBLANK, &answer);
    EXPECT_EQ(imageIn(simulated), path("originals/third.cue"));
}

// Two recordings run at once on two drives. A third task that looks at one of them must neither
// see its disc nor start.
TEST_F(CopyBesideAudio, BothRecordAndNeitherTakesTheOthersDrive) {
    keep("home");
    const Unit second = addDrive();
    insert(second, {Medium::cdR});
    chooseOriginal("data.iso");
    startUntilItWrites(simulated);
    // Kept, because ui() will soon belong to another task while this one goes on.
    launcher::HubTaskUI& copy = ui();

    select(brantor::kAudioCDTaskClass);
    choose(u"mainSel.cmb", 1);
    startUntilItWrites(second);
    launcher::HubTaskUI& audio = ui();

    select(kSaveImageClass);
    choose(u"saveimagejob.drive.combobox", 1);
    // What is in there belongs to the audio CD.
    EXPECT_EQ(text(u"saveimagejob.disc.text"), "No disc image chosen");
    // There is nothing to save, so the start has to end at once and leave both recordings running.
    EXPECT_EQ(run(), DLG_None);
    EXPECT_TRUE(copy.progressPane().isShown() && audio.progressPane().isShown());
    keep("copy-beside-audio");

    // Released one after the other, so each recording has to finish by itself.
    setFaults(simulated, {});
    ASSERT_TRUE(comesTo([&] { return copy.completePane().isShown(); }));
    expectSame(imageIn(simulated), "data.iso");

    setFaults(second, {});
    ASSERT_TRUE(comesTo([&] { return audio.completePane().isShown(); }));
}

// The second task waits while the first records. It can be cancelled without a box, can wait
// again, and gets its turn even when the first is broken off. Both orders are tried.
TEST_F(CopyBesideAudio, WhoComesSecondWaitsForItsTurnWhateverBecomesOfTheFirst) {
    using Task = std::pair<GUID, std::string>;
    const Task audio(brantor::kAudioCDTaskClass, "Audio CD"), copy(kExactCopyClass, "Copy disc");
    for (const auto& [first, second] : {std::pair(audio, copy), std::pair(copy, audio)}) {
        SCOPED_TRACE(second.second);
        chooseOriginal("data.iso");
        select(first.first);
        startUntilItWrites(simulated);
        select(second.first);
        goAndWaitFor(first.second);
        keep("copy-waits-for-turn");
        // Cancels the waiting task, not the one that is recording.
        click(u"actionCancel.btn");
        EXPECT_EQ(finish(), DLG_None);
        EXPECT_THAT(boxes.take(), IsEmpty());

        goAndWaitFor(first.second);
        select(first.first);
        cancel();
        EXPECT_EQ(finish(), DLG_None);
        // The first task has been cancelled, but its stall would also catch the one that now gets
        // the drive.
        setFaults(simulated, {});
        select(second.first);
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        // What the audio CD task records has no file here to be compared with.
        if (second == copy) expectSame(imageIn(simulated), "data.iso");
        send(CT_Complete_Done);
        boxes.take();
    }
}

// Saving queues before copying, so it has to be finished when the copy stops waiting. The
// simulated recorder makes both wait for the audio CD.
TEST_F(CopyBesideAudio, ThoseThatWaitTakeTheirTurnsInTheOrderInWhichTheyCame) {
    chooseOriginal("audio.cue");
    select(kSaveImageClass);
    chooseFile(u"saveimagejob.eject.btn", "mixed.cue");
    select(brantor::kAudioCDTaskClass);
    startUntilItWrites(simulated);
    select(kSaveImageClass);
    goAndWaitFor("Audio CD");
    // Lets the test look at the saving later, when the copy's page is the one shown.
    launcher::HubTaskUI& saving = ui();
    select(kExactCopyClass);
    goAndWaitFor("Audio CD");
    setFaults(simulated, {});
    ASSERT_TRUE(comesTo([&] { return !paneText().starts_with("Waiting"); }));
    EXPECT_TRUE(saving.completePane().isShown());
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    expectSame(imageIn(simulated), "audio.cue");
    expectSame(saving.GetString(TPST_CurrentPath), "mixed.cue");
}

// The disc is exchanged while the task asks for one. By the time of the next question the bar must
// describe the new disc, or it would contradict the question.
TEST_F(CopyBesideAudio, TheBarSpeaksOfTheDiscThatItsTaskAsksAbout) {
    const Unit real = launcher.add({.folder = files.path(u"real"), .passesForReal = true});
    settle();
    choose(u"mainSel.cmb", 1);
    insert(real, {Medium::cdRw});
    ASSERT_EQ(run(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    // An audio CD that has been recorded, to be handed over at the first box; data.iso is in the
    // drive until then.
    const std::u16string used = imageIn(real);
    insert(real, "data.iso");
    ASSERT_TRUE(comesTo([&] { return text(u"mediaStatus.stxt") == "Data disc"; }));

    boxes.will([&](HWND request) {
        insert(real, {.image = used});
        PostMessage(request, WM_COMMAND, IDOK);
    });
    boxes.will([&](HWND question) {
        // On a busy machine the run has taken long enough for its pane, which takes the bar's room.
        if (pane() != DLG_Progress) {
            EXPECT_EQ(text(u"mediaStatus.stxt"), "Audio CD");
        }
        PostMessage(question, WM_COMMAND, IDNO);
    });
    EXPECT_EQ(run(), DLG_None);
    // The second box is the question about the used disc, the first the request for a blank one.
    EXPECT_THAT(boxes.take().at(1), HasSubstr("not blank"));
}

struct CopyInGerman : Copy {
    CopyInGerman() : Copy(u"DEU") {}
};

// Checks texts of three pages in German, among them the plural of the tracks and an umlaut, which
// must survive the way to the control.
TEST_F(CopyInGerman, SpeaksIt) {
    addDrive();
    insert(simulated, "audio.cue");
    EXPECT_TRUE(shows("Audio-CD, Second summer, 2 Titel"));
    keep("copy-de");
    select(kBurnImageClass);
    keep("burn-de");
    select(kSaveImageClass);
    EXPECT_THAT(text(u"saveimagejob.step3.text"), HasSubstr("öffnen kein GI-Abbild"));
    keep("save-de");
}

// The first call gets a no and gives up. The second gets a yes without a fitting disc, so it asks
// again and finds the audio CD that the third question has inserted: one question and two make
// three.
TEST_F(CopyWithTwo, TheInsertMediaTaskAsksUntilTheDiscFitsOrTheUserGivesUp) {
    const Drive drive = findDrive(*launcher.suite().GetEngine(), pathOf(second));
    int questions = 0;
    const InsertMediaTask task([&](IUnknown&, NeedMediaType needed) {
        EXPECT_EQ(needed, NMT_AUDIO);
        if (++questions == 3) insert(second, "audio.cue");
        return questions > 1;
    });
    EXPECT_FALSE(task.InsertMedia(drive, NMT_AUDIO));
    EXPECT_TRUE(task.InsertMedia(drive, NMT_AUDIO));
    EXPECT_EQ(questions, 3);
}

}  // namespace
}  // namespace tovan::caddeck
