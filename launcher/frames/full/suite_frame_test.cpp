/*
 * Runs a whole launcher with a scripted plug-in of four tasks and checks its main window from the
 * outside: keys, clicks and window messages go in, and windows, message boxes, files and the
 * plug-in's calls are examined. FullFrame starts a fresh launcher for each test with the first
 * task selected. Answers to message boxes are queued in `boxes` before the step that raises them,
 * because that step blocks until it is answered; take() then returns the texts that have come
 * since the last call. The engine has threads of its own, so its results are polled while the
 * desktop's time moves on. Tests of the next start create several launchers one after another,
 * which share what is stored on disk.
 */
#include "launcher/frames/full/suite_frame.h"

#include <gmock/gmock.h>
#include "launcher/hubapi/interfaces/added_properties.h"

#include <filesystem>
#include <fstream>

#include "launcher/core/config/mru_config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/help.h"
#include "launcher/core/task_objects/hub_control_area.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/recovery.h"
#include "launcher/core/tasks/stop_question.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/kept_text.h"
#include "launcher/foundation/places.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/frames/task_view.h"
#include "launcher/hubapi/hub_common_dlg.h"
#include "launcher/hubapi/interfaces/last_word.h"
#include "launcher/hubapi/interfaces/new_project.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/hubapi/interfaces/schedule_interfaces.h"
#include "launcher/hubcontrols/bit_budget.h"
#include "launcher/hubcontrols/drive_combo_box.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/later_start.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "outside/drive_lock/drive_lock.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/controls/progress_bar.h"
#include "platform/dialogs/message_box.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "platform/testing/desktop_opener.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/pictures.h"
#include "platform/testing/plugged_disks.h"
#include "platform/testing/second_disk.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/testing/wait_until.h"
#include "platform/window/input.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;
using testing::UnorderedElementsAre;

// The box texts use the names from here: the task `cd` is “Burn”, `jukebox` is “Rip”, `copy` is
// “Copy” and `image` is “Tool”. The first two are in the category Audio. Only the first has the
// action “record”, which gives its big button another label.
constexpr std::string_view kSkin = R"(
    <buttons/>
    <categories><audio type="Audio"/> <copying type="Copy"/></categories>
    <tasks>
      <first action="record" string="Burn" menuString="Burn" category="audio" priority="2"/>
      <second string="Rip" category="audio" priority="1"/>
      <third string="Copy" category="copying"/>
      <fourth string="Tool" category="copying"/>
    </tasks>
    <cd task="first"/> <jukebox task="second"/> <copy task="third"/> <image task="fourth"/>
    <control id="speed" class="Static" height="20"/>)";

// Members are made in the order of their declaration: the plug-in must exist before the launcher
// that loads it, and its GUIDs are read before the launcher starts. The box reader comes last.
class FullFrame : public testing::Test {
  protected:
    // `beforeStart` is handed to the launcher, so that settings are in place before the program
    // reads them. Derived fixtures use it for language, colours and window placement.
    explicit FullFrame(std::function<void()> beforeStart = {})
        : launcher({.beforeStart = std::move(beforeStart)}) {
        select(kCd);
    }

    SuiteFrame& frame() const { return *launcher.suite().fullFrame(); }
    SuiteView& view() const { return frame().view(); }
    HubTaskUI& ui(const GUID& task) const { return *launcher.tasks().GetTaskUI(task); }
    HubTaskUI& ui() const { return ui(kCd); }
    // The result is dereferenced, so the control must exist in the skin, though it may be hidden.
    // Tests that are not sure of it call FindChildWindow() themselves.
    HWND at(std::u16string_view id) const { return *view().FindChildWindow(id); }
    std::string text(std::u16string_view id) const { return toUtf8(GetWindowText(at(id))); }
    unsigned gauge() const { return view().child<BitBudget>(u"bitbudget.ctl")->percent(); }

    void select(const GUID& task) const { EXPECT_TRUE(view().taskList().SelectTask(task)); }
    // SendMessage returns only after the command has run, including any dialogs it opens. Their
    // answers must therefore be queued before this call.
    void choose(int command) { SendMessage(frame(), WM_COMMAND, command); }
    POINT middle(std::u16string_view id) const {
        const RECT place = GetWindowRect(at(id));
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }
    void click(std::u16string_view id) { launcher.desktop.click(middle(id)); }
    /// Lets time pass for the engine, whose threads go by the real clock.
    testing::AssertionResult comesTo(std::u16string_view id, const std::string& part) {
        // Each round lets 250 ms pass on the desktop. On failure the message holds the text that
        // the control shows in the end.
        const bool came = waitUntil([&] {
            launcher.desktop.passTime(250);
            return text(id).find(part) != std::string::npos;
        });
        return testing::AssertionResult(came) << "it says: " << text(id);
    }
    /// Until the engine has a drive there, or none.
    bool isListed(const std::u16string& path, bool listed = true) {
        // Compares whether a drive was found with what is wanted, so the same helper waits for a
        // drive to appear and to vanish.
        return waitUntil([&] {
            launcher.desktop.passTime(250);
            return bool(findDrive(*launcher.suite().GetEngine(), path)) == listed;
        });
    }
    void keep(const std::string& name) {
        launcher.desktop.passTime(1000);
        keepPicture(launcher.desktop.picture(frame()), "full-" + name);
    }

    /// A task that has something to save, in the file that it came from.
    std::u16string haveChangedProject(std::u16string_view name = u"mix.zembo") {
        // Nothing is written to disk: the project is only said to come from that path. Tests that
        // need the file there save it first. The change is set last, after the task knows its
        // file.
        plugin[u"cd"].project = "abc";
        ui().SetPropertyBool(TPBT_EnableSaveMenu, true);
        launcher.tasks().setProject(kCd, Project::openedFrom(launcher.folder.path(name)));
        ui().SetPropertyBool(TPBT_Modified, true);
        return launcher.folder.path(name);
    }
    /// Has the save dialog's name typed and confirmed.
    void willName(const std::u16string& path) {
        // Works on the field that has the focus in the dialog. The OK is posted and not sent, so
        // the dialog handles it after this callback has returned.
        boxes.will([path](HWND dialog) {
            SetWindowText(GetFocus(), shownPath(path));
            PostMessage(dialog, WM_COMMAND, IDOK);
        });
    }
    // Leaves the task at work with its pane on the screen. Nothing reacts to an abort here; run()
    // adds that part.
    void begin(const GUID& task, ProgressScreenFlagType flags) {
        ui(task).SetPropertyBool(TPBT_Running, true);
        HubProgressPane& pane = ui(task).progressPane();
        pane.Show(true);
        pane.put_Flags(flags);
    }
    /// Until it is stopped.
    void run(const GUID& task, ProgressScreenFlagType flags, std::u16string_view lastWord = {}) {
        // Plays a task that goes on until somebody aborts it. It waits on a stack of its own, so
        // the test continues meanwhile. After the abort the pane goes first, then the last word is
        // shown, and the task counts as running until that has been read. If the message loop ends
        // before, nothing is touched any more.
        begin(task, flags);
        runOnOwnStack([this, task, lastWord] {
            HubProgressPane& shown = ui(task).progressPane();
            if (!MessageLoop::runUntil([&] { return shown.GetBool(progress_prop::kAborted); }))
                return;
            shown.Show(false);
            LONG heard = 0;
            if (!lastWord.empty())
                makeObject<HubCommonDlg>(task)->ShowMsgBox(lastWord, MB_OK | kLastWord, &heard);
            ui(task).SetPropertyBool(TPBT_Running, false);
        });
    }
    // Both are needed: an aborted task still counts as at work until it has noticed the abort.
    bool runs(const GUID& task) const {
        return launcher.tasks().news().isAtWork(task) &&
               !ui(task).progressPane().GetBool(progress_prop::kAborted);
    }
    // True means that the program has really ended: the message loop has run out with the frame's
    // exit code and the launcher is shut down, so the frame must not be used afterwards. False
    // means that the window is still visible and takes input.
    bool closes() {
        SendMessage(frame(), WM_CLOSE);
        // Disabled, it only waits for what has to end.
        const HWND shown = launcher.suite().GetMainWindow();
        if (IsWindowVisible(shown) && IsWindowEnabled(shown)) return false;
        EXPECT_EQ(MessageLoop::run(), SuiteFrame::kExitCode);
        launcher.shutDown();
        return true;
    }

    ScriptedPlugin plugin{kSkin};
    const GUID kCd = plugin[u"cd"].id;
    const GUID kJukebox = plugin[u"jukebox"].id;
    RunningLauncher launcher;
    BoxReader boxes;
};

// Place and caption

TEST_F(FullFrame, KeepsItsPlaceAndCategoryForTheNextStart) {
    MoveWindow(frame(), RECT::at({40, 60}, {1000, 700}));
    ASSERT_TRUE(closes());

    const Config::Placement stored = launcher.config().GetAppPlacement();
    EXPECT_EQ(RECT::at({stored.x, stored.y}, {stored.width, stored.height}),
              RECT::at({40, 60}, {1000, 700}));
    EXPECT_FALSE(launcher.config().GetAppMaxed());
    EXPECT_EQ(launcher.config().GetLastCategory(), u"Audio");
}

// The stored place is a normal one of 1000 x 700, and the maximised state is stored beside it. So
// the frame has to start maximised and still know where to go back to.
struct MaximizedFrame : FullFrame {
    MaximizedFrame()
        : FullFrame([] {
              Config().SetAppPlacement({40, 60, 1000, 700});
              Config().SetAppMaxed(true);
          }) {}
};

TEST_F(MaximizedFrame, ComesBackToItsPlaceByADoubleClickOnTheTitle) {
    EXPECT_TRUE(IsZoomed(frame()));
    EXPECT_TRUE(IsWindowVisible(at(u"fullRestoreDown.btn")));
    // One pixel from the left edge would be a sizing border in a normal window. A maximised one
    // has none there, so the hit test must give the client area.
    EXPECT_EQ(SendMessage(view(), WM_NCHITTEST, 0, toParam(POINT{1, 300})), HTCLIENT);
    keep("maximized");

    // The place after the double click is the one from the configuration, which shows that
    // maximising at the start did not overwrite it.
    launcher.desktop.doubleClick(middle(u"appTitle.stxt"));
    EXPECT_EQ(GetWindowRect(frame()), RECT::at({40, 60}, {1000, 700}));
    EXPECT_FALSE(IsWindowVisible(at(u"fullRestoreDown.btn")));
    click(u"fullMaximize.btn");
    EXPECT_TRUE(IsZoomed(frame()));
}

// Tries a point near the middle part of each side, away from the corners. A child that covered the
// border would set the plain arrow there.
TEST_F(FullFrame, NoChildCoversASizingBorder) {
    const RECT place = GetWindowRect(frame());
    const LONG y = place.top + 200;
    const LONG x = place.left + 300;
    // The right and bottom edges of a rectangle lie outside it. `right - 3` is thus the third
    // pixel from that side, just as `left + 2` is the third from the other.
    for (const POINT edge : {POINT{place.left + 2, y},
                             {place.right - 3, y},
                             {x, place.top + 2},
                             {x, place.bottom - 3}}) {
        launcher.desktop.moveMouse(edge);
        EXPECT_NE(launcher.desktop.cursor().shape(), SystemCursor::arrow)
            << edge.x << ", " << edge.y;
    }
}

// The skin has one title element for each state, and both get the same text; only their visibility
// changes. Switching to no window at all makes the frame inactive.
TEST_F(FullFrame, ShowsItsTitleAsActiveOrNot) {
    haveChangedProject();
    launcher.tasks().UpdateWindowTitle();
    EXPECT_THAT(text(u"appTitle.stxt"), HasSubstr(" - mix.zembo"));
    EXPECT_TRUE(IsWindowVisible(at(u"appTitle.stxt")));
    launcher.desktop.switchTo({});
    EXPECT_FALSE(IsWindowVisible(at(u"appTitle.stxt")));
    EXPECT_EQ(text(u"appTitleInactive.stxt"), text(u"appTitle.stxt"));
    keep("inactive");
}

// Presses Tab 40 times and looks only at the last 20 stops. The five controls must be among those,
// so the focus has to come round to them and may not get stuck at the end of the first pass.
TEST_F(FullFrame, TabReachesEveryControlAndComesRound) {
    std::vector<HWND> stops;
    for (int step = 0; step < 40; ++step) {
        launcher.desktop.tap(VK_TAB);
        stops.push_back(GetFocus());
        EXPECT_TRUE(IsWindowVisible(GetFocus()));
    }
    stops.erase(stops.begin(), stops.begin() + 20);
    for (const auto id :
         {u"help.btn", u"switchToMiniMode.btn", u"mainSel.cmb", u"options.btn", u"action.btn"}) {
        EXPECT_THAT(stops, Contains(at(id))) << toUtf8(id);
    }
}

/// Or the next Enter would press it again.
TEST_F(FullFrame, AClickInTheTitleBarLeavesTheKeyboardWhereItWas) {
    // The three buttons change the window's state, and the last one minimises it. It is restored
    // and activated again before the focus is compared, since a minimised window has none to look
    // at.
    const HWND before = GetFocus();
    for (const auto id : {u"fullMaximize.btn", u"fullRestoreDown.btn", u"fullMinimize.btn"}) {
        click(id);
        if (IsIconic(frame())) ShowWindow(frame(), Show::restore);
        launcher.desktop.switchTo(frame());
        EXPECT_EQ(GetFocus(), before) << toUtf8(id);
    }
}

// The entries are missing from the menu altogether, which is more than being greyed: find() has
// nothing to return for them.
TEST_F(FullFrame, TheMenuOffersNothingThatThisEditionLacks) {
    for (const int item :
         {menu::kSupportFolder, menu::kLabelsPage, menu::kDiscLookupSite, menu::kMediaLibrary}) {
        EXPECT_FALSE(frame().menu().find(item)) << item;
    }
}

// A file that is not a project is passed on to the desktop, and a box appears only if that finds
// no program. openArgument() does not pass files on, so there the same file is refused as not
// being a project.
TEST_F(FullFrame, SaysSoWhenNoProgramTakesAFile) {
    DesktopOpener opener;
    launcher.folder.write("notes.unknown", "abc");
    const std::u16string file = launcher.folder.path(u"notes.unknown");
    frame().projects().OpenFile(file, true);
    EXPECT_TRUE(opener.opens("notes.unknown"));
    EXPECT_THAT(boxes.take(), IsEmpty());

    // From here no program is left on the desktop for files or web pages, so both attempts must be
    // told, in their order.
    opener.remove();
    frame().projects().OpenFile(file, true);
    choose(menu::kMediaGuide);
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("could open “notes.unknown”"), HasSubstr("no web browser")));

    launcher.folder.write("notes", "abc");
    frame().projects().openArgument(file);
    frame().projects().openArgument(launcher.folder.path(u"notes"));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("not a project"), HasSubstr("not a project")));

    // A project of the old video task
    launcher.folder.write("film.qvj", std::string("\xCB\xE2\x55\x04\6\0\0\0", 8));
    frame().projects().OpenFile(launcher.folder.path(u"film.qvj"), true);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("not installed")));
}

