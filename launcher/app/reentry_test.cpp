/*
 * Runs the launcher inside the test process with a scripted plug-in, and makes that plug-in call
 * back at awkward moments: in a switch, under an open box, while closing. Work posted to the
 * message window runs only when a loop does, be it settle(), MessageLoop::run() or the loop of a
 * box. BoxReader collects the texts of the boxes, and a function given to will() acts on the next
 * one instead. The results of the plug-in's questions gather in asked. The last two tests bring in
 * a second start, while the launcher starts and while it closes.
 */
#include <gmock/gmock.h>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/hubapi/hub_common_dlg.h"
#include "launcher/projects/task_file.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/skin/xml_window.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/later_start.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Re-entrant calls: plug-ins call back while the launcher is in the middle of something.
class Reentry : public testing::Test {
  protected:
    // After a minute the quit message ends a loop that hangs, so the test fails on its
    // expectations instead of standing still.
    Reentry() {
        // Ends a wait that nothing else would.
        later.later(60'000, [] { PostQuitMessage(0); });
    }

    bool select(const TaskScript& task) const {
        return tasks.shell().taskList->SelectTask(task.id);
    }
    // A task without a window counts as not shown.
    bool isShown(const TaskScript& task) const {
        const XMLWindow* const window = tasks.GetTaskWindow(task.id);
        return window && IsWindowVisible(*window);
    }
    // The result is noted when ShowMsgBox returns, not when it is called. A question that waits
    // therefore stands in asked behind those that came back sooner. S_OK means it was shown,
    // E_FAIL that it was given up.
    void ask(const TaskScript& task, std::u16string_view text, LONG buttons = MB_YESNO) {
        LONG button = 0;
        asked.push_back(makeObject<HubCommonDlg>(task.id)->ShowMsgBox(text, buttons, &button));
    }
    /// As work in the background does.
    void askSoon(const TaskScript& task, std::u16string text, LONG buttons = MB_YESNO) {
        // The text is copied, as the caller's is gone when this runs. The task is held by
        // reference and must be one of the plug-in's scripts, which live as long as the fixture.
        later.post([=, this, &task] { ask(task, text, buttons); });
    }
    /// Until all is done that can be done now.
    static void settle() { MessageLoop::pump(0); }

    // The order of these members matters: the scripts exist before the launcher that loads them,
    // and the launcher is destroyed before they are.
    ScriptedPlugin plugin;
    TaskScript& burn = plugin[u"burn"];
    TaskScript& rip = plugin[u"rip"];
    TaskScript& copy = plugin[u"copy"];
    RunningLauncher launcher;
    TaskMgr& tasks = *launcher.suite().GetTaskMgr();
    BoxReader user;
    MessageWindow later;
    std::vector<HRESULT> asked;
};

TEST_F(Reentry, TasksAreAnsweredInTheOrderInWhichTheUserComes) {
    // The questions are posted as rip, then copy. The round that visits copy first shows that the
    // user's order counts, not that of arrival.
    for (const TaskScript* first : {&rip, &copy}) {
        const TaskScript& second = first == &rip ? copy : rip;
        // The last one selected is burn, so neither of the two that ask is on the screen.
        for (const TaskScript* task : {&rip, &copy, &burn}) select(*task);
        askSoon(rip, u"rip?");
        askSoon(copy, u"copy?");
        settle();
        EXPECT_THAT(user.take(), IsEmpty());

        select(*first);
        settle();
        EXPECT_THAT(user.take(), ElementsAre(first == &rip ? "rip?" : "copy?"));
        // Emptying the list lets the next check see just the answer that the second switch brings.
        EXPECT_THAT(std::exchange(asked, {}), ElementsAre(S_OK));
        select(second);
        settle();
        EXPECT_THAT(user.take(), ElementsAre(first == &rip ? "copy?" : "rip?"));
        EXPECT_THAT(std::exchange(asked, {}), ElementsAre(S_OK));
    }
}

TEST_F(Reentry, ATaskAsksOnlyWhoIsFreeToAnswer) {
    select(burn);
    // The question is posted while this box is open and so runs in the box's own loop. After a
    // second the box must still be the only one shown, and only then is it closed.
    user.will([&](HWND box) {
        askSoon(burn, u"Next disc?");
        later.later(1000, [&, box] {
            EXPECT_THAT(user.take(), ElementsAre("Something else"));
            PostMessage(box, WM_CLOSE);
        });
    });
    ShowAppMessageBox(u"Something else");
    settle();
    EXPECT_THAT(user.take(), ElementsAre("Next disc?")) << "after the other dialog";

    // The switch cannot go on before this notification returns. A question that waited for rip to
    // be selected would never be answered, so it must appear at once.
    copy.onNotify = [&](TaskNotifyType type) {
        if (type == TNT_Activate) ask(rip, u"In a switch");
    };
    ASSERT_TRUE(select(copy));
    EXPECT_THAT(user.take(), ElementsAre("In a switch")) << "which cannot end before";

    // The small window belongs to another task, so rip's question waits until rip itself is
    // selected.
    ASSERT_TRUE(tasks.ActivateMiniTask(TaskMgr::GetMiniAudioTaskId()));
    askSoon(rip, u"Behind the small window");
    settle();
    EXPECT_THAT(user.take(), IsEmpty()) << "which shows another task";
    ASSERT_TRUE(select(rip));
    settle();
    EXPECT_THAT(user.take(), ElementsAre("Behind the small window"));
    EXPECT_THAT(asked, ElementsAre(S_OK, S_OK, S_OK));
}

TEST_F(Reentry, ANoticeHoldsUpNobodyAndNoTaskEndsUnderIt) {
    const HWND frame = launcher.suite().fullFrameWindow();
    // A refused close leaves the frame visible. This is checked both for the close that brings the
    // box and for the one sent while it is open.
    const auto close = [&] {
        SendMessage(frame, WM_SYSCOMMAND, SC_CLOSE);
        EXPECT_TRUE(IsWindowVisible(frame));
    };
    select(rip);
    select(burn);
    // With MB_OK there is no answer to wait for, so the call returns S_OK at once although rip is
    // not on the screen and nothing has been shown.
    ask(rip, u"It is not complete.", MB_OK);
    EXPECT_THAT(asked, ElementsAre(S_OK));
    settle();
    EXPECT_THAT(user.take(), IsEmpty());
    // Clicked just before the box came.
    user.will([&](HWND box) {
        close();
        PostMessage(box, WM_CLOSE);
    });
    close();
    EXPECT_TRUE(isShown(rip)) << "the message stays unheard";
    settle();
    EXPECT_THAT(user.take(),
                ElementsAre(HasSubstr("has something to tell you first"), "It is not complete."));
}

TEST_F(Reentry, StoppingARunWithdrawsWhatItAsks) {
    select(burn);
    HubTaskUI& ui = *tasks.GetTaskUI(burn.id);
    // With IDNO the run goes on and both boxes appear afterwards. With IDYES the question comes
    // back as E_FAIL, while the notice is still shown because it asks nothing.
    for (const int answer : {IDNO, IDYES}) {
        ui.progressPane().Show(true);
        user.will([&](HWND box) {
            // Posted from under the open box, so both requests arrive while the user has not yet
            // decided about the run.
            later.post([&] {
                ask(burn, u"Is the next disc in?", MB_OKCANCEL);
                ask(burn, u"A file was left out.", MB_OK);
            });
            // The box is captured by value, because the parameter is gone when the timer fires. By
            // then only the question about stopping may have been shown.
            later.later(500, [&, box] {
                EXPECT_THAT(user.take(), ElementsAre(HasSubstr("Do you want to stop")));
                PostMessage(box, WM_COMMAND, answer);
            });
        });
        SendMessage(launcher.suite().fullFrame()->view(), WM_COMMAND, command::kActionCancel);
        settle();
        if (answer == IDNO) {
            EXPECT_THAT(user.take(), ElementsAre("Is the next disc in?", "A file was left out."));
        }
    }
    EXPECT_THAT(user.take(), ElementsAre("A file was left out.")) << "the user has stopped it";
    EXPECT_THAT(asked, ElementsAre(S_OK, S_OK, E_FAIL, S_OK));
}

TEST_F(Reentry, AQuestionThatWaitsIsGivenUpBeforeTheLauncherCloses) {
    const HWND frame = launcher.suite().fullFrameWindow();
    select(rip);
    select(burn);
    // While burn is on the screen this question waits. The close must end the wait first, so that
    // ask() returns E_FAIL to a task that still has its frame.
    later.post([&] {
        ask(rip, u"Again?");
        EXPECT_TRUE(IsWindowVisible(frame)) << "its task has ended before it";
    });
    later.later(1000, [&] { SendMessage(frame, WM_SYSCOMMAND, SC_CLOSE); });
    MessageLoop::run();
    EXPECT_FALSE(IsWindowVisible(frame));
    EXPECT_THAT(asked, ElementsAre(E_FAIL));
    EXPECT_THAT(user.take(), IsEmpty());
}

TEST_F(Reentry, WhatAGivenUpQuestionLeadsToIsHeardBeforeTheLauncherCloses) {
    const HWND frame = launcher.suite().fullFrameWindow();
    const auto close = [&] { SendMessage(frame, WM_SYSCOMMAND, SC_CLOSE); };
    for (const TaskScript* task : {&rip, &copy, &burn}) select(*task);
    askSoon(rip, u"Again?");
    // The notice is sent only after the question before it has returned. It therefore comes into
    // being during the close, when both waiting questions have been given up.
    later.post([&] {
        ask(copy, u"Go on?");
        ask(copy, u"It is not complete.", MB_OK);
    });
    // The launcher stays open for the notice. Once that is read, a second close half a second
    // later ends the run.
    user.will([&](HWND box) {
        PostMessage(box, WM_CLOSE);
        later.later(500, close);
    });
    later.later(1000, close);
    MessageLoop::run();
    EXPECT_FALSE(IsWindowVisible(frame));
    EXPECT_THAT(asked, ElementsAre(E_FAIL, E_FAIL, S_OK));
    EXPECT_THAT(user.take(), ElementsAre("It is not complete."));
}

TEST_F(Reentry, ASwitchFromWithinASwitchLeavesOneTaskOnTheScreen) {
    // Loading comes first, in the round where rip is activated for the first time.
    for (const TaskNotifyType moment : {TNT_LoadTask, TNT_Deactivate, TNT_Activate}) {
        SCOPED_TRACE(moment);
        // The deactivation is heard by burn, the task being left; the other two moments belong to
        // rip, the one being entered.
        TaskScript& caller = moment == TNT_Deactivate ? burn : rip;
        tasks.ActivateTask(burn.id);
        bool called = false;
        caller.onNotify = [&](TaskNotifyType type) {
            // Only the first matching notification switches. Without the flag, the switch to copy
            // could set off the same call again.
            if (type != moment || std::exchange(called, true)) return;
            tasks.ActivateTask(copy.id);
        };
        tasks.ActivateTask(rip.id);
        caller.onNotify = nullptr;
        for (const TaskScript* task : {&burn, &rip, &copy}) {
            const bool current = tasks.IsCurrentTask(task->id);
            EXPECT_EQ(isShown(*task), current);
            // A current task has been activated once more than deactivated, any other equally
            // often. A current task with two deactivations, for example, must have three
            // activations. The counts run over all rounds, so an unpaired notification also shows
            // later.
            EXPECT_EQ(std::ranges::count(task->notifications, TNT_Activate),
                      std::ranges::count(task->notifications, TNT_Deactivate) + current);
        }
    }
}

TEST_F(Reentry, ABoxThatComesWhileAnotherWindowTakesOverLeavesThatUsable) {
    select(burn);
    ASSERT_TRUE(tasks.ActivateMiniTask(TaskMgr::GetMiniAudioTaskId()));
    rip.onNotify = [&](TaskNotifyType type) {
        // Posted rather than shown directly, so the box comes while the full frame is taking over
        // from the small window.
        if (type == TNT_Activate) later.post([] { ShowAppMessageBox(u"It cannot be opened."); });
    };
    user.will([&](HWND box) { later.later(1000, [box] { PostMessage(box, WM_CLOSE); }); });
    EXPECT_TRUE(select(rip));
    EXPECT_THAT(user.take(), ElementsAre("It cannot be opened."));
    // The box is still open here and keeps its owner disabled. The timer that closes it is due
    // after a second, and the frame must then be usable again.
    EXPECT_FALSE(IsWindowEnabled(launcher.suite().fullFrameWindow()));
    settle();
    launcher.desktop.passTime(1000);
    EXPECT_TRUE(IsWindowEnabled(launcher.suite().fullFrameWindow()));
}

TEST_F(Reentry, ANewProjectIsNeverSavedOverTheOneBefore) {
    HubTaskUI& ui = *tasks.GetTaskUI(burn.id);
    select(burn);
    ASSERT_EQ(tasks.saveProject(burn.id, launcher.folder.path(u"mix.zembo")), SaveResult::saved);
    select(rip);
    // The plug-in starts a new project from within its own activation. The project must lose its
    // file name, or the next save would overwrite mix.zembo.
    burn.onNotify = [&](TaskNotifyType type) {
        if (type == TNT_Activate) ui.SendTaskCmd(TCT_New);
    };
    select(burn);
    ASSERT_THAT(burn.commands, testing::Contains(CT_New));
    EXPECT_EQ(ui.project().file(), u"");
}

TEST_F(Reentry, APluginMayCloseTheLauncherAndUseItsPanesToTheEnd) {
    select(rip);
    select(burn);
    // A counted reference, because the object is used again after shutDown().
    const ComPtr<HubTaskUI> ui = tasks.GetTaskUI(burn.id);
    // Runs at three stages: right after the close inside the command, during the unloading, and
    // after the shutdown.
    const auto usePanes = [&] {
        ui->progressPane().Show(true);
        ui->completePane().Show(true);
        ui->errorPane().Show(true);
        ui->SetPropertyLong(TPLT_DestSelStyle, DSST_Optical);
        ui->SetPropertyLong(TPLT_UsedKB, 5);
        ui->SetPropertyBool(TPBT_Running, false);
    };
    burn.onNotify = [&](TaskNotifyType type) {
        if (type == TNT_UnloadTask) usePanes();
    };
    burn.onCommand = [&](CmdType, const VARIANT&) {
        SendMessage(launcher.suite().fullFrameWindow(), WM_SYSCOMMAND, SC_CLOSE);
        usePanes();
        return 1;
    };
    // The command must still return the script's 1, although the launcher was closed in the middle
    // of it.
    EXPECT_EQ(tasks.sendCommand(CT_Go), 1);
    MessageLoop::run();
    launcher.shutDown();
    usePanes();
    EXPECT_EQ(std::ranges::count(burn.notifications, TNT_UnloadTask), 1);
    EXPECT_EQ(plugin.calls.back(), "ExitInstance");
    EXPECT_THAT(user.take(), IsEmpty());
}

TEST_F(Reentry, WhatWaitsHasItsTaskUntilTheLauncherHasClosed) {
    select(burn);
    const auto unloads = [&] { return std::ranges::count(burn.notifications, TNT_UnloadTask); };
    std::vector<bool> hadTask;
    const auto wait = [&] {
        // The condition never holds, so this loop returns only when the launcher's close ends it.
        MessageLoop::runUntil([] { return false; });
        hadTask.push_back(tasks.GetTaskWindow(burn.id) && unloads() == 0);
    };
    burn.onCommand = [&](CmdType, const VARIANT&) {
        wait();
        return 1;
    };
    // Nothing pumps before sendCommand, so this wait runs inside the loop of the command's own.
    // One close has to end both, and the task may be unloaded only after them.
    later.post(wait);
    later.later(1000, [&] { SendMessage(launcher.suite().fullFrameWindow(), WM_CLOSE); });
    tasks.sendCommand(CT_Go);
    MessageLoop::run();
    EXPECT_THAT(hadTask, ElementsAre(true, true));
    launcher.shutDown();
    EXPECT_EQ(unloads(), 1);
}

TEST(HandOver, AFileThatComesWhileTheLauncherStartsIsOpenedAfterwards) {
    ScriptedPlugin plugin;
    TaskScript& burn = plugin[u"burn"];
    TaskScript& rip = plugin[u"rip"];
    const TemporaryFolder folder;
    folder.write("data", "tracks");
    const std::u16string project = folder.path(u"mix.zembo");
    ASSERT_EQ(TaskFile::Save(rip.id, folder.path(u"data"), project), S_OK);

    std::optional<LaterStart> second;
    // The notification comes during the constructor of RunningLauncher, which is why second is
    // declared before it. The other start must wait here, as the launcher cannot take a file yet.
    burn.onNotify = [&](TaskNotifyType type) {
        if (type != TNT_LoadTask) return;
        EXPECT_TRUE(second.emplace(project).waits());
    };
    // The launcher starts with burn while the file belongs to rip, so a project that reaches rip
    // can only have come from the second start.
    const RunningLauncher launcher({.commandLine = u"/Launch " + StringFromGUID2(burn.id)});
    EXPECT_EQ(second->outcome(), SingleInstance::Outcome::handedOver);
    EXPECT_EQ(rip.project, "tracks");
}

TEST(HandOver, AFileThatComesWhileTheLauncherClosesBelongsToTheNext) {
    ScriptedPlugin plugin;
    const GUID task = plugin[u"burn"].id;
    std::optional<LaterStart> second;
    {
        const RunningLauncher launcher;
        HubTaskUI& ui = *launcher.tasks().GetTaskUI(task);
        // These two properties give the launcher unsaved work, and with it a reason to ask before
        // it closes.
        ui.SetPropertyBool(TPBT_EnableSaveMenu, true);
        ui.SetPropertyBool(TPBT_Modified, true);
        BoxReader user;
        user.will([&](HWND question) {
            EXPECT_TRUE(second.emplace(u"C:\\mix.zembo").waits());
            PostMessage(question, WM_COMMAND, IDNO);
        });
        SendMessage(launcher.suite().fullFrameWindow(), WM_CLOSE);
        // The window is closed but the launcher object still exists, so the other start goes on
        // waiting. It becomes the first only after this block.
        EXPECT_TRUE(second && second->waits());
    }
    EXPECT_EQ(second->outcome(), SingleInstance::Outcome::first);
}

}  // namespace
}  // namespace tovan::launcher
