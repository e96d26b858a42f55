/*
 * Runs the recorder against a simulated unit whose discs are images in a temporary folder, and
 * checks what is left of a disc or an image when a job fails, is stopped or meets another disc.
 * Scene ties folder, drive and recorder together, and Blocks gives the data, zeros that may break
 * off. Jobs to be stopped midway run in a Work, which the tests hold at a known point by a
 * question, a fault or a promise before they act on it. Two tests derive from SimulatedDrive to
 * step in when the disc is looked at for reading.
 */
#include "outside/recorder/jobs/recorder.h"

#include <gtest/gtest.h>

#include <future>

#include "outside/recorder/drives/simulated_drive.h"
#include "outside/recorder/jobs/save.h"
#include "outside/recorder/testing/image_fixtures.h"
#include "outside/recorder/testing/scratched_disk.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

using namespace std::chrono_literals;

/// Reads zeros, up to a damaged place.
class Blocks : public BlockSource {
  public:
    explicit Blocks(std::size_t readable) : left_(readable * kDataBlock) {}
    void read(std::span<std::byte> into) override {
        // A read that crosses the limit fails as a whole and takes nothing off `left_`, which
        // counts bytes, not blocks.
        if (into.size() > left_) throw Failure::whileReading(Result::readFailed);
        left_ -= into.size();
        std::ranges::fill(into, std::byte{});
    }

  private:
    std::size_t left_;
};

// The default is the largest count that Blocks can multiply by kDataBlock without overflow, so
// such a track has no damaged place in practice.
NewTrack track(std::uint32_t length, std::size_t readable = SIZE_MAX / kDataBlock) {
    return {{.length = length}, std::make_unique<Blocks>(readable)};
}

template <class Drive = SimulatedDrive>
struct Scene {
    void record(NewTrack first, WriteOptions options = {}) {
        const auto progress = std::make_shared<Progress>();
        Recording recording;
        recording.tracks.push_back(std::move(first));
        recorder.record(std::move(recording), options, *progress);
    }

    // The order matters: the drive is built from the folder and the recorder from the drive, and
    // they go in reverse, so the folder outlives both.
    const TemporaryFolder folder;
    const std::shared_ptr<Drive> drive =
        std::make_shared<Drive>(folder.host() / "discs", folder.host() / "notes", SimulatedUnit());
    Recorder recorder{drive};
};

