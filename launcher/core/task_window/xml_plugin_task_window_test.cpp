#include "launcher/core/task_window/xml_plugin_task_window.h"

#include <gmock/gmock.h>

#include "launcher/core/testing/bare_launcher.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/base/path_text.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"
#include "platform/window/testing/test_window.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using namespace std::string_literals;

class TaskWindow : public testing::Test {
  protected:
    XMLWindow& open(const TaskScript& task) {
        tasks.ActivateTask(task.id);
        return *tasks.GetTaskWindow(task.id);
    }
    static bool isUsable(HWND window) { return IsWindowVisible(window) && IsWindowEnabled(window); }
    static bool isAway(HWND window) { return !IsWindowVisible(window) && !IsWindowEnabled(window); }
    LONG requestCancel() { return tasks.sendCommand(kCancelRequest, {}, kUnanswered); }
    /// Saves what is expected to fail, and closes the box that says so.
    bool failsToSave(const std::u16string& path) {
        bool told = false;
        desktop.then([&] {
            told = true;
            desktop.tap(VK_RETURN);
        });
        return tasks.saveProject(burn.id, path) == SaveResult::notSaved && told;
    }

    static constexpr LONG kUnanswered = 9;

    MemoryDesktop desktop;
    ScriptedPlugin plugin;
    TaskScript& burn = plugin[u"burn"];
    TaskScript& rip = plugin[u"rip"];
    BareLauncher launcher;
    TaskMgr& tasks = *launcher.tasks;
    HubTaskUI& ui = *tasks.GetTaskUI(burn.id);
    TemporaryFolder folder;
};

TEST_F(TaskWindow, TellsThePluginOfItsWholeLife) {
    plugin.calls.clear();
    XMLWindow& window = open(burn);
    EXPECT_THAT(plugin.calls,
                ElementsAre("burn SetTaskNodeName burn", "inner SetTaskNodeName burn",
                            "burn SetTaskID", "burn NotifyPostCreate", "inner NotifyPostCreate"));
    EXPECT_EQ(launcher.GetConfig()->GetTaskUseCount(StringFromGUID2(burn.id)), 2);
    EXPECT_EQ(GetDlgCtrlID(*window.FindChildWindow(u"note")), plugin.kNoteCommand);
    UpdateWindow(*launcher.full);
    EXPECT_EQ(MemoryDC(desktop.picture(window)).GetPixel({290, 190}), RGB(1, 2, 3));

    ComPtr<IUnknown> found;
    EXPECT_EQ(ui.FindChildXMLWindow(u"PARENT", idOf<IPluginXMLWindow>, &found), S_OK);
    EXPECT_TRUE(isSameObject(found, tasks.GetPluginTaskObject(burn.id)));
    EXPECT_EQ(ui.FindChildXMLWindow(u"list", idOf<IPluginXMLWindow>, &found), S_OK);
    EXPECT_EQ(ui.FindChildXMLWindow(u"note", idOf<IPluginXMLWindow>, &found), E_INVALIDARG);

    plugin.calls.clear();
    launcher.full->RemovePane(&window);
    EXPECT_THAT(plugin.calls, ElementsAre("burn NotifyDestroy", "inner NotifyDestroy"));
    EXPECT_EQ(burn.notifications.back(), TNT_UnloadTask);
    EXPECT_FALSE(tasks.GetTaskWindow(burn.id));
}

TEST_F(TaskWindow, ShowsThePictureOfItsCategoryInTheCorner) {
    const HWND window = open(plugin[u"copy"]);
    UpdateWindow(*launcher.full);
    const MemoryDC screen(desktop.picture(window));
    EXPECT_EQ(screen.GetPixel({290, 190}), RGB(255, 0, 0));
    EXPECT_EQ(screen.GetPixel({270, 190}), RGB(1, 2, 3));
}

TEST_F(TaskWindow, LeavesToThePluginWhatItTakesAndOutlivesItsErrors) {
    burn.onMessage = [](UINT message) { return message == WM_CREATE; };
    EXPECT_TRUE(open(burn).children().empty());
    EXPECT_THAT(burn.notifications, ElementsAre(TNT_Activate));

    rip.onMessage = [](UINT) -> bool { throw std::runtime_error("message"); };
    rip.onCommand = [](CmdType, const VARIANT&) -> LONG { throw std::runtime_error("command"); };
    EXPECT_TRUE(isUsable(open(rip)));
    EXPECT_EQ(tasks.sendCommand(CT_Go, {}, kUnanswered), kUnanswered);
}