// The search for a program goes on in the background, so both calls return without knowing the
// outcome. Two seconds later nothing is told yet; only when the opener gives up do the two
// messages come.
TEST_F(FullFrame, SaysSoWhenTheSearchForAProgramFailsLate) {
    launcher.folder.write("notes.unknown", "abc");
    DesktopOpener opener;
    opener.searchInVain();
    ShowHelpTopic(kMainHelpFile);
    frame().projects().OpenFile(launcher.folder.path(u"notes.unknown"), true);
    launcher.desktop.passTime(2000);
    EXPECT_THAT(boxes.take(), IsEmpty());

    opener.giveUp();
    std::vector<std::string> told;
    EXPECT_TRUE(waitUntil([&] {
        launcher.desktop.passTime(250);
        // The two searches may end in different rounds, so the messages are gathered until there
        // are two of them. Their order is left open in the comparison.
        std::ranges::move(boxes.take(), std::back_inserter(told));
        return told.size() == 2;
    }));
    EXPECT_THAT(told, UnorderedElementsAre(HasSubstr("no web browser"), HasSubstr("No program")));
}

// The task view must begin where the visible list ends, whichever of the two lists that is. The
// menu entry changes its text with the mode, as it always offers the other one.
TEST_F(FullFrame, TheTaskViewFollowsTheListThatIsShown) {
    const std::u16string wide = frame().menu().find(menu::kToggleCategoryMode)->text;
    choose(menu::kToggleCategoryMode);
    EXPECT_FALSE(IsWindowVisible(at(u"taskListView")));
    EXPECT_EQ(GetPlace(view().taskView()).left, GetPlace(at(u"categoryList")).right);
    EXPECT_NE(frame().menu().find(menu::kToggleCategoryMode)->text, wide);
    keep("categories");
    choose(menu::kToggleCategoryMode);
    EXPECT_EQ(GetPlace(view().taskView()).left, GetPlace(at(u"taskListView")).right);
}

// With a single area the chooser is hidden. Adding a visible control makes a second area, which is
// then chosen with the Down key. Going to another task and back must bring that choice back.
TEST_F(FullFrame, ATaskComesBackToTheAreaThatWasChosenInIt) {
    EXPECT_FALSE(IsWindowVisible(at(u"midcontrol.cmb")));
    ASSERT_EQ(ui().controlArea().Add(u"control", u"Speed", CAST_Visible), S_OK);
    SetFocus(at(u"midcontrol.cmb"));
    launcher.desktop.tap(VK_DOWN);
    const auto showsOwnArea = [&] {
        // Exactly one of the two may be visible: the control of the plug-in or the usual drive
        // box.
        EXPECT_NE(IsWindowVisible(at(u"speed")), IsWindowVisible(at(u"mainSel.cmb")));
        return IsWindowVisible(at(u"speed"));
    };
    ASSERT_TRUE(view().FindChildWindow(u"speed"));
    EXPECT_TRUE(showsOwnArea());
    keep("own-area");

    select(kJukebox);
    EXPECT_FALSE(showsOwnArea());
    select(kCd);
    EXPECT_TRUE(showsOwnArea());
}

// Language and colours are set before the launcher starts. The destructor puts the colours back,
// because the colour scheme belongs to the whole process and later tests would run with it.
struct GermanInHighContrast : FullFrame {
    GermanInHighContrast()
        : FullFrame([] {
              writeSetting(setting::kBuildLang, u"DEU");
              setColorScheme(ColorScheme::highContrastDark);
          }) {}
    ~GermanInHighContrast() override { setColorScheme(ColorScheme::standard); }
};

// German menu words are longer than the English ones. The last entry must still end inside the
// bar, and the bar must end above the list that follows it.
TEST_F(GermanInHighContrast, TheMenuFitsItsBarAboveTheLists) {
    const HWND bar = GetFirstChild(frame());
    EXPECT_LE(Toolbar(bar).itemRect(menu::kHelpPosition).right, GetClientRect(bar).right);
    EXPECT_LE(GetPlace(bar).bottom, GetPlace(at(u"taskListView")).top);
    ui().SetPropertyLong(TPLT_UsedKB, 1'000'000);
    EXPECT_TRUE(comesTo(u"mediaInfo.stxt", "frei"));
    keep("german-contrast");
}

// Drives

TEST_F(GermanInHighContrast, TutorialsAndTheSystemsReasonsAreInTheUsersLanguage) {
    // The error text is asked for directly, and the tutorial is recognised by the language folder
    // in its path. The opener has to be alive while the command runs, or a box about a missing
    // browser would come.
    EXPECT_EQ(AMGetErrorText(E_ACCESSDENIED), u"Dazu fehlt Ihnen die Berechtigung.");
    const DesktopOpener opener;
    choose(menu::kMediaGuide);
    EXPECT_TRUE(opener.opens("Tutorial/DEU/Media_guide.htm"));
    EXPECT_THAT(boxes.take(), IsEmpty());
}

// Three other tasks are at work, which is the limit, so the fourth must not get its command. The
// refusal has to name those that are running.
TEST_F(FullFrame, WhoMayStartNoMoreHearsWhatIsRunning) {
    for (const auto task : {u"jukebox", u"copy", u"image"})
        ui(plugin[task].id).SetPropertyBool(TPBT_Running, true);
    view().StartCurrentTask();
    launcher.desktop.passTime(1);
    EXPECT_THAT(plugin[u"cd"].commands, Not(Contains(CT_Go)));
    EXPECT_THAT(boxes.take(), ElementsAre(testing::AllOf(HasSubstr("No more than 3"),
                                                         HasSubstr("Rip"), HasSubstr("Tool"))));
}

// The gauge belongs to the disc: it keeps its 41 percent although the run has reached 100. While
// the complete pane is shown, the options button moves to the right edge, where the big button
// was, and then moves back.
TEST_F(FullFrame, ShowsTheDiscAgainAfterARun) {
    ui().SetPropertyLong(TPLT_BitbudgetStyle, BBST_Custom);
    ui().SetPropertyLong(TPLT_CustomBitbudgetPercent, 41);
    const LONG edge = GetWindowRect(at(u"action.btn")).right;
    EXPECT_LT(GetWindowRect(at(u"options.btn")).right, edge);

    ui().progressPane().SetLong(progress_prop::kPercent, 100);
    ui().completePane().Show(true);
    EXPECT_EQ(gauge(), 41u);
    EXPECT_EQ(GetWindowRect(at(u"options.btn")).right, edge) << "in place of the big button";
    keep("after-a-run");
    ui().completePane().Show(false);
    EXPECT_LT(GetWindowRect(at(u"options.btn")).right, edge);
}

// Follows a chosen drive through unplugging, a new drive beside it, plugging in again and a choice
// of another drive. Its path and its place in the box must stay as long as a task has it selected.
TEST_F(FullFrame, KeepsTheChosenDriveWhileThatIsUnplugged) {
    const recorder::Unit external = launcher.add({.model = u"External", .passesForReal = true});
    const Volume plugged = *findVolume(qv(library::letter, external));
    const std::u16string path{plugged.letter, u':', u'\\'};
    auto& box = *view().child<DriveComboBox>(u"mainSel.cmb");
    const auto isShownAs = [&](std::u16string_view name) {
        return waitUntil([&] {
            launcher.desktop.passTime(250);
            return GetWindowText(box) == name;
        });
    };
    const ComPtr<Ostrel::IDriveQv> drive = findDrive(*launcher.suite().GetEngine(), path);
    SetFocus(box);
    launcher.desktop.tap(VK_DOWN);
    ASSERT_TRUE(isShownAs(u"External"));
    ASSERT_TRUE(comesTo(u"mediaStatus.stxt", "DVD+R"));

    detachVolume(plugged.letter);
    ASSERT_TRUE(isShownAs(u"External (not connected)"));
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), path);
    EXPECT_EQ(text(u"mediaStatus.stxt"), "This drive is not connected");
    keep("unplugged-drive");
    select(kJukebox);
    select(kCd);
    EXPECT_EQ(box.GetSelectedPath(), path) << "other tasks keep theirs";

    // Another one takes neither its place nor its letter.
    launcher.add({.model = u"Other"});
    EXPECT_EQ(GetWindowText(box), u"External (not connected)");
    attachVolume(plugged);
    ASSERT_TRUE(isShownAs(u"External"));
    // The engine must give the very same object after the cable is back, and not a second one for
    // the same path.
    EXPECT_EQ(findDrive(*launcher.suite().GetEngine(), path), drive);

    detachVolume(plugged.letter);
    ASSERT_TRUE(isShownAs(u"External (not connected)"));
    SetFocus(box);
    // Now another drive is chosen while the old one is still unplugged. Nobody has selected it any
    // more, so the box keeps two entries: the launcher's own recorder and “Other”.
    launcher.desktop.tap(VK_UP);
    EXPECT_NE(box.GetSelectedPath(), path);
    select(kJukebox);
    select(kCd);
    EXPECT_EQ(box.items().count(), 2) << "nobody waits for it any more";
}

// Here the drive was selected by default and not by the user. Its letter is still there but the
// device behind it does not answer, so the engine drops it. The box must keep path and name,
// without a note that it is unplugged, and may not jump to the other drive.
TEST_F(FullFrame, KeepsTheDriveThatNobodyHadToChooseUntilItAnswersAgain) {
    launcher.add({.model = u"Other"});
    const std::u16string path = launcher.drivePath();
    auto& box = *view().child<DriveComboBox>(u"mainSel.cmb");
    ASSERT_EQ(box.GetSelectedPath(), path);
    const std::u16string name = GetWindowText(box);

    // The cable has slipped out and in, and nobody may open the drive yet.
    const Volume plugged = *findVolume(path[0]);
    Volume silent = plugged;
    // Same letter, other device: that is how a drive looks that is back but cannot be opened yet.
    silent.device = "/dev/silent";
    attachVolume(silent);
    ASSERT_TRUE(isListed(path, false));
    EXPECT_EQ(box.GetSelectedPath(), path);
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), path);
    EXPECT_EQ(GetWindowText(box), name);
    select(kJukebox);
    EXPECT_EQ(box.GetSelectedPath(), path);

    attachVolume(plugged);
    ASSERT_TRUE(isListed(path));
    EXPECT_EQ(box.GetSelectedPath(), path);
}

// Two drives share one name, and the highlighted one is unplugged while the list is open. The
// Enter key must choose what the user saw, not what has moved into its place.
TEST_F(FullFrame, GivesTheDriveThatWasClickedWhateverTheCableDoesMeanwhile) {
    const auto one = *findVolume(qv(library::letter, launcher.add({.model = u"Twin"})));
    launcher.add({.model = u"Twin"});
    const std::u16string path{one.letter, u':', u'\\'};
    auto& box = *view().child<DriveComboBox>(u"mainSel.cmb");
    ASSERT_TRUE(waitUntil([&] {
        launcher.desktop.passTime(250);
        // Three entries: the launcher's own recorder and the two twins.
        return box.items().count() == 3;
    }));
    SetFocus(box);
    launcher.desktop.tap(VK_F4);
    launcher.desktop.tap(VK_DOWN);
    detachVolume(one.letter);
    ASSERT_TRUE(isListed(path, false));
    EXPECT_TRUE(box.items().isDropped());
    launcher.desktop.tap(VK_RETURN);
    EXPECT_EQ(box.GetSelectedPath(), path);
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), path);
    EXPECT_EQ(GetWindowText(box), u"Twin (not connected)");

    // The remaining twin keeps its number. Without it, it would now carry the name that the
    // missing one had, and the user could take it for that.
    const std::u16string other = box.items().text(1).value_or(u"");
    EXPECT_EQ(other, u"Twin (2)") << "not by the name of the other one";
    // The same in the other direction: the drive comes back while the list is open, and Enter must
    // still choose it.
    launcher.desktop.tap(VK_F4);
    attachVolume(one);
    ASSERT_TRUE(isListed(path));
    launcher.desktop.tap(VK_RETURN);
    EXPECT_EQ(box.GetSelectedPath(), path);
    EXPECT_EQ(GetWindowText(box), u"Twin");
}

// Both drives are known to the engine, but one is unplugged before the task begins. Only that one
// counts as new when it is plugged in during the work; the other merely comes back.
TEST_F(FullFrame, TellsOfADriveDuringATaskButOfNoneThatHasSlippedOut) {
    const auto slipping = *findVolume(qv(library::letter, launcher.add({.model = u"Slim"})));
    const auto another = *findVolume(qv(library::letter, launcher.add({.model = u"New"})));
    detachVolume(another.letter);
    ASSERT_TRUE(isListed({another.letter, u':', u'\\'}, false));
    const auto passSeconds = [&] {
        // Twelve steps of 250 ms make three seconds, enough for the engine to notice the change.
        for (int i = 0; i < 12; ++i) launcher.desktop.passTime(250);
    };
    launcher.suite().GetEngine()->put_TaskBusy(true);
    detachVolume(slipping.letter);
    passSeconds();
    attachVolume(slipping);
    passSeconds();
    EXPECT_THAT(boxes.take(), IsEmpty());
    HWND notice;
    // The box is not answered here, only remembered, so that it can be seen to close by itself
    // once the drive is gone again.
    boxes.will([&](HWND box) { notice = box; });
    attachVolume(another);
    passSeconds();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("drive was connected")));
    EXPECT_TRUE(IsWindowVisible(notice));
    detachVolume(another.letter);
    passSeconds();
    EXPECT_FALSE(IsWindow(notice)) << "it is gone again";
    launcher.suite().GetEngine()->put_TaskBusy(false);
}

