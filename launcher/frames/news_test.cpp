/*
 * Runs a launcher with scripted tasks and checks how results, failures and questions of background
 * tasks reach the person: by marks in the side bar and the small window, by boxes, by calls from
 * the task bar, and by a text kept for the next start. The tests change a task's panes or
 * properties, let desktop time pass, then look at pixels, windows and the texts that the box
 * reader has collected. Blocking dialog calls are posted to a message window, so the test body
 * goes on while they wait. Time matters throughout: news counts as read once it has been in sight
 * long enough, so the pauses between steps are part of what is tested.
 */
#include <gmock/gmock.h>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/hand_over_messages.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/kept_text.h"
#include "launcher/foundation/places.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/mini/mini_frame.h"
#include "launcher/frames/mini/mini_view.h"
#include "launcher/frames/task_list/category_list.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubapi/hub_common_dlg.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/last_word.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/hubcontrols/hub_category.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/suite_skin.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/base/path_text.h"
#include "platform/menus/menu.h"
#include "platform/system/folders.h"
#include "platform/testing/pictures.h"
#include "platform/testing/wait_until.h"
#include "platform/window/keys.h"
#include "platform/window/message_window.h"
#include "platform/window/session_change.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The log-off bit of WM_QUERYENDSESSION's LPARAM is bit 31. INT32_MIN has that bit set and keeps
// its sign when LPARAM is 64 bits wide, so the bits above it are set too.
constexpr LPARAM kLogOff = INT32_MIN;

// A task must be running when this is called, since the denial is what it expects. Both callers
// set TPBT_Running on "rip" first.
void refuseSleep(HWND frame) {
    EXPECT_EQ(SendMessage(frame, WM_POWERBROADCAST), BROADCAST_QUERY_DENY);
}

// The second message, with false, says that the session goes on after all. Without it the launcher
// would still expect the end of the session, and news would stay unread however long it is in
// sight, as WaitForTheNextStartOnceALogOffWasRefused shows.
void refuseLogOff(HWND frame) {
    EXPECT_FALSE(SendMessage(frame, WM_QUERYENDSESSION, 0, kLogOff));
    SendMessage(frame, WM_ENDSESSION, false);
}

/// Somebody who does one thing while tasks in the background have something to tell. "rip" has no
/// form in the small window.
class NewsInWindows : public testing::Test {
  protected:
    // Visits the three tasks in turn, so "burn" is the current one when a test begins; several
    // tests rely on that without selecting it. The pause at the end lets anything on that page
    // count as read before the test starts.
    NewsInWindows() {
        for (const auto* task : {u"rip", u"copy", u"burn"}) select(task);
        aMomentLater();
    }

    HubTaskUI& ui(std::u16string_view task) { return *tasks.GetTaskUI(plugin[task].id); }
    SuiteFrame& full() const { return *launcher.suite().fullFrame(); }
    MiniFrame& mini() const { return *launcher.suite().miniFrame(); }
    HubCategory& category(std::u16string_view name) const {
        return *full().view().taskList().FindCategoryByName(name);
    }
    bool isCurrent(std::u16string_view task) { return tasks.IsCurrentTask(plugin[task].id); }
    bool isUnread(std::u16string_view task) { return tasks.news().hasUnread(plugin[task].id); }
    /// With the dot that stands for news.
    bool isMarked(HWND button, std::u16string_view color = u"warning.eclr") const {
        // Compares one pixel, 5 by 5 from the corner of the button's picture, with the exact
        // colour of the skin. The colour loses its alpha first, because a pixel read from the
        // screen has none.
        const MemoryDC screen(launcher.desktop.picture(button));
        return screen.GetPixel({5, 5}) == withoutAlpha(*mainSkin()->findColor(color));
    }
    // Reads the same pixel as the warning check. A button therefore shows one sign at a time, and
    // a test for the good colour also rules out the warning.
    bool isMarkedAsGood(HWND button) const { return isMarked(button, u"good.eclr"); }

    /// Whether the last task of the menu does, which is open beside the narrow side bar.
    bool flashesInMenu() {
        // Needs the menu to be open already. It remembers the first colour of a pixel 8 from the
        // lower right corner, where the last task's row lies, and looks again every 50 ms until
        // the colour differs or one second is over.
        constexpr DWORD kBlink = 1000;
        const HWND menu = FindWindow(u"TovanCategoryPopup");
        const SIZE size = GetClientRect(menu).size();
        const auto ground = [&] {
            const MemoryDC screen(launcher.desktop.picture(menu));
            return screen.GetPixel({size.cx - 8, size.cy - 8});
        };
        const COLORREF dark = ground();
        const DWORD opened = GetTickCount();
        while (ground() == dark && GetTickCount() - opened < kBlink) launcher.desktop.passTime(50);
        return ground() != dark;
    }

    // Goes through the task list of the full window, so it also works as a change of page there.
    // While the small window is in use, tests call SelectTask of its own view instead.
    void select(std::u16string_view task) { full().view().taskList().SelectTask(plugin[task].id); }
    // Counts in quarters of a second and passes them one by one: 3 means three steps of 250 ms,
    // not one of 750.
    void passTime(int quarters) {
        for (int i = 0; i < quarters; ++i) launcher.desktop.passTime(250);
    }
    /// Long enough to read what has just come in sight.
    void aMomentLater() { passTime(10); }
    // Clicks in the middle of the width but 10 below the top edge, and then lets 2.5 s pass. A
    // test that must look sooner after a click has to do the clicking itself, as
    // CallWhoeverHasLeftBeforeTheyCouldRead does.
    void click(HWND part) {
        const RECT place = GetWindowRect(part);
        launcher.desktop.click({(place.left + place.right) / 2, place.top + 10});
        aMomentLater();
    }
    void click(std::u16string_view part) { click(*full().view().FindChildWindow(part)); }
    // Uses the task's own name as the text of its failure, and sets it before the pane is shown,
    // so that the text is there when the news arises.
    void fail(std::u16string_view task) {
        ui(task).errorPane().put_Text(task);
        ui(task).errorPane().Show(true);
    }
    /// Its question, while somebody does `meanwhile` and thereby comes to it.
    void ask(std::u16string_view task, const std::function<void()>& meanwhile) {
        // ShowMsgBox returns only when the question is settled, so it is posted, and `meanwhile`
        // follows a second later, when the question already waits. The loop then runs until the
        // result is in, which also keeps the captured locals alive. `meanwhile` has to lead to the
        // task, and must take any other box it causes, since exactly one text is expected at the
        // end.
        std::optional<HRESULT> asked;
        later.post([&] {
            LONG button = 0;
            asked = makeObject<HubCommonDlg>(plugin[task].id)
                        ->ShowMsgBox(u"Next disc?", MB_YESNO, &button);
        });
        later.later(1000, meanwhile);
        MessageLoop::runUntil([&] { return asked.has_value(); });
        EXPECT_EQ(asked, S_OK);
        EXPECT_THAT(boxes.take(), ElementsAre("Next disc?"));
    }
    // Sends rather than posts, so any box that the closing brings up has been answered before this
    // looks. It goes to the full frame even while the small window is in use; what counts is
    // whether the suite's main window is still visible.
    bool closes() {
        SendMessage(full(), WM_CLOSE);
        return !IsWindowVisible(launcher.suite().GetMainWindow());
    }

