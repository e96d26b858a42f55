/*
 * Drives the task manager as the shell and a plug-in would, with a ScriptedPlugin and a
 * MemoryDesktop in their places. The first two tests stand alone; the others share the fixture
 * Tasks, which starts a launcher with the tasks burn and rip. A test sets answers or callbacks in
 * a TaskScript, calls the manager and compares what the script has recorded with what the manager,
 * its windows and the fixture's list of changes show. Where a recorded list is compared by
 * ElementsAre, one more call earlier in the test changes the outcome.
 */
#include <gmock/gmock.h>

#include "engine/interfaces/failure_report.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/testing/bare_launcher.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

// Values of different types under one id are kept apart: id 1 holds the number 7 and the pointer 8
// at once, and a string asked for under it is the fallback.
TEST(PropBags, GiveTheFallbackForWhatIsMissingOrOfAnotherType) {
    PropBag bag;
    bag.SetLong(Property<LONG>(1), 7);
    bag.SetPointer(Property<LPARAM>(1), 8);
    bag.SetVariant(2, VARIANT_BOOL(std::int16_t{1}));
    EXPECT_EQ(bag.GetLong(Property<LONG>(1)), 7);
    EXPECT_EQ(bag.GetPointer(Property<LPARAM>(1)), 8);
    EXPECT_EQ(bag.GetString(Property<BSTR>(1), u"none"), u"none");
    // VARIANT_TRUE is -1, so a VARIANT_BOOL of 1 reads as false. The fallback is true here to show
    // that the answer comes from the value.
    EXPECT_FALSE(bag.GetBool(Property<bool>(2), true));
    EXPECT_FALSE(bag.GetVariant(3));

    // A variant that refers to a variable is resolved when it is set. The bag keeps the 5,
    // whatever its caller does to the variable later.
    LONG lent = 5;
    bag.SetVariant(3, &lent);
    lent = 6;
    EXPECT_EQ(bag.GetLong(Property<LONG>(3)), 5);
}

TEST(TaskOrder, FollowsPriorityAndNamesWithHomeFirstAndToolsLast) {
    MemoryDesktop desktop;
    // Declared out of order, so that an unsorted result would fail. The category twin has the
    // display text Video, which another one has already, and is expected under its type Zither.
    ScriptedPlugin plugin(R"(
        <categories>
          <tools type="Tools"/> <video type="Video"/> <audio type="Audio"/>
          <twin type="Zither" displayString="Video"/>
        </categories>
        <tasks>
          <rip string="Rip" category="audio" button="b" description="Rip"/>
          <burn string="burn" category="audio"/> <tool string="Tool" category="audio" priority="1"/>
          <t category="tools"/> <v category="video"/> <z category="twin"/>
        </tasks>
        <rip task="rip"/> <burn task="burn"/> <again task="burn"/> <tool task="tool"/>
        <t task="t"/> <z task="z"/> <v task="v"/> <sameId task="v"/>)");
    plugin.texts = {u"Rip", u"burn", u"Tool", u"Video"};
    // Of two entries with one id just v is to be listed.
    plugin[u"sameId"].id = plugin[u"v"].id;
    const BareLauncher launcher;

    std::vector<std::string> shown;
    for (const CategoryTasks& each : launcher.tasks->categories()) {
        shown.push_back(toUtf8(each.category->GetName()) + ":");
        for (const auto* task : each.tasks) shown.back() += " " + toUtf8(task->windowName);
    }
    // In Audio, tool precedes the plug-in's other tasks by its priority of 1. The rest go by name
    // without regard to case: burn comes before Rip, although a capital R sorts before a small b.
    // The entry again refers to the same task as burn, so it has the same name, and follows it.
    EXPECT_THAT(shown, ElementsAre("Home: taskWelcome", "Audio: taskGuide tool burn again rip",
                                   "Video: v", "Zither: z", "Tools: t"));
    EXPECT_FALSE(launcher.tasks->GetCategoryTask(u"Home", 0)->addQuickLink);
    EXPECT_FALSE(launcher.tasks->GetCategoryTask(u"Home", 1));
}

