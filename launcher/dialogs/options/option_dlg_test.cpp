/*
 * Drives the options dialog as a user would, inside a running launcher with a scripted plug-in
 * that offers two pages. A test hands its steps to edit(), which queues them, opens the modal
 * dialog and answers how it ended, so the steps and their expectations run while the dialog is
 * open. What was stored is checked afterwards in the launcher's Config or by opening the dialog
 * again. The speed functions are called directly, and the internet page is created as a window of
 * its own.
 */
#include "launcher/dialogs/options/option_dlg.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "launcher/core/engine_values.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/options/internet_opt_dlg.h"
#include "launcher/dialogs/options/record_speeds.h"
#include "launcher/testing/dialog_scene.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "outside/recorder/qv_library.h"
#include "platform/controls/combo_box.h"
#include "platform/system/host_folders.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"

namespace tovan::launcher {
namespace {

using testing::IsSupersetOf;

enum Control {
    kTree = 100,
    kRestore = 102,
    kAnimations = 106,
    kOverburn = 110,
    kAmountText = 112,
    kCache = 113,
    kCdSpeed = 115,
    kDrives = 119,
    kDisc = 173,
    kTest = 176,
    kTestStatus = 177,
};

// The plug-in is declared before the launcher because the launcher's initialiser already fills its
// pages through `beforeStart`. It is also destroyed after the launcher.
class Options : public testing::Test {
  protected:
    int edit(std::function<void()> steps, int button) {
        // DoModal() returns only when the dialog has ended, so the steps and the closing click
        // must be queued before it is called. The steps must leave the dialog open for that click.
        desktop.then([&] {
            steps();
            clickOn(desktop, control(button));
        });
        return OptionDlg().DoModal({});
    }
    static TreeView tree() { return TreeView(control(kTree)); }
    // A tree item carries the window of its page as its parameter, so the selection leads to the
    // page.
    static HWND page() { return HWND::from(tree().itemParam(tree().selection())); }
    static HWND onPage(int id) { return GetDlgItem(page(), id); }
    static void openRecordingPage() { tree().select(tree().firstChild(tree().firstChild())); }
    static void choose(int id, int item) {
        ComboBox(onPage(id)).select(item);
        // Selecting an item from code makes Windows send no CBN_SELCHANGE, so the page is told by
        // hand, as after a user's choice.
        SendMessage(page(), WM_COMMAND, MAKELONG(id, CBN_SELCHANGE), onPage(id).lparam());
    }
    static int cdSpeedItem() { return ComboBox(onPage(kCdSpeed)).selected(); }

    static void offerPages(ScriptedPlugin& plugin) {
        plugin.optionPages = {{u"burn", 1}, {u"rip", 2}};
    }