    // The order matters: the plug-in is there before the launcher starts and outlives it, `tasks`
    // refers into the launcher, and `later` goes first of all.
    ScriptedPlugin plugin;
    RunningLauncher launcher;
    TaskMgr& tasks = launcher.tasks();
    BoxReader boxes;
    MessageWindow later;
};

// "rip" and "burn" share the category Audio, so it has to flash until both are read. "copy" is on
// its page when it completes, and so its category stays still.
TEST_F(NewsInWindows, FlashInTheSideBarUntilEachIsRead) {
    select(u"copy");
    fail(u"burn");
    fail(u"rip");
    ui(u"copy").completePane().Show(true);
    aMomentLater();
    EXPECT_TRUE(category(u"Audio").isFlashing());
    EXPECT_FALSE(category(u"Copy").isFlashing()) << "that is on the screen";

    // Reading one of the two leaves the other: Audio goes on flashing for "burn".
    select(u"rip");
    aMomentLater();
    EXPECT_TRUE(isUnread(u"burn") && !isUnread(u"rip"));
    EXPECT_TRUE(category(u"Audio").isFlashing());
    select(u"burn");
    aMomentLater();
    EXPECT_FALSE(category(u"Audio").isFlashing());
}

TEST_F(NewsInWindows, ShowInTheSideBarWhatATaskDoesBehindItsPage) {
    const auto mark = [&] { return category(u"Audio").chiefMark(); };
    // "burn" is the current task here, and still gets a mark: this property tells of work behind
    // the page, which being on the page does not show. The mark has no outcome, and goes when the
    // text is empty again.
    ui(u"burn").SetPropertyString(kDoneAgain, u"Night");
    EXPECT_TRUE(mark() && !mark()->outcome);
    select(u"burn");
    EXPECT_TRUE(mark());
    ui(u"burn").SetPropertyString(kDoneAgain, u"");
    EXPECT_FALSE(mark());

    // With the progress pane up there are two things to show, the page at 40 percent and the work
    // behind it. The value in the mark must come from the page.
    ui(u"burn").progressPane().Show(true);
    ui(u"burn").progressPane().put_Percent(40);
    ui(u"burn").SetPropertyString(kDoneAgain, u"Night");
    EXPECT_EQ(mark()->value, 40) << "of what is on its page";
}

// One category stands for two tasks, so the graver outcome wins: complete from "burn", then
// incomplete from "rip", then failed from "burn". Order of arrival does not decide it, as the tick
// came first and gives way.
TEST_F(NewsInWindows, CarryTheSignOfTheirOutcomeInTheSideBar) {
    const auto sign = [&] { return category(u"Audio").chiefMark()->outcome; };
    select(u"copy");
    ui(u"burn").completePane().Show(true);
    EXPECT_EQ(sign(), Outcome::complete);
    ui(u"rip").completePane().put_Flags(CFT_ShowDone | CFT_Incomplete);
    ui(u"rip").completePane().put_Text(u"One track is missing.");
    ui(u"rip").completePane().Show(true);
    EXPECT_EQ(sign(), Outcome::incomplete) << "the other's tick must not hide it";
    fail(u"burn");
    EXPECT_EQ(sign(), Outcome::failed);
    aMomentLater();
    keepPicture(launcher.desktop.picture(full()), "side-bar-outcomes");
    // No time passes between the two visits, so the failure is not read and its sign has to stay.
    select(u"burn");
    select(u"copy");
    EXPECT_EQ(sign(), Outcome::failed) << "nobody had the time to read it";
    // "rip" is still incomplete at this point. Work in progress nevertheless takes the place of
    // that outcome, so the mark has none.
    ui(u"burn").errorPane().Show(false);
    ui(u"burn").progressPane().Show(true);
    EXPECT_EQ(sign(), std::nullopt) << "at work again";

    // Hiding the pane and then visiting the task must not turn the outcome into a better one.
    ui(u"rip").completePane().Show(false);
    select(u"rip");
    aMomentLater();
    EXPECT_EQ(ui(u"rip").outcome(), Outcome::incomplete) << "told again, it is no better";
}

TEST_F(NewsInWindows, MarkTheNarrowSideBar) {
    full().view().SetCategoryMode(true);
    const CategoryList& strip = full().view().categoryList();
    const HWND audio = *strip.FindChildWindow(u"button1._categorybtn_");
    select(u"copy");
    aMomentLater();
    EXPECT_FALSE(isMarked(audio));
    // The question waits unseen while "rip" is not on the page, so no box may have come up before
    // the visit. The menu is left with Escape, which chooses nothing; the visit itself is made by
    // select, and that lets the question appear.
    ask(u"rip", [&] {
        EXPECT_TRUE(isMarked(audio));
        keepPicture(launcher.desktop.picture(full()), "news-narrow");
        EXPECT_THAT(boxes.take(), IsEmpty());
        launcher.desktop.click(ClientToScreen(audio, {10, 10}));
        EXPECT_TRUE(flashesInMenu());
        launcher.desktop.tap(VK_ESCAPE);
        select(u"rip");
    });
    aMomentLater();
    EXPECT_FALSE(isMarked(audio));

    ui(u"rip").progressPane().Show(true);
    ui(u"rip").progressPane().put_Percent(50);
    aMomentLater();
    // The gauge lies 2 below the button. At 50 percent its left end must be filled and its right
    // end empty; the right edge of a RECT is exclusive, hence the last column is right - 1.
    const RECT button = GetPlace(audio);
    const MemoryDC screen(launcher.desktop.picture(strip));
    const auto shows = [&](std::u16string_view color, LONG x) {
        return screen.GetPixel({x, button.bottom + 2}) ==
               withoutAlpha(*mainSkin()->findColor(color));
    };
    EXPECT_TRUE(shows(u"gauge.fill.eclr", button.left));
    EXPECT_TRUE(shows(u"gauge.empty.eclr", button.right - 1));
    keepPicture(launcher.desktop.picture(full()), "work-narrow");
}

