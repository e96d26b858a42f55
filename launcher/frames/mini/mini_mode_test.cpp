/*
 * Drives the mini mode from outside, with clicks, keys and messages on a simulated desktop, and
 * checks what is visible, enabled and stored. Scene starts a launcher with a scripted plugin,
 * whose tasks stand for the cases: "rip" has no mini form, "burn" brings its own window, and
 * "copy" uses the view's drop area and destination box. A test mostly enters the mini mode with
 * one of them, changes properties or panes of its HubTaskUI, and looks at the parts of the view by
 * their ids. The last test needs no launcher and tries the drop target on a bare window.
 */
#include <gmock/gmock.h>

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/config/config.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/mini/drop_target_impl.h"
#include "launcher/frames/mini/mini_frame.h"
#include "launcher/frames/mini/mini_view.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/hubcontrols/bit_budget.h"
#include "launcher/hubcontrols/drive_combo_box.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "outside/player/audio_player.h"
#include "platform/controls/progress_bar.h"
#include "platform/testing/colors.h"
#include "platform/testing/pictures.h"
#include "platform/testing/wait_until.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

// Holds what a test needs, with short ways to the two frames and the parts of the mini view.
struct Scene {
    explicit Scene(std::function<void()> beforeStart = {})
        : launcher({.beforeStart = std::move(beforeStart)}) {}

    SuiteFrame& full() const { return *launcher.suite().fullFrame(); }
    MiniFrame& mini() const { return *launcher.suite().miniFrame(); }
    MiniView& view() const { return mini().view(); }
    // The id must be that of a window in the view, hidden or not, since the result is used without
    // a test.
    HWND part(std::u16string_view id) const { return *view().FindChildWindow(id, true); }
    bool shows(std::u16string_view id) const { return IsWindowVisible(part(id)); }
    // Clicks 10 pixels in from the upper left corner, so the part has to be larger than that.
    void press(std::u16string_view id) {
        launcher.desktop.click(ClientToScreen(part(id), {10, 10}));
    }

    // Takes the way of a user: the task is chosen in the list of the full mode, which then
    // switches over. The full frame must be the one in use.
    HubTaskUI& enterWith(std::u16string_view task) {
        full().view().taskList().SelectTask(plugin[task].id);
        full().view().SwitchToMiniMode();
        return *launcher.tasks().GetTaskUI(plugin[task].id);
    }
    bool isCurrent(std::u16string_view task) {
        return launcher.tasks().IsCurrentTask(plugin[task].id);
    }
    void keep(const std::string& name) {
        launcher.desktop.passTime(1);
        keepPicture(launcher.desktop.picture(mini()), "mini-" + name);
    }

    // Declared before the launcher, and so made before it and destroyed after it.
    ScriptedPlugin plugin;
    RunningLauncher launcher;
};

// Inherits the scene, so that tests use its members directly and can hand themselves to
// runDiscTask().
struct MiniMode : testing::Test, Scene {};

TEST_F(MiniMode, OffersItsTasksWhenTheCurrentOneHasNoMiniForm) {
    enterWith(u"rip");
    EXPECT_TRUE(IsWindowVisible(mini()) && !IsWindowVisible(full()));
    EXPECT_EQ(view().state(), MiniState::selector);
    // There is no task yet to go back to, and none to start.
    EXPECT_FALSE(shows(u"miniSelect.back.btn") || shows(u"miniAction.btn"));
    press(u"miniSwitchToFull.btn");
    EXPECT_TRUE(isCurrent(u"rip"));
    EXPECT_TRUE(IsWindowVisible(full()) && IsWindowEnabled(full()) && !IsWindowVisible(mini()));

    full().view().SwitchToMiniMode();
    // Space picks a task in the selector. From then on there is one to return to, so the back
    // button shows when the selector is opened again.
    launcher.desktop.tap(VK_SPACE);
    EXPECT_EQ(view().state(), MiniState::task);
    const TaskElement* chosen = launcher.tasks().GetCurrentTaskElement();
    press(u"taskSelect.btn");
    EXPECT_TRUE(shows(u"miniSelect.back.btn"));
    launcher.desktop.tap(VK_TAB);
    keep("selector");
    // Escape leaves the selector without choosing, even after Tab has moved the focus. The element
    // remembered before proves that the task is still the same.
    launcher.desktop.tap(VK_ESCAPE);
    EXPECT_EQ(view().state(), MiniState::task);
    EXPECT_EQ(launcher.tasks().GetCurrentTaskElement(), chosen);
}