// Members are built in the order of their declaration and destroyed in reverse. The scripts have
// to exist before the launcher that loads them, and tasks refers into the launcher. The
// subscription comes last, so that it ends before the list and the launcher go.
class Tasks : public testing::Test, public PropChangeListener {
  protected:
    void OnPropChange(NotifierType, const GUID&, PropBag&, PropertyId id) override {
        changes.push_back(id);
    }
    // The task must have been given its window before: GetTaskWindow makes none, and its result is
    // dereferenced.
    bool isShown(const GUID& task) const { return IsWindowVisible(*tasks.GetTaskWindow(task)); }
    /// The owner's name when the task doesn't get the drive.
    std::optional<BSTR> refusal(const TaskScript& task) const {
        BSTR owner;
        VARIANT_BOOL ok;
        tasks.GetTaskUI(task.id)->UsePath(u"D:\\", &owner, &ok);
        return ok ? std::nullopt : std::optional(owner);
    }

    MemoryDesktop desktop;
    ScriptedPlugin plugin;
    TaskScript& burn = plugin[u"burn"];
    TaskScript& rip = plugin[u"rip"];
    BareLauncher launcher;
    TaskMgr& tasks = *launcher.tasks;
    std::vector<PropertyId> changes;
    Subscription listening = tasks.AddPropChangeListener(*this);
};

TEST_F(Tasks, TakeTurnsAndKeepTheirWindows) {
    ASSERT_TRUE(tasks.ActivateTask(burn.id));
    const XMLWindow* const window = tasks.GetTaskWindow(burn.id);
    ASSERT_TRUE(tasks.ActivateTask(rip.id));
    EXPECT_TRUE(isShown(rip.id) && !isShown(burn.id));
    EXPECT_EQ(tasks.GetPreviousTaskUI(), tasks.GetTaskUI(burn.id));

    // Set while burn is in the background. The lock has to be kept until the task returns, whose
    // window is then visible but disabled.
    tasks.GetTaskUI(burn.id)->SetPropertyBool(TPBT_LockTaskUI, true);
    ASSERT_TRUE(tasks.ActivateTask(burn.id));
    EXPECT_EQ(tasks.GetTaskWindow(burn.id), window);
    EXPECT_TRUE(isShown(burn.id) && !IsWindowEnabled(*window));
    EXPECT_TRUE(tasks.CloseActiveTask());
    EXPECT_FALSE(tasks.CloseActiveTask());
    // TNT_LoadTask comes once, since the second activation uses the same window again.
    EXPECT_THAT(burn.notifications, ElementsAre(TNT_LoadTask, TNT_Activate, TNT_Deactivate,
                                                TNT_Activate, TNT_Deactivate));
}

TEST_F(Tasks, ShowNothingMoreOnceTheyAreLeft) {
    tasks.ActivateTask(burn.id);
    HubCompletePane& result = tasks.GetTaskUI(burn.id)->completePane();
    // Turns the pane over in the middle of a switch: the first time that burn is left shows it,
    // the second time hides it.
    burn.onNotify = [&](TaskNotifyType type) {
        if (type == TNT_Deactivate) result.Show(!result.isShown());
    };
    tasks.ActivateTask(rip.id);
    // The pane counts as shown, but its window must not appear beside the task that follows. It
    // becomes visible when burn is back.
    EXPECT_TRUE(result.isShown() && !IsWindowVisible(*launcher.pane(u"complete")));
    tasks.ActivateTask(burn.id);
    EXPECT_TRUE(IsWindowVisible(*launcher.pane(u"complete")));
    tasks.ActivateTask(rip.id);
    EXPECT_FALSE(result.isShown() || isShown(burn.id));
}