    ScriptedPlugin plugin;
    RunningLauncher launcher{{.beforeStart = [this] { offerPages(plugin); }}};
    MemoryDesktop& desktop = launcher.desktop;
    Config& config = launcher.config();
};

TEST(Speeds, AreRoundedWithCarryAndAWishGetsTheNextSlowerOne) {
    // 1596 hundredths are 159.6 tenths, which round to 160: the carry gives 16.0 and not 15.10.
    EXPECT_EQ(speedText(DST_DVD, 1596), u"16.0x");
    EXPECT_EQ(speedText(DST_BD, 240), u"2.4x");
    const LONG offered[] = {52, 48, 40, 32};
    // 44 falls between 48 and 40 and gets 40; 8 is below all that is offered and gets the slowest,
    // 32; without a wish the answer is 0.
    for (const auto& [wish, speed] :
         {std::pair{40, 40}, {44, 40}, {8, 32}, {0, 0}, {Config::kSpeedNotSet, 0}}) {
        EXPECT_EQ(offeredSpeed(offered, wish), speed);
    }
}

TEST_F(Options, ShowNothingThatAnImageRecorderDoesNotHave) {
    edit(
        [&] {
            openRecordingPage();
            for (const int id : {kCdSpeed, kDisc, kTest, kCache})
                EXPECT_FALSE(IsWindowVisible(onPage(id)));
            keepDialogPicture(desktop, "options-image-recorder");
        },
        IDCANCEL);
}

TEST_F(Options, AreStoredOnlyByOK) {
    launcher.add({.passesForReal = true});
    const auto change = [&] {
        keepDialogPicture(desktop, "options-general");
        desktop.tap(VK_TAB);
        EXPECT_TRUE(IsChild(page(), GetFocus()));
        clickOn(desktop, onPage(kAnimations));
        openRecordingPage();
        choose(kDrives, 1);
        EXPECT_TRUE(IsWindowVisible(onPage(kCache)));
        // In the second run this holds only if the cancelled first run has not kept item 2, which
        // is chosen next.
        EXPECT_EQ(cdSpeedItem(), 0);
        choose(kCdSpeed, 2);
        clickOn(desktop, onPage(kOverburn));
        EXPECT_TRUE(GetWindowText(onPage(kAmountText)).ends_with(u" / 1:06"));
    };
    EXPECT_EQ(edit(change, IDCANCEL), IDCANCEL);
    EXPECT_TRUE(config.GetEnableAnimations());
    EXPECT_EQ(edit(change, IDOK), IDOK);
    EXPECT_FALSE(config.GetEnableAnimations());
    EXPECT_TRUE(config.GetEnableOverburn());

    const auto restore = [&] {
        openRecordingPage();
        choose(kDrives, 1);
        // Met in both runs: the cancelled reset, and the OK without a change after it, have left
        // the chosen speed alone.
        EXPECT_EQ(cdSpeedItem(), 2);
        clickOn(desktop, control(kRestore));
    };
    edit(restore, IDCANCEL);
    edit([] {}, IDOK);
    edit(restore, IDOK);
    EXPECT_TRUE(config.GetEnableAnimations());
    EXPECT_FALSE(config.GetEnableOverburn());
    edit([&] { EXPECT_EQ((openRecordingPage(), choose(kDrives, 1), cdSpeedItem()), 0); }, IDCANCEL);
}

TEST_F(Options, SayWhenTheyCannotBeSaved) {
    const std::filesystem::path settings = userDataFolder(), kept = settings.native() + "-kept";
    bool told = false;
    const auto change = [&] {
        clickOn(desktop, onPage(kAnimations));
        // A file in their place is in the way of administrators, too.
        std::filesystem::rename(settings, kept);
        std::ofstream(settings) << "in the way";
        // The message comes up after the click on OK, which follows these steps, so its check is
        // queued for then. If the tree is not found, another window has come in front of the
        // dialog; Enter dismisses it so that edit() can return.
        desktop.then([&] {
            keepDialogPicture(desktop, "options-not-saved");
            told = !control(kTree);
            desktop.tap(VK_RETURN);
        });
    };
    EXPECT_EQ(edit(change, IDOK), IDOK);
    // The file must go first, since the kept folder cannot be moved back onto it.
    std::filesystem::remove(settings);
    std::filesystem::rename(kept, settings);
    EXPECT_TRUE(told);
    // The dialog has answered IDOK, yet the setting has its old value because the save failed.
    EXPECT_TRUE(config.GetEnableAnimations());
}

TEST_F(Options, TestADiscWhichCanBeStopped) {
    const recorder::Unit unit = launcher.add({.passesForReal = true});
    launcher.add({.folder = launcher.folder.path(u"empty"), .passesForReal = true});
    findDrive(*launcher.suite().GetEngine(), LONG{2})->Eject(true);
    const recorder::SimulatedDisc disc{recorder::Medium::dvdMinusR};
    ASSERT_EQ(qv(recorder::library::insertDisc, unit, disc), recorder::Result::done);
    edit(
        [&] {
            openRecordingPage();
            const HWND status = onPage(kTestStatus);
            // Item 2 is the drive without a disc; the disc was inserted in the first added drive,
            // which is item 1.
            choose(kDrives, 2);
            clickOn(desktop, onPage(kTest));
            EXPECT_THAT(toUtf8(GetWindowText(status)), testing::StartsWith("Insert the disc"));
            choose(kDrives, 1);
            HubTaskUI& task = *launcher.tasks().GetTaskUI(plugin[u"burn"].id);
            BSTR owner;
            VARIANT_BOOL granted;
            // The task claims the root of the drive, so the test is refused until UnusePaths()
            // gives it back.
            task.UsePath(qv(recorder::library::letter, unit) + std::u16string(u":\\"), &owner,
                         &granted);
            clickOn(desktop, onPage(kTest));
            EXPECT_THAT(toUtf8(GetWindowText(status)), testing::HasSubstr("is using this drive"));
            task.UnusePaths();
            const auto says = [&](std::u16string_view end) {
                return [=] { return GetWindowText(status).ends_with(end); };
            };
            // The stall keeps the test running until the second click, which meets the same button
            // as Stop.
            qv(recorder::library::setFaults, unit, recorder::SimulatedFaults{.stallsAfter = 10});
            clickOn(desktop, onPage(kTest));
            EXPECT_EQ(GetWindowText(onPage(kTest)), u"&Stop");
            clickOn(desktop, onPage(kTest));
            EXPECT_TRUE(MessageLoop::runUntil(says(u"was stopped.")));
            qv(recorder::library::setFaults, unit, recorder::SimulatedFaults());
            clickOn(desktop, onPage(kTest));
            EXPECT_TRUE(MessageLoop::runUntil(says(u"in this drive.")));
            keepDialogPicture(desktop, "options-recording");
        },
        IDCANCEL);
}

TEST_F(Options, BeginAtThePagesOfTheCurrentTaskWhosePluginHearsEverything) {
    launcher.tasks().ActivateTask(plugin[u"rip"].id);
    plugin.calls.clear();
    edit(
        [&] {
            EXPECT_EQ(tree().itemText(tree().selection()), u"Audio");
            EXPECT_TRUE(tree().firstChild(tree().selection()));
            clickOn(desktop, control(kRestore));
        },
        IDOK);
    // Both pages get each request though only one is on show. The order between them is left open.
    EXPECT_THAT(plugin.calls,
                testing::UnorderedElementsAre(
                    "InitOptionDlg 2", "InitOptionDlg 1", "RestoreDefaultsOptionDlg 2",
                    "RestoreDefaultsOptionDlg 1", "CloseOptionDlg 2 save", "CloseOptionDlg 1 save",
                    "DeleteOptionDlg 2", "DeleteOptionDlg 1"));

    plugin.calls.clear();
    // The dialog is ended without any of its buttons; its pages must still be closed, and without
    // saving.
    desktop.then([] { EndDialog(GetActiveWindow(), IDCANCEL); });
    OptionDlg().DoModal({});
    EXPECT_THAT(plugin.calls, IsSupersetOf({"CloseOptionDlg 2", "CloseOptionDlg 1"}))
        << "at the end of the session";

    // Its own page is not the first.
    launcher.tasks().ActivateTask(plugin[u"burn"].id);
    edit(
        [&] {
            const HTREEITEM audio = tree().nextSibling(tree().firstChild());
            EXPECT_EQ(tree().selection(), tree().firstChild(audio));
        },
        IDCANCEL);
}

TEST_F(Options, WithoutLookupsTheProxyIsOffButRemembered) {
    InternetOptDlg::Lookup told;
    InternetOptDlg internet(config, [&](const InternetOptDlg::Lookup& lookup) { told = lookup; });
    config.SetEnableInternetLookup(true);
    ShowWindow(internet.create({}), Show::show);
    clickOn(desktop, control(154));
    SetWindowText(control(157), u"proxy");
    SetWindowText(control(156), u"8080");
    internet.close(true);
    EXPECT_EQ(told, (InternetOptDlg::Lookup{true, true, u"proxy", u"8080"}));

    // This click turns lookups off: the callback gets an empty Lookup, while the address entered
    // before stays in the Config for later.
    clickOn(desktop, control(153));
    EXPECT_FALSE(IsWindowEnabled(control(157)));
    internet.close(true);
    EXPECT_EQ(told, InternetOptDlg::Lookup());
    EXPECT_TRUE(config.GetUseProxyServer());
    EXPECT_EQ(config.GetProxyServer(), u"proxy");
}

}  // namespace
}  // namespace tovan::launcher