TEST_F(MiniMode, IsLeftWithTheKeysThatEnterIt) {
    // These three cover the selector, a task's own window and the disc task. In each case the way
    // back must leave the current task as it was.
    for (const auto* task : {u"rip", u"burn", u"copy"}) {
        full().view().taskList().SelectTask(plugin[task].id);
        launcher.desktop.tap('M', {VK_CONTROL});
        // M without Ctrl must not leave the mini mode.
        launcher.desktop.tap('M');
        EXPECT_TRUE(IsWindowVisible(mini()) && !IsWindowVisible(full()));
        launcher.desktop.tap('M', {VK_CONTROL});
        EXPECT_TRUE(IsWindowVisible(full()) && !IsWindowVisible(mini()));
        EXPECT_TRUE(isCurrent(task));
    }
}

TEST_F(MiniMode, SavesTheProjectByKey) {
    HubTaskUI& task = enterWith(u"burn");
    const std::u16string path = launcher.folder.path(u"mix.zembo");
    // With a path the project can be saved at once, without asking for a name. The key reaches the
    // mini frame, which sends the command on to the full one.
    launcher.tasks().setProject(plugin[u"burn"].id, Project::openedFrom(path));
    task.SetPropertyBool(TPBT_EnableSaveMenu, true);
    task.SetPropertyBool(TPBT_Modified, true);
    launcher.desktop.tap('S', {VK_CONTROL});
    EXPECT_FALSE(task.hasUnsavedProject());
    EXPECT_NE(launcher.folder.read("mix.zembo"), "");
}

TEST_F(MiniMode, TakesATasksWindowInAndGivesItBack) {
    HubTaskUI& task = enterWith(u"burn");
    const HWND window = *launcher.tasks().GetTaskWindow(plugin[u"burn"].id);
    EXPECT_TRUE(IsChild(view(), window) && IsWindowVisible(window) && IsWindowEnabled(window));
    EXPECT_FALSE(shows(u"miniSel.cmb") || shows(u"miniTitle.stxt"));
    const RECT action = GetPlace(part(u"miniAction.btn"));
    // The window ends 4 pixels before the action button. When the button is hidden, the window
    // takes its room too, up to the button's right edge.
    EXPECT_EQ(GetPlace(window).right, action.left - 4);
    for (const bool runs : {true, false}) {
        task.SetPropertyBool(TPBT_Running, runs);
        EXPECT_NE(IsWindowEnabled(part(u"miniAction.btn")), runs);
    }
    task.SetPropertyBool(TPBT_ShowActionBtn, VARIANT_FALSE);
    EXPECT_EQ(GetPlace(window).right, action.right);

    press(u"miniSwitchToFull.btn");
    // The same window is moved between the frames, not made anew, so its handle is still good
    // here.
    EXPECT_TRUE(IsChild(full(), window) && IsWindowVisible(window));
}

TEST_F(MiniMode, SharesTheDestinationWithTheFullMode) {
    launcher.add({});
    // Lets the boxes take in the second drive, which the Down key then goes to.
    DriveComboBox::RefreshAll();
    HubTaskUI& task = enterWith(u"copy");
    auto& box = *view().child<DriveComboBox>(u"miniSel.cmb");
    EXPECT_EQ(box.GetSelectedPath(), launcher.drivePath());
    SetFocus(box);
    launcher.desktop.tap(VK_DOWN);
    EXPECT_NE(box.GetSelectedPath(), launcher.drivePath());
    // The choice is kept in the task, and the box of the full mode follows it.
    EXPECT_EQ(task.GetString(TPST_CurrentPath), box.GetSelectedPath());
    EXPECT_EQ(full().view().child<DriveComboBox>(u"mainSel.cmb")->GetSelectedPath(),
              box.GetSelectedPath());
    keep("destination");
}