TEST_F(TaskWindow, FiltersMessagesForAsLongAsItLives) {
    int seen = 0;
    burn.onPreTranslate = [&](const MSG& m) { return m.message == WM_USER && ++seen; };
    const HWND window = open(burn);
    PostMessage({}, WM_USER);
    MessageLoop::pump(0);
    DestroyWindow(window);
    PostMessage({}, WM_USER);
    MessageLoop::pump(0);
    EXPECT_EQ(seen, 1);
}

struct OwnWindow final : ComObject<IPluginCreatedWindow> {
    explicit OwnWindow(HWND window) : window(window) {}
    HRESULT GetHWND(HWND* own) override { return *own = window, S_OK; }

    const HWND window;
};

TEST_F(TaskWindow, MayBeThePluginsOwnWhichStaysItsOwn) {
    TestWindow own(child(*launcher.mini, {0, 0, 10, 10}));
    rip.ownObject = makeObject<OwnWindow>(own);
    XMLWindow& window = open(rip);
    EXPECT_TRUE(isUsable(own) && GetParent(own) == launcher.full->hwnd());
    launcher.full->RemovePane(&window);
    EXPECT_TRUE(IsWindow(own));

    burn.ownObject = makeObject<OwnWindow>(HWND());
    tasks.ActivateTask(burn.id);
    EXPECT_FALSE(tasks.GetCurrentTaskElement());
}

struct WebWindow final : ComObject<IPluginWebWindow> {
    HRESULT SetTaskWebBrowser(IUnknown*) override { return S_OK; }
};

TEST_F(TaskWindow, MayBeAWebPane) {
    burn.ownObject = makeObject<WebWindow>();
    const XMLWindow* const window = &open(burn);
    ASSERT_EQ(window, launcher.pane(u"web"));
    EXPECT_EQ(launcher.pane(u"web")->pluginTask, burn.ownObject.get());
    EXPECT_TRUE(ui.GetBool(ui_prop::kWebTask));
}

TEST_F(TaskWindow, StaysBehindAPageThatItHasOpened) {
    open(burn);
    ui.SetPropertyString(TPST_NavigateToURL, u"help.htm");
    const NotingPane& web = *launcher.pane(u"web");
    EXPECT_EQ(web.text, u"help.htm");
    tasks.sendCommand(CT_Back);
    EXPECT_EQ(web.text, u"back");
    EXPECT_THAT(burn.commands, ElementsAre(CT_Back));

    open(rip);
    EXPECT_FALSE(IsWindowVisible(web));
    open(burn);
    EXPECT_EQ(WindowFromPoint({200, 150}), web.hwnd());
}

TEST_F(TaskWindow, IsNotMadeWithoutItsElement) {
    tasks.GetFullTaskElement(burn.id)->includeTask = u"gone";
    tasks.ActivateTask(burn.id);
    EXPECT_FALSE(tasks.GetTaskWindow(burn.id) || tasks.GetCurrentTaskElement());
    EXPECT_THAT(launcher.log(), HasSubstr("Task window burn failed to create"));
}

TEST_F(TaskWindow, MovesToTheMiniViewAndBackWithTheChildrenOfEachMode) {
    XMLWindow& window = open(burn);
    const HWND list = *window.FindChildWindow(u"list");
    const HWND note = *window.FindChildWindow(u"note");
    const HWND small = *window.FindChildWindow(u"small");
    EnableWindow(note, false);
    EXPECT_TRUE(isAway(small));

    tasks.ActivateMiniTask(burn.id);
    EXPECT_EQ(GetParent(window), launcher.mini->hwnd());
    EXPECT_TRUE(isUsable(small) && isAway(list) && isAway(note));
    tasks.ActivateTask(burn.id);
    EXPECT_EQ(GetParent(window), launcher.full->hwnd());
    EXPECT_TRUE(isAway(small) && isUsable(list) && IsWindowVisible(note) && !IsWindowEnabled(note));

    const TaskScript& disc = plugin[u"copy"];
    tasks.ActivateMiniTask(disc.id);
    EXPECT_EQ(GetParent(*tasks.GetTaskWindow(disc.id)), launcher.full->hwnd());
    EXPECT_THAT(disc.notifications, ElementsAre(TNT_LoadTask, TNT_MiniModeActivate, TNT_Activate));
}

