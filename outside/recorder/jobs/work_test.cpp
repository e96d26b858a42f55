/*
 * Checks how a Work ends when a disk hangs, a unit is busy or somebody cancels. HangingDisk holds
 * a task at a chosen point until it is woken; the tests then cancel and compare result(), which
 * may come from letting go, with hasEnded(), which needs the task itself to return. Tasks that may
 * go on alone own what they use, by copies or shared pointers, because they can outlive the Work.
 */
#include "outside/recorder/jobs/work.h"

#include <gmock/gmock.h>

#include <future>

#include "outside/recorder/base/origin.h"
#include "outside/recorder/drives/simulated_drive.h"
#include "outside/recorder/jobs/recorder.h"
#include "platform/testing/second_disk.h"

namespace tovan::recorder {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

/// A disk that does not answer, whoever wants a task to end.
class HangingDisk {
  public:
    ~HangingDisk() { wake(); }

    // A promise can be set only once, and the destructor calls this again after a test has.
    void wake() {
        if (!std::exchange(isAwake_, true)) answer_.set_value();
    }
    // The look holds its own copy of the future, so a task that was let go of can still wait on it
    // when the HangingDisk is gone.
    std::function<void()> look() const {
        return [answer = answered_] { answer.wait(); };
    }

  private:
    std::promise<void> answer_;
    const std::shared_future<void> answered_ = answer_.get_future().share();
    bool isAwake_ = false;
};

// Asking is what ends a hanging task: result() lets go of a cancelled one when its time is up.
auto ended(const Work& work) {
    while (work.result() == Result::running) std::this_thread::sleep_for(10ms);
    return work.result();
}

TEST(Work, BlamesNoDiskThatIsFoundToBeUnpluggedRightAfterItHasFailed) {
    const TemporaryFolder home;
    const SecondDisk stick(home.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    home.write("Stick/song", "sound");
    const auto failed = std::make_shared<std::promise<void>>();
    Work work;
    work.start([failed, song = originOf(home.host() / "Stick/song")](Progress&) {
        // The failure is made while the stick is still there, as a plain read error. The cause is
        // looked for later, when Work catches it.
        const Failure failure = readingFailure(song, Result::readFailed);
        failed->set_value();
        throw failure;
    });
    failed->get_future().wait();
    stick.unplug();
    EXPECT_EQ(ended(work), Result::diskGone);
}

TEST(Work, IsLetGoWhenItsDiskHangs) {
    HangingDisk disk;
    // Shared with the task, which sets it only after the block below, and with it the Work, has
    // ended.
    const auto seen = std::make_shared<std::promise<bool>>();
    const auto start = Clock::now();
    {
        Work work;
        ASSERT_TRUE(work.start([seen, look = disk.look()](Progress& progress) {
            look();
            seen->set_value(progress.cancelled());
        }));
        // The first task still runs, so a second is refused and the first stays the current one.
        EXPECT_FALSE(work.start([](Progress&) {}));
        work.cancel();
        EXPECT_EQ(ended(work), Result::cancelled);
        // The result was settled by letting go, while the thread still waits for the disk.
        EXPECT_FALSE(work.hasEnded());
        // It stands in nobody's way.
        ASSERT_TRUE(work.start([](Progress&) {}));
        EXPECT_EQ(ended(work), Result::done);
        // Left hanging on purpose: the destructor of Work has to let go of this one, within the 5
        // seconds below.
        ASSERT_TRUE(work.start([look = disk.look()](Progress&) { look(); }));
    }
    EXPECT_LT(Clock::now() - start, 5s);
    disk.wake();
    // Waits for the first task, which still finds its own progress cancelled, though two others
    // were started since.
    EXPECT_TRUE(seen->get_future().get());
}

TEST(Work, IsDoneOnceItsFileTakesItsPlaceWhateverItsDiskSays) {
    HangingDisk disk;
    Work work;
    work.start([look = disk.look()](Progress& progress) {
        progress.beginClosing();
        look();
    });
    while (work.state().stage != Stage::closing) std::this_thread::sleep_for(1ms);
    work.cancel();
    // Cancelled only after beginClosing(), so letting go of it gives `done` and not `cancelled`.
    EXPECT_EQ(ended(work), Result::done);
    EXPECT_FALSE(work.hasEnded());
}

Recording recordingOf(std::function<void()> read) {
    struct Blocks : BlockSource {
        void read(std::span<std::byte>) override { look(); }
        std::function<void()> look;
    };
    auto blocks = std::make_unique<Blocks>();
    blocks->look = std::move(read);
    Recording recording;
    recording.tracks.push_back({{.length = 1000}, std::move(blocks)});
    return recording;
}

TEST(Work, IsNoSuccessOnceItsFileCouldNotTakeItsPlace) {
    struct Drive : SimulatedDrive {
        using SimulatedDrive::SimulatedDrive;
        UnitStatus status() override {
            // Hangs only at the first question after the loss; before it `isAsked` stays
            // untouched, and later calls go through.
            if (isLost && !isAsked.exchange(true)) look();
            return SimulatedDrive::status();
        }
        std::function<void()> look;
        std::atomic<bool> isLost = false;
        std::atomic<bool> isAsked = false;
    };
    HangingDisk disk;
    const TemporaryFolder folder;
    const auto drive =
        std::make_shared<Drive>(folder.host() / "discs", folder.host(), SimulatedUnit());
    drive->look = disk.look();
    drive->insertBlank(Medium::cdR, 1, 0);
    Work work;
    work.start([drive, discs = folder.host() / "discs"](Progress& progress) {
        // Called as the source is read, so the folder of the image vanishes in the middle of the
        // recording. The flag is set last, so that the drive hangs only when the loss is complete.
        const auto lose = [=] {
            std::filesystem::remove_all(discs);
            drive->isLost = true;
        };
        Recorder(drive).record(recordingOf(lose), {}, progress);
    });
    while (!drive->isAsked) std::this_thread::sleep_for(1ms);
    work.cancel();
    // The drive hangs after its image was lost. If the job already counted as closing then,
    // letting go would wrongly call it done.
    EXPECT_EQ(ended(work), Result::cancelled);
}

TEST(Work, LeavesTheRecorderToTheNextWhenItIsLetGo) {
    const TemporaryFolder folder;
    const auto drive = std::make_shared<SimulatedDrive>(folder.host() / "discs", folder.host(),
                                                        SimulatedUnit{.passesForReal = true});
    drive->insertBlank(Medium::cdR, 1, 0);
    drive->setFaults({.closesForEver = true});
    // Holds the drive by a copy of the pointer, as the first job goes on alone after it was let go
    // of.
    const auto record = [drive](Progress& progress) {
        Recording recording = recordingOf([] {});
        drive->write(recording, {}, progress);
    };
    Work first;
    first.start(record);
    while (first.state().stage != Stage::closing) std::this_thread::sleep_for(1ms);
    first.cancel();
    EXPECT_EQ(ended(first), Result::done);
    Work second;
    second.start(record);
    // Also ends if the second job fails before it closes, so that the expectation below can report
    // it instead of a hang.
    while (second.state().stage != Stage::closing && second.result() == Result::running)
        std::this_thread::sleep_for(1ms);
    drive->setFaults({});
    EXPECT_EQ(ended(second), Result::done);
    while (!first.hasEnded()) std::this_thread::sleep_for(1ms);
    // The task ends long after it was let go of, but settle() replaces only `running`, so its own
    // result changes nothing.
    EXPECT_EQ(first.result(), Result::done) << "an end that was told stays";
}

TEST(Work, IsWaitedForWhileItHasAUnitAtWork) {
    std::promise<void> begun;
    bool isClosed = false;
    {
        Work work;
        // Capturing locals by reference is possible only because the Work is waited for: its
        // destructor returns after `isClosed` was set.
        work.start([&](Progress& progress) {
            const Progress::Hold hold(progress);
            begun.set_value();
            std::this_thread::sleep_for(500ms);
            isClosed = true;
        });
        begun.get_future().wait();
    }
    EXPECT_TRUE(isClosed);

    Work work;
    work.start([&](Progress& progress) {
        while (!progress.cancelled()) std::this_thread::sleep_for(1ms);
        // Once the job is cancelled, taking hold of a unit has to throw, so that the next line is
        // not reached.
        const Progress::Hold hold(progress);
        ADD_FAILURE() << "begun with a disc though nobody wants it";
    });
    work.cancel();
    EXPECT_EQ(ended(work), Result::cancelled);
}

TEST(Work, EndsADiscThoughTheDiskOfItsFilesHangs) {
    HangingDisk disk;
    const TemporaryFolder folder;
    const auto drive = std::make_shared<SimulatedDrive>(folder.host() / "discs", folder.host(),
                                                        SimulatedUnit{.passesForReal = true});
    drive->insertBlank(Medium::cdR, 1, 0);
    const auto recorder = std::make_shared<Recorder>(drive);
    Work work;
    work.start([recorder, look = disk.look()](Progress& progress) {
        recorder->record(recordingOf(look), {}, progress);
    });
    while (work.state().stage != Stage::writing) std::this_thread::sleep_for(1ms);
    work.cancel();
    EXPECT_EQ(ended(work), Result::cancelled);
    // Unlike a job that is let go of, this one has really returned, though the look at its source
    // still waits.
    EXPECT_TRUE(work.hasEnded());
    // The recording was stopped while its source had given nothing yet, and record() leaves the
    // state up to date even then.
    EXPECT_TRUE(recorder->state().disc->blank());
}

}  // namespace
}  // namespace tovan::recorder
