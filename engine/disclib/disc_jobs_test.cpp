/*
 * Runs the disc jobs against a simulated drive and checks their results, their reports and what
 * the disc holds afterwards. A test inserts a medium, builds a job, takes it to its end with run
 * and then looks at the disc through the drive or a freshly loaded FileList. Jobs within a test
 * often build on the disc or file that the one before has left, so their order matters. Faults
 * stay set in the drive until they are replaced, and that decides which of the later steps fail.
 */
#include "engine/disclib/disc_jobs.h"

#include "codec/testing/installed_codecs.h"
#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/tracks_to_files_job.h"
#include "engine/testing/test_drive.h"
#include "platform/base/text.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {
namespace {

using recorder::Medium;

class DiscJobs : public DriveTest {
  protected:
    /// Runs the job to its end; it must never say that it is further than it will be.
    static HRESULT run(Job& job, Operation operation) {
        // A job that fails to start is not polled; its error goes back to the test just as a later
        // one from Poll would.
        HRESULT result = job.Start(operation);
        if (FAILED(result)) return result;
        int percent = 0;
        // Percent may stand still between two polls but not fall. The pump after each poll lets
        // messages through while the job is at work.
        while ((result = job.Poll()) == kJobRunning) {
            EXPECT_GE(job.GetStatus().percent, percent);
            percent = job.GetStatus().percent;
            MessageLoop::pump(1000);
        }
        return result;
    }