// The numbers fit a CD of 80 minutes, which is 4800 seconds: 3408 / 4800 is 71 percent, and 5000 /
// 4800 is 104 percent, which does not fit. A project that is too large replaces the task's own
// status line.
TEST_F(FullFrame, TextsAndGaugeFollowTheDisc) {
    EXPECT_EQ(view().child<DriveComboBox>(u"mainSel.cmb")->GetSelectedPath(), launcher.drivePath());
    ui().SetPropertyLong(TPLT_BitbudgetStyle, BBST_RecordTime);
    ui().SetPropertyLong(TPLT_UsedTime, 3408);
    ASSERT_TRUE(comesTo(u"mediaStatus.stxt", "New CD image"));
    EXPECT_EQ(gauge(), 71u);
    keep("empty-drive");

    ui().SetPropertyString(TPST_ActionStatus, u"3 tracks ready");
    ui().SetPropertyLong(TPLT_UsedTime, 5000);
    EXPECT_EQ(gauge(), 104u);
    EXPECT_TRUE(ui().isOverfull());
    EXPECT_EQ(text(u"actionStatus.stxt"), "Does not fit");
    keep("overfull");
    // What the options change counts at once, with or without a disc.
    launcher.suite().GetEngine()->put_OverburnCD(75 * 300);
    view().rereadDiscs();
    EXPECT_EQ(gauge(), 98u);
    EXPECT_FALSE(ui().isOverfull());
    EXPECT_EQ(text(u"actionStatus.stxt"), "3 tracks ready");

    // What others read from an image recorder is not what will be made there, and no tray holds it.
    launcher.folder.write("cd.bin", std::string(600 * 2352, '\0'));
    launcher.folder.write("cd.cue", "FILE \"cd.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    launcher.insert({.image = launcher.folder.path(u"cd.cue")});
    select(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    EXPECT_TRUE(comesTo(u"mediaStatus.stxt", "New disc image"));
    EXPECT_FALSE(IsWindowVisible(at(u"eject.btn")));
    EXPECT_FALSE(frame().menu().find(menu::kEject)->enabled);

    launcher.insert({.medium = recorder::Medium::dvdPlusR});
    select(kJukebox);
    EXPECT_TRUE(comesTo(u"mediaStatus.stxt", "New disc image"));
    // Whatever the recording before has needed.
    ui(kJukebox).SetPropertyLong(TPLT_UsedKB, 1);
    EXPECT_TRUE(comesTo(u"mediaStatus.stxt", "New CD image"));
    EXPECT_THAT(text(u"mediaInfo.stxt"), HasSubstr("MB free"));
    // One kilobyte is far less than a hundredth of a CD, yet the gauge shows 1 and not 0.
    EXPECT_EQ(gauge(), 1u);
    ui(kJukebox).SetPropertyLong(TPLT_BitbudgetStyle, BBST_Spanning);
    keep("spanning");
}

// The drive was added a moment ago. The texts are compared at once, without waiting for the
// engine, so they have to come from what is known about the recorder and not from a disc.
TEST_F(FullFrame, KnowsWhatARecorderMakesBeforeItHasToldOfItsDisc) {
    const recorder::Unit added = launcher.add({.changesDiscs = true});
    ui().SetPropertyLong(TPLT_BitbudgetStyle, BBST_RecordTime);
    ui().SetPropertyString(TPST_CurrentPath, qv(library::letter, added) + std::u16string(u":\\"));
    EXPECT_EQ(text(u"mediaStatus.stxt"), "New CD image");
    EXPECT_THAT(text(u"mediaInfo.stxt"), HasSubstr("free"));
}

// The drive is locked through the library that programs share for this. As long as no task uses
// the drive, the lock is that of another program: its name is shown and the tray stays shut.
TEST_F(FullFrame, NamesADriveInOtherHandsAndLeavesItsTrayAlone) {
    const HMODULE locks = LoadLibrary(u"Trumbek.dll");
    const auto hold = [&](bool held) {
        return entry<drive_lock::LockUnlockCd>(locks, "LockUnlockCd")(launcher.drivePath()[0], this,
                                                                      u"Player", held);
    };
    ASSERT_TRUE(hold(true));
    EXPECT_TRUE(comesTo(u"mediaInfo.stxt", "In use by Player"));
    EXPECT_EQ(text(u"mediaStatus.stxt"), "");
    view().EjectDrive(launcher.drivePath());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("busy")));

    hold(false);
    EXPECT_TRUE(comesTo(u"mediaInfo.stxt", "depends on"));

    // So the engine of a plug-in holds the drive of its task.
    BSTR owner;
    VARIANT_BOOL free;
    // Now the task has claimed the path itself, so the same lock counts as its own, and the info
    // line must not change to “in use”.
    ui().UsePath(launcher.drivePath(), &owner, &free);
    ASSERT_TRUE(hold(true));
    launcher.desktop.stopClock();
    launcher.desktop.passTime(3000);
    EXPECT_THAT(text(u"mediaInfo.stxt"), HasSubstr("depends on"));
    view().EjectDrive(launcher.drivePath());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("” is using this drive. Finish")));
    {
        // While the task has an open question, the refusal points to that question and no longer
        // asks to finish the work.
        const TaskNews::Asking question(launcher.tasks().news(), kCd, TaskNews::Kind::question);
        view().EjectDrive(launcher.drivePath());
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("is waiting for your answer")));
    }
    hold(false);
    FreeLibrary(locks);
}

// What a drive showed before another task used it may be out of date afterwards. While it is in
// use the line names that task, and after the release the text is back at once.
TEST_F(FullFrame, ForgetsADiscWhileAnotherTaskWorksWithIt) {
    const recorder::Unit real = launcher.add({.passesForReal = true});
    // The index counts from zero, so 1 is the drive that was added after the launcher's own.
    const auto drive = findDrive(*launcher.suite().GetEngine(), LONG{1});
    const std::u16string path = valueOf(drive, &Ostrel::IDriveQv::get_Path).str();
    ui().SetPropertyString(TPST_CurrentPath, path);
    ui().SetPropertyLong(TPLT_BitbudgetStyle, BBST_RecordByte);
    ASSERT_TRUE(comesTo(u"mediaInfo.stxt", "GB free"));

    BSTR owner;
    VARIANT_BOOL free;
    ui(kJukebox).UsePath(path, &owner, &free);
    EXPECT_EQ(text(u"mediaStatus.stxt"), "");
    EXPECT_EQ(text(u"mediaInfo.stxt"), "In use by Rip");
    ui(kJukebox).UnusePaths();
    EXPECT_THAT(text(u"mediaInfo.stxt"), HasSubstr("GB free"));

    // At once, long before the engine looks at the drive.
    ui(kJukebox).UsePath(path, &owner, &free);
    // The disc changes from one with gigabytes free to a CD while the drive is in use. The unit
    // shows whether the old reading was thrown away.
    qv(library::insertDisc, real, recorder::SimulatedDisc{recorder::Medium::cdR});
    ui(kJukebox).UnusePaths();
    EXPECT_THAT(text(u"mediaInfo.stxt"), HasSubstr("MB free"));
}

// A folder that does not exist yet is chosen as the destination. It has a size but no tray, so the
// eject button goes and the info line may use its space. A new drive must not take the place of
// the folder.
TEST_F(FullFrame, AFolderAsDestinationSurvivesANewDrive) {
    const std::u16string folder = launcher.folder.path(u"not yet");
    ui().SetPropertyLong(TPLT_DestSelStyle, DSST_Optical | DSST_Browse);
    ui().SetPropertyString(TPST_FixedPath, folder);
    ui().SetPropertyString(TPST_CurrentPath, folder);
    EXPECT_TRUE(IsWindowVisible(at(u"harddrive.simg")));
    EXPECT_FALSE(IsWindowVisible(at(u"eject.btn")));
    EXPECT_TRUE(comesTo(u"mediaInfo.stxt", "in all"));
    EXPECT_EQ(GetWindowRect(at(u"mediaStatus.stxt")).right,
              GetWindowRect(at(u"mediaInfo.stxt")).right)
        << "nothing stands beside it";
    keep("folder");

    select(kJukebox);
    launcher.add({.passesForReal = true});
    // Two drives are there, but the menu has one entry, since the launcher's own recorder only
    // makes images.
    EXPECT_EQ(frame().menu().find(menu::kEject)->popup.items().size(), 1u);
    select(kCd);
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), folder);
}

// The folder was chosen in one task, so the other must go on showing the recorder, also after the
// last entry of the box has been tried there. Coming back by way of a third task must show the
// folder again.
TEST_F(FullFrame, ADestinationBelongsToItsTask) {
    const std::u16string folder = launcher.folder.path(u"music");
    for (const GUID& task : {kJukebox, kCd})
        ui(task).SetPropertyLong(TPLT_DestSelStyle, DSST_Optical | DSST_Browse);
    ui().SetPropertyString(TPST_FixedPath, folder);
    ui().SetPropertyString(TPST_CurrentPath, folder);

    select(kJukebox);
    EXPECT_EQ(ui(kJukebox).GetString(TPST_CurrentPath), launcher.drivePath());
    // Nobody chooses a folder there.
    SetFocus(at(u"mainSel.cmb"));
    launcher.desktop.tap(VK_END);
    EXPECT_EQ(ui(kJukebox).GetString(TPST_CurrentPath), launcher.drivePath());
    EXPECT_THAT(text(u"mainSel.cmb"), HasSubstr("Recorder"));

    select(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    select(kCd);
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), folder);
    EXPECT_THAT(text(u"mainSel.cmb"), HasSubstr("music"));
}

// Goes through three cases: a plug-in that objects, a task that uses the drive, and no obstacle.
// An objection is silent, because the plug-in is the one to explain it; use by a task is told in a
// box.
TEST_F(FullFrame, EjectsOnlyWhatNoTaskNeeds) {
    launcher.add({.passesForReal = true});
    select(kJukebox);
    const auto drive = findDrive(*launcher.suite().GetEngine(), LONG{1});
    const std::u16string path = valueOf(drive, &Ostrel::IDriveQv::get_Path).str();
    const auto isOpen = [&] {
        return valueOf(drive, &Ostrel::IDriveQv::get_TrayState) == TST_Open;
    };
    const bool wasOpen = isOpen();

    plugin[u"cd"].mayEject = false;
    // The second drive has the second number, although the first has no tray.
    choose(MainMenu::kFirstDrive + 1);
    EXPECT_THAT(plugin.calls, Contains("cd NotifyPreMoveMedia " + toUtf8(path)));
    EXPECT_THAT(boxes.take(), IsEmpty());

    plugin[u"cd"].mayEject = true;
    BSTR owner;
    VARIANT_BOOL ok;
    ui().UsePath(path, &owner, &ok);
    choose(MainMenu::kFirstDrive + 1);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("” is using this drive")));
    EXPECT_EQ(isOpen(), wasOpen);
    // Tasks are told of the end of a movement only if there was one.
    EXPECT_THAT(plugin.calls, Not(Contains(HasSubstr("NotifyPostMoveMedia"))));

    ui().UnusePaths();
    // The tray may start open or closed, so the expected states come from what was found at first.
    // Both passes move it, and each task therefore hears of exactly two movements.
    for (const bool open : {!wasOpen, wasOpen}) {
        choose(MainMenu::kFirstDrive + 1);
        EXPECT_TRUE(waitUntil([&] { return isOpen() == open; }));
    }
    for (const std::string task : {"cd", "jukebox"}) {
        EXPECT_EQ(std::ranges::count(plugin.calls, task + " NotifyPostMoveMedia " + toUtf8(path)),
                  2);
    }
}

// Running

TEST_F(FullFrame, TheBigButtonSaysWhatItDoes) {
    EXPECT_EQ(text(u"action.btn"), "Record");
    select(kJukebox);
    EXPECT_EQ(text(u"action.btn"), "Start");
}

// The plug-in's command waits until `isAwake` is set, so the test can look at the button while the
// command is still under way.
TEST_F(FullFrame, TheBigButtonCanBePressedOnlyWhereThatHasAnEffect) {
    bool isAwake = false;
    plugin[u"cd"].onCommand = [&](CmdType, const VARIANT&) -> LONG {
        return MessageLoop::runUntil([&] { return isAwake; });
    };
    const HWND button = at(u"action.btn");
    ui().SetPropertyBool(TPBT_Running, true);
    EXPECT_FALSE(IsWindowEnabled(button)) << "no pane tells of that work";
    // Comes past the button, as if the click had been made just before it was disabled. The
    // command must be stopped here as well.
    launcher.tasks().beginCommand(CT_Go);
    EXPECT_THAT(plugin[u"cd"].commands, Not(Contains(CT_Go))) << "pressed right before";
    ui().SetPropertyBool(TPBT_Running, false);
    EXPECT_TRUE(IsWindowEnabled(button));

    SetFocus(button);
    launcher.desktop.tap(VK_SPACE);
    launcher.desktop.passTime(100);
    EXPECT_THAT(plugin[u"cd"].commands, Contains(CT_Go));
    EXPECT_FALSE(IsWindowEnabled(button)) << "one press is enough";
    isAwake = true;
    launcher.desktop.passTime(100);
    // The command has returned but no work has begun. The button is ready again and has its focus
    // back, so the keyboard user is not lost.
    EXPECT_TRUE(IsWindowEnabled(button));
    EXPECT_EQ(GetFocus(), button) << "nothing has come of it, and the next key is for it as well";
}

// Three tasks are at work, so the click on the fourth is refused. When one of them ends, the same
// click goes through. The refusal must leave the frame enabled and the focus inside it.
TEST_F(FullFrame, NoMoreThanThreeTasksRunAtOnce) {
    for (const GUID& task : {kJukebox, plugin[u"copy"].id, plugin[u"image"].id}) {
        ui(task).SetPropertyBool(TPBT_Running, true);
    }
    click(u"action.btn");
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("than 3 tasks")));
    EXPECT_THAT(plugin[u"cd"].commands, Not(Contains(CT_Go)));

    ui(kJukebox).SetPropertyBool(TPBT_Running, false);
    click(u"action.btn");
    EXPECT_THAT(plugin[u"cd"].commands, Contains(CT_Go));
    EXPECT_TRUE(IsWindowEnabled(frame()));
    EXPECT_TRUE(IsChild(frame(), GetFocus()));
}

// Both plug-ins wait inside their start command, as for a disk that is slow to wake. Such a task
// counts as at work before it has reported anything itself.
TEST_F(FullFrame, StaysInUseWhileATaskWaitsForADiskBeforeItBegins) {
    bool isAwake = false;
    for (const auto* task : {u"cd", u"jukebox"}) {
        plugin[task].onCommand = [&](CmdType command, const VARIANT&) -> LONG {
            // Other commands return zero at once; only the start waits.
            return command == CT_Go && MessageLoop::runUntil([&] { return isAwake; });
        };
    }
    const auto starts = [&](std::u16string_view task) {
        return std::ranges::count(plugin[task].commands, CT_Go);
    };
    const HWND form = *launcher.tasks().GetTaskWindow(kCd);
    // The second click falls into the wait of the first and must not start the task twice.
    for (int presses = 0; presses < 2; ++presses) click(u"action.btn");
    EXPECT_EQ(starts(u"cd"), 1);
    EXPECT_FALSE(IsWindowEnabled(form)) << "it begins with what its user saw";
    select(kJukebox);
    click(u"action.btn");
    EXPECT_EQ(starts(u"jukebox"), 1) << "it waits for nobody";
    EXPECT_FALSE(closes());
    // The refusal to close names both tasks, although neither has set that it is running.
    EXPECT_THAT(boxes.take(), ElementsAre(testing::AllOf(HasSubstr("Burn"), HasSubstr("Rip"))));

    isAwake = true;
    launcher.desktop.passTime(100);
    EXPECT_TRUE(IsWindowEnabled(form));
    select(kCd);
    click(u"action.btn");
    EXPECT_EQ(starts(u"cd"), 2);
}

