/*
 * Runs the real dialog against a test engine and checks its return value, the engine's result and
 * what has become of the drive's tray and locks.
 */
#include "launcher/dialogs/erase_dlg.h"

#include "engine/interfaces/task_errors.h"
#include "engine/testing/test_engine.h"
#include "launcher/core/engine_values.h"
#include "launcher/testing/suite_texts.h"

namespace tovan::launcher {
namespace {

using recorder::Medium;

class Erasing : public testing::Test {
  protected:
    Erasing() { dialog.SetDrive(engine.drive); }

    /// The user agrees to lose it.
    void insert(Medium medium) {
        engine.insert({medium});
        // Taken from the drive after the insertion, so that OnCheckMedia() finds the same disc.
        dialog.SetDisc(discIn(engine.drive));
    }

    bool trayIsOpen() const {
        return valueOf(engine.drive, &Ostrel::IDriveQv::get_TrayState) == TST_Open;
    }

    engine::TestEngine<Ostrel> engine;
    SuiteTexts texts;
    EraseDlg<Ostrel> dialog;
};

TEST_F(Erasing, CannotBeClosedAndKeepsTheDiscForTheRecording) {
    insert(Medium::dvdMinusRw);
    engine.drive->put_LockTray(true);
    int attempts = 0;
    const MessageFilter impatient([&](MSG&) {
        // The filter may also see messages from before the window exists.
        if (!dialog.hwnd()) return false;
        ++attempts;
        SendMessage(dialog, WM_CLOSE);
        SendMessage(dialog, WM_COMMAND, IDNO);
        return false;
    });
    EXPECT_EQ(dialog.DoModal({}), IDOK);
    // Without this the test would also pass if the filter had never got to the dialog.
    EXPECT_GT(attempts, 0);
    EXPECT_EQ(dialog.result(), S_OK);
    EXPECT_FALSE(trayIsOpen());
    EXPECT_TRUE(isSet(engine.drive, &Ostrel::IDriveQv::get_LockTray));
}

TEST_F(Erasing, EndsAsAFailureWhenItCannotStart) {
    EXPECT_EQ(dialog.DoModal({}), dialog.kFailed);
    // The same dialog is shown again, now with a disc that can be written only once.
    insert(Medium::dvdMinusR);
    EXPECT_EQ(dialog.DoModal({}), dialog.kFailed);
    EXPECT_EQ(dialog.result(), task_error::noMedia);
}

TEST_F(Erasing, LeavesAnyOtherDiscAlone) {
    insert(Medium::dvdMinusRw);
    // Bypasses insert(), so the dialog still expects the first disc and refuses this one.
    engine.insert({Medium::dvdPlusRw});
    EXPECT_EQ(dialog.DoModal({}), dialog.kFailed);
    EXPECT_EQ(dialog.result(), task_error::discRefused);
}

TEST_F(Erasing, GivesTheDiscBackAfterAnError) {
    insert(Medium::dvdMinusRw);
    engine.setFaults({.writeErrorAfter = 0});
    engine.drive->put_LockTray(true);
    dialog.SetEraseType(TTT_FullErase);
    EXPECT_EQ(dialog.DoModal({}), dialog.kFailed);
    EXPECT_EQ(dialog.result(), task_error::writeFailed);
    EXPECT_FALSE(isSet(engine.drive, &Ostrel::IDriveQv::get_Lock));
    EXPECT_FALSE(isSet(engine.drive, &Ostrel::IDriveQv::get_LockTray));
    // The tray need not be open yet when DoModal() returns.
    EXPECT_TRUE(MessageLoop::runUntil([&] { return trayIsOpen(); }));
}

}  // namespace
}  // namespace tovan::launcher