TEST_F(TaskWindow, GivesWayToOnePaneAtATime) {
    const HWND window = open(burn);
    ui.progressPane().Show(true);
    ui.progressPane().put_Title(u"Writing");
    EXPECT_EQ(launcher.pane(u"progress")->text, u"Writing");
    EXPECT_TRUE(isAway(window));

    ui.errorPane().put_Text(u"No disc");
    ui.errorPane().Show(true);
    const NotingPane* const error = launcher.pane(u"error");
    EXPECT_EQ(error->text, u"No disc");
    EXPECT_TRUE(isUsable(*error) && isAway(window));
    EXPECT_FALSE(ui.progressPane().isShown() || launcher.pane(u"progress"));

    ui.errorPane().Show(false);
    EXPECT_TRUE(isUsable(window) && !IsWindowVisible(*error));
    ui.errorPane().Show(true);
    EXPECT_TRUE(launcher.pane(u"error") == error && isUsable(*error));

    ui.completePane().Show(true);
    EXPECT_EQ(launcher.pane(u"complete")->flags, CFT_ShowMakeAnother);
    EXPECT_TRUE(isAway(window) && !IsWindowVisible(*error));
    ui.completePane().Show(false);
    ui.progressPane().put_Flags(PSFT_HideProgressPane);
    ui.progressPane().Show(true);
    EXPECT_TRUE(isUsable(window) && !launcher.pane(u"complete") && !launcher.pane(u"progress"));
}

TEST_F(TaskWindow, TakesTheFocusBackFromAPane) {
    open(burn);
    ui.completePane().Show(true);
    SetFocus(*launcher.pane(u"complete"));
    ui.completePane().Show(false);
    EXPECT_THAT(burn.commands, ElementsAre(CT_SetInitialFocus));

    // But not from another window.
    const TestWindow elsewhere(popup({0, 0, 10, 10}));
    ui.completePane().Show(true);
    SetFocus(elsewhere);
    ui.completePane().Show(false);
    EXPECT_THAT(burn.commands, ElementsAre(CT_SetInitialFocus));
}

TEST_F(TaskWindow, ShowsItsPanesOnlyWhileItsTaskIsActive) {
    const HWND window = open(burn);
    ui.progressPane().Show(true);
    open(rip);
    EXPECT_FALSE(IsWindowVisible(*launcher.pane(u"progress")));
    ui.completePane().Show(true);
    EXPECT_FALSE(IsWindowVisible(*launcher.pane(u"complete")));
    open(burn);
    EXPECT_TRUE(isUsable(*launcher.pane(u"complete")) && isAway(window));
}

TEST_F(TaskWindow, LeavesMiniModeForAnError) {
    tasks.ActivateMiniTask(burn.id);
    desktop.stopClock();
    ui.errorPane().Show(true);
    desktop.passTime(500);
    EXPECT_TRUE(!tasks.isMiniMode() && isUsable(*launcher.pane(u"error")));
    tasks.ActivateMiniTask(burn.id);
    EXPECT_TRUE(!tasks.isMiniMode() && isUsable(*launcher.pane(u"error")));
    EXPECT_FALSE(IsWindowVisible(*tasks.GetTaskWindow(burn.id)));
}

TEST_F(TaskWindow, AbortsOnlyARunThatIsStillOn) {
    open(burn);
    EXPECT_EQ(requestCancel(), kUnanswered);
    HubProgressPane& run = ui.progressPane();
    run.put_Flags(ProgressScreenFlagType(PSFT_HideProgressPane | PSFT_DontShowCancelPrompt));
    run.Show(true);
    EXPECT_EQ(requestCancel(), 1);

    run.put_Flags(PSFT_HideProgressPane);
    for (const auto& [key, answer] : {std::pair('G', 0), std::pair('S', 1)}) {
        desktop.then([this, key = key] { desktop.tap(key, {VK_MENU}); });
        EXPECT_EQ(requestCancel(), answer);
    }

    run.put_Flags(PSFT_Default);
    run.Show(true);
    launcher.pane(u"progress")->confirm = [&] { return SUCCEEDED(ui.errorPane().Show(true)); };
    EXPECT_EQ(requestCancel(), 0);

    // What cancels an error is not sent once that is gone.
    requestCancel();
    ui.errorPane().Show(false);
    requestCancel();
    EXPECT_EQ(launcher.pane(u"error")->cancels, 1);
    EXPECT_TRUE(burn.commands.empty());
}

TEST_F(TaskWindow, ShowsTheHourglassOnlyWhenBusy) {
    open(burn);
    for (const LONG cursor : {0, 2}) {
        ui.SetPropertyLong(TPLT_Cursor, cursor);
        desktop.moveMouse({200 + cursor, 150});
        EXPECT_EQ(desktop.cursor().shape() == SystemCursor::wait, cursor == CT_Busy);
        EXPECT_EQ(launcher.full->waiting, cursor == CT_Busy);
    }
}