// Escape on the progress pane is the same as its Cancel button. The first question is answered
// with No and leaves the run alone, the second with Yes and marks it as aborted.
TEST_F(FullFrame, EscapeStopsARunOnlyAfterAsking) {
    ui().SetPropertyLong(TPLT_BitbudgetStyle, BBST_Custom);
    ui().SetPropertyLong(TPLT_CustomBitbudgetPercent, 30);
    HubProgressPane& pane = ui().progressPane();
    pane.Show(true);
    pane.put_Title(u"Recording");
    pane.put_Status(u"Track 3 of 12");
    // 130 seconds are shown as 2:10.
    pane.put_SecondsRemaining(130);
    pane.put_Percent(40);
    EXPECT_FALSE(IsWindowVisible(at(u"action.btn")) || IsWindowVisible(at(u"mainSel.cmb")));
    EXPECT_EQ(text(u"progressTimeLeft.stxt"), "Track 3 of 12\n2:10 left");
    pane.put_Status(u"Recording");
    // If the status repeats the title, it is left out and the time stands alone.
    EXPECT_EQ(text(u"progressTimeLeft.stxt"), "2:10 left") << "the pane has the headline";
    select(kJukebox);
    EXPECT_FALSE(IsWindowVisible(at(u"progress.pbar")));
    pane.put_Percent(55);
    select(kCd);
    EXPECT_EQ(ProgressBar(at(u"progress.pbar")).pos(), 55);
    EXPECT_EQ(gauge(), 30u) << "the ring is the disc, and the bar the run";
    keep("progress");

    boxes.willPress({IDNO, IDYES});
    launcher.desktop.tap(VK_ESCAPE);
    EXPECT_FALSE(pane.GetBool(progress_prop::kAborted));
    launcher.desktop.tap(VK_ESCAPE);
    EXPECT_TRUE(pane.GetBool(progress_prop::kAborted));
    EXPECT_EQ(boxes.take().size(), 2u);
    const auto* headline = view().FindChildWindow(u"taskProgress.status.stxt", true);
    // The task has yet to notice it.
    pane.put_Title(u"Recording");
    pane.put_SecondsRemaining(120);
    // The task goes on writing to its pane until it notices the abort. Its title and its time must
    // not cover the word that it is stopping, and Cancel cannot be pressed twice.
    EXPECT_EQ(GetWindowText(*headline), u"Stopping");
    EXPECT_EQ(text(u"progressTimeLeft.stxt"), "");
    EXPECT_EQ(text(u"mediaInfo.stxt"), "");
    EXPECT_FALSE(IsWindowEnabled(at(u"actionCancel.btn")));

    pane.Show(false);
    EXPECT_TRUE(IsWindowEnabled(at(u"action.btn")) && IsWindowVisible(at(u"mainSel.cmb")));
}

// The run goes on behind the question until it asks whether a question is open. From then on it is
// waiting, and the headline says so whatever title the task sets. The answer No gives the pane its
// own texts back.
TEST_F(FullFrame, ARunThatComesToItsDiscWaitsForTheAnswerAboutItsStopAndSaysSo) {
    const TaskNews& news = launcher.tasks().news();
    HubProgressPane& pane = ui().progressPane();
    begin(kCd, PSFT_WritesDisc);
    pane.put_Title(u"Recording");
    pane.put_ExtraProgressInfo(u"Track 1 of 12");
    const auto says = [&](std::u16string_view part) {
        return toUtf8(GetWindowText(*view().FindChildWindow(part, true)));
    };
    boxes.will([&](HWND question) {
        EXPECT_EQ(says(u"taskProgress.status.stxt"), "Recording");
        EXPECT_FALSE(news.asks(kCd)) << "it goes on meanwhile";
        VARIANT_BOOL isOpen = false;
        // This call by the task is what turns a question in the background into one that is waited
        // for: asks() is false before it and true after it.
        stopQuestionOf(pane)->get_IsOpen(&isOpen);
        EXPECT_TRUE(isOpen);
        pane.put_Title(u"Recording");
        EXPECT_EQ(says(u"taskProgress.status.stxt"), "Waiting for your answer");
        EXPECT_EQ(says(u"taskProgress.extraStatus.stxt"), "");
        EXPECT_TRUE(news.asks(kCd) && news.hasUnread(kCd));
        keep("stop-question");
        PostMessage(question, WM_COMMAND, IDNO);
    });
    launcher.desktop.tap(VK_ESCAPE);
    EXPECT_EQ(says(u"taskProgress.status.stxt"), "Recording");
    EXPECT_EQ(says(u"taskProgress.extraStatus.stxt"), "Track 1 of 12");
    EXPECT_FALSE(news.asks(kCd));
}

// From the moment the button is down the user may be about to stop the run, so a task that asks is
// told to wait. It stays so through the question and ends with the answer No.
TEST_F(FullFrame, NoDiscIsChangedUnderAPressedCancel) {
    begin(kCd, PSFT_Default);
    const auto mayChangeDisc = [&] {
        VARIANT_BOOL isOpen = false;
        stopQuestionOf(ui().progressPane())->get_IsOpen(&isOpen);
        return !isOpen;
    };
    EXPECT_TRUE(mayChangeDisc());
    // The button has just changed its meaning, and clicks in the first moments are ignored. The
    // pause gets past that.
    launcher.desktop.passTime(2500);
    const RECT button = GetWindowRect(at(u"actionCancel.btn"));
    launcher.desktop.moveMouse({button.right - 20, button.bottom - 10});
    launcher.desktop.press();
    EXPECT_FALSE(mayChangeDisc());
    boxes.will([&](HWND question) {
        EXPECT_FALSE(mayChangeDisc());
        PostMessage(question, WM_COMMAND, IDNO);
    });
    launcher.desktop.release();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Do you want to stop this task?")));
    EXPECT_TRUE(mayChangeDisc());
}

// The big button turns into Cancel and back under the mouse. A click right after the change is
// meant for the old label and must do nothing; 2500 ms later it counts for the new one.
TEST_F(FullFrame, ImpatientClicksOnTheBigButtonStopNothingWithoutAWord) {
    HubProgressPane& adding = ui().progressPane();
    const RECT button = GetWindowRect(at(u"action.btn"));
    const auto clickAgain = [&] {
        // Clicks without looking at what lies there, as somebody does who presses again and again.
        launcher.desktop.clickBlindly({button.left + 20, button.top + 10});
        return boxes.take();
    };
    const auto starts = [&] { return std::ranges::count(plugin[u"cd"].commands, CT_Go); };
    launcher.desktop.moveMouse({button.left + 20, button.top + 10});
    adding.put_Flags(PSFT_FillsProject);
    adding.Show(true);
    EXPECT_THAT(clickAgain(), IsEmpty()) << "it still said Record";
    launcher.desktop.passTime(2500);
    boxes.willPress({IDNO});
    EXPECT_THAT(clickAgain(), ElementsAre(HasSubstr("none of them will be in it")));
    EXPECT_FALSE(adding.GetBool(progress_prop::kAborted));

    adding.Show(false);
    clickAgain();
    EXPECT_EQ(starts(), 0) << "it still said Cancel";
    launcher.desktop.passTime(2500);
    clickAgain();
    EXPECT_EQ(starts(), 1);
}

// A run that cannot be cancelled ignores Escape without a box. One that can be cancelled asks, and
// an Enter that follows at once hits the default button, which must be the one that lets the run
// go on.
TEST_F(FullFrame, NeitherEscapeNorAHastyEnterStopsARunThatShouldGoOn) {
    HubProgressPane& pane = ui().progressPane();
    pane.put_Flags(PSFT_DisableCancel);
    pane.Show(true);
    launcher.desktop.tap(VK_ESCAPE);
    EXPECT_THAT(boxes.take(), IsEmpty());

    pane.put_Flags({});
    boxes.will([](HWND) { PostMessage(GetFocus(), WM_KEYDOWN, VK_RETURN); });
    launcher.desktop.tap(VK_ESCAPE);
    EXPECT_EQ(boxes.take().size(), 1u);
    EXPECT_FALSE(pane.GetBool(progress_prop::kAborted));
}

// Selecting a task normally shows and enables its window. Under a modal box the frame must stay
// disabled until the box has closed.
TEST_F(FullFrame, StaysDisabledWhenATaskComesForwardBehindADialog) {
    boxes.will([&](HWND box) {
        select(kJukebox);
        EXPECT_FALSE(IsWindowEnabled(frame()));
        PostMessage(box, WM_CLOSE);
    });
    choose(menu::kAbout);
    EXPECT_EQ(boxes.take().size(), 1u);
    EXPECT_TRUE(IsWindowEnabled(frame()));
}

// The error belongs to a task that is not shown, and the window is minimised. The taskbar entry
// may call for attention, but the window must not jump up.
TEST_F(FullFrame, AnErrorInAnotherTaskCallsForTheUser) {
    select(kJukebox);
    ShowWindow(frame(), Show::minimize);
    ui().errorPane().Show(true);
    EXPECT_TRUE(IsIconic(frame()));
    EXPECT_EQ(launcher.desktop.callingWindow(), frame());
}

// While the engine is busy, the guard answers at once and shows its box a little later, since the
// system waits for the answer. That is why some time passes before the boxes are read.
TEST_F(FullFrame, RefusesLogOffSleepAndCloseWhileTheEngineIsBusy) {
    // Has the top one of 32 bits set, the flag by which Windows marks a log-off. Without it the
    // same question is granted even while the engine is busy.
    constexpr LPARAM kLogOff = INT32_MIN;
    EXPECT_TRUE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff));
    launcher.suite().GetEngine()->put_TaskBusy(true);

    EXPECT_TRUE(SendMessage(frame(), WM_QUERYENDSESSION));
    EXPECT_FALSE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff));
    launcher.desktop.passTime(150);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("log out")));
    // A system that keeps asking is refused without a word.
    EXPECT_FALSE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff | 0x40000000));
    launcher.desktop.passTime(150);
    EXPECT_THAT(boxes.take(), ElementsAre());

    // The refusal of sleep is told after more than half a second, so the test waits longer than
    // for the log-off.
    EXPECT_EQ(SendMessage(frame(), WM_POWERBROADCAST), BROADCAST_QUERY_DENY);
    launcher.desktop.passTime(550);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("awake")));

    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("cannot close")));
    launcher.suite().GetEngine()->put_TaskBusy(false);

    // A system that waits no longer cuts off all but a disc that would be spoiled.
    const auto isCutOff = [&] {
        return SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff | 0x40000001) != 0;
    };
    ui().SetPropertyBool(TPBT_Running, true);
    EXPECT_TRUE(isCutOff());
    // The same run now writes a disc, and that alone turns the answer round.
    ui().progressPane().put_Flags(PSFT_WritesDisc);
    EXPECT_FALSE(isCutOff());
    ui().progressPane().Show(false);
    ui().SetPropertyBool(TPBT_Running, false);
    SendMessage(frame(), WM_ENDSESSION, false);

    // In the end the plug-in itself objects to the closing, by way of the task manager. Without
    // its objection the program closes without a question.
    plugin[u"cd"].mayClose = false;
    EXPECT_FALSE(closes());
    plugin[u"cd"].mayClose = true;
    EXPECT_TRUE(closes());
}

// Takes one run through the kinds of work. What cannot be cancelled forbids the closing, a disc
// being recorded needs a yes, and work that comes back by itself is stopped without a question.
TEST_F(FullFrame, ClosingStopsWorkAsItsCancelButtonWould) {
    run(kJukebox, PSFT_ComesBack);
    run(kCd, PSFT_DisableCancel);
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("is at work:\n\nBurn\n\n")));

    boxes.will([&](HWND refusal) {
        // That is true no longer, and the refusal goes by itself.
        ui(kCd).progressPane().put_Flags(PSFT_ComesBack);
        // The flags change behind the box. The empty message wakes the box's loop, so that it
        // looks again and finds its reason gone.
        PostMessage(refusal, WM_NULL);
    });
    EXPECT_FALSE(closes());
    boxes.take();

    select(kJukebox);
    ui(kCd).progressPane().put_Flags(PSFT_WritesDisc);
    boxes.will([&](HWND question) {
        EXPECT_TRUE(launcher.tasks().IsCurrentTask(kCd)) << "it asks about “this task”";
        PostMessage(question, WM_COMMAND, IDNO);
    });
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("A disc that is being recorded")));
    // A refusal must leave both runs alone, also the one that would not have needed a question.
    EXPECT_TRUE(runs(kCd) && runs(kJukebox));

    boxes.willPress({IDYES});
    EXPECT_TRUE(closes());
    EXPECT_EQ(boxes.take().size(), 1u) << "where nothing is lost, nobody is asked";
}

// A run that has not begun is lost if the program ends, so it needs a question both at a close and
// at a log-off. When the system insists, it is let go, because the next start tells of it.
TEST_F(FullFrame, WhatHasNotBegunEndsOnlyWithAWordToWhoHasAskedForIt) {
    constexpr LPARAM kLogOff = INT32_MIN;
    const auto asks = ElementsAre(HasSubstr("“Burn” is still waiting and has not begun."));
    // What it waits for shows a moment after its click.
    ui(kCd).SetPropertyBool(TPBT_Running, true);
    MessageWindow clock;
    // The task is at work at first without any flags and says what it is only 300 ms later. The
    // closing has to wait that long to ask the right question.
    clock.later(300, [&] { run(kCd, PSFT_HasNotBegun); });
    boxes.willPress({IDNO, IDNO});
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), asks);

    EXPECT_FALSE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff));
    launcher.desktop.passTime(150);
    EXPECT_THAT(boxes.take(), asks) << "nothing is at work that would refuse";
    SendMessage(frame(), WM_ENDSESSION, false);
    EXPECT_TRUE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff | 0x40000000))
        << "the next start tells of it";
    SendMessage(frame(), WM_ENDSESSION, false);

    // That is about its Cancel button alone.
    run(kJukebox, PSFT_DontShowCancelPrompt);
    // The first yes is about the waiting task, the no about the other one. The waiting task must
    // still be there, because such work is given up only when the program really ends.
    boxes.willPress({IDYES, IDNO});
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("has not begun"),
                                          AllOf(HasSubstr("Do you want to stop this task?"),
                                                HasSubstr("Mavelin can close only once"))));
    EXPECT_TRUE(runs(kCd)) << "it ends only with the program";
}