TEST_F(Tasks, ThatCannotBeShownChangeNothing) {
    tasks.ActivateTask(burn.id);
    // Refused in turn are the task that is active already, the first entry of Tools, a mini task
    // in full mode and a full task in mini mode. None of them may disturb burn or leave a switch
    // half done.
    EXPECT_FALSE(tasks.ActivateTask(burn.id));
    EXPECT_FALSE(tasks.ActivateTask(tasks.GetCategoryTask(u"Tools", 0)->guid));
    EXPECT_FALSE(tasks.ActivateTask(tasks.GetMiniAudioTaskId()));
    EXPECT_FALSE(tasks.ActivateMiniTask(rip.id));
    EXPECT_TRUE(tasks.IsCurrentTask(burn.id));
    EXPECT_FALSE(tasks.isSwitching());

    struct NoWindow final : ComObject<IUnknown> {};
    // An object with nothing but IUnknown gives no window. ActivateTask returns true all the same,
    // because burn has been left, so its result alone doesn't tell that a task is active.
    rip.ownObject = makeObject<NoWindow>();
    EXPECT_TRUE(tasks.ActivateTask(rip.id));
    EXPECT_FALSE(tasks.GetCurrentTaskElement());
}

TEST_F(Tasks, OfTheLauncherComeFromTheMainSkinInTheFrameOfTheirMode) {
    const FullTaskElement& welcome = *tasks.GetCategoryTask(u"Home", 0);
    tasks.ActivateTask(welcome.guid);
    EXPECT_EQ(dynamic_cast<TaskObject&>(*tasks.GetTaskWindow(welcome.guid)).Get(), &welcome);

    ASSERT_TRUE(tasks.ActivateMiniTask(tasks.GetMiniAudioTaskId()));
    EXPECT_TRUE(isShown(tasks.GetMiniAudioTaskId()) && tasks.GetBool(prop::kMiniMode));
    EXPECT_FALSE(IsWindowVisible(*launcher.full) || IsWindowEnabled(*launcher.full));
    tasks.CloseActiveTask();
    EXPECT_TRUE(IsWindowVisible(*launcher.full) && !IsWindowVisible(*launcher.mini));
}

TEST_F(Tasks, AreAskedUpToTheFirstThatRefuses) {
    // No task has a window yet, so there is nobody to ask and the answer is yes.
    EXPECT_TRUE(tasks.allTasksAgree(prop::kMayClose));
    tasks.ActivateTask(burn.id);
    tasks.ActivateTask(rip.id);
    // The task with the greater id is asked first, so the roles depend on how the two ids compare.
    TaskScript& first = burn.id > rip.id ? burn : rip;
    TaskScript& second = burn.id > rip.id ? rip : burn;
    first.mayClose = second.mayEject = false;

    EXPECT_FALSE(tasks.allTasksAgree(prop::kMayClose));
    EXPECT_THAT(second.notifications, testing::Not(testing::Contains(TNT_QueryClose)));
    // The first task agrees to this one, so the question reaches the second, which refuses.
    EXPECT_FALSE(tasks.allTasksAgree(prop::kMayMoveMedia));
    EXPECT_TRUE(tasks.allTasksAgree(prop::kMaySave));
}

TEST_F(Tasks, RunTheirSchedulesInTheBackground) {
    // Without a window rip is sent nothing and counts as new. That is why the commands below begin
    // with CT_Scheduled_Task.
    EXPECT_TRUE(tasks.SendNewCommand(rip.id));
    tasks.ActivateTask(burn.id);
    std::vector<VARIANT> data;
    rip.onCommand = [&](CmdType, const VARIANT& given) {
        data.push_back(given);
        return 0;
    };
    EXPECT_TRUE(tasks.RunScheduledTask(StringFromGUID2(rip.id), 7));
    EXPECT_TRUE(tasks.IsCurrentTask(burn.id) && !isShown(rip.id));
    // Now rip has a window and is asked. Its handler answers 0, so no new project has begun.
    EXPECT_FALSE(tasks.SendNewCommand(rip.id));
    EXPECT_THAT(rip.commands, ElementsAre(CT_Scheduled_Task, CT_New));
    EXPECT_THAT(data, ElementsAre(VARIANT(7), VARIANT()));
    // The id has to be a GUID in text form; the name of the task is not enough.
    EXPECT_FALSE(tasks.RunScheduledTask(u"rip", 7));
}