TEST_F(MiniMode, TellsOfTheRoomWhatTheFullModeTells) {
    HubTaskUI& task = enterWith(u"copy");
    task.SetPropertyLong(TPLT_BitbudgetStyle, BBST_RecordTime);
    task.SetPropertyString(TPST_MiniFileDropAreaText, u"Drop music here");
    EXPECT_EQ(view().dropAreaText(), u"Drop music here");
    task.SetPropertyString(TPST_MiniFileDropAreaText, u"9 tracks");
    task.SetPropertyLong(TPLT_UsedTime, 5000);
    // What the drive tells arrives later, so the text is asked for again after each step of
    // simulated time.
    EXPECT_TRUE(waitUntil([&] {
        launcher.desktop.passTime(250);
        return view().dropAreaText() == u"9 tracks / 3:23 too much";
    })) << "once the drive has told what is in it";
    // As after the options.
    launcher.suite().GetEngine()->put_OverburnCD(75 * 300);
    full().view().rereadDiscs();
    EXPECT_EQ(view().dropAreaText(), u"9 tracks / 1:23:20 used, 1:37 free");
    launcher.suite().GetEngine()->put_OverburnCD(0);
}

// Takes a disc task from its start through progress to both kinds of end. Pictures are kept under
// names that begin with `look`, so that the two tests that call this do not overwrite each
// other's.
void runDiscTask(Scene& scene, const std::string& look) {
    HubTaskUI& task = scene.enterWith(u"copy");
    task.SetPropertyString(TPST_MiniFileDropAreaText, u"Drop music here");
    // In this style the gauge shows the task's own 71 percent, which must still be there when the
    // task is complete.
    task.SetPropertyLong(TPLT_BitbudgetStyle, BBST_Custom);
    task.SetPropertyLong(TPLT_CustomBitbudgetPercent, 71);
    EXPECT_TRUE(scene.shows(u"miniBitbudget.ctl") && scene.shows(u"miniSel.cmb"));
    scene.keep(look + "-task");
    auto& commands = scene.plugin[u"copy"].commands;
    // Only commands from here on count in the comparison at the end.
    commands.clear();
    scene.press(u"miniOpenFile.btn");
    scene.press(u"miniAction.btn");

    HubProgressPane& progress = task.progressPane();
    progress.put_Title(u"Recording track 3 of 12");
    progress.Show(VARIANT_TRUE);
    // The view adds the dots to the title.
    EXPECT_EQ(GetWindowText(scene.part(u"miniProgressTitle.stxt")), u"Recording track 3 of 12...");
    // A negative percentage means that none is known, and the bar goes until there is one.
    progress.put_Percent(-1);
    EXPECT_FALSE(scene.shows(u"miniProgress.pbar") || scene.shows(u"miniAction.btn"));
    progress.put_Percent(40);
    progress.put_SecondsRemaining(185);
    EXPECT_TRUE(scene.shows(u"miniProgress.pbar"));
    EXPECT_EQ(ProgressBar(scene.part(u"miniProgress.pbar")).pos(), 40);
    // 185 seconds are 3:05. Only the time is looked for, as the words around it depend on the
    // language.
    EXPECT_NE(GetWindowText(scene.part(u"miniProgressTimeLeft.stxt")).find(u"3:05"),
              std::u16string::npos);
    scene.keep(look + "-progress");
    EXPECT_TRUE(IsWindowEnabled(scene.part(u"miniCancelAction.btn")));
    progress.put_Flags(PSFT_DisableCancel);
    EXPECT_FALSE(IsWindowEnabled(scene.part(u"miniCancelAction.btn")));

    task.completePane().put_Flags(CFT_ShowMakeAnother | CFT_ShowDiscLabeler);
    task.completePane().put_Text(u"Your disc is ready.\n\nIt is in ~/Disc Images.");
    task.completePane().Show(VARIANT_TRUE);
    // The first line becomes the title, without its full stop, and what follows the blank line
    // becomes the details.
    EXPECT_EQ(GetWindowText(scene.part(u"miniCompleteText.stxt")), u"Your disc is ready");
    EXPECT_EQ(GetWindowText(scene.part(u"miniCompleteDetails.stxt")), u"It is in ~/Disc Images.");
    EXPECT_EQ(scene.view().state(), MiniState::complete);
    EXPECT_EQ(scene.view().child<BitBudget>(u"miniBitbudget.ctl")->percent(), 71u);
    // The mini mode leaves out the labeler button although its flag is set.
    EXPECT_FALSE(scene.shows(u"miniCompleteLabeler.btn") || scene.shows(u"miniCancelAction.btn"));
    scene.keep(look + "-complete");
    EXPECT_TRUE(scene.shows(u"miniCompleteIco.simg") && !scene.shows(u"miniCompleteWarning.simg"));
    task.completePane().Show(VARIANT_FALSE);
    task.completePane().put_Flags(CFT_ShowMakeAnother | CFT_Incomplete);
    task.completePane().put_Text(
        u"3 files were left out.\n~/a\n~/b\n~/c\nAll others are in ~/Safe.");
    task.completePane().Show(VARIANT_TRUE);
    // Of the four lines below the title, the last two are shown, so the place of the files stays
    // readable and ~/a and ~/b are dropped.
    EXPECT_EQ(GetWindowText(scene.part(u"miniCompleteDetails.stxt")),
              u"~/c\nAll others are in ~/Safe.");
    EXPECT_TRUE(scene.shows(u"miniCompleteWarning.simg") && !scene.shows(u"miniCompleteIco.simg"));
    scene.keep(look + "-incomplete");
    scene.press(u"miniCompleteMakeAnother.btn");
    // Shown afresh, the pane takes Return as its "done" command, after the button has given the
    // other one.
    task.completePane().Show(VARIANT_FALSE);
    task.completePane().Show(VARIANT_TRUE);
    scene.launcher.desktop.tap(VK_RETURN);
    EXPECT_THAT(commands,
                ElementsAre(CT_OpenAddFiles, CT_Go, CT_Complete_MakeAnother, CT_Complete_Done));
}