TEST_F(TaskWindow, SavesAProjectAndRemembersWhere) {
    const std::u16string path = folder.path(u"mix.zembo");
    EXPECT_EQ(tasks.saveProject(burn.id, path), SaveResult::nothingToSave);
    ui.SetPropertyBool(TPBT_EnableSaveMenu, true);
    open(burn);
    ASSERT_EQ(tasks.saveProject(burn.id, path), SaveResult::saved);

    const std::string id(reinterpret_cast<const char*>(&burn.id), sizeof(GUID));
    EXPECT_EQ(folder.read("mix.zembo"), std::string("\0\xBB\0\xBB\1\0\0\0", 8) + id + "abc");
    EXPECT_EQ(launcher.GetConfig()->GetProjectSavePath(), GetParentFolder(path));
    EXPECT_EQ(launcher.recentProjects().GetList().back(), path);
    EXPECT_THAT(toUtf8(GetWindowText(*launcher.full)), testing::EndsWith(" - mix.zembo"));
    EXPECT_FALSE(FileExists(burn.file));
}

TEST_F(TaskWindow, SaysWhenAProjectIsNotSavedAndKeepsTheOldOne) {
    open(burn);
    ui.SetPropertyBool(TPBT_Modified, true);
    burn.onCommand = [this](CmdType command, const VARIANT&) {
        if (command == CT_SaveProject) ui.SetPropertyBool(TPBT_Modified, false);
        return 1;
    };
    EXPECT_TRUE(failsToSave(folder.path(u"no folder\\mix.zembo")));
    EXPECT_TRUE(ui.project().isChanged());
    EXPECT_FALSE(FileExists(burn.file));

    folder.write("mix.zembo", "old");
    burn.saves = false;
    EXPECT_TRUE(failsToSave(folder.path(u"mix.zembo")));
    EXPECT_EQ(folder.read("mix.zembo"), "old");
    EXPECT_FALSE(FileExists(burn.file));
    EXPECT_EQ(ui.project().file(), u"");
}

TEST_F(TaskWindow, OpensTheDataOfAProjectUnderTheProjectsName) {
    open(burn);
    const auto load = [&](std::u16string_view project, const std::u16string& data) {
        tasks.SetString(prop::kLoadProject, folder.path(project));
        tasks.SetString(prop::kProjectData, data);
        tasks.NotifyCurrentTask(prop::kLoadProject);
        return ui.GetString(TPST_TaskFile);
    };
    EXPECT_EQ(load(u"a.zembo", folder.path(u"data")), u"a.zembo");
    EXPECT_EQ(burn.file, folder.path(u"data"));
    EXPECT_EQ(load(u"b.m3u", u""), u"b.m3u");
    EXPECT_EQ(burn.file, folder.path(u"b.m3u"));
    burn.loads = false;
    EXPECT_EQ(load(u"c.zembo", u""), u"b.m3u");
}

TEST_F(TaskWindow, TellsThePluginOnlyTheFileOfItsOwnProject) {
    const auto projectFile = [this] {
        BSTR file;
        ui.GetPropertyString(kProjectFile, {}, &file);
        return fileName(file.str());
    };
    std::u16string seen;
    burn.onCommand = [&](CmdType command, const VARIANT&) {
        if (command == CT_SaveProject || command == CT_LoadProject) seen = projectFile();
        return 1;
    };
    const auto load = [&](std::u16string_view project) {
        tasks.SetString(prop::kLoadProject, folder.path(project));
        tasks.NotifyCurrentTask(prop::kLoadProject);
    };
    ui.SetPropertyBool(TPBT_EnableSaveMenu, true);
    open(burn);
    ASSERT_EQ(tasks.saveProject(burn.id, folder.path(u"a.zembo")), SaveResult::saved);
    EXPECT_EQ(std::pair(seen, projectFile()), std::pair(u"a.zembo"s, u"a.zembo"s));
    load(u"b.zembo");
    EXPECT_EQ(std::pair(seen, projectFile()), std::pair(u"b.zembo"s, u"b.zembo"s));
    EXPECT_TRUE(failsToSave(folder.path(u"no folder\\c.zembo")));
    EXPECT_EQ(std::pair(seen, projectFile()), std::pair(u"c.zembo"s, u"b.zembo"s));
    burn.loads = false;
    load(u"d.zembo");
    EXPECT_EQ(std::pair(seen, projectFile()), std::pair(u"d.zembo"s, u"b.zembo"s));
    ASSERT_TRUE(tasks.SendNewCommand(burn.id));
    EXPECT_EQ(projectFile(), u"");
}

}  // namespace
}  // namespace tovan::launcher
