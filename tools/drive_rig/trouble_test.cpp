/*
 * Checks what becomes of the job and its disc when recording, erasing or closing goes wrong.
 * Typically a test inserts a disc, sets a fault that fails or holds up the drive, waits until the
 * model or the job shows that the point is reached, and then cancels or changes the disc.
 * clearFaults lets the drive go on where it was held, and finish collects the result, with the
 * last stage, fate and sense in `state`. The disc is then read anew, in some tests by a restarted
 * library that knows nothing of the job.
 */
#include <csignal>

#include "platform/testing/wait_until.h"
#include "tools/drive_rig/real_drive.h"

namespace tovan::recorder {
namespace {

using Trouble = RealDrive;

TEST_F(Trouble, ACancelledRecording) {
    model.insert("CD-R");
    beginAndStall();
    // The stall is not lifted, so the job has to end although the drive still holds it up.
    call(library::jobState, job, JobRequest::cancel, state);
    EXPECT_EQ(finish(), Result::cancelled);
    // The tray is locked during a recording; that it opens shows that the cancelled job has
    // released it.
    EXPECT_TRUE(model.pressButton());
    expectStillWorking();
}

TEST_F(Trouble, FilesOfACancelledRecordingAreNotTakenForRecorded) {
    constexpr WriteOptions kOpen{.flags = kLeaveOpen | kTrackAtOnce};
    for (const char* kind : {"CD-R", "DVD+RW", "DVD-RW-formatted"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        model.set("stall_at", 400);
        ASSERT_EQ(beginFile("stalled", kOpen), Result::done);
        ASSERT_TRUE(waitUntil([&] { return model.get("stalled"); }, std::chrono::minutes(5)));
        call(library::jobState, job, JobRequest::cancel, state);
        ASSERT_EQ(finish(), Result::cancelled);
        model.clearFaults();
        // Another run of the program, or another drive, knows only what is on the disc.
        restart();
        EXPECT_TRUE(disc().incomplete);
        // Nothing on such a disc tells how much of it was written, so it has to be erased.
        if (disc().overwritable) {
            EXPECT_EQ(disc().state, DiscState::closed);
            // The disc counts as closed, yet an image of it would pass off half a recording as a
            // whole one, so saving is refused.
            EXPECT_EQ(finish(call(library::saveData, job, unit, folder.path(u"half.iso"))),
                      Result::nothingToWrite);
            ASSERT_EQ(erase(), Result::done);
        }
        // A disc that is not overwritable skips the erasure above, so there this recording has to
        // find its place behind the broken one.
        ASSERT_EQ(recordFile("stalled", kOpen), Result::done);
        EXPECT_FALSE(disc().incomplete);
        expectMountable({"stalled"});
    }
}

TEST_F(Trouble, AStopThatComesOnceTheDiscIsBeingClosed) {
    for (const auto& [kind, flags] :
         {std::pair("CD-R", kCloseDisc | kDiscAtOnce), std::pair("CD-R", kCloseDisc | kTrackAtOnce),
          std::pair("DVD+R", kCloseDisc | kDiscAtOnce)}) {
        SCOPED_TRACE(testing::Message() << kind << ' ' << flags);
        model.insert(kind);
        // Holds the drive in its long operation until clearFaults. All three cases close the disc,
        // and that is where the job is when the cancel comes.
        model.set("endless_work");
        ASSERT_EQ(beginFile("late", {.flags = flags}), Result::done);
        ASSERT_TRUE(waitUntil([&] { return model.get("at_work"); }, std::chrono::minutes(2)));
        call(library::jobState, job, JobRequest::cancel, state);
        EXPECT_EQ(state.stage, Stage::closing);
        model.clearFaults();
        // The cancel comes too late to spare the disc anything, so the job closes it and reports
        // success instead of leaving it half closed.
        EXPECT_EQ(finish(), Result::done);
        EXPECT_EQ(state.fate, DiscFate::complete);
        EXPECT_EQ(disc().state, DiscState::closed);
        EXPECT_EQ(verify(), Result::done);
    }
}

TEST_F(Trouble, AWriteError) {
    model.insert("DVD+R");
    model.set("write_error_at", 400);
    EXPECT_EQ(recordFile("file"), Result::writeFailed);
    // In SCSI terms: the command WRITE(10), the key for a medium error, and the code for a write
    // error. The job has to pass on the drive's own reason.
    EXPECT_EQ(state.sense, (Sense{0x2A, 3, 0x0C, 0}));
    expectStillWorking();
}

TEST_F(Trouble, ABrokenSessionAtOnceDoesNotPassForAWholeOne) {
    // Twice the usual size: the old file fills 1465 blocks of 2048 bytes, far beyond the break at
    // 400 and the 733 blocks of the new file.
    constexpr std::size_t kMore = 3'000'000;
    // Breaks a recording at 400 and checks what the job says of it. The restart comes last, so
    // that the caller's look at the disc rests on nothing the job remembered.
    const auto failHalfway = [&](const WriteOptions& options, DiscFate fate) {
        model.set("write_error_at", 400);
        EXPECT_EQ(recordFile("broken", options), Result::writeFailed);
        EXPECT_EQ(state.fate, fate);
        EXPECT_EQ(state.stage, Stage::writing);
        model.clearFaults();
        restart();
    };
    model.insert("CD-R");
    failHalfway({}, DiscFate::begun);
    EXPECT_TRUE(disc().incomplete);

    // What it held before can be read behind the break.
    model.insert("CD-RW");
    ASSERT_EQ(recordFile("old", {}, kMore), Result::done);
    // A rewritable disc can be blanked after the failure and ends as erased, whereas the CD-R
    // above stays begun and incomplete. Its old content must not show through either.
    failHalfway(erasing(), DiscFate::erased);
    EXPECT_TRUE(disc().blank());
    expectStillWorking();
}

TEST_F(Trouble, AStoppedCdIsCalledBlankOnlyOnceItIs) {
    for (const bool isBlanked : {false, true}) {
        SCOPED_TRACE(isBlanked);
        model.insert("CD-RW");
        ASSERT_NO_FATAL_FAILURE(beginAndStall());
        // The drive then leaves the disc as it is when told to blank it, so the job must not take
        // the command for the deed.
        if (!isBlanked) model.set("ignores_blank");
        call(library::jobState, job, JobRequest::cancel, state);
        // Catches the job between the cancel and its end. `state` comes from the last poll, so the
        // fate below is the one told during withdrawing, when the disc is not blank yet.
        EXPECT_TRUE(waitUntil([&] {
            call(library::jobState, job, JobRequest::status, state);
            return state.stage == Stage::withdrawing;
        }));
        EXPECT_EQ(state.fate, DiscFate::begun);
        EXPECT_EQ(finish(), Result::cancelled);
        EXPECT_EQ(state.fate, isBlanked ? DiscFate::erased : DiscFate::begun);
        EXPECT_EQ(disc().blank(), isBlanked);
        model.clearFaults();
    }
    expectStillWorking();
}

TEST_F(Trouble, AScratchAtItsEndMakesNoDiscIncomplete) {
    for (const std::uint32_t flags : {kCloseDisc | kDiscAtOnce, kCloseDisc | kTrackAtOnce}) {
        SCOPED_TRACE(flags);
        model.insert("CD-R");
        ASSERT_EQ(recordFile("file", {.flags = flags}), Result::done);
        // With 740 blocks used, counted from 0, the bad one is 737, the third from the end. It is
        // set after the recording, because only the later judging of the disc is meant to meet it.
        model.set("read_error_at", static_cast<int>(disc().used()) - 3);
        restart();
        EXPECT_FALSE(disc().incomplete);
    }
}

TEST_F(Trouble, ADiscThatCannotBeClosed) {
    for (const char* kind : {"CD-R", "DVD+R"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        ASSERT_EQ(recordFile("file", kLeftOpen), Result::done);
        model.set("close_error");
        EXPECT_EQ(closeDisc(), Result::writeFailed);
        // CLOSE TRACK/SESSION failed with a medium error, the code being that for session
        // fixation.
        EXPECT_EQ(state.sense, (Sense{0x5B, 3, 0x72, 0}));
        model.clearFaults();
        // The failed attempt must leave the disc open enough for a second one to succeed once the
        // fault is gone.
        EXPECT_EQ(closeDisc(), Result::done);
        EXPECT_EQ(disc().state, DiscState::closed);
    }
    expectStillWorking();
}

TEST_F(Trouble, ASessionThatIsNotReallyClosed) {
    for (const char* kind : {"CD-R", "DVD+R"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        model.set("ignores_close");
        // The drive reports no error here, so the job has to find out by itself that the session
        // is still open.
        EXPECT_EQ(recordFile("file", {.flags = kCloseDisc | kTrackAtOnce}), Result::writeFailed);
        EXPECT_TRUE(disc().incomplete);
    }
}

TEST_F(Trouble, ADriveThatRemembersTheDiscAsItWas) {
    model.insert("DVD+R");
    ASSERT_EQ(recordFile("file"), Result::done);
    ASSERT_EQ(call(library::lockTray, unit, true), Result::done);
    model.set("answers_from_memory");
    EXPECT_EQ(verify(), Result::done);
    // The lock asked for before the verification has to be in force after it.
    EXPECT_FALSE(model.pressButton());

    // Nobody may be there to push a laptop's tray in.
    model.set("closed_by_hand");
    model.set("answers_from_memory");
    // A tray that only a hand can close must not be opened, even if the verification cannot
    // succeed without that.
    EXPECT_NE(verify(), Result::done);
    EXPECT_FALSE(model.get("tray_open"));
}

TEST_F(Trouble, ASlowReadIsWaitedForAndABadOneIsNamed) {
    model.insert("DVD+R");
    ASSERT_EQ(recordFile("file"), Result::done);
    // A slow read alone is no failure: the verification waits and still succeeds.
    model.set("slow_read_at", 100);
    EXPECT_EQ(verify(), Result::done);
    model.set("read_error_at", 600);
    EXPECT_EQ(verify(), Result::readFailed);
    // READ(10), a medium error, and the code for data that error correction could not restore. 600
    // lies within the file's 733 blocks, so the verification gets that far.
    EXPECT_EQ(state.sense, (Sense{0x28, 3, 0x11, 5}));
    expectStillWorking();
}

TEST_F(Trouble, ABlockThatIsLostOnItsWayIsMissed) {
    model.insert("DVD+R");
    ASSERT_EQ(recordFile("file"), Result::done);
    // A block that does not arrive has to fail the saving; otherwise the image would have a gap or
    // wrong data without a word.
    model.set("lost_at", 600);
    EXPECT_EQ(finish(call(library::saveData, job, unit, folder.path(u"saved.iso"))),
              Result::readFailed);
}

TEST_F(Trouble, ADamagedRewritableDiscIsNotTakenForABlankOne) {
    // ISO 9660 puts its first volume descriptor in sector 16. If that cannot be read, the disc
    // shows no file system, which must not be taken for being blank.
    constexpr int kVolumeDescriptor = 16;
    model.insert("DVD+RW");
    ASSERT_EQ(recordFile("file"), Result::done);
    // Keeping the disc and inserting it again makes it a new arrival, so its state has to be read
    // from the disc and not taken from the recording.
    model.keep();
    model.insertKept();
    model.set("read_error_at", kVolumeDescriptor);
    EXPECT_EQ(disc().state, DiscState::closed);
}

TEST_F(Trouble, ADiscIsForcedOutWhileItIsErasedOrFormatted) {
    // Waits until the job reports the stage erasing at 500, where the endless work holds it, and
    // takes the disc out there. The fault stays set, so the job has to end by noticing that the
    // disc has gone.
    const auto forceOutHalfway = [&](DiscFate fate) {
        const auto isHalfDone = [&] {
            call(library::jobState, job, JobRequest::status, state);
            return state.stage == Stage::erasing && state.done == 500;
        };
        ASSERT_TRUE(waitUntil(isHalfDone, std::chrono::minutes(2)));
        model.forceOut();
        EXPECT_EQ(finish(), Result::discGone);
        EXPECT_EQ(state.fate, fate);
    };
    model.insert("CD-RW");
    ASSERT_EQ(recordFile("old"), Result::done);
    model.set("endless_work");
    ASSERT_EQ(call(library::erase, job, unit, disc(), true), Result::done);
    forceOutHalfway(DiscFate::erasing);

    for (const char* kind : {"DVD-RAM", "DVD+RW", "BD-RE"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        model.set("endless_work");
        // These blank discs are formatted as part of the recording, and the job reports that as
        // erasing too.
        ASSERT_EQ(beginFile("new"), Result::done);
        forceOutHalfway(DiscFate::erasing);
    }
    // The second session of this kind goes on with the format that the first has ended.
    model.insert("DVD+RW");
    ASSERT_EQ(recordFile("first", kLeftOpen), Result::done);
    model.set("endless_work");
    ASSERT_EQ(beginFile("second"), Result::done);
    // The stage is erasing once more, but the disc already holds a session, so the fate is begun.
    forceOutHalfway(DiscFate::begun);
    expectStillWorking();
}

TEST_F(Trouble, AnotherDiscComesInWhileABlankOneIsFormatted) {
    model.insert("DVD+RW");
    ASSERT_EQ(recordFile("old"), Result::done);
    model.keep();
    model.insert("DVD+RW");
    model.set("endless_work");
    ASSERT_EQ(beginFile("new"), Result::done);
    ASSERT_TRUE(waitUntil([&] { return model.get("at_work"); }, std::chrono::minutes(2)));
    // The discs change while the drive is held at work. If the faults were cleared first, the job
    // could start writing before the recorded disc is in.
    model.becomeKept();
    model.clearFaults();
    EXPECT_EQ(finish(), Result::notBlank);
    // The count began anew with the blank disc, so 0 means that this job wrote nothing at all.
    EXPECT_EQ(model.get("blocks_written"), 0);
}

/// Whatever a run does after its disc has gone, be it by force, goes to no other disc.
TEST_F(Trouble, AnotherDiscThatComesInDuringARecordingIsLeftAlone) {
    struct Case {
        const char* kind;
        bool isSilent;
        bool isCancelled;
    };
    for (const auto& [kind, isSilent, isCancelled] :
         std::initializer_list<Case>{{"CD-RW", false, false},
                                     {"CD-RW", true, false},
                                     {"CD-RW", true, true},
                                     {"DVD-RW", true, false},
                                     {"DVD+RW", false, false},
                                     {"DVD+RW", true, false},
                                     {"DVD-RAM", true, false},
                                     {"DVD-RW-formatted", true, false},
                                     {"BD-RE", true, true}}) {
        SCOPED_TRACE(testing::Message() << kind << (isSilent ? ", silent" : ", stalled")
                                        << (isCancelled ? ", cancelled" : ""));
        model.insert(kind);
        ASSERT_EQ(recordFile("photos"), Result::done);
        model.keep();
        // The blank disc is of the same kind as the kept one, so the kind cannot give the exchange
        // away.
        model.insert(kind);
        ASSERT_NO_FATAL_FAILURE(beginAndStall());
        if (isSilent) model.set("silent");
        if (isCancelled) call(library::jobState, job, JobRequest::cancel, state);
        // Read while the drive is held up, so the number stands still. It is compared again at the
        // end, after the job has had its chance to write to the wrong disc.
        const int written = model.get("blocks_written");
        // The discs change before the faults are cleared; the job therefore resumes with "photos"
        // already in the drive.
        model.changeByForce();
        model.clearFaults();
        // A cancelled job keeps that result even though its disc has gone. In both cases the fate
        // is that of its own disc, which was begun.
        EXPECT_EQ(finish(), isCancelled ? Result::cancelled : Result::discGone);
        EXPECT_EQ(state.fate, DiscFate::begun);
        EXPECT_EQ(model.get("blocks_written"), written);
        expectMountable({"photos"});
    }
}

TEST_F(Trouble, ADiscOfAnotherKindThatComesInGetsHardlyAnything) {
    constexpr int kBlocksAtOnce = 16;
    model.insert("DVD-RAM");
    ASSERT_EQ(recordFile("photos"), Result::done);
    // Kept once for both rounds. It is another kind than the discs recorded on in the loop.
    model.keep();
    for (const char* kind : {"CD-R", "DVD+R"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        ASSERT_NO_FATAL_FAILURE(beginAndStall());
        model.set("silent");
        const int written = model.get("blocks_written");
        model.changeByForce();
        model.clearFaults();
        EXPECT_EQ(finish(), Result::discGone);
        // One portion may still reach the new disc: with 400 blocks written, the count may rise to
        // 416 but no further. For that reason the files on it are not compared here.
        EXPECT_LE(model.get("blocks_written"), written + kBlocksAtOnce);
    }
}

TEST_F(Trouble, AnotherDiscThatComesInWhileTheDriveIsAtWorkIsLeftAlone) {
    // Gives both ways to keep the drive at work: erasing the disc that is in, or recording a file
    // and closing. Either call returns as soon as the job has started.
    const auto begin = [&](bool erases) {
        return erases ? call(library::erase, job, unit, disc(), true)
                      : beginFile("new", {.flags = kCloseDisc | kTrackAtOnce});
    };
    for (const auto& [kind, erases] :
         {std::pair("CD-R", false), std::pair("DVD+R", false), std::pair("DVD-RW-formatted", false),
          std::pair("DVD-RW-formatted", true)}) {
        SCOPED_TRACE(testing::Message() << kind << (erases ? ", erased" : ""));
        model.insert(kind);
        ASSERT_EQ(recordFile("photos"), Result::done);
        model.keep();
        model.insert(kind);
        if (erases) {
            // Gives the erasure something to erase, as the inserted disc is blank.
            ASSERT_EQ(recordFile("old"), Result::done);
        }
        // Set only after the recordings above, which would otherwise be held up as well and not
        // come to an end.
        model.set("endless_work");
        ASSERT_EQ(begin(erases), Result::done);
        ASSERT_TRUE(waitUntil([&] { return model.get("at_work"); }, std::chrono::minutes(2)));
        const int written = model.get("blocks_written");
        model.changeByForce();
        model.clearFaults();
        EXPECT_EQ(finish(), Result::discGone);
        EXPECT_EQ(model.get("blocks_written"), written);
        expectMountable({"photos"});
    }
}

TEST_F(Trouble, ADiscIsForcedOutWhileItIsClosed) {
    for (const char* kind : {"CD-R", "DVD+R"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        model.set("endless_work");
        ASSERT_EQ(beginFile("new", {.flags = kCloseDisc | kTrackAtOnce}), Result::done);
        ASSERT_TRUE(waitUntil([&] { return model.get("at_work"); }, std::chrono::minutes(2)));
        // Nothing clears the endless work here; the job must not go on waiting for a drive whose
        // disc has gone.
        model.forceOut();
        EXPECT_EQ(finish(), Result::discGone);
    }
}

TEST_F(Trouble, AReaderIsClosedDuringARecording) {
    model.insert("CD-R");
    Reader reader{};
    ASSERT_EQ(call(library::openReader, unit, reader), Result::done);
    beginAndStall();
    EXPECT_EQ(call(library::closeReader, reader), Result::done);
    // The reader and the recording use one drive. Closing the reader must not release the tray
    // lock that the recording still needs.
    EXPECT_FALSE(model.pressButton());
    // Lifts the stall; without this the job would stay held up, and finish would go on polling.
    model.clearFaults();
    EXPECT_EQ(finish(), Result::done);
    EXPECT_EQ(verify(), Result::done);
}

TEST_F(Trouble, ADriveIsUnpluggedWhileItWrites) {
    model.insert("DVD+R");
    beginAndStall();
    ASSERT_TRUE(asRoot("unplug"));
    EXPECT_EQ(finish(), Result::discGone);
    EXPECT_EQ(call(library::unitCount), 1);

    ASSERT_TRUE(asRoot("plug"));
    EXPECT_EQ(call(library::unitCount), 2);
    // The unit opened before belonged to the drive that was pulled out, so the returned one is
    // opened afresh. The job is kept and has to work with it.
    call(library::openUnit, 0, unit);
    expectStillWorking();
}

TEST_F(Trouble, ASlowDriveStillEjectsItsDiscWhenTheProgramEnds) {
    model.insert("CD-R");
    disc();
    model.set("silent");
    // Ends the silence after five seconds, while this thread is busy ejecting or stopping the
    // library. The jthread is joined at the end of the test, before the model it refers to is
    // gone.
    const std::jthread spunDown([&] {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        model.clearFaults();
    });
    // Without kWaitForTray the call returns before the tray is out. stop then has to wait for the
    // eject, or the check below would find the tray still closed.
    EXPECT_EQ(call(library::moveDisc, unit, static_cast<std::uint32_t>(MoveDisc::eject)),
              Result::done);
    call(library::stop);
    EXPECT_TRUE(model.get("tray_open"));
}

TEST_F(Trouble, TwoRecordingsAtOnceTakeTurns) {
    const ModelDrive other(1);
    model.insert("DVD+R");
    other.insert("DVD+R");
    other.set("write_error_at", 400);
    beginAndStall();
    // Sets the stalled job aside, since the helpers know only `job` and `unit`. Both then stand
    // for the second drive until the first job is put back.
    const Job first = job;
    call(library::openJob, job);
    call(library::openUnit, 1, unit);
    ASSERT_EQ(beginFile("other"), Result::done);
    // Clears the faults of the first drive only; the write error of the other one stays and has to
    // hit its own job alone.
    model.clearFaults();
    EXPECT_EQ(finish(), Result::writeFailed);
    EXPECT_EQ(state.sense.asc, 0x0C);
    job = first;
    EXPECT_EQ(finish(), Result::done);
}

TEST_F(Trouble, TerminationWaitsUntilTheDriveIsLeftInOrder) {
    // This style runs the test program again for the child instead of going on in a bare fork, in
    // which the library's threads would not exist. The child therefore goes through the lines
    // above itself.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    model.insert("CD-R");
    const auto terminateHalfway = [&] {
        beginAndStall();
        std::raise(SIGTERM);
        // Keeps the child going while the termination is handled. If the signal did not end it,
        // the function would return and the death test would fail.
        finish();
    };
    EXPECT_EXIT(terminateHalfway(), testing::KilledBySignal(SIGTERM), "");
    // The drive counts this when it is told to write out its cache and end the recording.
    EXPECT_EQ(model.get("broken_cue_sheets"), 1);
    // Also inserts a new disc, which sets the count back to 0 before TearDown looks at it.
    expectStillWorking();
}

}  // namespace
}  // namespace tovan::recorder
