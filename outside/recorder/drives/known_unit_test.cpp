/*
 * Checks what KnownUnit tells while looks overlap or hang. The drive holds each of its first two
 * readers inside disc() until the test sets the promise with that reader's number, so the test
 * decides which look ends first.
 */
#include "outside/recorder/drives/known_unit.h"

#include <gtest/gtest.h>

#include <array>
#include <future>

#include "outside/recorder/drives/simulated_drive.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan::recorder {
namespace {

/// Each of the first two who read its disc waits for a sign of their own.
class SleepingDrive : public SimulatedDrive {
  public:
    explicit SleepingDrive(const TemporaryFolder& folder)
        : SimulatedDrive(folder.host() / "discs", folder.host() / "notes", {}) {}

    Disc disc() override {
        // Counted before the wait, so the test can see from `readers` that a look has got as far
        // as disc().
        const std::size_t reader = readers++;
        if (reader < awake.size()) awake[reader].get_future().wait();
        return SimulatedDrive::disc();
    }

    std::array<std::promise<void>, 2> awake;
    std::atomic<std::size_t> readers = 0;
};

TEST(KnownUnit, TellsAtOnceWhatADriveThatHangsCannotTakeBack) {
    const TemporaryFolder folder;
    SleepingDrive drive(folder);
    KnownUnit known;
    std::thread late([&] { known.look(drive); });
    EXPECT_TRUE(waitUntil([&] { return known.state().isReading; }));
    EXPECT_EQ(known.state().status, UnitStatus::becomingReady);

    drive.move(MoveDisc::eject);
    // Draws a higher number than the look that still hangs, so whatever that one brings back is
    // dropped.
    known.trayMoved(UnitStatus::trayOpen);
    drive.awake[0].set_value();
    late.join();
    EXPECT_EQ(known.state().status, UnitStatus::trayOpen);
    // The next look is the second reader and runs on this thread: without this it would wait for
    // ever.
    drive.awake[1].set_value();
    drive.insertBlank(Medium::bdR, 1, 0);
    known.look(drive);
    EXPECT_EQ(known.state().disc->medium, Medium::bdR);
    EXPECT_FALSE(known.state().speeds.empty());
}

TEST(KnownUnit, HasTheDiscOfALookThatIsOverWhileAnotherGoesOn) {
    const TemporaryFolder folder;
    SleepingDrive drive(folder);
    KnownUnit known;
    std::thread first([&] { known.look(drive); });
    EXPECT_TRUE(waitUntil([&] { return drive.readers == 1; }));
    std::thread second([&] { known.look(drive); });
    EXPECT_TRUE(waitUntil([&] { return drive.readers == 2; }));

    // The first look has the lower number, but the second has stored nothing yet, so its disc
    // counts.
    drive.awake[0].set_value();
    first.join();
    EXPECT_TRUE(known.state().disc);
    // Has to come before the join, or the second look would never end.
    drive.awake[1].set_value();
    second.join();
}

}  // namespace
}  // namespace tovan::recorder
