#include "outside/recorder/drives/known_unit.h"

#include <gtest/gtest.h>

#include <future>

#include "outside/recorder/drives/simulated_drive.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan::recorder {
namespace {

/// Its disc can be read only once `awake`.
class SleepingDrive : public SimulatedDrive {
  public:
    explicit SleepingDrive(const TemporaryFolder& folder)
        : SimulatedDrive(folder.host() / "discs", folder.host() / "notes", {}) {}

    Disc disc() override {
        if (sleeps_.exchange(false)) awake.get_future().wait();
        return SimulatedDrive::disc();
    }

    std::promise<void> awake;

  private:
    std::atomic<bool> sleeps_ = true;
};

TEST(KnownUnit, TellsAtOnceWhatADriveThatHangsCannotTakeBack) {
    const TemporaryFolder folder;
    SleepingDrive drive(folder);
    KnownUnit known;
    std::thread late([&] { known.look(drive); });
    EXPECT_TRUE(waitUntil([&] { return known.state().isReading; }));
    EXPECT_EQ(known.state().status, UnitStatus::becomingReady);

    drive.move(MoveDisc::eject);
    known.trayMoved(UnitStatus::trayOpen);
    drive.awake.set_value();
    late.join();
    EXPECT_EQ(known.state().status, UnitStatus::trayOpen);
    drive.insertBlank(Medium::bdR, 1, 0);
    known.look(drive);
    EXPECT_EQ(known.state().disc->medium, Medium::bdR);
    EXPECT_FALSE(known.state().speeds.empty());
}

}  // namespace
}  // namespace tovan::recorder