TEST_F(MiniMode, RunsADiscTaskToItsEnd) {
    runDiscTask(*this, "english");
}

TEST(MiniModeLook, RunsInGermanWithStrongContrasts) {
    // Made before the scene, so that the launcher starts with these colours and ends before they
    // are put back.
    const SchemeInForce scheme(ColorScheme::highContrastDark);
    // The language is written before the launcher starts, not changed while it runs.
    Scene scene([] { writeSetting(setting::kBuildLang, u"DEU"); });
    runDiscTask(scene, "german");
}

TEST_F(MiniMode, AnErrorIsShownInFullMode) {
    HubTaskUI& task = enterWith(u"copy");
    task.errorPane().Show(VARIANT_TRUE);
    launcher.desktop.passTime(500);
    EXPECT_TRUE(IsWindowVisible(full()) && !IsWindowVisible(mini()));
    launcher.desktop.passTime(1000);
    task.errorPane().Show(VARIANT_FALSE);

    // One that ran on behind it waits until somebody goes there.
    launcher.tasks().CreateTaskWindow(plugin[u"burn"].id);
    full().view().SwitchToMiniMode();
    launcher.tasks().GetTaskUI(plugin[u"burn"].id)->errorPane().Show(VARIANT_TRUE);
    launcher.desktop.passTime(500);
    EXPECT_TRUE(isCurrent(u"copy") && IsWindowVisible(mini()));
    view().SelectTask(plugin[u"burn"].id);
    launcher.desktop.passTime(500);
    EXPECT_TRUE(isCurrent(u"burn"));
    EXPECT_TRUE(IsWindowVisible(full()) && !IsWindowVisible(mini()));
}

// The error stays pending while time passes. Restoring the window is enough to bring up the full
// mode, without a second Show().
TEST_F(MiniMode, IsNotLeftForAnErrorWhileItIsMinimized) {
    HubTaskUI& task = enterWith(u"copy");
    ShowWindow(mini(), Show::minimize);
    task.errorPane().Show(VARIANT_TRUE);
    launcher.desktop.passTime(500);
    EXPECT_TRUE(IsIconic(mini()) && !IsWindowVisible(full()));
    ShowWindow(mini(), Show::restore);
    launcher.desktop.passTime(500);
    EXPECT_TRUE(IsWindowVisible(full()) && !IsWindowVisible(mini()));
}

TEST_F(MiniMode, ClosesOnlyAsTheFullModeWouldAndKeepsItsPlace) {
    enterWith(u"copy");
    // Taken beforehand, so that they can still be asked about after closing. IsWindowVisible() is
    // false for a window that is gone.
    const HWND frames[] = {full(), mini()};
    MoveWindow(mini(), RECT::at({40, 60}, GetWindowRect(mini()).size()));
    // A task that refuses to close keeps the frame open, because the mini frame passes WM_CLOSE to
    // the full one.
    plugin[u"copy"].mayClose = false;
    press(u"miniClose.btn");
    EXPECT_TRUE(IsWindowVisible(mini()));
    plugin[u"copy"].mayClose = true;
    press(u"miniClose.btn");
    EXPECT_TRUE(std::ranges::none_of(frames, IsWindowVisible));
    launcher.shutDown();
    // The frame stores its corner when it is destroyed, so this is read after the launcher has
    // shut down.
    EXPECT_EQ(launcher.config().GetMiniAppPosition(), (POINT{40, 60}));
}