TEST(Recorder, ErasesNoDiscForWhatCannotFillTheFifo) {
    Scene scene;
    scene.drive->insertBlank(Medium::dvdPlusRw, 1, 0);
    scene.record(track(100));
    const UnitState used = scene.recorder.state();
    // Erasing needs the disc and the reading as they were last seen. `used` is a copy, so it still
    // describes the first recording after the jobs below.
    const WriteOptions erasing{.erases = UsedDisc{.disc = *used.disc, .reading = used.reading}};
    constexpr std::uint32_t kLength = 30'000;
    // The source breaks off halfway, after 15,000 of 30,000 blocks. That the old disc is still
    // there shows that the failure came before the erasing.
    EXPECT_EQ(resultOf([&] { scene.record(track(kLength, 15'000), erasing); }), Result::readFailed);
    EXPECT_EQ(scene.recorder.state().disc, used.disc);
    EXPECT_EQ(resultOf([&] { scene.record(track(kLength), erasing); }), Result::done);
    // 30,000 and not 30,100: the 100 blocks of the first recording are gone.
    EXPECT_EQ(scene.recorder.state().disc->used(), kLength);
}

TEST(Recorder, ChangesNoDiscBeforeItsOwnerSaysSo) {
    Scene scene;
    scene.drive->insertBlank(Medium::cdRw, 1, 0);
    scene.record(track(100));
    const UnitState used = scene.recorder.state();
    const auto record = [&](Progress& progress) {
        Recording recording;
        recording.tracks.push_back(track(500));
        const UsedDisc erased{.disc = *used.disc, .reading = used.reading, .quick = false};
        scene.recorder.record(std::move(recording), {.erases = erased}, progress);
    };
    const auto erase = [&](Progress& progress) {
        scene.recorder.erase(*used.disc, true, progress);
    };
    // Starts a task that asks before it changes anything, and returns once it waits for the
    // answer. The loop also ends when the task does, so one that fails early cannot hang the test.
    const auto begin = [](Work& work, const Work::Task& task) {
        // The task is copied, because the caller may pass a lambda, and the std::function made
        // from it is gone when this returns, while the thread still needs it.
        work.start([task](Progress& progress) {
            progress.askFirst();
            task(progress);
        });
        while (!work.asks() && work.result() == Result::running) std::this_thread::sleep_for(1ms);
        EXPECT_EQ(work.state().fate, DiscFate::unchanged);
        EXPECT_NE(work.state().stage, Stage::erasing) << "it can still be stopped";
    };
    const auto endOf = [](const Work& work) {
        while (work.result() == Result::running) std::this_thread::sleep_for(1ms);
        return work.result();
    };
    for (const Work::Task& task : {Work::Task(erase), Work::Task(record)}) {
        Work work;
        begin(work, task);
        // Asks the drive itself, not the state that the recorder remembers.
        EXPECT_EQ(scene.drive->disc(), *used.disc);
        work.cancel();
        EXPECT_EQ(endOf(work), Result::cancelled);
        EXPECT_EQ(work.state().fate, DiscFate::unchanged);
        EXPECT_EQ(scene.drive->disc(), *used.disc);
    }
    Work work;
    begin(work, record);
    // Set while the job still waits for its answer, so that it can be seen erasing before it is
    // through. The faults are cleared before endOf() waits for it.
    scene.drive->setFaults({.stallsAfter = 0});
    work.goAhead();
    // Nothing waits between goAhead() and this, so the stage must have changed by the time
    // goAhead() returns.
    EXPECT_EQ(work.state().stage, Stage::erasing) << "nobody offers to stop it any more";
    scene.drive->setFaults({});
    EXPECT_EQ(endOf(work), Result::done);
    EXPECT_EQ(scene.drive->disc().used(), 500u);

    // Its user takes long enough for another disc to come in.
    begin(work, erase);
    work.putOff();
    scene.drive->insertBlank(Medium::cdRw, 1, 0);
    work.goAhead();
    // erase() was told which disc is meant, so the blank one that came in meanwhile is refused and
    // keeps its fate.
    EXPECT_EQ(endOf(work), Result::discGone);
    EXPECT_EQ(work.state().fate, DiscFate::unchanged);

    // Where nothing is erased, the recording itself has to wait.
    scene.drive->insertBlank(Medium::cdR, 1, 0);
    begin(work, [&](Progress& progress) {
        Recording recording;
        recording.tracks.push_back(track(500));
        scene.recorder.record(std::move(recording), {}, progress);
    });
    work.cancel();
    EXPECT_EQ(endOf(work), Result::cancelled);
    EXPECT_TRUE(scene.drive->disc().blank());

    // Nor does it replace an older image.
    const std::string saved = scene.folder.write("saved.iso", "before");
    begin(work, [&](Progress& progress) {
        Recording recording;
        recording.tracks.push_back(track(500));
        saveImage(std::move(recording), blankDisc(Medium::cdR, 1, 0), saved, ImageType::iso,
                  progress);
    });
    work.cancel();
    EXPECT_EQ(endOf(work), Result::cancelled);
    EXPECT_EQ(readText(saved), "before");
}

TEST(Recorder, CallsNoImageDamagedThatItHasNotRecorded) {
    Scene scene;
    scene.drive->insertBlank(Medium::cdR, 1, 0);
    scene.record(track(500));
    // As long as the recording, 500 blocks, so that its length does not give it away.
    const auto other = scene.folder.write("discs/other.iso", TinyVolume{.blocks = 500}.bytes());
    scene.drive->insertImage(other);
    const auto progress = std::make_shared<Progress>();
    EXPECT_EQ(resultOf([&] { scene.recorder.verify(*progress); }), Result::different);
    // The recorder still has the checksums of its own recording, and these do not match. It may
    // say so, but the image must keep its name, as it is not the one recorded.
    EXPECT_EQ(scene.drive->imagePath(), other);
}

TEST(Recorder, FindsNoDiscOnceTheDiskOfItsImageIsUnplugged) {
    struct Unplugged : SimulatedDrive {
        using SimulatedDrive::SimulatedDrive;
        // The image goes only after the disc was described, so the caller gets a good description
        // of a disc that is no longer there.
        Disc discToRead() override {
            const Disc disc = SimulatedDrive::discToRead();
            std::filesystem::remove(imagePath());
            return disc;
        }
    };
    // Behind all that is read to find out what the disc is, and in the run-out, which a CD may
    // lack.
    for (const std::uint32_t block : {1000u, 1999u}) {
        // Of 2,000 blocks, 1998 and 1999 are the run-out. A failure at 1999 could pass for the
        // usual end of a CD, so it has to be told apart there too.
        Scene<Unplugged> scene;
        scene.drive->insertBlank(Medium::cdR, 1, 0);
        scene.record(track(2000));
        // The unnamed thread is joined at the end of the statement, so the blocks take turns, and
        // GTEST_SKIP leaves only the lambda.
        std::jthread([&] {
            if (!scratchDisk(block * kDataBlock)) GTEST_SKIP();
            const auto progress = std::make_shared<Progress>();
            EXPECT_EQ(resultOf([&] { scene.recorder.verify(*progress); }), Result::discGone)
                << block;
        });
    }
}

TEST(Recorder, LeavesNoImageOfARecordingThatWasStoppedAtItsEnd) {
    const TemporaryFolder folder;
    const std::string before = folder.write("saved.iso", "before");
    const auto progress = std::make_shared<Progress>();
    Recording recording;
    recording.tracks.push_back(track(500));
    NewImage image(folder.host(), ImageType::iso, blankDisc(Medium::cdR, 1, 0));
    image.add(recording, *progress);
    // While the disk takes in what was written.
    progress->cancel();
    // The wish to stop comes after the last block was added, so only finish() can still heed it,
    // before it replaces the older file.
    EXPECT_EQ(resultOf([&] { image.finish(before, true, *progress); }), Result::cancelled);
    EXPECT_EQ(readText(before), "before");
}

TEST(Recorder, GoesOnWhileTheDiskOfAStoppedComparisonSleeps) {
    struct Sleeping : SimulatedDrive {
        using SimulatedDrive::SimulatedDrive;
        Disc discToRead() override {
            // Only the first call after `awake` is set waits. The exchange empties it, so later
            // calls go through and `asked`, which can be set just once, is not set again.
            if (const auto until = std::exchange(awake, {}); until.valid()) {
                asked.set_value();
                until.wait();
            }
            return SimulatedDrive::discToRead();
        }
        std::shared_future<void> awake;
        std::promise<void> asked;
    };
    struct Waking : BlockSource {
        void read(std::span<std::byte>) override { wake(); }
        std::function<void()> wake;
    };
    Scene<Sleeping> scene;
    scene.drive->insertBlank(Medium::cdR, 1, 0);
    scene.record(track(500));
    std::promise<void> disk;
    // Set after the first recording, which would otherwise wait here itself.
    scene.drive->awake = disk.get_future().share();
    Work work;
    work.start([&](Progress& progress) { scene.recorder.verify(progress); });
    // The comparison must be inside the drive before it is cancelled, or it might end without ever
    // having slept.
    scene.drive->asked.get_future().wait();
    work.cancel();
    scene.drive->insertBlank(Medium::cdR, 1, 0);
    auto blocks = std::make_unique<Waking>();
    // Runs when the second recording reads its source: it wakes the comparison and waits until
    // that has really ended. Were record() to wait for the comparison first, this would not be
    // reached and both would hang.
    blocks->wake = [&] {
        disk.set_value();
        while (!work.hasEnded()) std::this_thread::sleep_for(1ms);
    };
    scene.record({{.length = 500}, std::move(blocks)});
    EXPECT_EQ(work.result(), Result::cancelled);
}

}  // namespace
}  // namespace tovan::recorder