TEST_F(Tasks, CanWaitUntilTheUserComesToThem) {
    // Has to be set up before the wait, which returns only after the switch. A message without a
    // window goes to the thread's own queue and gives a waiting loop something to wake for.
    desktop.then([&] {
        tasks.ActivateTask(rip.id);
        PostMessage({}, WM_USER);
    });
    EXPECT_TRUE(tasks.WaitForTaskActivation(rip.id));

    burn.onMessage = [&](UINT message) {
        if (message == WM_CREATE) {
            // The window is still being made here. A wait for the end of the activation would
            // never return, because the activation itself waits for this handler.
            EXPECT_TRUE(tasks.WaitForTaskActivation(burn.id));
        }
        return false;
    };
    tasks.ActivateTask(burn.id);

    PostQuitMessage(0);
    // Quitting ends the wait with false. WM_QUIT must still be there afterwards, or an outer loop
    // would never learn of it.
    EXPECT_FALSE(tasks.WaitForTaskActivation(rip.id));
    EXPECT_EQ(GetMessage().message, WM_QUIT);
}

TEST_F(Tasks, ShareNoDriveWithEachOtherOrThePlayer) {
    EXPECT_FALSE(refusal(burn));
    // A task may take a drive that it has already.
    EXPECT_FALSE(refusal(burn));
    EXPECT_EQ(refusal(rip), u"Burn");
    std::u16string owner;
    EXPECT_FALSE(tasks.GetTaskUI(rip.id)->ClaimPath(u"D:\\", owner));
    EXPECT_EQ(owner, u"Burn");

    tasks.GetTaskUI(burn.id)->UnusePaths();
    {
        // The player's claim lasts as long as this object. UnusePaths doesn't end it, so even rip,
        // through which it was made, is refused until the block is left.
        const auto playing = tasks.GetTaskUI(rip.id)->ClaimPath(u"D:\\", owner);
        tasks.GetTaskUI(rip.id)->UnusePaths();
        EXPECT_EQ(refusal(rip), u"Music player");
        EXPECT_EQ(refusal(burn), u"Music player");
    }
    EXPECT_FALSE(refusal(rip));
}

TEST_F(Tasks, ChangeTheirDestinationsInSilenceUntilTheyRefresh) {
    HubTaskUI& ui = *tasks.GetTaskUI(burn.id);
    ui.AddDestinationItem(false, u"Image", u"first");
    ui.AddDestinationItem(true, u"image", u"second");
    // Names match without regard to case, and one call removes one entry: Image goes and image
    // stays.
    ui.RemoveDestinationItem(u"IMAGE");
    ui.RefreshDestinationItems();
    ASSERT_EQ(ui.destinations().size(), 1U);
    EXPECT_EQ(ui.destinations()[0].data, u"second");
    EXPECT_THAT(changes, ElementsAre(ui_prop::kDestinationsChanged));
}

// Gives no error code but does give sense data. The text has to be made from these bytes, each
// with two hexadecimal digits: 3 becomes 03 and 0x11 becomes 11.
struct SenseError final : ComObject<Ostrel::ITaskErrorQv> {
    HRESULT get_Error(LONG*) override { return E_NOTIMPL; }
    HRESULT get_Sense(BYTE* value) override { return *value = 3, S_OK; }
    HRESULT get_ASC(BYTE* value) override { return *value = 0x11, S_OK; }
    HRESULT get_ASCQ(BYTE* value) override { return *value = 5, S_OK; }
    HRESULT get_Command(BYTE* value) override { return *value = 0x28, S_OK; }
};