// The two buttons count differently. The way to the full window is marked for news of "copy" and
// of "rip", while the choice of tasks leaves out "rip", which cannot be chosen here. Once "copy"
// is read, the first therefore stays marked and the second does not.
TEST_F(NewsInWindows, AreHeardInTheSmallWindow) {
    full().view().SwitchToMiniMode();
    const HWND toFull = *mini().view().FindChildWindow(u"miniSwitchToFull.btn");
    const HWND choose = *mini().view().FindChildWindow(u"taskSelect.btn");
    ui(u"copy").completePane().Show(true);
    ui(u"rip").completePane().put_Text(u"The tracks are saved. They are in ~/Music.");
    ui(u"rip").completePane().Show(true);
    aMomentLater();
    EXPECT_TRUE(isMarkedAsGood(toFull) && isMarkedAsGood(choose)) << "success is no warning";
    keepPicture(launcher.desktop.picture(mini()), "news-small");
    mini().view().ShowTaskSelector();
    aMomentLater();
    EXPECT_TRUE(isMarkedAsGood(*mini().view().FindChildWindow(u"button2._btn_", true)));
    // The hint takes the first sentence without its full stop: "The tracks are saved. They are in
    // ~/Music." becomes "Rip: The tracks are saved".
    EXPECT_EQ(GetWindowText(*mini().view().FindChildWindow(u"miniSelect.hint.stxt", true)),
              u"Rip: The tracks are saved");
    keepPicture(launcher.desktop.picture(mini()), "news-selector");
    mini().view().SelectTask(plugin[u"copy"].id);
    aMomentLater();
    EXPECT_TRUE(isMarkedAsGood(toFull) && !isMarkedAsGood(choose));

    // A failure elsewhere changes the sign to a warning but leaves the person in the small window.
    fail(u"rip");
    aMomentLater();
    EXPECT_TRUE(IsWindowVisible(mini()) && isMarked(toFull) && !isMarked(choose));
    // The failure of its own task opens the full window, but not under a dialog that belongs here.
    boxes.will([&](HWND box) {
        fail(u"copy");
        aMomentLater();
        EXPECT_TRUE(IsWindowVisible(mini()));
        PostMessage(box, WM_CLOSE);
    });
    // Does not return until the box is closed, and the handler above fails "copy" while it is
    // open. The change to the full window has to wait for that, and is checked after the box has
    // gone.
    ShowAppMessageBox(u"Open a file");
    aMomentLater();
    EXPECT_TRUE(IsWindowVisible(full()) && isCurrent(u"copy"));

    // The completion was shown before the failure and never hidden, so it comes back when the
    // failure goes. It needs its own time in sight before it counts as read.
    select(u"rip");
    ui(u"rip").errorPane().Show(false);
    aMomentLater();
    EXPECT_TRUE(ui(u"rip").completePane().isShown()) << "the failure had covered it";
    aMomentLater();
    EXPECT_FALSE(isUnread(u"rip"));
}

TEST_F(NewsInWindows, AskInTheSmallWindowOnlyAboutTheTaskThatItShows) {
    full().view().SwitchToMiniMode();
    const HWND choose = *mini().view().FindChildWindow(u"taskSelect.btn");
    const HWND copy = *mini().view().FindChildWindow(u"button2._btn_", true);
    // While the selector is up, the button of "copy" has to be marked and no box may have opened.
    // Choosing the task is what brings the question, and the box reader then answers it for `ask`.
    const auto goThereFromTheChoice = [&] {
        mini().view().ShowTaskSelector();
        aMomentLater();
        EXPECT_TRUE(isMarked(copy));
        EXPECT_THAT(boxes.take(), IsEmpty());
        mini().view().SelectTask(plugin[u"copy"].id);
    };
    ask(u"copy", [&] {
        EXPECT_TRUE(isMarked(choose));
        goThereFromTheChoice();
    });
    // After the first question the window shows "copy", where a second one would appear at once.
    // Bringing up the selector first makes it wait again, this time with the selector already open
    // when it arrives.
    mini().view().ShowTaskSelector();
    ask(u"copy", goThereFromTheChoice);
}

TEST_F(NewsInWindows, SayInTheSmallWindowWhatIsAskedWhateverTheDialog) {
    const auto drive = findDrive(*launcher.suite().GetEngine(), launcher.drivePath());
    const auto dialogs = makeObject<HubCommonDlg>(plugin[u"copy"].id);
    PromptMediaResult disc{};
    // Three kinds of dialog with the news expected from each. The hint names the task, then the
    // first sentence of the question, or for the list of files its title and the file's name
    // without the folder.
    const std::pair<std::function<HRESULT()>, std::string> cases[] = {
        {[&] { return dialogs->Ask(u"Close the disc? Nothing can be added then.", [](HWND) {}); },
         "Copy: Close the disc?"},
        {[&] { return dialogs->PromptForMedia(drive.get(), NMT_BLANK | NMT_CD, &disc); },
         "Copy: Insert a blank"},
        {[&] {
             ReturnType answer{};
             // The file has to be added before the call that shows the list, which takes no files
             // of its own.
             dialogs->AddFileToFilesDlg(uR"(C:\srv\a.mp3)", u"It is damaged.");
             return dialogs->ShowFilesDlg({}, {}, FDT_ShowReason, 0, &answer);
         },
         "Copy: This cannot be recorded (a.mp3)"},
    };
    full().view().SwitchToMiniMode();
    boxes.willPress({IDCANCEL, IDNO});
    for (const auto& [question, news] : cases) {
        // Needed in each round, because the round before ended on the page of "copy", where the
        // next question would not have to wait.
        mini().view().ShowTaskSelector();
        std::optional<HRESULT> asked;
        later.post([&] { asked = question(); });
        aMomentLater();
        // The call must still be waiting here: the hint tells of the question before anybody has
        // seen it.
        EXPECT_FALSE(asked);
        const HWND hint = *mini().view().FindChildWindow(u"miniSelect.hint.stxt", true);
        EXPECT_THAT(toUtf8(GetWindowText(hint)), testing::StartsWith(news));
        mini().view().SelectTask(plugin[u"copy"].id);
        MessageLoop::runUntil([&] { return asked.has_value(); });
        EXPECT_EQ(asked, S_OK);
    }
}

TEST_F(NewsInWindows, NameInTheSmallWindowOnlyWhatIsAtWork) {
    full().view().SwitchToMiniMode();
    mini().view().ShowTaskSelector();
    const auto hint = [&] {
        return toUtf8(GetWindowText(*mini().view().FindChildWindow(u"miniSelect.hint.stxt", true)));
    };
    // Kept as the text for an idle selector. A run flagged as one that comes back by itself must
    // not change it.
    const std::string none = hint();
    ui(u"copy").progressPane().put_Flags(PSFT_ComesBack);
    ui(u"copy").SetPropertyBool(TPBT_Running, true);
    EXPECT_EQ(hint(), none) << "it only opens its last project";
    ui(u"copy").progressPane().put_Flags({});
    EXPECT_EQ(hint(), "Still running: Copy");
    // With "copy", "rip" and "burn" at work, one is named and the other two are counted.
    ui(u"rip").SetPropertyBool(TPBT_Running, true);
    ui(u"burn").SetPropertyBool(TPBT_Running, true);
    EXPECT_THAT(hint(), testing::EndsWith(" and 2 more"));
    ui(u"rip").SetPropertyBool(TPBT_Running, false);
    ui(u"burn").SetPropertyBool(TPBT_Running, false);

    // Neither hides the other.
    ui(u"rip").completePane().put_Text(u"The tracks are saved.");
    ui(u"rip").completePane().Show(true);
    ui(u"burn").completePane().put_Text(u"Your disc is ready.");
    ui(u"burn").completePane().Show(true);
    // Work comes first, then the results, each cut to its first sentence and separated by a dot.
    // "burn" finished after "rip" and stands before it.
    EXPECT_EQ(hint(), "Still running: Copy · Burn: Your disc is ready · Rip: The tracks are saved");
    aMomentLater();
    keepPicture(launcher.desktop.picture(mini()), "news-of-several");
}