// The project question comes before the questions about stopping. As long as it is open, the run
// in the background may go on and change its disc, and a cancel must leave it untouched.
TEST_F(FullFrame, NothingEndsBeforeAllHaveAgreedToClose) {
    haveChangedProject();
    run(kJukebox, PSFT_ComesBack);
    const auto mayChangeDisc = [&] {
        VARIANT_BOOL isDeciding = false;
        stopQuestionOf(ui(kJukebox).progressPane())->get_IsOpen(&isDeciding);
        return !isDeciding;
    };
    boxes.will([&](HWND question) {
        EXPECT_TRUE(mayChangeDisc()) << "its user may leave that question open over night";
        PostMessage(question, WM_COMMAND, IDCANCEL);
    });
    EXPECT_FALSE(closes());
    EXPECT_TRUE(runs(kJukebox));

    // That comes while its user thinks about the project.
    boxes.will([&](HWND question) {
        // The run becomes one that writes a disc while the project question is open. The question
        // about stopping is chosen after that, so it must be about the disc.
        ui(kJukebox).progressPane().put_Flags(PSFT_WritesDisc);
        PostMessage(question, WM_COMMAND, IDNO);
    });
    boxes.willPress({IDNO});
    // Throws away the texts that have been read so far, so that the next comparison sees only the
    // new ones.
    boxes.take();
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("save your changes"),
                                          HasSubstr("A disc that is being recorded")));
    EXPECT_TRUE(runs(kJukebox));

    boxes.willPress({IDNO, IDYES});
    EXPECT_TRUE(closes());
    EXPECT_EQ(boxes.take().size(), 2u);
}

// Three attempts with the same two runs. At first one cannot be stopped, and the project is not
// even mentioned. Then the project question is cancelled, and nothing is stopped. At last all is
// agreed, and the stopped run has its say before the end.
TEST_F(FullFrame, ClosingAsksAboutProjectsOnlyWhenNothingForbidsIt) {
    haveChangedProject();
    const std::string saves = "save your changes";
    run(kCd, PSFT_WritesDisc, u"The disc is incomplete.");
    run(kJukebox, PSFT_DisableCancel);
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("It cannot be stopped now.")));

    // Nothing is stopped yet for whoever stays after all.
    ui(kJukebox).progressPane().put_Flags(PSFT_ComesBack);
    boxes.willPress({IDCANCEL});
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr(saves)));
    EXPECT_TRUE(runs(kCd));

    boxes.willPress({IDNO, IDYES});
    EXPECT_TRUE(closes());
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr(saves), HasSubstr("A disc that is being recorded"),
                            "The disc is incomplete."));
}

// Each row starts two runs, answers the questions and states which run is left after a closing
// that was called off. In the second row the recording is stopped by the Yes and stays stopped,
// although the No to the other keeps the program open. In the fourth the Yes to the waiting task
// has no effect, since that would end only with the program.
TEST_F(FullFrame, AStopIsCarriedOutWhateverBecomesOfTheClosing) {
    const std::string waits = "has not begun";
    const std::string works = "Do you want to stop this task?";
    const std::string records = "A disc that is being recorded";
    const std::string adds = "Files are still being added to the project.";
    const struct {
        LONG cd, jukebox;
        std::vector<int> answers;
        std::vector<std::string> questions;
        bool leavesCd, leavesJukebox;
    } cases[] = {
        {PSFT_Default, PSFT_WritesDisc, {IDNO}, {records}, true, true},
        {PSFT_Default, PSFT_WritesDisc, {IDYES, IDNO}, {records, works}, true, false},
        {PSFT_Default, PSFT_HasNotBegun, {IDNO}, {waits}, true, true},
        {PSFT_WritesDisc, PSFT_HasNotBegun, {IDYES, IDNO}, {waits, records}, true, true},
        {PSFT_FillsProject, PSFT_ComesBack, {IDNO}, {adds}, true, true},
    };
    for (const auto& each : cases) {
        run(kCd, static_cast<ProgressScreenFlagType>(each.cd));
        run(kJukebox, static_cast<ProgressScreenFlagType>(each.jukebox));
        // One answer for each question, in the order in which they come: waiting work first, then
        // a recording, then other work.
        for (const int answer : each.answers) boxes.willPress({answer});
        EXPECT_FALSE(closes());
        const std::vector<std::string> asked = boxes.take();
        ASSERT_EQ(asked.size(), each.questions.size());
        for (std::size_t i = 0; i < asked.size(); ++i)
            EXPECT_THAT(asked[i], HasSubstr(each.questions[i]));
        EXPECT_EQ(runs(kCd), each.leavesCd);
        EXPECT_EQ(runs(kJukebox), each.leavesJukebox);
        // Ends what the row has left and gives it a second to notice, so that the next row starts
        // with both tasks free.
        for (const GUID& task : {kCd, kJukebox}) {
            if (runs(task)) ui(task).progressPane().abort();
        }
        launcher.desktop.passTime(1000);
    }

    // The first may have come to its end, and have something to say, behind the second question.
    run(kCd, PSFT_WritesDisc, u"The disc is incomplete.");
    run(kJukebox, PSFT_Default);
    // The first stop is carried out at once, so its task can end while the second question is
    // open. Its last word must wait until that is answered and is not lost.
    boxes.willPress({IDYES});
    boxes.will([&](HWND question) {
        launcher.desktop.passTime(1000);
        PostMessage(question, WM_COMMAND, IDYES);
    });
    EXPECT_TRUE(closes());
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr(records), HasSubstr(works), "The disc is incomplete."));
}

// Two tasks in the background have a question. The one at work holds up the closing, and the user
// is led to it; the other does not work and goes on waiting. When the program really ends, that
// question is withdrawn and its caller gets an error.
TEST_F(FullFrame, AQuestionInTheMiddleOfWorkEndsNobodyWhoWaits) {
    const GUID copy = plugin[u"copy"].id;
    run(kJukebox, PSFT_ComesBack);
    std::vector<HRESULT> asked;
    const auto ask = [&](const GUID& task) {
        runOnOwnStack([&asked, task] {
            LONG button = 0;
            asked.push_back(
                makeObject<HubCommonDlg>(task)->ShowMsgBox(u"Leave out?", MB_YESNO, &button));
        });
    };
    ui(copy).SetPropertyBool(TPBT_Running, true);
    ask(copy);
    ask(plugin[u"image"].id);
    EXPECT_FALSE(closes());
    launcher.desktop.passTime(1000);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Copy” has something to ask"), "Leave out?"));
    EXPECT_THAT(asked, ElementsAre(S_OK));
    EXPECT_TRUE(runs(kJukebox));

    ui(copy).SetPropertyBool(TPBT_Running, false);
    haveChangedProject();
    boxes.willPress({IDCANCEL});
    EXPECT_FALSE(closes());
    // The closing is called off over a project, so the waiting question must be left as it was:
    // still only one caller has its answer.
    EXPECT_THAT(asked, ElementsAre(S_OK)) << "the other still waits";
    boxes.willPress({IDNO});
    EXPECT_TRUE(closes());
    EXPECT_THAT(asked, ElementsAre(S_OK, E_FAIL));
}

// The next start

/// One that ends in the middle of its work.
struct Session : FullFrame {
    // The empty body makes the fixture a complete class, so that a test can create launchers
    // itself, one after another. The declarations below open its protected members for that.
    void TestBody() override {}

    using FullFrame::begin;
    using FullFrame::boxes;
    using FullFrame::closes;
    using FullFrame::frame;
    using FullFrame::haveChangedProject;
    using FullFrame::kJukebox;
    using FullFrame::launcher;
    using FullFrame::run;
    using FullFrame::ui;
};

// The first two cut the work off without an answer from the user; in the last two the user agrees
// to the stop.
enum class End { logOff, crash, stop, stopAfterDontSave };

/// How far a task has come with what somebody has asked it for, and what is said of that by the
/// next start, unless they have stopped it themselves.
struct Asked {
    // Without a value the task does not run at all and has only its properties set. `cutOff` is
    // what the next start tells after a log-off or a crash, `stopped` after the user's own stop.
    std::optional<LONG> run;
    std::u16string name;
    std::u16string stillToDo;
    std::u16string comesAgain;
    std::u16string doneAgain;
    std::vector<std::string> cutOff;
    std::vector<std::string> stopped{};
};

// A crash needs no step of its own: the session is simply destroyed, and toldAfter() undoes what
// that tidies up. The log-off insists, so it is granted without a question.
void end(Session& session, End how) {
    constexpr LPARAM kInsists = INT32_MIN | 0x40000001;
    switch (how) {
        case End::logOff:
            EXPECT_TRUE(SendMessage(session.frame(), WM_QUERYENDSESSION, 0, kInsists));
            SendMessage(session.frame(), WM_ENDSESSION, true);
            break;
        case End::crash:
            break;
        case End::stopAfterDontSave:
            session.haveChangedProject();
            session.boxes.willPressWhenever("save your changes", IDNO);
            [[fallthrough]];
        case End::stop:
            session.boxes.willPress({IDYES});
            EXPECT_TRUE(session.closes());
    }
}

/// Each piece of news that the start after that has.
std::vector<std::string> toldAfter(const std::function<void(Session&)>& work, End how) {
    const std::u16string kept = joinPath(GetAppDataFolder(), u"Untold news");
    std::optional<std::u16string> left;
    {
        Session session;
        work(session);
        // Gives the news two seconds to be written, and the next line waits for the disk.
        // Otherwise the file could be read too early.
        session.launcher.desktop.passTime(2000);
        session.launcher.tasks().untoldNews().awaitDisk();
        left = readKeptText(kept);
        end(session, how);
    }
    // Nobody tidies up after a crash.
    const bool isAsLeft = how != End::crash || keepText(kept, left.value_or(u""));
    EXPECT_TRUE(isAsLeft);
    // Made before the launcher, because the box comes up while that starts.
    BoxReader reader;
    const Session next;
    const std::vector<std::string> boxes = reader.take();
    if (boxes.empty()) return {};
    std::vector<std::string> news;
    const std::u16string text = fromUtf8(boxes.front());
    for (const auto each : split(text, u"\n")) news.push_back(toUtf8(each));
    // The first line is the heading of the box; each of the others is one piece of news.
    news.erase(news.begin());
    return news;
}

// A run that is cut off needs nothing but its marks. One that is stopped must react to the abort,
// or the closing would wait for it for ever, so it uses run().
std::vector<std::string> toldAfter(const Asked& asked, End how) {
    const auto begin = [&](Session& session) {
        HubTaskUI& task = session.ui(session.kJukebox);
        task.SetPropertyString(kWorkName, asked.name);
        task.SetPropertyString(kStillToDo, asked.stillToDo);
        task.SetPropertyString(kComesAgain, asked.comesAgain);
        task.SetPropertyString(kDoneAgain, asked.doneAgain);
        const bool isCutOff = how == End::logOff || how == End::crash;
        const auto flags = static_cast<ProgressScreenFlagType>(asked.run.value_or(0));
        if (asked.run && isCutOff) session.begin(session.kJukebox, flags);
        if (asked.run && !isCutOff) session.run(session.kJukebox, flags);
    };
    return toldAfter(begin, how);
}

// Each of the eight cases goes through four ways to end, with two launchers each, which makes 64
// starts. What comes back or is done again by itself is not told. Names in `comesAgain` are told
// as still due, and a waiting run of the same name is not told a second time.
TEST(NextStart, TellsWhatWasAskedForAndDidNotHappen) {
    const std::string waited = ": This was still waiting and has not been done. Start it again.";
    const std::string due = ": This is still due. Open the task to make up for it.";
    const std::string worked = ": This was still at work and has been stopped.";
    const Asked cases[] = {
        {.run = PSFT_HasNotBegun, .cutOff = {"Rip" + waited}},
        {.run = PSFT_Default, .name = u"Night", .cutOff = {"Rip (Night)" + worked}},
        {.run = PSFT_ComesBack, .name = u"Night"},
        {.run = PSFT_KeepsFinished, .name = u"Night", .doneAgain = u"Night"},
        {.run = PSFT_FillsProject,
         .cutOff = {"Rip: Files were still being added to the project. Add again what is "
                    "missing."}},
        {.stillToDo = u"Day", .cutOff = {"Rip (Day)" + waited}, .stopped = {"Rip (Day)" + waited}},
        {.run = PSFT_Default,
         .name = u"Night",
         .stillToDo = u"Day\nWeek",
         .cutOff = {"Rip (Night)" + worked, "Rip (Day)" + waited, "Rip (Week)" + waited},
         .stopped = {"Rip (Day)" + waited, "Rip (Week)" + waited}},
        {.run = PSFT_HasNotBegun,
         .name = u"Night",
         .comesAgain = u"Night\nDay",
         .cutOff = {"Rip (Night)" + due, "Rip (Day)" + due},
         .stopped = {"Rip (Night)" + due, "Rip (Day)" + due}},
    };
    for (const Asked& asked : cases) {
        for (const End cut : {End::logOff, End::crash})
            EXPECT_EQ(toldAfter(asked, cut), asked.cutOff) << &asked - cases;
        // A project that is given up on the way must make no difference to the news.
        for (const End stop : {End::stop, End::stopAfterDontSave})
            EXPECT_EQ(toldAfter(asked, stop), asked.stopped) << &asked - cases;
    }
}

// The run has the same name as the work that is due, and yet both lines must appear: that it is
// made up for later does not repair the disc.
TEST(NextStart, TellsOfASpoiledDiscAlsoIfWhatWasRecordedComesAgain) {
    const Asked backup{.run = PSFT_WritesDisc, .name = u"Night", .comesAgain = u"Night"};
    EXPECT_THAT(
        toldAfter(backup, End::crash),
        ElementsAre("Rip (Night): This was still at work and has been stopped. Its disc may "
                    "be unusable, unless it is rewritable.",
                    HasSubstr("(Night): This is still due")));
}

// A success is dropped only if the user closes the program while its mark is on the screen. After
// a log-off or a crash they may not have seen it.
TEST(NextStart, TellsOfASuccessUnlessItsUserHasClosedTheProgramOverItsMark) {
    const auto succeed = [](Session& session) {
        HubTaskUI& rip = session.ui(session.kJukebox);
        rip.completePane().put_Text(u"The tracks are saved.");
        rip.completePane().Show(true);
        rip.progressPane().Show(false);
        rip.SetPropertyBool(TPBT_Running, false);
    };
    const auto isTold = ElementsAre("Rip: The tracks are saved.");
    EXPECT_THAT(toldAfter(succeed, End::stop), IsEmpty());
    EXPECT_THAT(toldAfter(succeed, End::logOff), isTold);
    EXPECT_THAT(toldAfter(succeed, End::crash), isTold);

    // Here the work succeeds after the close was requested, behind the question whether to stop
    // it. The user chose to close before there was a mark, so the news must survive. The empty
    // message lets the question see that it is over.
    const auto succeedBehindTheQuestion = [&](Session& session) {
        session.begin(session.kJukebox, PSFT_MakesImage);
        session.boxes.will([&](HWND question) {
            succeed(session);
            PostMessage(question, WM_NULL);
        });
    };
    EXPECT_THAT(toldAfter(succeedBehindTheQuestion, End::stop), isTold);

    // The log-off is refused because of the project and the session goes on. That was no choice to
    // pass over the mark, so a later crash must still leave the news.
    const auto logOffWithAChangedProject = [&](Session& session) {
        constexpr LPARAM kLogOff = INT32_MIN;
        succeed(session);
        session.haveChangedProject();
        session.boxes.willPress({IDNO});
        EXPECT_FALSE(SendMessage(session.frame(), WM_QUERYENDSESSION, 0, kLogOff));
        SendMessage(session.frame(), WM_ENDSESSION, false);
    };
    EXPECT_THAT(toldAfter(logOffWithAChangedProject, End::crash), isTold);
}