    // Writes a real file to the test's folder and lists it in the root of the disc under the same
    // name: "one" becomes \one, with the file in the folder as its source.
    std::shared_ptr<FileList> listOf(const std::string& name, const std::string& content) {
        folder.write(name, content);
        const std::u16string path = u"\\" + fromUtf8(name);
        auto files = std::make_shared<FileList>();
        EXPECT_EQ(files->addFile(path, folder.path(fromUtf8(name))), recorder::Result::done);
        return files;
    }
};

TEST_F(DiscJobs, RecordFilesAddToThemVerifyThemAndEndTheDisc) {
    insert(*drive, {Medium::dvdPlusR});
    // The disc has to stay open here, or the second job below could add nothing to it.
    FilesToDiscJob first(drive, {.closesDisc = false}, listOf("one", "first"), {});
    ASSERT_EQ(run(first, Operation::write), kJobDone);
    EXPECT_EQ(first.GetStatus().phase, JobPhase::leadOut);
    // The same job object is started again, this time to compare the disc with what it wrote.
    EXPECT_EQ(run(first, Operation::verify), kJobDone);
    EXPECT_EQ(logicalType(*drive->GetDisc({})), MLT_DataAppendable);

    const auto files = listOf("two", "second");
    const auto both = std::make_shared<FileList>();
    // The list takes in what is on the disc before the new file joins it, so it describes the disc
    // as it will be, with both files.
    ASSERT_EQ(both->LoadDisc(*drive, {}), recorder::Result::done);
    EXPECT_EQ(both->addFile(u"\\two", files->find(u"\\two")->source), recorder::Result::done);
    FilesToDiscJob second(drive, {.closesDisc = false}, both, {});
    ASSERT_EQ(run(second, Operation::write), kJobDone);
    // The disc has the other one already.
    EXPECT_EQ(second.GetStatus().items, 1u);
    EXPECT_EQ(second.GetStatus().item, 1u);

    // The reading is asked for only now, after the second recording, because the job ends no disc
    // but the one of that reading.
    FinalizeJob finalize(drive, drive->state().reading);
    ASSERT_EQ(run(finalize, Operation::write), kJobDone);
    EXPECT_EQ(logicalType(*drive->GetDisc({})), MLT_Data);
    FileList recorded;
    recorded.LoadDisc(*drive, {});
    EXPECT_EQ(recorded.GetCatalogCounts().files, 2u);
}

TEST_F(DiscJobs, TellWhyTheyFailed) {
    insert(*drive, {Medium::dvdPlusR});
    setFaults({.writeErrorAfter = 10});
    // A megabyte keeps the drive writing long enough to run into the fault; a few bytes might be
    // done before it.
    FilesToDiscJob job(drive, {}, listOf("large", std::string(1 << 20, 'x')), {});
    EXPECT_EQ(MapJobError(run(job, Operation::write)), task_error::writeFailed);
    EXPECT_NE(job.GetErrorInfo().sense, recorder::Sense());
    // A failed job has to let go of the drive just like one that succeeds.
    EXPECT_FALSE(drive->isBusy());
}

TEST_F(DiscJobs, BlameWhatHasFailedAndNothingElse) {
    using Step = FailureReport::Step;
    // Expects the job to fail and hands back its report, so that each case below checks only who
    // is blamed.
    const auto failureOf = [](Job& job, Operation operation) {
        EXPECT_TRUE(FAILED(run(job, operation)));
        return job.GetErrorInfo().report;
    };
    // This disc serves the whole test: it is saved, copied and in the end erased, which is why it
    // is a rewritable one.
    insert(*drive, {Medium::dvdPlusRw});
    FilesToDiscJob disc(drive, {}, listOf("large", std::string(1 << 20, 'x')), {});
    ASSERT_EQ(run(disc, Operation::write), kJobDone);

    DiscToImageJob toNowhere(drive, folder.path(u"none\\copy.iso"), recorder::ImageType::iso);
    const FailureReport ofFolder = failureOf(toNowhere, Operation::read);
    EXPECT_EQ(ofFolder.folder, folder.path(u"none"));
    // The two strings joined are empty only if both are, so neither the drive nor a file is blamed
    // for a missing folder.
    EXPECT_EQ(ofFolder.drive + ofFolder.file, u"");

    setFaults({.readErrorAfter = 10});
    DiscToImageJob save(drive, folder.path(u"copy.iso"), recorder::ImageType::iso);
    const FailureReport ofOriginal = failureOf(save, Operation::read);
    EXPECT_EQ(ofOriginal.step, Step::reading);
    EXPECT_EQ(ofOriginal.drive, drive->name());

    // The copy reads from this same drive, so its read fault has to go first.
    setFaults({});
    const auto other = addDrive({.model = u"Other"});
    insert(*other, {Medium::dvdPlusR});
    CopyDiscJob copy(drive, other, {});
    ASSERT_EQ(run(copy, Operation::write), kJobDone);
    // Only the target gets the fault, after the copy is written. Verifying reads the target again,
    // and the report must name that drive and not the source.
    qv(library::setFaults, other->unit(), recorder::SimulatedFaults{.readErrorAfter = 10});
    EXPECT_EQ(failureOf(copy, Operation::verify).drive, other->name());

    setFaults({.writeErrorAfter = 10});
    EraseJob erase(drive, drive->state().reading, false);
    const FailureReport ofErase = failureOf(erase, Operation::write);
    EXPECT_EQ(ofErase.step, Step::erasing);
    EXPECT_EQ(ofErase.blocks, 0u) << "it counts in thousandths";
}

TEST_F(DiscJobs, TestADiscWithoutChangingIt) {
    insert(*drive, {Medium::dvdMinusR});
    MediaTestJob good(drive);
    EXPECT_EQ(run(good, Operation::test), kJobDone);
    EXPECT_EQ(good.found(), MTR_Good);
    // The disc is still blank after the first test, so the second one can use it again.
    EXPECT_TRUE(drive->GetDisc({})->blank());
    setFaults({.writeErrorAfter = 1000});
    MediaTestJob bad(drive);
    // The result of the run does not matter here; what counts is the verdict the job gives after a
    // write error.
    run(bad, Operation::test);
    EXPECT_EQ(bad.found(), MTR_Bad);
}

TEST_F(DiscJobs, CopyADiscThroughAnImage) {
    insert(*drive, {Medium::dvdPlusR});
    FilesToDiscJob original(drive, {}, listOf("song", "la la"), {});
    ASSERT_EQ(run(original, Operation::write), kJobDone);
    const std::u16string path = folder.path(u"copy.iso");
    DiscToImageJob save(drive, path, recorder::ImageType::iso);
    ASSERT_EQ(run(save, Operation::read), kJobDone);

    // A new blank disc of another kind takes the place of the original, so the song found below
    // can only have come from the image.
    insert(*drive, {Medium::dvdMinusR});
    ImageToDiscJob record(path, DiscImage::open(path, {}).image.value(), drive, {});
    ASSERT_EQ(run(record, Operation::write), kJobDone);
    FileList copied;
    copied.LoadDisc(*drive, {});
    EXPECT_TRUE(copied.find(u"\\song"));
    folder.write("text.iso", "no image at all");
    insert(*drive, {Medium::dvdMinusR});
    ImageToDiscJob text(folder.path(u"text.iso"), {}, drive, {});
    // The job gets an empty DiscImage and a path to plain text. The damage must show when the job
    // starts, before any polling.
    EXPECT_EQ(text.Start(Operation::write), QvResultToHResult(recorder::Result::damagedImage));
}

TEST_F(DiscJobs, SaveNoMoreTracksOnceTheyAreCancelledWhileTheirFilesAreAskedFor) {
    const InstalledCodecs codecs;
    // A cue sheet counts 75 frames to the second, so 00:06:00 is block 6 * 75 = 450. With 900
    // blocks in the file, both tracks are 450 blocks long, as the list below says.
    folder.write("a.bin", std::string(900 * recorder::kAudioBlock, 'a'));
    folder.write("a.cue",
                 "FILE a.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
                 "TRACK 02 AUDIO\nINDEX 01 00:06:00\n");
    insert(*drive, {.image = folder.path(u"a.cue")});
    const auto track = [&](int number, std::u16string_view name) {
        return TracksToFilesJob::Track{
            .number = number, .blocks = 450, .file = {folder.path(name), false, {ENCODER_WAV}, {}}};
    };
    // Declared before the job because the callback needs it, and filled in after, because it needs
    // the job.
    std::function<void()> cancel;
    TracksToFilesJob job(drive, {track(1, u"1.wav"), track(2, u"2.wav")},
                         {[](LONG) {},
                          [&](LONG, const std::u16string& path) {
                              // The callback cancels the job while the first path is being handed
                              // over. A call for the second track would fail this check.
                              EXPECT_EQ(path, folder.path(u"1.wav"));
                              cancel();
                              return S_OK;
                          }});
    cancel = [&] { job.Cancel(); };
    EXPECT_EQ(run(job, Operation::read), kJobCancelled);
    // The track that was finished before the cancelling stays; the next one is not even begun.
    EXPECT_TRUE(exists(folder.host() / "1.wav"));
    EXPECT_FALSE(exists(folder.host() / "2.wav"));
}

}  // namespace
}  // namespace tovan::engine