// Begins with a question of "copy" open on its page in the full window, during a run. The posted
// call is still waiting inside the message loop and writes to the members when it returns, so each
// test has to bring the question to an end before the fixture goes.
class QuestionOnTheScreen : public NewsInWindows {
  protected:
    QuestionOnTheScreen() {
        select(u"copy");
        ui(u"copy").SetPropertyBool(TPBT_Running, true);
        ui(u"copy").progressPane().Show(true);
        // Keeps the window and presses nothing, so the question stays open until a test answers or
        // withdraws it.
        boxes.will([this](HWND box) { question = box; });
        later.post([this] {
            LONG button = 0;
            asked = makeObject<HubCommonDlg>(plugin[u"copy"].id)
                        ->ShowMsgBox(u"Next disc?", MB_YESNO, &button);
            // Set whatever the call returns. If the question is withdrawn, `button` keeps its 0,
            // so `answer` then holds 0 instead of staying empty.
            answer = button;
        });
        aMomentLater();
        EXPECT_TRUE(isOpen());
        EXPECT_THAT(boxes.take(), ElementsAre("Next disc?"));
    }

    // Asks whether the question can be seen, not whether it exists. One that is put off is hidden
    // while its call still waits, so a test that means destroyed uses IsWindow.
    bool isOpen() const { return IsWindowVisible(question); }
    // First makes sure that nothing has answered the question so far, then presses Yes by a posted
    // command and checks that this very button reaches the caller.
    void expectAnswer() {
        EXPECT_FALSE(answer);
        PostMessage(question, WM_COMMAND, IDYES);
        aMomentLater();
        EXPECT_EQ(answer, IDYES);
    }

    HWND question;
    std::optional<HRESULT> asked;
    std::optional<LONG> answer;
};

TEST_F(QuestionOnTheScreen, ComesAgainWhenItsTaskWasLeftWithoutAnAnswer) {
    // The frame is disabled under the question, so this click must have no effect on it.
    click(u"options.btn");
    EXPECT_TRUE(isOpen() && !IsWindowEnabled(full())) << "all else waits";

    // The side bar leads away even though the frame is disabled. The question is hidden, the frame
    // is enabled again, and the task counts as unread although its question had been on the
    // screen.
    click(category(u"Audio"));
    EXPECT_FALSE(isCurrent(u"copy") || isOpen());
    EXPECT_TRUE(IsWindowEnabled(full()) && isUnread(u"copy") && category(u"Copy").isFlashing());
    // A put-off question must not block others: "rip" can ask and be answered while the call for
    // "copy" is still waiting.
    ask(u"rip", [&] { select(u"rip"); });

    click(category(u"Copy"));
    EXPECT_TRUE(isCurrent(u"copy") && isOpen() && !IsWindowEnabled(full()));
    expectAnswer();
    EXPECT_TRUE(IsWindowEnabled(full()));
}

TEST_F(QuestionOnTheScreen, GoesWithTheWindowThatShowsItsTask) {
    // Minimizing hides the question, though its task stays the current one. It returns once the
    // window is restored and in front again.
    click(u"fullMinimize.btn");
    EXPECT_TRUE(IsIconic(full()) && !isOpen());
    ShowWindow(full(), Show::restore);
    launcher.desktop.switchTo(full());
    aMomentLater();
    EXPECT_TRUE(isOpen());

    // Leaving the page first makes the small window start without the question. When "copy" is
    // chosen there, the question belongs to that window: it is owned by the small frame and
    // disables it.
    click(category(u"Audio"));
    full().view().SwitchToMiniMode();
    aMomentLater();
    EXPECT_FALSE(isOpen());
    mini().view().SelectTask(plugin[u"copy"].id);
    aMomentLater();
    EXPECT_TRUE(isOpen() && !IsWindowEnabled(mini()));
    EXPECT_EQ(GetOwner(question), mini());
    expectAnswer();
}

TEST_F(QuestionOnTheScreen, IsWithdrawnWhenItsRunIsCancelled) {
    // The first click on Cancel is taken back at the confirmation, and the question has to survive
    // that. The second is confirmed, so the waiting call fails, no button is reported and the
    // window is destroyed.
    boxes.willPress({IDNO});
    click(u"actionCancel.btn");
    EXPECT_EQ(boxes.take().size(), 1u);
    EXPECT_TRUE(isOpen()) << "the run goes on";
    boxes.willPress({IDYES});
    click(u"actionCancel.btn");
    EXPECT_EQ(asked, E_FAIL);
    EXPECT_EQ(answer, 0);
    EXPECT_FALSE(IsWindow(question));
    EXPECT_TRUE(IsWindowEnabled(full()));
}

TEST_F(QuestionOnTheScreen, IsPutOffByWhoClosesTheProgram) {
    // With a run behind the question, closing is refused and the person is told why. Once the run
    // has ended, the same click closes the window without a box, and the waiting call gets E_FAIL.
    click(u"fullClose.btn");
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Copy” has something to ask you first")));
    EXPECT_TRUE(isOpen()) << "its run goes on";

    ui(u"copy").progressPane().Show(false);
    ui(u"copy").SetPropertyBool(TPBT_Running, false);
    click(u"fullClose.btn");
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_EQ(asked, E_FAIL);
    EXPECT_FALSE(IsWindowVisible(full()));
}

TEST_F(QuestionOnTheScreen, IsGivenUpWhenTheProgramClosesBehindIt) {
    ui(u"copy").progressPane().Show(false);
    ui(u"copy").SetPropertyBool(TPBT_Running, false);
    // There is no run here, yet WM_CLOSE is refused while the question is in sight. After the
    // change to Audio it is hidden and no longer holds up the end; its caller gets E_FAIL.
    EXPECT_FALSE(closes());
    EXPECT_TRUE(isOpen()) << "who sees it answers it";
    click(category(u"Audio"));
    closes();
    aMomentLater();
    EXPECT_EQ(asked, E_FAIL);
    EXPECT_FALSE(IsWindowVisible(full()));
}

TEST_F(NewsInWindows, WaitUntilTheirPersonHasFinishedWithADialogOrAMenu) {
    ui(u"rip").SetPropertyBool(TPBT_Running, true);
    boxes.will([&](HWND box) {
        // Both refusals have a notice to show, and neither may come in front of the open box. When
        // it closes, one notice follows, that of the log-off, which came last.
        for (const auto refuse : {refuseSleep, refuseLogOff}) {
            refuse(full());
            aMomentLater();
            EXPECT_EQ(GetForegroundWindow(), box);
        }
        PostMessage(box, WM_CLOSE);
    });
    ShowAppMessageBox(u"Open a file");
    EXPECT_THAT(boxes.take(), ElementsAre("Open a file"));
    aMomentLater();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("log out"))) << "only the last";

    const Menu menu = Menu::create();
    menu.append({.id = 1, .text = u"Add music"});
    // The keys are scheduled before the menu opens, because TrackPopupMenu does not return until
    // something is chosen. The question is posted first and so arrives while the menu is open; if
    // it broke in, the menu would not return 1.
    later.later(1000, [&] { launcher.desktop.tap(VK_DOWN); });
    later.later(2000, [&] { launcher.desktop.tap(VK_RETURN); });
    later.post([&] {
        LONG button = 0;
        makeObject<HubCommonDlg>(plugin[u"burn"].id)->ShowMsgBox(u"Next disc?", MB_YESNO, &button);
    });
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, {200, 200}, full()), 1);
    aMomentLater();
    EXPECT_THAT(boxes.take(), ElementsAre("Next disc?"));
}