// Projects

TEST_F(FullFrame, ASavedProjectComesBackThroughTheMenu) {
    EXPECT_FALSE(frame().menu().find(menu::kSave)->enabled);
    const std::u16string path = haveChangedProject(u"mix.TOVAN");
    launcher.desktop.tap('S', {VK_CONTROL});
    const std::u16string saved = launcher.folder.path(u"mix.zembo");
    // The file has a header of 8 bytes, the 16 bytes of the task's GUID and then the plug-in's
    // three bytes “abc”.
    EXPECT_EQ(readFile(saved).value().size(), 24u + 3);
    EXPECT_FALSE(readFile(path));

    plugin[u"cd"].project.clear();
    ui().SetPropertyBool(TPBT_Modified, false);
    select(kJukebox);
    choose(MainMenu::kFirstRecent);
    EXPECT_TRUE(launcher.tasks().IsCurrentTask(kCd));
    EXPECT_EQ(plugin[u"cd"].project, "abc");

    // Four attempts fail for different reasons: the task is at work, the file is empty, and twice
    // the file is gone. Each must give its own message.
    ui().SetPropertyBool(TPBT_Running, true);
    EXPECT_FALSE(frame().projects().OpenFile(saved, false));
    ASSERT_TRUE(replaceFile(saved, {}));
    EXPECT_FALSE(frame().projects().OpenFile(saved, false));
    ASSERT_TRUE(DeleteFile(saved));
    choose(MainMenu::kFirstRecent);
    EXPECT_FALSE(frame().projects().openArgument(saved));
    EXPECT_THAT(
        boxes.take(),
        ElementsAre(StartsWith("“mix.zembo” cannot be opened while"),
                    HasSubstr("“mix.zembo”: it is not a project, or it is damaged"),
                    HasSubstr("mix.zembo” was not found"), HasSubstr("mix.zembo” was not found")));
}

// A project is recognised by its content, so a copy opens under a foreign extension or without
// one. Saving then writes to the same name and does not add the usual type. One byte more in the
// work makes the file one byte longer.
TEST_F(FullFrame, KnowsAProjectUnderAnyName) {
    haveChangedProject(u"mix.zembo");
    choose(menu::kSave);
    const auto mix = launcher.folder.host() / "mix.zembo";
    for (const char16_t* name : {u"mix.zembo.bak", u"My mix"}) {
        const std::u16string path = launcher.folder.path(name);
        std::filesystem::copy(mix, toHostPath(path));
        plugin[u"cd"].project.clear();
        EXPECT_TRUE(frame().projects().OpenFile(path, true));
        EXPECT_EQ(plugin[u"cd"].project, "abc");
        plugin[u"cd"].project = "abcd";
        ui().SetPropertyBool(TPBT_Modified, true);
        choose(menu::kSave);
        EXPECT_EQ(readFile(path).value().size(), 24u + 4);
        EXPECT_FALSE(ui().hasUnsavedProject());
    }
    EXPECT_THAT(boxes.take(), testing::IsEmpty());
}

// Another task is selected before each command. The question must bring the changed task to the
// front, so that the user sees what it is about, and cancelling must stop the command.
TEST_F(FullFrame, AsksAboutWorkWhileThatIsOnTheScreen) {
    haveChangedProject();
    choose(menu::kSave);
    const std::u16string other = launcher.folder.path(u"other.zembo");
    std::filesystem::copy(launcher.folder.host() / "mix.zembo", toHostPath(other));
    const auto asks = [&](const std::function<void()>& command) {
        select(kJukebox);
        ui().SetPropertyBool(TPBT_Modified, true);
        boxes.will([&](HWND box) {
            EXPECT_TRUE(launcher.tasks().IsCurrentTask(kCd));
            PostMessage(box, WM_COMMAND, IDCANCEL);
        });
        command();
        const auto asked = boxes.take();
        return asked.size() == 1 ? asked.front() : "";
    };
    EXPECT_EQ(asks([&] { frame().projects().OpenFile(other, false); }),
              "“other.zembo” is about to be opened in place of “mix.zembo”.\n\n"
              "Do you want to save your changes to the project “mix.zembo”?");
    EXPECT_THAT(asks([&] { EXPECT_FALSE(closes()); }), HasSubstr("the project “mix.zembo”"));
    // Without the save menu the task has no project file to speak of, so the question names the
    // task and not a file.
    ui().SetPropertyBool(TPBT_EnableSaveMenu, false);
    EXPECT_THAT(asks([&] { choose(MainMenu::kFirstTask); }), HasSubstr("in this task"));
}

// The question before opening can save into the very file that is to be opened. It must then be
// read after the save, or the older content would come back and the new work would be lost.
TEST_F(FullFrame, OpeningReadsWhatTheQuestionBeforeItHasSaved) {
    const std::u16string real = haveChangedProject(u"real.zembo");
    choose(menu::kSave);
    // Reached through the link, the file is the same under another path, so comparing the paths is
    // not enough.
    std::filesystem::create_symlink("real.zembo", launcher.folder.host() / "link.zembo");
    const std::u16string link = launcher.folder.path(u"link.zembo");

    const auto opensItsOwnWork = [&](const std::string& work, std::u16string_view path) {
        plugin[u"cd"].project = work;
        ui().SetPropertyBool(TPBT_Modified, true);
        boxes.willPress({IDYES});
        EXPECT_TRUE(frame().projects().OpenFile(path, false));
        EXPECT_EQ(plugin[u"cd"].project, work);
        EXPECT_FALSE(ui().hasUnsavedProject());
    };
    opensItsOwnWork("one", real);
    opensItsOwnWork("two", link);
    opensItsOwnWork("three", real);

    // An imported one, and one without a file, are saved over the one that is being opened.
    launcher.tasks().setProject(kCd, Project::openedFrom(launcher.folder.path(u"real.qvj")));
    plugin[u"cd"].project = "four";
    ui().SetPropertyBool(TPBT_Modified, true);
    // The first Yes saves the work. The second lets it replace real.zembo, the name that an
    // imported real.qvj is saved under.
    boxes.willPress({IDYES, IDYES});
    EXPECT_TRUE(frame().projects().OpenFile(link, false));
    EXPECT_EQ(plugin[u"cd"].project, "four");
    launcher.tasks().setProject(kCd, {});
    plugin[u"cd"].project = "five";
    ui().SetPropertyBool(TPBT_Modified, true);
    boxes.willPress({IDYES});
    // This project has no file yet, so the save dialog comes between the two answers.
    willName(real);
    boxes.willPress({IDYES});
    EXPECT_TRUE(frame().projects().OpenFile(link, false));
    EXPECT_EQ(plugin[u"cd"].project, "five");
    EXPECT_THAT(GetSuite().recentProjects().GetList(), ElementsAre(real)) << "one file, one entry";
}

// The proposed name has the own type, whether it comes from an imported file or from the name of
// the task. A typed name with another extension gets the own type added behind it, as in
// mix.txt.zembo.
TEST_F(FullFrame, SaveAsProposesAndAddsTheOwnTypeAndAsksBeforeItReplaces) {
    haveChangedProject(u"mix.qvj");
    launcher.folder.write("taken.zembo", "old");
    boxes.will([](HWND dialog) {
        EXPECT_EQ(GetWindowText(GetFocus()), u"mix.zembo");
        PostMessage(dialog, WM_COMMAND, IDCANCEL);
    });
    choose(menu::kSaveAs);
    launcher.tasks().setProject(kCd, {});
    boxes.will([&](HWND dialog) {
        EXPECT_EQ(GetWindowText(GetFocus()),
                  launcher.tasks().GetFullTaskElement(kCd)->displayName + u".zembo");
        PostMessage(dialog, WM_COMMAND, IDCANCEL);
    });
    choose(menu::kSaveAs);
    // The first name is taken and the answer is No, so the dialog comes again. The second name has
    // no folder and lands in the one chosen before.
    willName(launcher.folder.path(u"taken.zembo"));
    boxes.willPress({IDNO});
    // The folder is still the one that was chosen.
    willName(u"mix.txt");
    choose(menu::kSaveAs);

    EXPECT_EQ(launcher.folder.read("taken.zembo"), "old");
    const std::string header("\x00\xBB\x00\xBB\x01\x00\x00\x00", 8);
    // The raw bytes of the GUID follow the header, which gives a file of 8 + 16 + 3 bytes.
    const std::string task(reinterpret_cast<const char*>(&kCd), sizeof kCd);
    EXPECT_EQ(launcher.folder.read("mix.txt.zembo"), header + task + "abc");
}

// A second start hands its file over only when the first program is free, and waits until then.
// Two things keep it waiting: the frame is marked as busy, or the task is still loading another
// project.
TEST_F(FullFrame, TakesAProjectFromASecondStartOnceItIsFree) {
    const std::u16string path = haveChangedProject();
    choose(menu::kSave);
    ui().SetPropertyBool(TPBT_Modified, false);
    plugin[u"cd"].project.clear();
    LaterStart first(path);
    {
        const TovanMainFrame::Busy outer(frame());
        { const TovanMainFrame::Busy inner(frame()); }
        EXPECT_TRUE(first.waits());
        EXPECT_EQ(plugin[u"cd"].project, "");
    }
    EXPECT_EQ(first.outcome(), SingleInstance::Outcome::handedOver);
    EXPECT_EQ(plugin[u"cd"].project, "abc");

    plugin[u"cd"].project.clear();
    ui().SetPropertyBool(kIsOpeningProject, true);
    MessageWindow later;
    // The check inside shows that nothing was loaded before the task was free again, 300 ms later.
    later.later(300, [&] {
        EXPECT_EQ(plugin[u"cd"].project, "") << "It is still loading another one.";
        ui().SetPropertyBool(kIsOpeningProject, false);
    });
    LaterStart second(path);
    EXPECT_EQ(second.outcome(), SingleInstance::Outcome::handedOver);
    EXPECT_EQ(plugin[u"cd"].project, "abc");
}

// Only the task that the file belongs to matters. A sleeping one beside it delays nothing. If the
// task itself sleeps, the file is refused with a message and not kept, because nobody expects it
// to open much later.
TEST_F(FullFrame, AFileFromASecondStartWaitsForNoSleepingDiskOfATask) {
    const std::u16string path = haveChangedProject();
    choose(menu::kSave);
    ui().SetPropertyBool(TPBT_Modified, false);
    plugin[u"cd"].project.clear();
    const auto sleeps = [&](const GUID& task, bool isAsleep) {
        for (const auto each : {TPBT_LockTaskUI, TPBT_Running, kIsOpeningProject})
            ui(task).SetPropertyBool(each, isAsleep);
    };

    sleeps(kJukebox, true);
    EXPECT_EQ(LaterStart(path).outcome(), SingleInstance::Outcome::handedOver);
    EXPECT_EQ(plugin[u"cd"].project, "abc") << "Another task is none of its business.";

    plugin[u"cd"].project.clear();
    sleeps(kCd, true);
    boxes.willPress({IDOK});
    EXPECT_EQ(LaterStart(path).outcome(), SingleInstance::Outcome::handedOver);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("cannot be opened while “Burn” is running")));
    sleeps(kCd, false);
    launcher.desktop.passTime(1000);
    EXPECT_EQ(plugin[u"cd"].project, "") << "It was told that it has to come again.";
}

// The file arrives while a dialog is open and has to wait. By the time the dialog closes, the user
// may be busy with something else, so the program asks before it opens the file. Cancel is tried
// first, so the project is still empty when OK follows.
TEST_F(FullFrame, AFileThatADialogHasKeptBackAsksBeforeItReplacesAnything) {
    const std::u16string path = haveChangedProject();
    choose(menu::kSave);
    ui().SetPropertyBool(TPBT_Modified, false);
    plugin[u"cd"].project.clear();
    for (const int answer : {IDCANCEL, IDOK}) {
        std::optional<LaterStart> later;
        boxes.will([&](HWND dialog) {
            EXPECT_TRUE(later.emplace(path).waits());
            PostMessage(dialog, WM_COMMAND, IDOK);
        });
        boxes.willPress({answer});
        ShowAppMessageBox(u"Something else is chosen here.");
        EXPECT_EQ(later->outcome(), SingleInstance::Outcome::handedOver);
        EXPECT_THAT(boxes.take().back(), HasSubstr("“mix.zembo” is still waiting to be opened"));
        EXPECT_EQ(plugin[u"cd"].project, answer == IDOK ? "abc" : "");
    }
}

// Both starts wait while the frame is busy. The file that is open in the end must be the second
// one, as it is opened after the first and takes its place.
TEST_F(FullFrame, TakesProjectsInTheOrderOfTheirStarts) {
    const std::u16string paths[] = {haveChangedProject(u"a.zembo"),
                                    launcher.folder.path(u"b.zembo")};
    choose(menu::kSave);
    std::filesystem::copy(toHostPath(paths[0]), toHostPath(paths[1]));
    std::optional<LaterStart> starts[2];
    {
        const TovanMainFrame::Busy busy(frame());
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(starts[i].emplace(paths[i]).waits());
    }
    for (auto& start : starts) EXPECT_EQ(start->outcome(), SingleInstance::Outcome::handedOver);
    EXPECT_EQ(ui().project().file(), paths[1]);
}

// Three failures must keep the program open: a cancelled question, a plug-in that does not save,
// and a folder that does not exist. The last attempt can save, and the file is really there after
// the end.
TEST_F(FullFrame, WorkThatCouldNotBeSavedStopsTheCloseAndANewProject) {
    const std::u16string path = haveChangedProject();
    boxes.willPress({IDCANCEL});
    EXPECT_FALSE(closes());

    plugin[u"cd"].saves = false;
    boxes.willPress({IDYES});
    EXPECT_FALSE(closes());
    boxes.willPress({IDYES});
    // The same failure must also keep a new project from replacing the old one.
    choose(MainMenu::kFirstTask);
    EXPECT_THAT(plugin[u"cd"].commands, Not(Contains(CT_New)));

    plugin[u"cd"].saves = true;
    haveChangedProject(u"no such folder\\mix.zembo");
    boxes.willPress({IDYES, IDCANCEL});
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take().back(), HasSubstr("cannot save in this folder"));

    haveChangedProject();
    boxes.willPress({IDYES});
    EXPECT_TRUE(closes());
    EXPECT_TRUE(readFile(path));
}