struct ReportedError final : ComObject<IFailureReportQv> {
    HRESULT GetReport(FailureReport* report) override {
        *report = {.code = task_error::readFailed,
                   .step = FailureReport::Step::reading,
                   .file = u"C:\\srv\\a.flac",
                   .why = recorder::Result::fileDamaged,
                   .technical = u"damaged block 4711"};
        return S_OK;
    }
};

TEST_F(Tasks, DescribeAnErrorUntilItsPaneIsReset) {
    HubErrorPane& error = tasks.GetTaskUI(burn.id)->errorPane();
    EXPECT_EQ(error.put_Task(nullptr), E_INVALIDARG);
    error.put_Task(makeObject<SenseError>().get());
    error.put_RetryText(u"Again");
    const std::string details = toUtf8(error.GetString(error_prop::kAdvancedText));
    EXPECT_THAT(details, testing::StartsWith("Sense: 03  ASC: 11  ASCQ: 05 (Command 28)\r\n" +
                                             std::string(55, '-') + "\r\n"));
    EXPECT_THAT(details, testing::ContainsRegex("\nqv.dll: ([0-9]+\\.){3}[0-9]+\r\n"));

    error.put_Task(makeObject<ReportedError>().get());
    // The new task replaces the details of the old one.
    EXPECT_THAT(toUtf8(error.GetString(error_prop::kAdvancedText)),
                testing::StartsWith("It failed while reading.\r\nReason: the file is damaged\r\n"
                                    "File: /srv/a.flac\r\nTechnical: damaged block 4711\r\n"
                                    "0xE0002201\r\n---"));

    // 1 is not VARIANT_TRUE, so the pane stays hidden. It is no reset either, as the details
    // remain; Show(false) below empties them and keeps the retry text.
    error.Show(VARIANT_BOOL(std::int16_t{1}));
    EXPECT_FALSE(error.isShown());
    EXPECT_NE(error.GetString(error_prop::kAdvancedText), u"");
    changes.clear();
    error.put_ErrorExplainCode(4);
    error.Show(false);
    EXPECT_EQ(error.GetString(error_prop::kAdvancedText), u"");
    EXPECT_EQ(error.GetString(error_prop::kRetryText), u"Again");
    // The list was emptied above, so this also shows that neither the explain code nor the emptied
    // text is reported by itself.
    EXPECT_THAT(changes, ElementsAre(error_prop::kShown));
}

TEST_F(Tasks, ReportOnlyWhileSomebodyIsThere) {
    // Holds a reference of its own, as the player is used after the end of the task manager.
    const ComPtr<HubPlayControl> player = tasks.GetPlayControl(burn.id);
    player->PlayFile2(u"a.mp3", u"Title", u"Album", u"Artist");
    EXPECT_EQ(player->GetString(play_prop::kArtist), u"Artist");
    // Ends the subscription, so b.mp3 is not reported. The file a.mp3 with its three texts counts
    // as a single change.
    listening = {};
    player->PlayFile(u"b.mp3");
    EXPECT_THAT(changes, ElementsAre(play_prop::kTitledFile));

    // A plug-in may keep its objects beyond the end of the task manager.
    const ComPtr<HubTaskUI> ui = tasks.GetTaskUI(burn.id);
    // From here on the reference tasks is dangling, and just the two held objects may be used.
    // Calls that need no window succeed; the search for one fails with E_FAIL.
    launcher.tasks.reset();
    ComPtr<IUnknown> window;
    EXPECT_EQ(player->PlayFile(u"c.mp3"), S_OK);
    EXPECT_EQ(ui->progressPane().Show(true), S_OK);
    EXPECT_EQ(ui->FindChildXMLWindow(u"parent", idOf<IPluginXMLWindow>, &window), E_FAIL);
}

}  // namespace
}  // namespace tovan::launcher