TEST_F(NewsInWindows, OfTheLauncherMakeWayForAQuestionAndGoWhenTheyAreUntrue) {
    ui(u"rip").SetPropertyBool(TPBT_Running, true);
    select(u"copy");
    // With no window of the launcher in front, the notice opens but must not take the foreground.
    // It calls from the task bar instead.
    launcher.desktop.switchTo({});
    HWND notice;
    boxes.will([&](HWND box) { notice = box; });
    refuseSleep(full());
    aMomentLater();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("awake")));
    EXPECT_FALSE(GetForegroundWindow()) << "its user writes in another program";
    EXPECT_EQ(launcher.desktop.callingWindow(), notice);
    launcher.desktop.switchTo(notice);

    // The notice gives way while the question is open and is back once that is answered. It is
    // hidden for that time, not closed, as the same window is visible afterwards.
    boxes.will([&](HWND question) {
        aMomentLater();
        EXPECT_TRUE(IsWindowVisible(question) && !IsWindowVisible(notice));
        PostMessage(question, WM_COMMAND, IDYES);
    });
    std::optional<LONG> answer;
    later.post([&] {
        LONG button = 0;
        makeObject<HubCommonDlg>(plugin[u"copy"].id)->ShowMsgBox(u"Next disc?", MB_YESNO, &button);
        answer = button;
    });
    aMomentLater();
    EXPECT_EQ(answer, IDYES);
    EXPECT_TRUE(IsWindowVisible(notice));

    // The notice speaks of a run. When that ends it is no longer true, so it closes without being
    // answered.
    ui(u"rip").SetPropertyBool(TPBT_Running, false);
    aMomentLater();
    EXPECT_FALSE(IsWindow(notice));
    EXPECT_TRUE(IsWindowEnabled(full()));
}

TEST_F(NewsInWindows, ComeLateOnlyToWhoHasAskedAndIsFree) {
    // From a drive or a disk that has taken its time
    const auto tell = [&](LateDialog message) { later.post([=] { tellLate(message); }); };
    select(u"copy");
    tell({.task = plugin[u"rip"].id, .text = u"This song cannot be played."});
    aMomentLater();
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_TRUE(isUnread(u"rip"));
    // The message belongs to "rip", which is not on the page, so it has waited without a box. The
    // refused closing leads there, and the message then follows the explanation.
    EXPECT_FALSE(closes());
    EXPECT_TRUE(isCurrent(u"rip"));
    aMomentLater();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Rip” has something to tell you first"),
                                          "This song cannot be played."));

    bool isTaken = true;
    boxes.will([&](HWND box) {
        tell({.text = u"There is no program for this file."});
        // `matters` looks at the variable when it is asked, not when the message is told. The
        // drive is free before the box closes, so of the two messages waiting behind it one is
        // shown and this one is dropped.
        tell({.text = u"The drive is in use.", .matters = [&] { return isTaken; }});
        aMomentLater();
        EXPECT_EQ(GetForegroundWindow(), box);
        isTaken = false;
        PostMessage(box, WM_CLOSE);
    });
    ShowAppMessageBox(u"Open a file");
    aMomentLater();
    EXPECT_THAT(boxes.take(), ElementsAre("Open a file", "There is no program for this file."));
    EXPECT_FALSE(tasks.news().mostPressing());
    EXPECT_TRUE(closes());
}

TEST_F(NewsInWindows, StayUnreadWhileTheirPersonIsElsewhere) {
    // Goes through one absence: news that arrives meanwhile stays unread although its page is
    // current, and the full window calls. After the return it is read, and the pane is hidden so
    // the next way starts afresh.
    const auto comesBackFrom = [&](auto goAway, auto comeBack) {
        goAway();
        ui(u"burn").completePane().Show(true);
        aMomentLater();
        EXPECT_TRUE(isUnread(u"burn"));
        EXPECT_EQ(launcher.desktop.callingWindow(), full());
        comeBack();
        aMomentLater();
        EXPECT_FALSE(isUnread(u"burn"));
        ui(u"burn").completePane().Show(false);
    };
    comesBackFrom([&] { launcher.desktop.switchTo({}); },
                  [&] { launcher.desktop.switchTo(full()); });
    comesBackFrom([&] { ShowWindow(full(), Show::minimize); },
                  [&] {
                      ShowWindow(full(), Show::restore);
                      launcher.desktop.switchTo(full());
                  });
}

TEST_F(NewsInWindows, CallWhoeverHasLeftBeforeTheyCouldRead) {
    // Repeats the click without the 2.5 s that click() adds, since the call has to be looked for
    // half a second after leaving.
    const auto clickMinimize = [&] {
        const RECT place = GetWindowRect(*full().view().FindChildWindow(u"fullMinimize.btn"));
        launcher.desktop.click({(place.left + place.right) / 2, place.top + 10});
    };
    const std::function<void()> ways[] = {clickMinimize,
                                          [&] { ShowWindow(full(), Show::minimize); },
                                          [&] { launcher.desktop.switchTo({}); }};
    // Leaves, looks after 500 ms whether the window calls, then comes back for 250 ms. Used three
    // times in a row, it tells whether so short a return counts as having seen the news.
    const auto callsWhenLeft = [&](const std::function<void()>& leave) {
        leave();
        passTime(2);
        const bool isCalled = launcher.desktop.callingWindow() == full();
        ShowWindow(full(), Show::restore);
        launcher.desktop.switchTo(full());
        passTime(1);
        return isCalled;
    };
    std::optional<HRESULT> asked;
    HWND question;
    const struct {
        std::string what;
        std::function<void()> come;
        std::function<void()> go;
    } news[] = {
        {"a question",
         [&] {
             boxes.will([&](HWND box) { question = box; });
             // Each news comes three times, once for each way of leaving. Without this the result
             // of the last round would still be there, and the wait in `go` would end at once.
             asked.reset();
             later.post([&] {
                 LONG button = 0;
                 asked = makeObject<HubCommonDlg>(plugin[u"burn"].id)
                             ->ShowMsgBox(u"Next disc?", MB_YESNO, &button);
             });
         },
         [&] {
             PostMessage(question, WM_COMMAND, IDYES);
             MessageLoop::runUntil([&] { return asked.has_value(); });
         }},
        {"a result", [&] { ui(u"burn").completePane().Show(true); },
         [&] { ui(u"burn").completePane().Show(false); }},
        {"a mark in the side bar", [&] { fail(u"copy"); },
         [&] {
             ui(u"copy").errorPane().Show(false);
             ui(u"copy").errorPane().put_Text(u"");
         }},
    };
    select(u"burn");
    for (const auto& [what, come, go] : news) {
        // Three kinds of news and three ways give nine rounds. In each, the news is in sight for
        // 750 ms, and for 250 ms more after the first return: one second together, too little to
        // read it, so the second leaving calls as well. After another 2.5 s it no longer does.
        for (const auto& leave : ways) {
            // `leave` refers into the array, so the difference of the addresses is its index: 0
            // for the button, 1 for ShowWindow, 2 for another program.
            SCOPED_TRACE(what + " left in way " + std::to_string(&leave - ways));
            come();
            passTime(3);
            EXPECT_TRUE(callsWhenLeft(leave));
            EXPECT_TRUE(callsWhenLeft(leave)) << "they were back for a moment only";
            aMomentLater();
            EXPECT_FALSE(callsWhenLeft(leave)) << "they know";
            go();
            aMomentLater();
        }
    }
}