// Tasks can ask whether the program ends. While the user can still cancel, the answer must be no;
// once the system says that the session ends, it is yes.
TEST_F(FullFrame, TellsTasksThatItEndsOnceNobodyCanSayNo) {
    const auto ends = [&] {
        VARIANT_BOOL ends = false;
        ui().GetPropertyBool(kProgramEnds, false, &ends);
        return bool(ends);
    };
    haveChangedProject();
    boxes.will([&](HWND question) {
        EXPECT_FALSE(ends());
        PostMessage(question, WM_COMMAND, IDCANCEL);
    });
    EXPECT_FALSE(closes() || ends());
    SendMessage(frame(), WM_ENDSESSION, true);
    EXPECT_TRUE(ends());
}

// If the system insists, it is let go on without a question. Otherwise the log-off is refused for
// the moment and the question is shown after that, so a little time passes before the file is
// looked for.
TEST_F(FullFrame, ALogOffAsksAboutUnsavedWorkUnlessNobodyCanAnswer) {
    constexpr LPARAM kLogOff = INT32_MIN;
    const std::u16string path = haveChangedProject();
    EXPECT_TRUE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff | 0x40000000));

    boxes.willPress({IDYES});
    EXPECT_FALSE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff));
    launcher.desktop.passTime(1);
    EXPECT_TRUE(readFile(path));
}

// The plug-in says that its work is saved as soon as it is asked for its data. If the copy cannot
// be written afterwards, the work must count as unsaved again.
TEST_F(FullFrame, WorkThatCannotBeKeptAtARefusedLogOffStaysUnsaved) {
    constexpr LPARAM kLogOff = INT32_MIN;
    haveChangedProject();
    plugin[u"cd"].onCommand = [&](CmdType command, const VARIANT&) {
        if (command == CT_SaveProject) ui().SetPropertyBool(TPBT_Modified, false);
        return 0;
    };
    const std::filesystem::path folder = toHostPath(joinPath(GetAppDataFolder(), u"Unsaved"));
    std::filesystem::remove_all(folder);
    // A file stands where the folder for the copies should be, so no copy can be written there.
    std::ofstream(folder) << "in the way";
    ui().SetPropertyBool(TPBT_Running, true);
    EXPECT_FALSE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff));
    EXPECT_TRUE(ui().hasUnsavedProject());
}

// Runs six launchers one after another with the same task GUID, by which the kept copy finds its
// task again. The work changes hands only through that copy until the user saves it.
TEST(SessionEnd, UnsavedWorkComesBackAtEveryStartUntilItIsSaved) {
    const GUID id = CoCreateGuid();
    const TemporaryFolder projects;
    MemoryDesktop* desktop = nullptr;
    const auto session = [&](auto work) {
        ScriptedPlugin plugin(kSkin);
        TaskScript& cd = plugin[u"cd"] = {.id = id, .project = ""};
        cd.onCommand = [&](CmdType command, const VARIANT&) {
            // As to say that some of its files are missing.
            if (command == CT_LoadProject)
                GetSuite().GetTaskMgr()->WaitForTaskActivation(id, TaskQuestions::Matter::news);
            return 0;
        };
        RunningLauncher launcher;
        desktop = &launcher.desktop;
        HubTaskUI& ui = *launcher.tasks().GetTaskUI(cd.id);
        ui.SetPropertyBool(TPBT_EnableSaveMenu, true);
        work(cd, *launcher.suite().fullFrame(), ui);
    };
    // Which crashes, a while after the change.
    session([&](TaskScript& cd, SuiteFrame& frame, HubTaskUI& ui) {
        frame.view().taskList().SelectTask(cd.id);
        cd.project = "draft";
        GetSuite().GetTaskMgr()->setProject(id, Project::openedFrom(projects.path(u"mix.zembo")));
        ui.SetPropertyBool(TPBT_Modified, true);
        // Waits for the copy that is made while the work goes on. This session gets no message
        // about its end.
        EXPECT_TRUE(waitUntil([&] {
            desktop->passTime(250);
            return !ui.project().needsKeeping();
        }));
    });
    session([&](TaskScript& cd, SuiteFrame& frame, HubTaskUI& ui) {
        EXPECT_EQ(cd.project, "draft");
        cd.project = "changed";
        ui.SetPropertyBool(TPBT_Modified, true);
        EXPECT_THAT(toUtf8(GetWindowText(frame)), HasSubstr("mix.zembo (not saved)"));
        SendMessage(frame, WM_ENDSESSION, true);
        // The kept copy is separate: the user's own file is not written without their consent.
        EXPECT_FALSE(readFile(projects.path(u"mix.zembo")));
    });
    // This one ends as by a crash.
    session([&](TaskScript& cd, SuiteFrame&, HubTaskUI& ui) {
        EXPECT_EQ(cd.project, "changed");
        EXPECT_TRUE(GetSuite().GetTaskMgr()->IsCurrentTask(id) && ui.hasUnsavedProject());
    });
    // Closing without questions decides nothing about it.
    session([&](TaskScript&, SuiteFrame& frame, HubTaskUI&) {
        GetSuite().GetConfig()->SetPromptToSave(false);
        SendMessage(frame, WM_CLOSE);
    });
    session([&](TaskScript&, SuiteFrame& frame, HubTaskUI&) {
        GetSuite().GetConfig()->SetPromptToSave(true);
        BoxReader boxes;
        boxes.willPress({IDYES});
        SendMessage(frame, WM_CLOSE);
        EXPECT_THAT(projects.read("mix.zembo"), testing::EndsWith("changed"));
    });
    session([&](TaskScript& cd, SuiteFrame&, HubTaskUI& ui) {
        EXPECT_EQ(cd.project, "");
        EXPECT_FALSE(ui.hasUnsavedProject());
    });
}

// Somebody else has written to the file since the last save. No leads to another name, Cancel to
// nothing at all, and only Yes replaces the foreign content.
TEST_F(FullFrame, SavingAsksBeforeItReplacesWhatSomebodyElseHasWritten) {
    haveChangedProject();
    choose(menu::kSave);
    launcher.folder.write("mix.zembo", "theirs");
    const auto file = launcher.folder.host() / "mix.zembo";
    // One minute is added to the time of the file, so that the change can be seen even if both
    // writes fall into the same tick of the clock.
    last_write_time(file, last_write_time(file) + std::chrono::minutes(1));
    ui().SetPropertyBool(TPBT_Modified, true);
    boxes.willPress({IDNO});
    boxes.will([](HWND dialog) { PostMessage(dialog, WM_COMMAND, IDCANCEL); });
    choose(menu::kSave);
    EXPECT_EQ(launcher.folder.read("mix.zembo"), "theirs");
    EXPECT_THAT(boxes.take().front(), HasSubstr("no longer has your work"));
    boxes.willPress({IDCANCEL});
    choose(menu::kSave);
    EXPECT_EQ(boxes.take().size(), 1u) << "It proposes no other name then.";

    boxes.willPress({IDYES});
    choose(menu::kSave);
    EXPECT_NE(launcher.folder.read("mix.zembo"), "theirs");
    EXPECT_FALSE(ui().hasUnsavedProject());
}

// Two tasks end up with the same file. The later save wins, so the first project has neither a
// saved state nor a file any more.
TEST_F(FullFrame, AProjectThatLosesItsFileToAnotherIsNotSaved) {
    const std::u16string path = haveChangedProject();
    choose(menu::kSave);
    select(kJukebox);
    plugin[u"jukebox"].project = "other";
    ui(kJukebox).SetPropertyBool(TPBT_EnableSaveMenu, true);
    EXPECT_EQ(launcher.tasks().saveProject(kJukebox, path), SaveResult::saved);
    EXPECT_TRUE(ui().hasUnsavedProject());
    EXPECT_EQ(ui().project().file(), u"") << "the next save would take the file back";
}

// The plug-in refuses to load the copy. The copy then stays, is told once and not at every try,
// and is offered among the recent projects, so that the user can open it later.
TEST_F(FullFrame, ARecoveryCopyThatCannotBeReopenedIsKeptAndNamed) {
    const std::u16string path = haveChangedProject();
    SendMessage(frame(), WM_ENDSESSION, true);
    plugin[u"cd"].loads = false;
    EXPECT_FALSE(recoverProjects(launcher.tasks()));
    EXPECT_FALSE(recoverProjects(launcher.tasks()));

    const std::vector<std::string> told = boxes.take();
    ASSERT_EQ(told.size(), 1u);
    // Cuts the path out of the message: it starts at the first `~` or `/` and ends before the last
    // comma.
    const std::size_t start = told[0].find_first_of("~/");
    const std::string kept = told[0].substr(start, told[0].rfind(',') - start);
    plugin[u"cd"].loads = true;
    plugin[u"cd"].project.clear();
    boxes.willPress({IDNO});
    const std::u16string copy = pathFromShown(fromUtf8(kept));
    EXPECT_THAT(GetSuite().recentProjects().GetList(), ElementsAre(copy));
    EXPECT_TRUE(frame().projects().OpenFile(copy, false));
    EXPECT_EQ(plugin[u"cd"].project, "abc");

    // It is the user's project again, which still has to be saved, and comes back by itself.
    EXPECT_THAT(toUtf8(GetWindowText(frame())), HasSubstr("mix.zembo (not saved)"));
    // The reopened work is kept in a new copy at the next end, and the old one is gone. After a
    // normal save there is nothing left to recover, and the recent list has the user's own file
    // again.
    SendMessage(frame(), WM_ENDSESSION, true);
    EXPECT_FALSE(readFile(copy));
    EXPECT_TRUE(recoverProjects(launcher.tasks()));
    choose(menu::kSave);
    EXPECT_TRUE(readFile(path));
    EXPECT_FALSE(recoverProjects(launcher.tasks()));
    EXPECT_THAT(GetSuite().recentProjects().GetList(), ElementsAre(path));
}

// The project is still loading and could not be saved completely. Closing must neither ask about
// it nor touch the copy, which is still the full work.
TEST_F(FullFrame, ClosingAsksNothingAboutWorkThatIsStillBeingReopened) {
    haveChangedProject();
    // Makes the kept copy and then lets the session go on, so that the recovery can take place in
    // the same launcher.
    SendMessage(frame(), WM_ENDSESSION, true);
    SendMessage(frame(), WM_ENDSESSION, false);
    ASSERT_TRUE(recoverProjects(launcher.tasks()));
    const std::u16string copy = ui().project().keptCopy();
    // One of its songs is on a disk that sleeps.
    ui().SetPropertyBool(kIsOpeningProject, true);
    // Any attempt to save would fail now and bring a message, which the test would see.
    plugin[u"cd"].saves = false;
    begin(kCd, PSFT_ComesBack);
    runOnOwnStack([&] {
        HubProgressPane& shown = ui().progressPane();
        MessageLoop::runUntil([&] { return shown.GetBool(progress_prop::kAborted); });
        shown.Show(false);
        ui().SetPropertyBool(kIsOpeningProject, false);
        ui().SendTaskCmd(kProjectNotOpened);
        ui().SetPropertyBool(TPBT_Running, false);
    });
    EXPECT_TRUE(closes());
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_TRUE(readFile(copy));
    // The copy is not in the test's own folder, so it is removed here.
    DeleteFile(copy);
}

// The first failure to keep a copy is told, later ones are not, not even at the end of the
// session. The copy that was made before must survive the failed attempts.
TEST_F(FullFrame, OnAFullDiskTheUserHearsOnceThatNothingIsKept) {
    const auto changes = [&](std::string project) {
        plugin[u"cd"].project = std::move(project);
        ui().SetPropertyBool(TPBT_Modified, true);
    };
    const auto isKept = [&] {
        return waitUntil([&] {
            launcher.desktop.passTime(250);
            return !ui().project().needsKeeping();
        });
    };
    haveChangedProject();
    ASSERT_TRUE(isKept());
    {
        // Which holds no more than an empty file.
        const FullDisk full(20);
        std::vector<std::string> told;
        changes("def");
        EXPECT_TRUE(waitUntil([&] {
            launcher.desktop.passTime(250);
            told = boxes.take();
            return !told.empty();
        }));
        EXPECT_THAT(told, ElementsAre(HasSubstr("Save your projects on another disk")));
        changes("ghi");
        launcher.desktop.passTime(5000);
        SendMessage(frame(), WM_ENDSESSION, true);
        EXPECT_THAT(boxes.take(), IsEmpty());
    }
    EXPECT_TRUE(recoverProjects(launcher.tasks()));
    EXPECT_EQ(plugin[u"cd"].project, "abc") << "The copy from before is whole.";
    // The next start says that it brings back an older state. Once a copy has succeeded again,
    // that hint no longer comes.
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("its last changes could not be kept")));

    changes("jkl");
    ASSERT_TRUE(isKept());
    endRecovery();
    EXPECT_TRUE(recoverProjects(launcher.tasks()));
    EXPECT_THAT(boxes.take(), IsEmpty());
}

// Every call stands for a start whose recovery was not brought to an end. Two are tried again in
// silence; at the third the project is no longer opened but named in a message, so that the
// program can start.
TEST_F(FullFrame, AProjectThatCrashesTheProgramDoesNotDoSoForEver) {
    haveChangedProject();
    launcher.tasks().setProject(kCd, {});
    ui().SetPropertyBool(TPBT_Modified, true);
    SendMessage(frame(), WM_ENDSESSION, true);
    // Each is the next start, after that one came to no end. It may just have been killed.
    EXPECT_TRUE(recoverProjects(launcher.tasks()));
    EXPECT_TRUE(recoverProjects(launcher.tasks()));
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_FALSE(recoverProjects(launcher.tasks()));
    const std::u16string name = launcher.tasks().GetFullTaskElement(kCd)->displayName;
    EXPECT_THAT(boxes.take(),
                ElementsAre(testing::AllOf(HasSubstr("could not be reopened"),
                                           HasSubstr("/" + toUtf8(name) + ".zembo"))));

    // Other projects may have taken its place in the menu.
    const std::vector<std::u16string> offered = GetSuite().recentProjects().GetList();
    // The copy is put back into the recent list at the next start if it has been pushed out,
    // because the user could not find it otherwise.
    GetSuite().recentProjects().Remove(offered.back());
    recoverProjects(launcher.tasks());
    EXPECT_EQ(GetSuite().recentProjects().GetList(), offered);
}

