/*
 * Checks that a job names the disk it waits for in its status, and still finishes once that disk
 * wakes up. expectNamed() makes the same job again and again and lets the disk answer one more
 * call each time before it sleeps, until a job gets through without waiting. The fixture has the
 * sources in one folder and the targets in another; one test passes makers of jobs that write
 * files, the other makers of jobs that record to a second drive.
 */
#include <gmock/gmock.h>

#include "codec/testing/installed_codecs.h"
#include "engine/disclib/copy_file_job.h"
#include "engine/disclib/disc_jobs.h"
#include "engine/disclib/tracks_to_files_job.h"
#include "engine/testing/test_drive.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {
namespace {

using recorder::Medium;

/// Jobs that read from one disk, which is awake, and write to another.
class AwaitedDisk : public DriveTest {
  protected:
    AwaitedDisk() {
        // One audio track of 450 blocks, the same length that the track to be encoded has in the
        // first test.
        folder.write("from/cd.bin", std::string(450 * recorder::kAudioBlock, 'a'));
        folder.write("from/cd.cue", "FILE cd.bin BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
        folder.write("from/file", "content");
        insert(*drive, {.image = folder.path(u"from\\cd.cue")});
        std::filesystem::create_directory(folder.host() / "to");
    }

    using Make = std::function<std::unique_ptr<Job>()>;

    /// The disk falls asleep at each call in turn that the job makes there. One that `asks` before
    /// it changes a disc counts from then on.
    void expectNamed(const std::filesystem::path& target, const Make& make, bool asks = false) {
        // There is no limit here: the loop ends when the disk has answers enough for the whole
        // job, or when an assertion fails.
        for (int answers = 0;; ++answers) {
            SCOPED_TRACE(answers);
            const std::unique_ptr<Job> job = make();
            // Stays empty until the job asks, if it does, which is why isAwaited() looks whether
            // there is a disk at all.
            std::optional<SleepingDisk> disk;
            const auto fallAsleep = [&] {
                // A job may ask twice.
                if (!disk) disk.emplace(target, answers);
                return true;
            };
            asks ? job->askFirst(fallAsleep) : static_cast<void>(fallAsleep());
            ASSERT_EQ(job->Start(asks ? Operation::write : Operation::read), S_OK);
            const auto isAwaited = [&] { return disk && disk->isAwaited(); };
            HRESULT result = kJobRunning;
            while (!isAwaited() && (result = job->Poll()) == kJobRunning) MessageLoop::pump(0);
            // The job is through without meeting the sleeping disk, so each of its calls there has
            // had its turn. More than 5 answers mean that rounds 0 to 5 all had to wait; otherwise
            // the test would pass while trying next to nothing.
            if (!isAwaited()) {
                EXPECT_EQ(result, kJobDone);
                EXPECT_GT(answers, 5) << "it has hardly written anything";
                return;
            }
            passTime(5000);
            // Gives the job a chance to note what it waits for, after the time has passed and
            // before the disk wakes up.
            job->Poll();
            EXPECT_THAT(toHostPath(job->GetStatus().awaited), testing::StartsWith(target.native()));
            disk->wakeUp();
            while ((result = job->Poll()) == kJobRunning) MessageLoop::pump(0);
            // Having waited must not make the job fail, wherever in its course that was.
            ASSERT_EQ(result, kJobDone);
        }
    }

    const InstalledCodecs codecs;
};

TEST_F(AwaitedDisk, IsThatOfTheFilesThatAreMade) {
    const std::filesystem::path to = folder.host() / "to";
    expectNamed(to, [&] {
        return std::make_unique<DiscToImageJob>(drive, folder.path(u"to\\disc.cue"),
                                                recorder::ImageType::cue);
    });
    expectNamed(to, [&] {
        TracksToFilesJob::Track track{.number = 1, .blocks = 450};
        track.file = {folder.path(u"to\\1.flac"), true, {ENCODER_FLAC}, {}};
        return std::make_unique<TracksToFilesJob>(
            drive, std::vector{track},
            TracksToFilesJob::Client{[](LONG) {}, [](LONG, const auto&) { return S_OK; }});
    });
    expectNamed(to, [&] {
        // The copy of the round before would be in the way; each round shall start from the same
        // state, so that the calls are the same up to the one that hangs.
        std::filesystem::remove(to / "file");
        return std::make_unique<CopyFileJob>(
            folder.path(u"to"),
            std::vector<CopyPlace>{{folder.path(u"from\\file"), folder.path(u"to\\file")}}, true,
            CopyFileJob::Questions{.begin = [](const auto&) { return true; }});
    });
}

TEST_F(AwaitedDisk, IsThatOfTheImageThatIsRecorded) {
    const auto target = addDrive({.model = u"Other"});
    const std::filesystem::path discs = folder.host() / "discs of 2";
    const auto expectOn = [&](Medium medium, const Make& make) {
        // Runs anew in each round, before the disk can fall asleep: the round before has recorded
        // on its disc, so the next one needs a fresh disc and none of the old image files.
        const auto insertAndMake = [&] {
            // Each next one of a name takes a further look.
            for (const char* name : {"Disc.cue", "Disc.bin", "Disc.iso", "cd.cue", "cd.bin"})
                std::filesystem::remove(discs / name);
            insert(*target, {medium});
            return make();
        };
        // These jobs ask before they change the disc, so the calls are counted from that question
        // on.
        expectNamed(discs, insertAndMake, true);
    };
    const std::u16string image = folder.path(u"from\\cd.cue");
    const auto files = std::make_shared<FileList>();
    ASSERT_EQ(files->addFile(u"\\file", folder.path(u"from\\file")), recorder::Result::done);
    expectOn(Medium::cdR, [&] {
        return std::make_unique<ImageToDiscJob>(image, DiscImage::open(image, {}).image.value(),
                                                target, WriteSettings());
    });
    expectOn(Medium::cdR,
             [&] { return std::make_unique<CopyDiscJob>(drive, target, WriteSettings()); });
    expectOn(Medium::dvdPlusR, [&] {
        return std::make_unique<FilesToDiscJob>(target, WriteSettings(), files,
                                                recorder::DataOptions());
    });
}

}  // namespace
}  // namespace tovan::engine