TEST_F(NewsInWindows, StayMarkedForWhoGoesToAnotherTaskBeforeReadingThem) {
    select(u"burn");
    fail(u"burn");
    // One second, less than it takes to read the failure. It has been on the screen, but must
    // still be marked after the change.
    passTime(4);
    select(u"copy");
    aMomentLater();
    EXPECT_TRUE(isUnread(u"burn") && category(u"Audio").isFlashing());
}

TEST_F(NewsInWindows, AreReadByWhoClosesTheSmallWindowThatShowsThem) {
    full().view().SwitchToMiniMode();
    mini().view().SelectTask(plugin[u"copy"].id);
    // The result arrives while the person is elsewhere, so it is unread. Closing right after the
    // return works without a box, though no time has passed for reading: the window that is closed
    // shows the result itself.
    launcher.desktop.switchTo({});
    ui(u"copy").completePane().put_Flags(CFT_ShowDone | CFT_Incomplete);
    ui(u"copy").completePane().put_Text(u"One file is missing.");
    ui(u"copy").completePane().Show(true);
    aMomentLater();
    EXPECT_TRUE(isUnread(u"copy"));
    launcher.desktop.switchTo(mini());
    EXPECT_TRUE(closes());
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(NewsInWindows, AreShownToWhoStartsTheProgramAgain) {
    select(u"copy");
    ui(u"rip").completePane().Show(true);
    aMomentLater();
    // With news waiting, the message is answered with true and leads to the task. When everything
    // is read there is nowhere to lead, and the answer is false.
    EXPECT_TRUE(SendMessage(full(), kOpenHandedOverFile));
    EXPECT_TRUE(isCurrent(u"rip"));
    aMomentLater();
    EXPECT_FALSE(SendMessage(full(), kOpenHandedOverFile)) << "all is read";
}

TEST_F(NewsInWindows, AreReadBeforeTheProgramCloses) {
    ui(u"rip").SetPropertyBool(TPBT_Running, true);
    EXPECT_FALSE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("at work:\n\nRip")));

    // Nothing works while the run waits for its answer, so that would not be true.
    ask(u"rip", [&] {
        EXPECT_FALSE(closes());
        EXPECT_TRUE(isCurrent(u"rip"));
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Rip” has something to ask you first")));
    });
    aMomentLater();
    ui(u"rip").SetPropertyBool(TPBT_Running, false);

    // A failure on another page holds up the end once and leads there. The pause after it lets the
    // failure be read, so that what follows tests the completion alone.
    fail(u"copy");
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_FALSE(closes());
    EXPECT_TRUE(isCurrent(u"copy"));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Copy” has something to tell you first")));
    aMomentLater();
    // That one is ready, whether or not its person goes there.
    ui(u"rip").completePane().put_Text(u"The tracks are saved.");
    ui(u"rip").completePane().Show(true);
    EXPECT_TRUE(closes());
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(NewsInWindows, ThatOnlyWaitForAnOkTakeItFromWhoClosesTheProgramOverThem) {
    select(u"copy");
    LONG answer = 0;
    // Leaves the box open. The run is set around the call, so "copy" counts as at work for as long
    // as the message is unanswered.
    boxes.will([](HWND) {});
    later.post([&] {
        ui(u"copy").SetPropertyBool(TPBT_Running, true);
        makeObject<HubCommonDlg>(plugin[u"copy"].id)
            ->ShowMsgBox(u"It was stopped.", MB_OK, &answer);
        ui(u"copy").SetPropertyBool(TPBT_Running, false);
    });
    aMomentLater();
    EXPECT_THAT(boxes.take(), ElementsAre("It was stopped."));
    EXPECT_TRUE(tasks.news().isAtWork(plugin[u"copy"].id)) << "until somebody has read that";

    // The same click is refused in IsPutOffByWhoClosesTheProgram, where the question offers Yes
    // and No. Here there is one possible answer, so closing gives it: the caller gets IDOK, its
    // run ends and the window goes.
    click(u"fullClose.btn");
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_EQ(answer, IDOK);
    EXPECT_FALSE(IsWindowVisible(full()));
}

TEST_F(NewsInWindows, OfARunBehindThePageCallForWhoCannotSeeThem) {
    select(u"copy");
    ui(u"copy").completePane().Show(true);
    aMomentLater();
    ComPtr<IHubReport> report;
    // Hides the fixture's fail() in this test. It reports a failed run without showing a pane, and
    // `report` holds on to that news for as long as it lives.
    const auto fail = [&] {
        ui(u"copy").Tell(RunEnd::failed, u"The disk is full.", true, &report);
    };
    // Checks that `leads` makes the launcher ask the plug-in for its reports, then answers as the
    // plug-in would: the old result goes, the report is put on the page and the error is shown.
    // Report and pane have to remain one piece of news, and it is read once the page has been in
    // sight.
    const auto showsWhenWanted = [&](const std::function<void()>& leads) {
        plugin[u"copy"].notifications.clear();
        leads();
        aMomentLater();
        EXPECT_THAT(plugin[u"copy"].notifications, testing::Contains(kReportsWanted));
        // As its plug-in answers that.
        ui(u"copy").completePane().Show(false);
        report->PutOnPage();
        ui(u"copy").errorPane().Show(true);
        EXPECT_EQ(tasks.news().items().size(), 1U) << "the page is no other news";
        launcher.desktop.switchTo(full());
        aMomentLater();
        EXPECT_FALSE(isUnread(u"copy"));
        ui(u"copy").errorPane().Show(false);
    };
    // "copy" is current and in front, yet the time that passes reads nothing, because the page
    // still shows the earlier completion.
    fail();
    aMomentLater();
    EXPECT_TRUE(isUnread(u"copy")) << "there was nothing to see of it";
    showsWhenWanted([&] {
        launcher.desktop.switchTo({});
        aMomentLater();
        EXPECT_EQ(launcher.desktop.callingWindow(), full());
    });
    fail();
    showsWhenWanted([&] { EXPECT_FALSE(closes()); });
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Copy” has something to tell you first")));

    fail();
    select(u"burn");
    EXPECT_TRUE(category(u"Copy").isFlashing());
    // Letting go of the report withdraws its news, so the category stops flashing although nobody
    // has gone there.
    report = nullptr;
    EXPECT_FALSE(category(u"Copy").isFlashing()) << "it holds no longer";
}