// The saved file is renamed from outside, so the work exists only in the program. It must then
// count as not saved, although nothing was changed in it.
TEST_F(FullFrame, ASavedProjectWhoseFileIsGoneIsSavedUnderTheNameThatItsUserWants) {
    const std::u16string path = haveChangedProject();
    choose(menu::kSave);
    const auto file = launcher.folder.host() / "mix.zembo";
    const auto renamed = launcher.folder.host() / "renamed.zembo";
    rename(file, renamed);
    boxes.willPress({IDCANCEL});
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“mix.zembo” has been deleted or moved")));
    EXPECT_THAT(toUtf8(GetWindowText(frame())), HasSubstr("mix.zembo (not saved)"));

    boxes.will([](HWND dialog) {
        EXPECT_EQ(toUtf8(GetWindowText(dialog)),
                  "“mix.zembo” has been deleted or moved. Save your project as");
        PostMessage(dialog, WM_COMMAND, IDCANCEL);
    });
    choose(menu::kSave);
    EXPECT_EQ(boxes.take().size(), 1u) << "It asks for a name.";
    EXPECT_FALSE(exists(file));
    // With the file back at its place, saving needs neither a name nor an answer.
    rename(renamed, file);
    choose(menu::kSave);
    EXPECT_FALSE(ui().hasUnsavedProject());
}

// Three damaged contents and four ways to leave the project make twelve rounds: the file is
// longer, one byte shorter or empty, and the project is left by closing, a new project, another
// file or a log-off. Each must ask, and Cancel must keep the work.
TEST_F(FullFrame, ASavedProjectWhoseFileWasReplacedOrDamagedIsNotLetGoUnasked) {
    constexpr LPARAM kLogOff = INT32_MIN;
    const std::u16string path = haveChangedProject();
    choose(menu::kSave);
    const std::string saved = launcher.folder.read("mix.zembo");
    launcher.folder.write("other.zembo", saved);
    const std::u16string other = launcher.folder.path(u"other.zembo");
    const std::function<void()> waysOut[] = {
        [&] { EXPECT_FALSE(closes()); },
        [&] { choose(MainMenu::kFirstTask); },
        [&] { EXPECT_FALSE(frame().projects().OpenFile(other, false)); },
        [&] {
            EXPECT_FALSE(SendMessage(frame(), WM_QUERYENDSESSION, 0, kLogOff));
            launcher.desktop.passTime(1);
        },
    };
    for (const std::string& now :
         {saved + "older", saved.substr(0, saved.size() - 1), std::string()}) {
        for (const auto& letGo : waysOut) {
            launcher.folder.write("mix.zembo", now);
            boxes.willPress({IDCANCEL});
            letGo();
            EXPECT_THAT(boxes.take(),
                        ElementsAre(HasSubstr("“mix.zembo” no longer has your work")));
            EXPECT_EQ(plugin[u"cd"].project, "abc");
            EXPECT_THAT(toUtf8(GetWindowText(frame())), HasSubstr("mix.zembo (not saved)"));
            // Puts the file right again, so that the next round starts from a saved project.
            launcher.folder.write("mix.zembo", saved);
        }
    }
    EXPECT_TRUE(closes());
    EXPECT_THAT(boxes.take(), IsEmpty()) << "it has been put back";
}

// Agreeing to replace the foreign version also saves the work, so there must be no second question
// about saving the same thing.
TEST_F(FullFrame, WhoSavesInPlaceOfAnotherVersionIsAskedOnce) {
    haveChangedProject();
    choose(menu::kSave);
    const std::string saved = launcher.folder.read("mix.zembo");
    launcher.folder.write("mix.zembo", saved + "older");
    boxes.willPress({IDYES});
    EXPECT_TRUE(frame().projects().OpenFile(launcher.folder.path(u"mix.zembo"), false));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("replace that version with yours")));
    EXPECT_EQ(launcher.folder.read("mix.zembo"), saved);

    // Behind the question it becomes one about a version that nobody has heard of.
    ui().SetPropertyBool(TPBT_Modified, true);
    // The file changes while the general save question is open. The Yes was given without knowing
    // of that, so a second question must come before anything is replaced.
    boxes.will([&](HWND box) {
        launcher.folder.write("mix.zembo", "theirs");
        PostMessage(box, WM_COMMAND, IDYES);
    });
    boxes.willPress({IDCANCEL});
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("save your changes"),
                                          HasSubstr("replace that version with yours")));
    EXPECT_EQ(launcher.folder.read("mix.zembo"), "theirs");
}

// The file is overwritten from outside after a save, so the work would be lost if the program took
// it as saved. Three kinds of end are tried, and after each the work must be recovered.
TEST_F(FullFrame, WorkWhoseFileIsReplacedOutlivesTheSession) {
    const std::function<void()> ends[] = {
        // By a crash, a while later.
        [&] {
            EXPECT_TRUE(waitUntil([&] {
                launcher.desktop.passTime(250);
                return !ui().project().keptCopy().empty();
            }));
        },
        [&] { SendMessage(frame(), WM_ENDSESSION, true); },
        // As by closing without questions.
        [&] { keepRecoveredProjects(launcher.tasks()); },
    };
    haveChangedProject();
    recoverProjects(launcher.tasks());
    for (const auto& end : ends) {
        choose(menu::kSave);
        launcher.folder.write("mix.zembo", "theirs");
        end();
        plugin[u"cd"].project.clear();
        EXPECT_TRUE(recoverProjects(launcher.tasks()));
        EXPECT_EQ(plugin[u"cd"].project, "abc");
        // Marks this recovery as finished, so that the next round does not count as another failed
        // start.
        endRecovery();

        boxes.willPress({IDYES});
        choose(menu::kSave);
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("replace that version")));
        EXPECT_FALSE(ui().hasUnsavedProject());
    }
}

// Opening the open file again means going back to it. The question has to say so, and with No the
// changes are dropped and the content of the file is loaded.
TEST_F(FullFrame, OpeningTheOpenProjectAgainSaysWhatThatMeans) {
    const std::u16string path = haveChangedProject();
    choose(menu::kSave);
    plugin[u"cd"].project = "changed";
    ui().SetPropertyBool(TPBT_Modified, true);
    boxes.willPress({IDNO});
    EXPECT_TRUE(frame().projects().OpenFile(path, false));
    EXPECT_THAT(boxes.take(), ElementsAre("“mix.zembo” is already open. Opening it again goes back "
                                          "to the version in its file.\n\nDo you want to save your "
                                          "changes to the project “mix.zembo”?"));
    EXPECT_EQ(plugin[u"cd"].project, "abc");
}

// A disk may appear at another path each time it is plugged in. The project must be recognised at
// its new place as the one that is open, or two entries for the same file would come about.
TEST_F(FullFrame, AProjectThatIsOpenedWhereItIsNowIsTheOpenOne) {
    const auto at = [&](const char* name) { return (launcher.folder.host() / name).native(); };
    // The name stands for the disk, the folder for its present place. Renaming the folder and
    // plugging the disk in again plays a change of the mount point.
    const PluggedDisks disks({{"stick", at("A")}});
    std::filesystem::create_directory(at("A"));
    haveChangedProject(u"A\\mix.zembo");
    choose(menu::kSave);
    const auto change = [&](const std::string& work) {
        plugin[u"cd"].project = work;
        ui().SetPropertyBool(TPBT_Modified, true);
    };
    const auto opensItsOwnWork = [&](const std::string& work, std::u16string_view name) {
        const std::u16string place = launcher.folder.path(name);
        change(work);
        boxes.willPress({IDYES});
        EXPECT_TRUE(frame().projects().openArgument(place));
        EXPECT_THAT(boxes.take(), ElementsAre(StartsWith("“mix.zembo” is already open")));
        EXPECT_EQ(plugin[u"cd"].project, work);
        EXPECT_EQ(ui().project().file(), place);
        EXPECT_THAT(GetSuite().recentProjects().GetList(), ElementsAre(place));
    };
    std::filesystem::rename(at("A"), at("B"));
    disks.plugIn({{"stick", at("B")}});
    opensItsOwnWork("on the stick", u"B\\mix.zembo");

    std::filesystem::rename(at("B"), at("A"));
    disks.plugIn({{"stick", at("A")}});
    EXPECT_TRUE(frame().projects().openArgument(launcher.folder.path(u"A\\mix.zembo")));
    change("saved where that is");
    std::filesystem::rename(at("A"), at("B"));
    disks.plugIn({{"stick", at("B")}});
    // The project still has the old path. Saving follows the disk to its new place without asking.
    choose(menu::kSave);
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_THAT(launcher.folder.read("B/mix.zembo"), HasSubstr("saved where that is"));

    disks.plugIn({});
    haveChangedProject(u"B\\mix.zembo");
    // Without a known disk, the file can be found again only by its own identity, and not every
    // file system offers one.
    if (!ui().project().knownFile().itself)
        GTEST_SKIP() << "this disk does not tell its files apart";
    std::filesystem::create_directory(at("music"));
    std::filesystem::rename(at("B"), at("music/C"));
    opensItsOwnWork("in its folder", u"music\\C\\mix.zembo");
}

// Both files have the same name, so the name alone would say nothing. The question gives the full
// path for both of them.
TEST_F(FullFrame, TwoProjectsOfOneNameAreToldByTheirPlaces) {
    haveChangedProject();
    choose(menu::kSave);
    const std::string saved = launcher.folder.read("mix.zembo");
    launcher.folder.write("other/mix.zembo", saved);
    ui().SetPropertyBool(TPBT_Modified, true);
    boxes.willPress({IDCANCEL});
    EXPECT_FALSE(frame().projects().OpenFile(launcher.folder.path(u"other\\mix.zembo"), false));
    const auto shown = [&](const char16_t* name) {
        return "“" + toUtf8(shownPath(launcher.folder.path(name))) + "”";
    };
    const std::string mine = shown(u"mix.zembo");
    EXPECT_THAT(
        boxes.take(),
        ElementsAre(shown(u"other\\mix.zembo") + " is about to be opened in place of " + mine +
                    ".\n\nDo you want to save your changes to the project " + mine + "?"));
}

// After the disk is gone, its mount point is an ordinary empty folder on another disk. Saving
// there would seem to work but hide the file later, so another name is asked for and the folder
// stays empty.
TEST_F(FullFrame, SavesNothingIntoTheEmptyPlaceOfADisk) {
    const auto place = launcher.folder.host() / "nas";
    const SecondDisk nas(place);
    if (!nas.isAnother()) GTEST_SKIP() << "there is no second disk";
    haveChangedProject(u"nas\\mix.zembo");
    EXPECT_EQ(ui().project().fileState(), Project::FileState::asItWas);
    nas.unplug();

    const std::u16string elsewhere = launcher.folder.path(u"mix.zembo");
    willName(elsewhere);
    choose(menu::kSave);
    EXPECT_EQ(ui().project().file(), elsewhere);
    EXPECT_TRUE(std::filesystem::is_empty(place));
}

// The disk does not answer. Leaving the project must not wait for it visibly, neither with changes
// nor without.
TEST_F(FullFrame, NoSilentDiskKeepsAnybodyInTheProjectThatItHas) {
    const auto place = launcher.folder.host() / "nas";
    std::filesystem::create_directory(place);
    const std::u16string other = haveChangedProject(u"other.zembo");
    choose(menu::kSave);
    const auto saveThere = [&] {
        haveChangedProject(u"nas\\mix.zembo");
        choose(menu::kSave);
        EXPECT_FALSE(ui().hasUnsavedProject());
    };
    boxes.whileWaiting = [](HWND, auto&) { ADD_FAILURE() << "for what nobody has to know"; };
    const std::function<void()> waysOut[] = {
        [&] { EXPECT_FALSE(closes()); },
        [&] { choose(MainMenu::kFirstTask); },
        [&] { EXPECT_FALSE(frame().projects().OpenFile(other, false)); },
    };
    saveThere();
    {
        const SleepingDisk nas(place);
        ui().SetPropertyBool(TPBT_Modified, true);
        for (const auto& letGo : waysOut) {
            boxes.willPress({IDCANCEL});
            letGo();
            EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("save your changes")));
        }
        // Shows that the file was really looked at, though nobody had to wait for the result.
        EXPECT_TRUE(nas.isAwaited());
    }
    saveThere();
    {
        const SleepingDisk nas(place);
        EXPECT_TRUE(frame().projects().OpenFile(other, false));
        EXPECT_EQ(ui().project().file(), other);
    }
    saveThere();
    const SleepingDisk nas(place);
    EXPECT_TRUE(closes());
    EXPECT_THAT(boxes.take(), IsEmpty());
}

// The user wants to save, but the disk does not answer. The wait is announced in a box that can be
// ended, and after that a dialog offers another place.
TEST_F(FullFrame, WhoLeavesWorkThatASilentDiskWouldKeepSavesItElsewhere) {
    const auto place = launcher.folder.host() / "nas";
    std::filesystem::create_directory(place);
    const std::u16string file = haveChangedProject(u"nas\\mix.zembo");
    choose(menu::kSave);
    ui().SetPropertyBool(TPBT_Modified, true);

    const SleepingDisk nas(place);
    boxes.willPress({IDYES});
    boxes.whileWaiting = [&](HWND box, const std::string& text) {
        EXPECT_THAT(text, StartsWith("Waiting for " + toUtf8(shownPath(file))));
        PostMessage(box, WM_COMMAND, IDOK);
    };
    boxes.will([&](HWND dialog) {
        EXPECT_EQ(toUtf8(GetWindowText(dialog)),
                  "The place of “mix.zembo” cannot be reached. Save your project as");
        PostMessage(dialog, WM_COMMAND, IDOK);
    });
    EXPECT_TRUE(closes());
    // The name was confirmed as proposed, so the file has its old name in the folder above the one
    // that cannot be reached.
    EXPECT_TRUE(exists(launcher.folder.host() / "mix.zembo"));
}

// The window is asked to close a second time while the question of the first closing is open. That
// must not count as an answer, so there is one question in all.
TEST_F(FullFrame, WhatHappensBehindTheSaveQuestionCostsNoWork) {
    haveChangedProject();
    boxes.will([&](HWND box) {
        SendMessage(frame(), WM_CLOSE);
        PostMessage(box, WM_COMMAND, IDCANCEL);
    });
    EXPECT_FALSE(closes());
    EXPECT_EQ(boxes.take().size(), 1u);

    boxes.will([&](HWND box) {
        // The task begins to work while the question is open. Even after No the new project may
        // not be made, as it would take the ground from under that work.
        ui().SetPropertyBool(TPBT_Running, true);
        PostMessage(box, WM_COMMAND, IDNO);
    });
    choose(MainMenu::kFirstTask);
    EXPECT_THAT(plugin[u"cd"].commands, Not(Contains(CT_New)));
}

// With No the changes are given up and the task is told to begin anew. The title then ends with
// the name of the task, without a file.
TEST_F(FullFrame, ANewProjectTakesThePlaceOfOneThatIsGivenUp) {
    haveChangedProject();
    boxes.willPress({IDNO});
    choose(MainMenu::kFirstTask);
    EXPECT_THAT(plugin[u"cd"].commands, Contains(CT_New));
    const std::u16string name = launcher.tasks().GetFullTaskElement(kCd)->displayName;
    EXPECT_THAT(toUtf8(GetWindowText(frame())), testing::EndsWith(" - " + toUtf8(name)));
}

}  // namespace
}  // namespace tovan::launcher