TEST_F(MiniMode, WaitsWhileItsProjectIsGivenAName) {
    HubTaskUI& task = enterWith(u"copy");
    task.SetPropertyBool(TPBT_EnableSaveMenu, true);
    task.SetPropertyBool(TPBT_Modified, true);
    BoxReader boxes;
    boxes.willPress({IDYES});
    boxes.will([&](HWND fileDialog) {
        EXPECT_FALSE(IsWindowEnabled(mini()));
        // Posted and not sent, so that the dialog closes after this handler has returned.
        PostMessage(fileDialog, WM_CLOSE);
    });
    SendMessage(mini(), WM_CLOSE);
    // The question whether to save, answered with yes, and the file dialog. SendMessage() returns
    // only when both are over, and giving up the name leaves the frame open and enabled.
    EXPECT_EQ(boxes.take().size(), 2u);
    EXPECT_TRUE(IsWindowEnabled(mini()));
}

TEST(MiniFrame, StandsWhereItStoodAndSaysWhenItHasNoTasks) {
    RunningLauncher launcher({.beforeStart = [] {
        // Stored before the start, as the frame reads its position when it is created.
        Config().SetMiniAppPosition({40, 60});
        // Without its control there is no player either.
        RegistryKey::open(Hive::classesRoot, u"CLSID")
            .deleteTree(StringFromGUID2(kAudioPlayerClass));
    }});
    MiniFrame& mini = *launcher.suite().miniFrame();
    mini.view().ShowMiniMode();
    launcher.desktop.passTime(1);
    keepPicture(launcher.desktop.picture(mini), "mini-empty");
    EXPECT_EQ(GetWindowRect(mini).origin(), (POINT{40, 60}));
    EXPECT_TRUE(IsWindowVisible(*mini.view().FindChildWindow(u"miniSelect.empty.stxt", true)));
}

// Leaves the effect as it gets it, so what the test reads was set by IDropTargetImpl.
struct CountingTarget final : ComObject<IDropTarget> {
    HRESULT DragEnter(IDataObject*, DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragOver(DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragLeave() override { return S_OK; }
    HRESULT Drop(IDataObject*, DWORD, POINT, DWORD*) override {
        ++drops;
        return S_OK;
    }
    int drops = 0;
};

TEST(MiniDropTarget, TakesDropsOnlyInItsArea) {
    MemoryDesktop desktop;
    // Its corner is at {100, 100}, and it has no border, so the point {160, 120} of the screen is
    // {60, 20} in the window.
    const HWND window = CreateWindowEx(
        {.className = u"STATIC", .style = WS_POPUP, .x = 100, .y = 100, .cx = 200, .cy = 50});
    const auto task = makeObject<CountingTarget>();
    const auto target = makeObject<IDropTargetImpl>();
    ASSERT_TRUE(target->Register(window));
    const auto dropAt = [&](POINT screen) {
        DWORD effect = DROPEFFECT_COPY | DROPEFFECT_MOVE;
        // The mouse comes in outside the area, which gives DROPEFFECT_NONE. DragOver() must set
        // the effect again once the mouse is inside.
        target->DragEnter(nullptr, 0, {101, 101}, &effect);
        target->DragOver(0, screen, &effect);
        target->Drop(nullptr, 0, screen, &effect);
        return effect;
    };
    // Nothing is taken before a target is set.
    EXPECT_EQ(dropAt({160, 120}), DROPEFFECT_NONE);
    target->SetForwardTarget(task.query<IDropTarget>(), {50, 10, 150, 40});
    // This is {10, 20} in the window, left of the area that starts at 50. The drop becomes a
    // DragLeave() and is not counted.
    EXPECT_EQ(dropAt({110, 120}), DROPEFFECT_NONE);
    EXPECT_EQ(dropAt({160, 120}), DROPEFFECT_COPY);
    EXPECT_EQ(task->drops, 1);
    // Comes before DestroyWindow(), since revoking needs a window that still exists.
    target->Unregister();
    DestroyWindow(window);
}

}  // namespace
}  // namespace tovan::launcher