TEST_F(NewsInWindows, AreReadOnlyByWhoHasHadTheTime) {
    select(u"burn");
    aMomentLater();
    fail(u"burn");
    // The clock starts when the failure appears, not when the page was opened. After 6 quarters,
    // 1.5 s, it is unread; after 9, 2.25 s, it is read.
    passTime(6);
    EXPECT_TRUE(isUnread(u"burn"));
    passTime(3);
    EXPECT_FALSE(isUnread(u"burn"));
}

TEST_F(NewsInWindows, OfARefusedLogOffSpeakOfCancelOnlyWhileThatIsOffered) {
    ui(u"burn").SetPropertyBool(TPBT_Running, true);
    ui(u"burn").progressPane().Show(true);
    EXPECT_FALSE(SendMessage(full(), WM_QUERYENDSESSION, 0, kLogOff));
    // Takes away the way to cancel while the notice is open. Its text is then no longer right, so
    // it is replaced by a second one that speaks of finishing alone, and that one is answered with
    // OK.
    boxes.will([&](HWND) { ui(u"burn").progressPane().put_Flags(PSFT_DisableCancel); });
    boxes.willPress({IDOK});
    aMomentLater();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Let it finish or cancel it, then"),
                                          HasSubstr("Let it finish, then")));
}

TEST_F(NewsInWindows, WaitForTheNextStartOnceALogOffWasRefused) {
    select(u"burn");
    // Leaves the log-off undecided: it is refused, but no WM_ENDSESSION follows. The failure then
    // arrives on the current page, and the run is over.
    const auto failDuringALogOff = [&] {
        ui(u"burn").SetPropertyBool(TPBT_Running, true);
        EXPECT_FALSE(SendMessage(full(), WM_QUERYENDSESSION, 0, kLogOff));
        aMomentLater();
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("log out")));
        fail(u"burn");
        ui(u"burn").SetPropertyBool(TPBT_Running, false);
    };
    failDuringALogOff();
    // Three seconds would be enough to read it at any other time. While the session may still end,
    // being in sight does not count; after the message that it goes on, the same three seconds do.
    launcher.desktop.passTime(3000);
    EXPECT_TRUE(isUnread(u"burn"));
    // The session goes on.
    SendMessage(full(), WM_ENDSESSION, false);
    launcher.desktop.passTime(3000);
    EXPECT_FALSE(isUnread(u"burn"));

    // Its end closes what nobody answers.
    failDuringALogOff();
    // With the failure hidden, the message of the dialog is tested by itself. Its text has to be
    // among the news, from which the next start can tell it, whatever became of the box.
    ui(u"burn").errorPane().Show(false);
    LONG button = 0;
    makeObject<HubCommonDlg>(plugin[u"burn"].id)->ShowMsgBox(u"Left out: a.mp3", MB_OK, &button);
    boxes.take();
    EXPECT_TRUE(
        std::ranges::count(tasks.news().items(), u"Left out: a.mp3", &TaskNews::Item::text));
}

TEST_F(NewsInWindows, HoldUpNoEndOnceTheyAreGone) {
    std::optional<TaskNews::Asking> nextDisc;
    ui(u"rip").SetPropertyBool(TPBT_Running, true);
    // The news of a question lasts as long as this object, so resetting it below withdraws the
    // question.
    nextDisc.emplace(tasks.news(), plugin[u"rip"].id, TaskNews::Kind::question);
    boxes.will([&](HWND message) {
        // Somebody inserts the disc.
        nextDisc.reset();
        ui(u"rip").SetPropertyBool(TPBT_Running, false);
        PostMessage(message, WM_COMMAND, IDOK);
    });
    // The reason for the refusal disappears while its box is open. Closing has to look again after
    // the box and go through, instead of acting on what was true before.
    EXPECT_TRUE(closes());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("has something to ask you first")));
}

