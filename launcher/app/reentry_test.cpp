#include <gmock/gmock.h>

#include <future>

#include "launcher/app/single_instance.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/centered_message_box.h"
#include "launcher/hubapi/hub_common_dlg.h"
#include "launcher/hubapi/hub_task_ui.h"
#include "launcher/projects/task_file.h"
#include "launcher/skin/xml_window.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/testing/wait_until.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Plug-ins that call back while the launcher is in the middle of something.
class Reentry : public testing::Test {
  protected:
    Reentry() {
        // Ends a wait that nothing else would.
        later.later(60'000, [] { PostQuitMessage(0); });
    }

    bool select(const TaskScript& task) const {
        return tasks.shell().taskList->SelectTask(task.id);
    }
    bool isShown(const TaskScript& task) const {
        const XMLWindow* const window = tasks.GetTaskWindow(task.id);
        return window && IsWindowVisible(*window);
    }
    /// As soon as messages are handled.
    void askSoon(const TaskScript& task) {
        later.post([this, id = task.id] {
            LONG button = 0;
            asked.push_back(makeObject<HubCommonDlg>(id)->ShowMsgBox(u"Next disc?", 0, &button));
        });
    }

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

TEST_F(Reentry, ATaskInTheBackgroundAsksAtOnceWhileTheUserCannotComeToIt) {
    askSoon(rip);
    ASSERT_TRUE(select(burn));
    ASSERT_THAT(asked, ElementsAre(S_OK)) << "before a switch";

    copy.onNotify = [&](TaskNotifyType type) {
        if (type == TNT_Activate) askSoon(rip);
    };
    ASSERT_TRUE(select(copy));
    ASSERT_THAT(asked, ElementsAre(S_OK, S_OK)) << "at its end";

    const HWND frame = launcher.suite().GetMainWindow();
    HWND other;
    user.will([&](HWND box) {
        other = box;
        askSoon(rip);
    });
    later.later(1000, [&] {
        EXPECT_FALSE(IsWindowEnabled(frame));
        PostMessage(other, WM_CLOSE);
    });
    ShowAppMessageBox(u"Something else");
    EXPECT_THAT(asked, ElementsAre(S_OK, S_OK, S_OK)) << "behind another dialog";
    EXPECT_TRUE(IsWindowEnabled(frame));

    ASSERT_TRUE(tasks.ActivateMiniTask(TaskMgr::GetMiniAudioTaskId()));
    askSoon(rip);
    MessageLoop::pump(0);
    EXPECT_EQ(asked.size(), 4) << "in mini mode";
}

TEST_F(Reentry, NoTaskEndsUnderWhatItHasToSay) {
    const HWND frame = launcher.suite().fullFrameWindow();
    const auto close = [&] {
        SendMessage(frame, WM_SYSCOMMAND, SC_CLOSE);
        EXPECT_TRUE(IsWindow(frame));
    };
    select(rip);
    select(burn);
    askSoon(rip);
    later.later(1000, [&] {
        EXPECT_FALSE(isShown(rip));
        close();
        EXPECT_TRUE(isShown(rip)) << "the message stays unheard";
    });
    // Clicked just before the box came.
    user.will([&](HWND box) {
        close();
        PostMessage(box, WM_CLOSE);
    });
    MessageLoop::runUntil([&] { return !asked.empty(); });
    EXPECT_THAT(user.take(), ElementsAre("Next disc?"));
    EXPECT_THAT(asked, ElementsAre(S_OK));
}

TEST_F(Reentry, WhatARunAsksWaitsForTheAnswerWhetherToStopIt) {
    select(burn);
    HubTaskUI& ui = *tasks.GetTaskUI(burn.id);
    const auto ask = [&](std::u16string_view text, LONG buttons) {
        LONG button = 0;
        asked.push_back(makeObject<HubCommonDlg>(burn.id)->ShowMsgBox(text, buttons, &button));
    };
    for (const int answer : {IDNO, IDYES}) {
        ui.progressPane().Show(true);
        user.will([&](HWND box) {
            later.post([&] {
                ask(u"Is the next disc in?", MB_OKCANCEL);
                ask(u"A file was left out.", MB_OK);
            });
            later.later(500, [&, box] {
                EXPECT_THAT(user.take(), ElementsAre(HasSubstr("Do you want to stop")));
                PostMessage(box, WM_COMMAND, answer);
            });
        });
        EXPECT_EQ(tasks.sendCommand(kCancelRequest), answer == IDYES);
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
    later.post([&] {
        LONG button = 0;
        asked.push_back(makeObject<HubCommonDlg>(rip.id)->ShowMsgBox(u"Again?", MB_YESNO, &button));
        EXPECT_TRUE(IsWindow(frame)) << "its task has ended before it";
    });
    later.later(1000, [&] { SendMessage(frame, WM_SYSCOMMAND, SC_CLOSE); });
    MessageLoop::run();
    EXPECT_FALSE(IsWindow(frame));
    EXPECT_THAT(asked, ElementsAre(E_FAIL));
    EXPECT_THAT(user.take(), IsEmpty());
}

TEST_F(Reentry, WhatAGivenUpQuestionLeadsToIsHeardBeforeTheLauncherCloses) {
    const HWND frame = launcher.suite().fullFrameWindow();
    const auto ask = [&](const TaskScript& task, std::u16string_view text, LONG buttons) {
        LONG button = 0;
        asked.push_back(makeObject<HubCommonDlg>(task.id)->ShowMsgBox(text, buttons, &button));
    };
    for (const TaskScript* task : {&rip, &copy, &burn}) select(*task);
    later.post([&] { ask(rip, u"Again?", MB_YESNO); });
    later.later(500, [&] {
        ask(copy, u"Go on?", MB_YESNO);
        ask(copy, u"It is not complete.", MB_OK);
        PostMessage(frame, WM_CLOSE);
    });
    later.later(1000, [&] { SendMessage(frame, WM_SYSCOMMAND, SC_CLOSE); });
    MessageLoop::run();
    EXPECT_FALSE(IsWindow(frame));
    EXPECT_THAT(asked, ElementsAre(E_FAIL, S_OK, E_FAIL));
    EXPECT_THAT(user.take(), ElementsAre("It is not complete."));
}

TEST_F(Reentry, ASwitchFromWithinASwitchLeavesOneTaskOnTheScreen) {
    for (const TaskNotifyType moment : {TNT_LoadTask, TNT_Deactivate, TNT_Activate}) {
        SCOPED_TRACE(moment);
        TaskScript& caller = moment == TNT_Deactivate ? burn : rip;
        tasks.ActivateTask(burn.id);
        bool called = false;
        caller.onNotify = [&](TaskNotifyType type) {
            if (type != moment || std::exchange(called, true)) return;
            tasks.ActivateTask(copy.id);
        };
        tasks.ActivateTask(rip.id);
        caller.onNotify = nullptr;
        for (const TaskScript* task : {&burn, &rip, &copy}) {
            const bool current = tasks.IsCurrentTask(task->id);
            EXPECT_EQ(isShown(*task), current);
            EXPECT_EQ(std::ranges::count(task->notifications, TNT_Activate),
                      std::ranges::count(task->notifications, TNT_Deactivate) + current);
        }
    }
}

TEST_F(Reentry, ANewProjectIsNeverSavedOverTheOneBefore) {
    HubTaskUI& ui = *tasks.GetTaskUI(burn.id);
    select(burn);
    ASSERT_EQ(tasks.saveProject(burn.id, launcher.folder.path(u"mix.zembo")), SaveResult::saved);
    select(rip);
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
    const ComPtr<HubTaskUI> ui = tasks.GetTaskUI(burn.id);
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
    EXPECT_EQ(tasks.sendCommand(CT_Go), 1);
    MessageLoop::run();
    launcher.shutDown();
    usePanes();
    EXPECT_EQ(std::ranges::count(burn.notifications, TNT_UnloadTask), 1);
    EXPECT_EQ(plugin.calls.back(), "ExitInstance");
    EXPECT_THAT(user.take(), IsEmpty());
}

TEST(HandOver, AFileThatComesWhileTheLauncherStartsIsOpenedAfterwards) {
    ScriptedPlugin plugin;
    TaskScript& burn = plugin[u"burn"];
    TaskScript& rip = plugin[u"rip"];
    const TemporaryFolder folder;
    folder.write("data", "tracks");
    const std::u16string project = folder.path(u"mix.zembo");
    ASSERT_EQ(TaskFile::Save(rip.id, folder.path(u"data"), project), S_OK);

    std::future<SingleInstance::Outcome> second;
    const auto hasEnded = [&] {
        MessageLoop::pump(0);
        return second.wait_for(std::chrono::milliseconds(1)) == std::future_status::ready;
    };
    burn.onNotify = [&](TaskNotifyType type) {
        if (type != TNT_LoadTask) return;
        second = std::async(std::launch::async,
                            [&] { return SingleInstance().claimOrHandOver({.file = project}); });
        // Its chance to come too early.
        for (int chances = 100; chances > 0 && !hasEnded();) --chances;
    };
    const RunningLauncher launcher({.commandLine = u"/Launch " + StringFromGUID2(burn.id)});
    ASSERT_TRUE(waitUntil(hasEnded));
    EXPECT_EQ(second.get(), SingleInstance::Outcome::handedOver);
    EXPECT_EQ(rip.project, "tracks");
}

}  // namespace
}  // namespace tovan::launcher
