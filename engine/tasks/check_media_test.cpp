#include "engine/tasks/check_media.h"

#include <gtest/gtest.h>

#include "engine/disclib/qv_engine.h"
#include "engine/disclib/qv_library.h"
#include "engine/disclib/results.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/memory_desktop.h"

namespace tovan {
namespace {

using recorder::Medium;

/// A recorder that writes everything but HD DVDs.
class CheckMedia : public testing::Test {
  protected:
    CheckMedia() { desktop_.stopClock(); }

    Drive& add(bool changesDiscs) {
        engine_.start();
        recorder::SimulatedUnit simulated;
        simulated.folder = folder_.path(u"discs");
        simulated.changesDiscs = changesDiscs;
        simulated.writes = ~std::uint32_t{recorder::kWritesHdDvdR};
        recorder::Unit unit{};
        qv(library::addSimulatedUnit, simulated, unit);
        qv(library::insertDisc, unit, recorder::SimulatedDisc{Medium::cdR});
        engine_.scanForDrives({});
        return *engine_.drives().back();
    }

    MemoryDesktop desktop_;
    TemporaryFolder folder_;
    QvEngine engine_;
    const std::function<bool()> nobody_ = [] { return false; };
};

TEST_F(CheckMedia, LetsADriveHelpItself) {
    Drive& drive = add(true);
    EXPECT_EQ(checkMedia(drive, {NMT_CD | NMT_BLANK}, nobody_).medium, Medium::cdR);
    EXPECT_EQ(checkMedia(drive, {NMT_DVD9 | NMT_BLANK}, nobody_).layers, 2);
    const auto large = checkMedia(drive, {NMT_DISC | NMT_BLANK, 5'000'000}, nobody_);
    EXPECT_GE(large.free, 5'000'000u);
    // What is to be erased or read has to be brought.
    EXPECT_THROW(checkMedia(drive, {NMT_CD | NMT_ERASABLE}, nobody_), HRESULT);
    EXPECT_THROW(checkMedia(drive, {NMT_HD | NMT_BLANK}, nobody_), HRESULT);
}

TEST_F(CheckMedia, AsksUntilTheDiscFits) {
    Drive& drive = add(false);
    const Medium brought[] = {Medium::cdR, Medium::hdDvdR, Medium::bdR};
    std::size_t asked = 0;
    const auto bring = [&] {
        qv(library::insertDisc, drive.unit(), recorder::SimulatedDisc{brought[asked]});
        return ++asked < 4;
    };
    drive.eject(true);
    EXPECT_EQ(checkMedia(drive, {Build::NMT_BD | NMT_BLANK}, bring).medium, Medium::bdR);
    EXPECT_EQ(asked, 3u);
    // An open tray is closed, unless it was opened for somebody.
    drive.eject(true);
    EXPECT_EQ(checkMedia(drive, {NMT_DISC | NMT_BLANK}, nobody_).medium, Medium::bdR);
    drive.eject(true);
    EXPECT_THROW(checkMedia(drive, {NMT_DISC | NMT_BLANK | NMT_NOCLOSE}, nobody_), HRESULT);
}

}  // namespace
}  // namespace tovan