TEST_F(NewsInWindows, AreNoneOnceAQuestionHasBecomePointless) {
    bool matters = true;
    std::optional<HRESULT> asked;
    later.post([&] {
        LONG button = 0;
        const auto dialogs = makeObject<HubCommonDlg>(plugin[u"rip"].id);
        // Has to come before ShowMsgBox, which is the call that it limits.
        dialogs->AskWhile([&] { return matters; });
        asked = dialogs->ShowMsgBox(u"Back up now?", MB_YESNO, &button);
    });
    aMomentLater();
    EXPECT_TRUE(isUnread(u"rip"));
    matters = false;
    // Changing the variable sends no message. This empty call gives the loop something to handle,
    // so the waiting question can look at its condition again; it then fails with E_FAIL and never
    // shows a box.
    later.post([] {});
    aMomentLater();
    EXPECT_EQ(asked, E_FAIL);
    EXPECT_FALSE(isUnread(u"rip"));
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(NewsInWindows, BringTheirTaskBackFromTheSmallWindowMarkedInTheSideBar) {
    // The failure is left at once, so it is still unread when the task is chosen in the small
    // window. That choice opens the full window, and Audio has to point to "burn", not to "rip",
    // which was selected there last.
    fail(u"burn");
    select(u"rip");
    full().view().SwitchToMiniMode();
    mini().view().SelectTask(plugin[u"burn"].id);
    aMomentLater();
    EXPECT_TRUE(IsWindowVisible(full()) && isCurrent(u"burn"));
    EXPECT_EQ(category(u"Audio").GetSelectedTaskID(), plugin[u"burn"].id);
    // Whoever changes the task.
    tasks.ActivateTask(plugin[u"copy"].id);
    EXPECT_EQ(category(u"Audio").GetSelectedTaskID(), std::nullopt);
    EXPECT_EQ(category(u"Copy").GetSelectedTaskID(), plugin[u"copy"].id);
}

constexpr std::u16string_view kLastWords = u"No file has changed.";

/// Returns what the next start says of it.
using TellLastWords = std::string (*)(IHubCommonDlg&);

struct LogOffDuringLastWords : testing::TestWithParam<TellLastWords> {};

INSTANTIATE_TEST_SUITE_P(Told, LogOffDuringLastWords,
                         testing::Values(
                             [](IHubCommonDlg& dialogs) {
                                 LONG button = 0;
                                 dialogs.ShowMsgBox(kLastWords, kLastWord, &button);
                                 return std::string("Burn: No file has changed.");
                             },
                             [](IHubCommonDlg& dialogs) {
                                 dialogs.AddFileToFilesDlg(u"C:\\a.mp3", u"missing");
                                 ReturnType answer{};
                                 dialogs.ShowFilesDlg(kLastWords, {}, FDT_OkOnly, 0, &answer);
                                 // The list adds the file below the message, on its own line and
                                 // without its folder.
                                 return std::string("Burn: No file has changed.\na.mp3");
                             }),
                         [](const auto& tell) {
                             return tell.index == 0 ? "InABox" : "AboveAList";
                         });

// Plays two sessions. In the first, three tasks run, "rip" has already failed, and the session
// ends while "burn" shows its last message. The second must tell all of that in a single box.
TEST_P(LogOffDuringLastWords, TellsAtTheNextStartWhatNobodyHasRead) {
    BoxReader boxes;
    std::string lastWords;
    {
        // The block ends the first session. The plug-in goes with it, so the names in the second
        // box have to come from the kept text; the box reader lives outside and serves both.
        ScriptedPlugin plugin;
        const RunningLauncher launcher;
        const HWND frame = *launcher.suite().fullFrame();
        HubErrorPane& error = launcher.tasks().GetTaskUI(plugin[u"rip"].id)->errorPane();
        error.put_Text(u"The disc could not be written.");
        error.Show(true);
        for (const auto* task : {u"copy", u"burn", u"rip"})
            launcher.tasks().GetTaskUI(plugin[task].id)->SetPropertyBool(TPBT_Running, true);
        EXPECT_FALSE(SendMessage(frame, WM_QUERYENDSESSION, 0, kLogOff));
        boxes.take();
        launcher.suite().fullFrame()->view().taskList().SelectTask(plugin[u"burn"].id);
        boxes.will([&](HWND box) {
            // The session ends while the message is still open, so nobody has read it. Closing the
            // box afterwards only lets the call return and must not count as an answer.
            SendMessage(frame, WM_ENDSESSION, true);
            PostMessage(box, WM_CLOSE);
        });
        lastWords = GetParam()(*makeObject<HubCommonDlg>(plugin[u"burn"].id));
    }
    boxes.take();
    RunningLauncher next;
    // "copy" left no word of its own and is told as still at work. "burn" did, and its message
    // stands in place of that line, which must not appear as well.
    EXPECT_THAT(boxes.take(), ElementsAre(testing::AllOf(
                                  HasSubstr("Rip: The disc could not be written."),
                                  HasSubstr("Copy: This was still at work"), HasSubstr(lastWords),
                                  testing::Not(HasSubstr("Burn: This")))));
    next.desktop.passTime(1);
}

TEST(UntoldNewsOfEarlierSessions, StaysUntilSomebodyHasConfirmedIt) {
    const std::u16string kept = joinPath(GetAppDataFolder(), u"Untold news");
    // Written before any launcher starts, in the form in which entries are kept: an empty line,
    // the task, its message.
    ASSERT_TRUE(keepText(kept, u"\n\nRip: It failed."));
    BoxReader boxes;
    ScriptedPlugin plugin;
    boxes.will([&](HWND box) {
        // The session would end, but goes on; then it does end, and closes the box.
        const HWND frame = GetSuite().GetMainWindow();
        EXPECT_TRUE(IsWindowVisible(frame)) << "a box alone would not be in the task bar";
        SendMessage(frame, WM_QUERYENDSESSION, 0, kLogOff);
        SendMessage(frame, WM_ENDSESSION, false);
        EXPECT_TRUE(GetFileAttributes(kept));
        // Tells the same failure that is already kept. When the session then ends, the text must
        // hold it once, not twice.
        GetSuite().GetTaskMgr()->news().tell(plugin[u"rip"].id, TaskNews::Kind::error,
                                             u"It failed.");
        SendMessage(frame, WM_ENDSESSION, true);
        EXPECT_EQ(readKeptText(kept), u"\n\nRip: It failed.") << "once is enough";
        // Closes the box as the end of the session would, without a confirmation. The text
        // therefore survives to the second start, and goes when the box there is confirmed.
        EndDialog(box, IDCANCEL);
    });
    { const RunningLauncher cutOff; }
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Rip: It failed.")));
    { const RunningLauncher next; }
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Rip: It failed.")));
    EXPECT_FALSE(GetFileAttributes(kept));
}

TEST(CutOffByALogOffOrACrash, IsToldAsWhatItHasLeft) {
    BoxReader boxes;
    ScriptedPlugin plugin;
    RunningLauncher launcher;
    HubTaskUI& copy = *launcher.tasks().GetTaskUI(plugin[u"copy"].id);
    const std::u16string kept = joinPath(GetAppDataFolder(), u"Untold news");
    copy.SetPropertyBool(TPBT_Running, true);
    // The word is left as soon as the task runs, with no sign of an end: after a crash there would
    // be no chance to write it.
    EXPECT_TRUE(waitUntil([&] { return GetFileAttributes(kept); })) << "a crash may follow at once";
    // What is told depends on what the interrupted run leaves behind, and follows the flags while
    // it runs. Each text is compared by its ending; a run that cannot be cancelled is told like
    // one that writes a disc.
    const struct {
        ProgressScreenFlagType flags;
        std::string told;
    } cases[] = {
        {PSFT_HasNotBegun, "not been done. Start it again."},
        {PSFT_Default, "has been stopped."},
        {PSFT_KeepsFinished, "finished by then is there."},
        {PSFT_OnlyVerifies, "complete, but not verified."},
        {PSFT_MakesImage, "A disc image that was not finished is not there."},
        {PSFT_WritesDisc, "may be unusable, unless it is rewritable."},
        {PSFT_DisableCancel, "may be unusable, unless it is rewritable."},
    };
    for (const auto& [flags, told] : cases) {
        copy.progressPane().put_Flags(flags);
        EXPECT_TRUE(waitUntil([&] {
            // A missing file counts as empty text, which ends with none of these, so the wait goes
            // on until the new text is there.
            return toUtf8(readKeptText(kept).value_or(u"")).ends_with(told);
        })) << told;
    }
    // Such a run loses nothing when it is cut off, so there is nothing to tell and the file has to
    // go, though the task is still running.
    copy.progressPane().put_Flags(PSFT_ComesBack);
    launcher.desktop.passTime(1000);
    EXPECT_TRUE(waitUntil([&] { return !GetFileAttributes(kept); }));
}

TEST(RefusedLogOff, LeavesWordOfWorkThatTheSystemMayCutOff) {
    BoxReader boxes;
    ScriptedPlugin plugin;
    RunningLauncher launcher;
    const HWND frame = *launcher.suite().fullFrame();
    const std::u16string kept = joinPath(GetAppDataFolder(), u"Untold news");
    launcher.tasks().GetTaskUI(plugin[u"copy"].id)->SetPropertyBool(TPBT_Running, true);
    // A refusal does not bind the system, so the word must be there once the log-off is refused.
    // It goes again when the session continues and the run has ended, or the next start would tell
    // of work that was in fact completed.
    EXPECT_FALSE(SendMessage(frame, WM_QUERYENDSESSION, 0, kLogOff));
    EXPECT_TRUE(waitUntil([&] { return GetFileAttributes(kept); }));
    SendMessage(frame, WM_ENDSESSION, false);
    launcher.tasks().GetTaskUI(plugin[u"copy"].id)->SetPropertyBool(TPBT_Running, false);
    launcher.desktop.passTime(1000);
    EXPECT_TRUE(waitUntil([&] { return !GetFileAttributes(kept); }))
        << "the session has gone on, and it was done";
}

}  // namespace
}  // namespace tovan::launcher
