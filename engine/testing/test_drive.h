/*
 * Gives tests a started engine with one simulated drive and a clock that they move themselves. The
 * clock is stopped before the engine starts, and the first drive is added after that. Tests may
 * add further drives, but faults are set for the first.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/disclib/qv_engine.h"
#include "outside/recorder/qv_library.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/memory_desktop.h"

namespace tovan::engine {

/// For tests of the engine's inner parts: a simulated recorder, and a folder. Time stands still
/// unless somebody waits.
class DriveTest : public testing::Test {
  protected:
    DriveTest() {
        desktop_.stopClock();
        EXPECT_EQ(engine_.Start(), S_OK);
        drive = addDrive({});
    }

    std::shared_ptr<Drive> addDrive(recorder::SimulatedUnit simulated) {
        // The number keeps the drives' discs apart, beginning with "discs of 1". It is a single
        // character, so this makes digits for up to nine drives.
        simulated.folder = folder.path(u"discs of ") + std::u16string(1, u'0' + ++drives_);
        recorder::Unit unit{};
        EXPECT_EQ(qv(library::addSimulatedUnit, simulated, unit), recorder::Result::done);
        // The engine learns of the new unit through this scan, and the newest drive is expected at
        // the end of its list.
        engine_.ScanForDrives({});
        return engine_.drives().back();
    }
    static void insert(const Drive& into, const recorder::SimulatedDisc& disc) {
        EXPECT_EQ(qv(library::insertDisc, into.unit(), disc), recorder::Result::done);
    }
    void passTime(DWORD milliseconds) { desktop_.passTime(milliseconds); }
    void setFaults(const recorder::SimulatedFaults& faults) {
        qv(library::setFaults, drive->unit(), faults);
    }

    TemporaryFolder folder;
    std::shared_ptr<Drive> drive;

  private:
    // Declared before the engine, so that it is still there while the engine is destroyed.
    MemoryDesktop desktop_;
    QvEngine engine_;
    char16_t drives_ = 0;
};

}  // namespace tovan::engine
