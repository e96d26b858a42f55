#include "launcher/hubapi/hub_app.h"

#include <gmock/gmock.h>

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/player.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/task_objects/hub_control_area.h"
#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/open_save/open_save_dialog.h"
#include "launcher/hubapi/hub_scheduler.h"
#include "launcher/hubapi/interfaces/dialog_interfaces.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "launcher/hubapi/schedules/schedule_store.h"
#include "launcher/hubapi/testing/sample_plugin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/skin/xml_window_impl.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/test_skin.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/com/activation.h"
#include "platform/com/registration.h"
#include "platform/formats/scrambling.h"
#include "platform/testing/memory_speaker.h"
#include "platform/testing/test_clock.h"
#include "platform/testing/wait_until.h"

namespace tovan::launcher {
namespace {

using sample::kBackupTask;
using sample::kBurnTask;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Return;
using Text = std::u16string_view;

// The windows that host objects work on, in a view of the test's own.

struct Files : XMLWindowImpl, FileView {
    MOCK_METHOD(void, SetFileContainer, (IUnknown&));
    MOCK_METHOD(void, SetBootablePath, (Text));
    MOCK_METHOD(std::u16string, bootablePath, (), (const));
    MOCK_METHOD(void, SetVolumeLabel, (Text));
    MOCK_METHOD(std::u16string, GetVolumeLabel, ());
    MOCK_METHOD(void, SetLabelMaxLength, (int));
    MOCK_METHOD(void, enableVolumeLabel, (bool));
    MOCK_METHOD(void, setBrowsePath, (Text));
    MOCK_METHOD(std::u16string, browsePath, (), (const));
    MOCK_METHOD(void, SetTipText, (Text));
    MOCK_METHOD(void, NavigateTo, (Text));
    MOCK_METHOD(std::u16string, currentPath, (), (const));
    MOCK_METHOD(void, ShowFolder, (Text));
    MOCK_METHOD(void, ClearNavHistory, ());
    MOCK_METHOD(void, AddFiles, ());
    MOCK_METHOD(void, Empty, ());
    MOCK_METHOD(bool, IsModified, (), (const));
};

// Stands in the view under the id taskQuickFind. Expectations are set on this instance, so a test
// must fetch it from the view first.
struct QuickFind : XMLWindowImpl, QuickFindPane {
    MOCK_METHOD(bool, IsEnabled, (), (const));
    MOCK_METHOD(void, SetExpanded, (const GUID&, bool));
    MOCK_METHOD(bool, IsExpanded, (const GUID&), (const));
    MOCK_METHOD(void, SetVisible, (const GUID&, bool));
    MOCK_METHOD(void, EnableAudioCDView, (const GUID&, bool));
    MOCK_METHOD(void, ShowFileSizes, (const GUID&, bool));
    MOCK_METHOD(void, hideShorterThan, (int));
    MOCK_METHOD(void, setScanEntireSystem, (bool));
    MOCK_METHOD(void, SetScanPath, (Text));
    MOCK_METHOD(void, enableCdLookup, (bool));
    MOCK_METHOD(void, SetCDDrive, (IUnknown&));
    MOCK_METHOD(void, ShowSettings, ());
    MOCK_METHOD(void, stopScan, ());
    MOCK_METHOD(void, stopLoad, ());
    MOCK_METHOD(bool, IsScanRunning, (), (const));
    MOCK_METHOD(bool, IsCacheLoading, (), (const));
    MOCK_METHOD(void, AddFile, (Text));
    MOCK_METHOD(bool, hasAudioFiles, (), (const));
};

// Keeps task panes as plain child windows. RemovePane() gives its caller the reference to the
// removed window, so ignoring the result lets go of it.
struct Area : XMLWindowImpl, FullTaskArea {
    XMLWindow& areaWindow() override { return *this; }
    ref_ptr<XMLWindow> RemovePane(const XMLWindow* pane) override {
        return removeChildWindow(pane);
    }
    void AddPane(ref_ptr<XMLWindow> pane, bool) override { addChildWindow(std::move(pane)); }
    ref_ptr<XMLWindow> CreatePane(Text) override { return nullptr; }
    void DestroyPane(const ref_ptr<XMLWindow>&) override {}
    void SetDontDrawBackground(bool, bool) override {}
    void SetWaitCursor(bool) override {}
};

// The names are the element names that the fixture's skin text uses; a changed name here has to be
// changed there too.
const XMLWindowFactoryImpl<Files> filesFactory(u"testFiles");
const XMLWindowFactoryImpl<QuickFind> quickFindFactory(u"testQuickFind");
const XMLWindowFactoryImpl<Area> areaFactory(u"testArea");

// The top-level window of the fixture. Its 800 by 600 size enters into the rectangle expected of
// the control area's window.
struct View : XMLWindowImpl, DriveEjector {
    explicit View(XMLSkin& skin) {
        SetSkin(&skin);
        SetXMLNode(skin.SelectSingleNode(u"//view"));
        create({.cx = 800, .cy = 600});
    }
    // A window counts as visible only if its parents are too, so the tests of shown and hidden
    // children need WS_VISIBLE here.
    DWORD defaultStyle() const override { return WS_POPUP | WS_VISIBLE; }
    // Only records the path, so that a test can see which drive the request reached.
    void EjectDrive(Text path) override { ejected = path; }

    std::u16string ejected;
};

/// Keeps a test library loaded, with an empty journal.
class JournalOf {
  public:
    // The library is looked for beside the test program. The first take() drops entries that
    // earlier tests may have left in a library that stayed loaded.
    explicit JournalOf(Text file)
        : module_(LoadLibrary(joinPath(parentFolder(GetModuleFileName()), file))) {
        take();
    }
    ~JournalOf() { FreeLibrary(module_); }

    // Swaps the library's journal for an empty one, so each call returns just the entries written
    // since the last.
    sample::Journal take() {
        return std::exchange(*entry<sample::Journal*()>(module_, "journal")(), {});
    }

  private:
    const HMODULE module_;
};

// Members are destroyed in reverse order: the task view subscription ends before the view goes,
// and the journal's hold on the library outlives the launcher.
class Host : public testing::Test {
  protected:
    // The fixture loads a single plug-in, so index 0 is the sample.
    IHubApp& hub() { return *launcher.tasks().plugins().all().at(0)->GetHubApp(); }
    // Asks by GUID as a plug-in would, then queries the returned IUnknown for the typed interface.
    // A failed query is reported here, at the point of the request.
    template <class Interface>
    ComPtr<Interface> service() {
        ComPtr<IUnknown> object;
        EXPECT_EQ(hub().QueryPluginObject(idOf<Interface>, &object), S_OK);
        return object.query<Interface>();
    }
    template <class Interface>
    ComPtr<Interface> ofTask(Text task = u"burnTask") {
        ComPtr<IUnknown> object;
        EXPECT_EQ(hub().QueryTaskObject(task, idOf<Interface>, &object), S_OK);
        return object.query<Interface>();
    }
    HubTaskUI& ui(const GUID& task = kBurnTask) { return *launcher.tasks().GetTaskUI(task); }
    // The window comes first because a task has no plug-in object to answer commands until its
    // window has been created.
    void send(CmdType command, const GUID& task = kBurnTask) {
        launcher.tasks().CreateTaskWindow(task);
        launcher.tasks().sendCommand(task, command);
    }

    JournalOf journal{u"sample_plugin.dll"};
    RunningLauncher launcher{{.plugins = {{u"sample_plugin.dll", u"Sample.App"}}}};
    TestSkin skin{
        R"(<view><testArea id="area" width="800" height="400"/><testQuickFind id="taskQuickFind"/></view>)"};
    View view{skin};
    // Makes the mock area the place where the launcher puts task windows, for as long as this
    // subscription lives.
    Subscription taskView = launcher.tasks().SetTaskView(*view.child<Area>(u"area"));
    // Receives results in tests that care about the returned code or query the object themselves.
    ComPtr<IUnknown> object;
};

// Four plug-ins are configured and one can load. The others must neither stop the launcher nor
// keep the sample, listed last, from loading.
TEST(PluginLibraries, ThoseThatDeclineThrowOrAreMissingAreLoggedAndLeftOut) {
    constexpr GUID kGone = "{5A3F0004-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid;
    constexpr TypeLibrary kGoneLibrary{kGone, u"Gone"};
    // Registered with a library path but with no such library behind it, so creating Gone.App has
    // to fail.
    const Server gone{u"Gone", {}, kGoneLibrary, {{kGone, u"App"}}};
    JournalOf unwilling(u"unwilling_plugins.dll");
    RunningLauncher launcher({.plugins = {{u"unwilling_plugins.dll", u"Unwilling.Declining"},
                                          {{}, u"Unwilling.Throwing"},
                                          {{}, u"Gone.App"},
                                          {u"sample_plugin.dll", u"Sample.App"}},
                              .beforeStart = [&] { registerServer(gone, u"C:\\gone.dll"); }});

    ASSERT_EQ(launcher.tasks().plugins().all().size(), 1u);
    // The one page has to come from the sample, the only plug-in left.
    EXPECT_EQ(launcher.tasks().GetCategoryOptionPageCount(u"Data"), 1);
    for (const char* line :
         {"Plugin elected to not load", "Plugin Unwilling.Throwing was not loaded.",
          "Plugin Gone.App was not loaded.", "Plugin Sample was loaded."}) {
        EXPECT_THAT(toUtf8(launcher.log()), testing::HasSubstr(line));
    }
    // Two plug-ins of this library were turned away, yet it records a single exit.
    EXPECT_THAT(unwilling.take(), ElementsAre(u"exit"));
    // Registration is not tied to the launcher's lifetime, so it is undone by hand.
    unregisterServer(gone);
}

TEST(PluginLibraries, ARunThatWasMissedWaitsForItsPluginAndRunsOnceInTheBackground) {
    JournalOf journal(u"sample_plugin.dll");
    // Adds a daily schedule at noon on 1 May and then moves the clock to noon on 4 May, so several
    // runs have fallen due before the launcher starts.
    const auto addMissedSchedule = [] {
        const Schedule daily{.taskName = u"Photos",
                             .componentId = StringFromGUID2(kBackupTask),
                             .type = ST_Daily,
                             .flags = SFT_NoEndDate,
                             .begin = {2009, 1, 1},
                             .repeat = {{1}}};
        setTestTime(utc(2009, 5, 1, 12));
        ScheduleStore().add(daily);
        setTestTime(utc(2009, 5, 4, 12));
    };
    {
        // With no plug-in to run the task, the due schedule is only logged and must stay stored
        // for the next launcher.
        RunningLauncher withoutItsPlugin({.beforeStart = addMissedSchedule});
        withoutItsPlugin.desktop.passTime(120'000);
        EXPECT_THAT(toUtf8(withoutItsPlugin.log()), testing::HasSubstr("Schedule 0 is due, but"));
    }
    // Starts an hour later without adding a schedule, so whatever runs now was left over from the
    // first launcher.
    RunningLauncher launcher({.plugins = {{u"sample_plugin.dll", u"Sample.App"}},
                              .beforeStart = [] { setTestTime(utc(2009, 5, 4, 13)); }});
    launcher.desktop.passTime(120'000);
    // Several days were missed, but they are made up by one run, not one per day.
    EXPECT_THAT(journal.take(), ElementsAre(u"backupTask runs Photos"));
    // The run must not pull the user over to the task; only the explicit navigation below does
    // that.
    EXPECT_FALSE(launcher.tasks().IsCurrentTask(kBackupTask));

    EXPECT_EQ(launcher.tasks().plugins().all().at(0)->GetHubApp()->functions().NavigateToTask(
                  u"backupTask"),
              S_OK);
    EXPECT_TRUE(launcher.tasks().IsCurrentTask(kBackupTask));
    // Takes the stored schedule away so that later tests do not find it due.
    EXPECT_EQ(launcher.suite().GetScheduler()->Remove(0), S_OK);
}

// Follows the sample through help, playback, a burn, a competing backup and a scheduled run. The
// steps build on each other, so their order matters.
TEST_F(Host, APluginInItsOwnLibraryUsesTheServicesAndThePanes) {
    send(CT_Help);
    // The size is written with a no-break space, which an ordinary space in the expected text
    // would not match.
    EXPECT_THAT(journal.take(),
                ElementsAre(u"1.0\u00A0GB, Mapped, ENU", u"labels 0, job 0, product 0"));
    BoxReader person;
    const MemorySpeaker speaker;
    // Message boxes wait until their task is the current one, so the task is activated before
    // playback can fail.
    launcher.tasks().ActivateTask(kBurnTask);
    send(CT_Play);
    // Playback ends on its own time. The comma expression lets desktop time pass on each try
    // before asking whether the player is still busy.
    EXPECT_TRUE(waitUntil([&] { return launcher.desktop.passTime(20), !thePlayer->isBusy(); }));
    EXPECT_THAT(person.take(), ElementsAre(testing::HasSubstr("not found")));
    // The failed file stays set in the play control.
    EXPECT_EQ(launcher.tasks().GetPlayControl(kBurnTask)->GetString(play_prop::kFile),
              u"C:\\a.flac");

    send(CT_Go);
    EXPECT_EQ(ui().progressPane().GetLong(progress_prop::kPercent), 40);
    // Burn is at 40 percent and not finished, so Backup is refused and its error pane names the
    // task in the way.
    send(CT_Go, kBackupTask);
    EXPECT_EQ(ui(kBackupTask).errorPane().GetString(error_prop::kText), u"In use by Burn");

    // The button has its command from the plug-in's map.
    XMLWindow& window = *launcher.tasks().GetTaskWindow(kBurnTask);
    // Sends what a click on the button would send, with the control id that the window was given.
    SendMessage(window, WM_COMMAND, GetDlgCtrlID(*window.FindChildWindow(u"finish.btn")));
    EXPECT_TRUE(ui().completePane().isShown());
    // The same command that was refused above now succeeds, because Burn has completed.
    send(CT_Go, kBackupTask);
    EXPECT_TRUE(ui(kBackupTask).progressPane().isShown());

    send(CT_Complete_Save, kBackupTask);
    // Runs the schedule that the save command has just stored, under index 0.
    launcher.tasks().RunScheduledTask(StringFromGUID2(kBackupTask), 0);
    EXPECT_THAT(journal.take(), ElementsAre(u"backupTask runs Photos"));
    // A task's scheduler reaches only that task's schedules. Burn is tried first, while the entry
    // still exists, and the success for Backup then shows that Burn's call left it alone.
    EXPECT_EQ(ofTask<IHubScheduler>(u"burnTask")->Remove(0), E_FAIL);
    EXPECT_EQ(ofTask<IHubScheduler>(u"backupTask")->Remove(0), S_OK);
}

// Compares object identity: requests for functions and the play control return the same object,
// while each request for settings returns a new one.
TEST_F(Host, SomeObjectsAreSharedAndOthersNew) {
    EXPECT_EQ(service<IHubFunctions>(), service<IHubFunctions>());
    EXPECT_NE(service<IHubConfig>(), service<IHubConfig>());
    EXPECT_EQ(ofTask<IHubPlayControl>(), ofTask<IHubPlayControl>());
    EXPECT_TRUE(ofTask<IHubTaskUI>().query<IHubTaskUI2>());
    // The task UI does support IHubTaskUI2, as the line before shows, but that GUID has no table
    // entry of its own and must be reached by querying the first interface.
    EXPECT_EQ(hub().QueryTaskObject(u"burnTask", idOf<IHubTaskUI2>, &object), E_NOINTERFACE);
    // Task window names are matched with their case.
    EXPECT_EQ(hub().QueryTaskObject(u"BURNTASK", idOf<IHubTaskUI>, &object), E_INVALIDARG);
    // The scheduler belongs to a task, so the plug-in query does not know it.
    EXPECT_EQ(hub().QueryPluginObject(idOf<IHubScheduler>, &object), E_NOINTERFACE);
    EXPECT_EQ(hub().QueryPluginObject(idOf<IHubConfig>, nullptr), E_POINTER);

    // The plug-in's task object exists only once the task window has been created; before that the
    // lookup finds nothing.
    EXPECT_EQ(hub().QueryTaskObject(u"burnTask", idOf<IPluginTask>, &object), E_NOINTERFACE);
    launcher.tasks().CreateTaskWindow(kBurnTask);
    EXPECT_TRUE(ofTask<IPluginTask>());
}

TEST_F(Host, MembersAnswerByNameOnlyWhileTheLibraryIsRegistered) {
    const auto functions = service<IHubFunctions>();
    // Lookup by name reads the type library, so it fails without the registration, while direct
    // calls such as FormatNumber() go on working.
    UnRegisterTypeLib(kPluginApiLibrary);
    DISPID id = 0;
    EXPECT_TRUE(FAILED(functions->GetIDsOfNames(u"FormatTime", &id)));
    BSTR text;
    // The LONG is read as unsigned: -1 has all 32 bits set, which is 4,294,967,295.
    functions->FormatNumber(-1, &text);
    EXPECT_EQ(text, u"4,294,967,295");

    ASSERT_EQ(RegisterTypeLib(kPluginApiLibrary, GetModuleFileName()), S_OK);
    ASSERT_EQ(functions->GetIDsOfNames(u"FormatTime", &id), S_OK);
    // 3600 seconds are one hour, with minutes and seconds padded to two digits.
    const VARIANT seconds = 3600;
    VARIANT result;
    functions->Invoke(id, DISPATCH_METHOD, {&seconds, 1}, &result);
    EXPECT_EQ(result, VARIANT(u"1:00:00"));
    // Leaves no registration behind that points at the test program.
    UnRegisterTypeLib(kPluginApiLibrary);
}

TEST_F(Host, FunctionsReachTheSkinTheLogAndTheDrives) {
    const auto functions = service<IHubFunctions>();
    LONG number = 0;
    EXPECT_EQ(functions->GetXMLColor(u"accent.eclr", &number), S_OK);
    EXPECT_EQ(number, 0x030201);
    EXPECT_EQ(functions->GetXMLFont(u"text.efont", &number), S_OK);
    // The LONG carries a font handle.
    EXPECT_TRUE(Font(HFONT(number)));
    EXPECT_EQ(functions->GetXMLColor(u"none", &number), E_INVALIDARG);
    // Starts with text in it to show that a failed call clears the result and does not leave the
    // old value.
    BSTR text = u"before";
    EXPECT_EQ(functions->GetXMLString(u"none", &text), E_INVALIDARG);
    EXPECT_EQ(text, u"");

    // The percent sign must reach the log as it is, since the text is a message and not a format
    // string.
    functions->Trace(u"100%s done");
    EXPECT_THAT(toUtf8(launcher.log()), testing::HasSubstr("100%s done"));

    // An unknown drive is refused; the launcher's own drive goes through to the view, which notes
    // the path.
    EXPECT_EQ(functions->Eject(u"Z:\\"), E_INVALIDARG);
    EXPECT_EQ(functions->Eject(launcher.drivePath()), S_OK);
    EXPECT_EQ(view.ejected, launcher.drivePath());
    EXPECT_EQ(functions->NavigateToTask(u"none"), E_INVALIDARG);
}

TEST_F(Host, FilesFindTheTaskThatRegisteredThem) {
    HubFunctions& functions = launcher.tasks().plugins().all().at(0)->GetHubApp()->functions();
    // The extensions are separated by bars, and the last argument comes back as notifyTask.
    functions.RegisterFileAssociations(u"backupTask", u"ISO|GI", false);
    functions.RegisterOpenFileFilter(u"unloaded", u"Lists|*.m3u|", true);
    functions.RegisterLegacyJobLoad(u"burnTask", JFT_Bexo_Data, true);
    // Registers the same job type a second time; the lookup below returns Backup, so the later
    // registration wins over Burn's.
    functions.RegisterLegacyJobLoad(u"backupTask", JFT_Bexo_Data, true);

    EXPECT_EQ(functions.FindFileRegistration(u"MP").value().taskId, kBurnTask);
    // Matches the ISO registered above, so extensions are compared without regard to case.
    EXPECT_FALSE(functions.FindFileRegistration(u"iso").value().notifyTask);
    // An open file filter does not register its extension: m3u appears in a filter above but still
    // has no task.
    for (const Text none : {u"m3u", u"wav", u""})
        EXPECT_FALSE(functions.FindFileRegistration(none));
    EXPECT_EQ(functions.FindLegacyJobRegistration(JFT_Bexo_Data).value().taskId, kBackupTask);
    EXPECT_FALSE(functions.FindLegacyJobRegistration(JFT_Bexo_Image));
    std::vector<std::u16string> filters;
    functions.GetOpenFileFilters(filters);
    EXPECT_THAT(filters, ElementsAre(u"Lists|*.m3u|", u"Music|*.mp3|"));
}

TEST_F(Host, SettingsAreThePluginsOwnAndMayChangeTheirType) {
    const auto config = service<IHubConfig>();
    // A nonzero start shows that a missing value sets the result to 0 as well as returning E_FAIL.
    LONG number = 5;
    EXPECT_EQ(config->GetConfigItemLong(true, u"Copies", &number), E_FAIL);
    EXPECT_EQ(number, 0);
    // Negative numbers keep their bits in the registry's unsigned DWORD: -3 is stored as
    // 4,294,967,293 and means -3 again when read as a LONG.
    config->SetConfigItemLong(true, u"Copies", -3);
    EXPECT_EQ(RegistryKey::open(Hive::currentUser,
                                uR"(SOFTWARE\Zembo\Mavelin33\Preference\Plugins\Sample.App)")
                  .number(u"Copies"),
              DWORD(-3));
    // VARIANT_TRUE is -1. A raw 1 is not taken for it, so the call looks in the other place, where
    // Copies was never set.
    EXPECT_EQ(config->GetConfigItemLong(VARIANT_BOOL(std::int16_t{1}), u"Copies", &number), E_FAIL);
    // Replaces the number with text under the same name.
    EXPECT_EQ(config->SetConfigItem(true, u"Copies", u"many"), S_OK);
    BSTR copies;
    EXPECT_EQ(config->GetConfigItem(true, u"Copies", &copies), S_OK);
    EXPECT_EQ(copies.str(), u"many");

    EXPECT_EQ(config->SetConfigItemHubLong(CIT_PromptToSave, 0), E_INVALIDARG);
    // This setting is an on/off switch, so 7 is read back as 1.
    config->SetConfigItemHubLong(CIT_EnableAudioLookup, 7);
    config->GetConfigItemHubLong(CIT_EnableAudioLookup, &number);
    EXPECT_EQ(number, 1);
    config->GetConfigItemHubLong(CIT_RecordSpeedCD, &number);
    EXPECT_EQ(number, 1);
}

TEST_F(Host, RecentItemsComeOldestFirst) {
    const auto config = service<IHubConfig>();
    SAFEARRAY list;
    // Starts each case from an empty list of the given size and joins the entries, so that one
    // string shows both content and order.
    const auto after = [&](LONG size, std::initializer_list<Text> added) {
        config->MRUClear();
        config->put_MRUSize(size);
        for (const Text entry : added) config->MRUAdd(entry);
        config->get_MRUList(&list);
        std::u16string all;
        for (const BSTR& entry : list.elements<BSTR>()) all += entry.view();
        return all;
    };
    // The list needs a name before it can be read, and a size as well before it takes entries, as
    // the failing MRUAdd() below shows.
    EXPECT_EQ(config->get_MRUList(&list), E_FAIL);
    EXPECT_EQ(config->put_MRUName(u""), E_INVALIDARG);
    config->put_MRUName(u"Folders");
    EXPECT_EQ(config->MRUAdd(u"a"), E_FAIL);
    // The fourth entry pushes out the oldest, a.
    EXPECT_EQ(after(3, {u"a", u"b", u"c", u"d"}), u"bcd");
    // Adding b again moves it to the newest place and does not store it twice: a, b, c becomes a,
    // c, b.
    EXPECT_EQ(after(3, {u"a", u"b", u"c", u"b"}), u"acb");
    EXPECT_EQ(after(1, {u"a", u"b"}), u"b");
}

TEST_F(Host, ARecordingTaskGetsTheSpeedsOfItsDrive) {
    ComPtr<Ostrel::IDriveQv> drive;
    CheckError(launcher.suite().GetEngine()->get_Drive(launcher.drivePath(), &drive));
    BSTR id;
    // Speeds are stored under the drive's string id, so the id has to be the one the engine
    // reports.
    drive->get_StringID(&id);
    launcher.config().SetDriveCDSpeed(id, 16);
    launcher.config().SetDriveBDSpeed(id, 200);

    ComPtr<Ostrel::IRecordDiscTaskQv2> task;
    CheckError(CoCreateInstance(Ostrel::kDataDiscTaskQv, &task));
    const auto config = service<IHubConfig>();
    // A drive is not a recording task, so there is nothing to set up.
    EXPECT_EQ(config->SetupRecordFlags(drive.get()), E_FAIL);
    // The task must have its drive first, because the speeds are looked up by the task's drive.
    task.query<Ostrel::IDiscTaskQv>()->put_Drive(drive.get());
    EXPECT_EQ(config->SetupRecordFlags(task.get()), S_OK);
    LONG cd = 0, bluRay = 0;
    task->get_SpeedCD(&cd);
    task->get_SpeedBD(&bluRay);
    EXPECT_EQ(std::pair(cd, bluRay), std::pair(16, 200));
}

TEST_F(Host, AProductFileThatFailsToLoadLeavesNoValues) {
    std::string content = "[All]\r\nName=Brantor\r\n";
    // Load() expects scrambled content, so the plain text is scrambled before it is written.
    scramble(std::as_writable_bytes(std::span(content)), Scrambling::apply);
    launcher.folder.write("own.dcf", content);
    const auto product = service<IHubPConfig>();
    BSTR value;
    EXPECT_EQ(product->Load(launcher.folder.path(u"own.dcf")), S_OK);
    // The section is written as All in the file and asked for as all: its case does not matter.
    product->GetValue(u"all", u"Name", &value);
    EXPECT_EQ(value, u"Brantor");
    // A failed load also drops the values of the file loaded before.
    EXPECT_EQ(product->Load(launcher.folder.path(u"none.dcf")), E_FAIL);
    value = u"untouched";
    // A value that is not there still gives S_OK and leaves the result untouched, so callers
    // cannot tell from the code alone.
    EXPECT_EQ(product->GetValue(u"All", u"Name", &value), S_OK);
    EXPECT_EQ(value, u"untouched");
}

TEST_F(Host, ChildWindowsAreLaidOutOnUpdateAndFailOnceTheyAreGone) {
    // The task has no window yet, so there are no children to find.
    EXPECT_EQ(ui().FindChildXMLWindow(u"finish.btn", idOf<IHubXMLWindow>, &object), E_FAIL);
    send(CT_New);
    XMLWindow& task = *launcher.tasks().GetTaskWindow(kBurnTask);
    const XMLWindow& button = *task.FindChildWindow(u"finish.btn");
    EXPECT_EQ(button.GetRect().left, 30);
    // The button exists but is not a file view, which is a different failure from a missing
    // window.
    EXPECT_EQ(ui().FindChildXMLWindow(u"finish.btn", idOf<IHubViewManager>, &object), E_INVALIDARG);
    EXPECT_EQ(ui().FindChildXMLWindow(u"finish.btn", idOf<IHubXMLWindow>, &object), S_OK);
    const auto window = object.query<IHubXMLWindow>();
    // Setters only note the new size; the window keeps its width of 80 until Update() lays it out
    // at 120.
    window->put_Width(120);
    EXPECT_EQ(GetClientRect(button).width(), 80);
    window->Update();
    EXPECT_EQ(GetClientRect(button).width(), 120);

    EXPECT_EQ(ui().FindChildXMLWindow(u"files", idOf<IHubViewManager>, &object), S_OK);
    const auto files = object.query<IHubViewManager>();
    ComPtr<IUnknown> container;
    CheckError(CoCreateInstance(Ostrel::kFileContainerQv, &container));
    // Expects exactly one call, so the object refused on the next line must not reach the view.
    EXPECT_CALL(*task.child<Files>(u"files"), SetFileContainer);
    EXPECT_EQ(files->put_FileContainer(window.get()), E_INVALIDARG);
    EXPECT_EQ(files->put_FileContainer(container.get()), S_OK);

    // The wrappers outlive the windows and must fail from here on. The references task and button
    // are not to be used any more.
    view.child<Area>(u"area")->RemovePane(&task);
    EXPECT_EQ(window->put_Visible(true), E_FAIL);
    EXPECT_EQ(files->Refresh(), E_FAIL);
}

TEST_F(Host, TheControlAreaMakesItsWindowsInTheViewWhenTheyAreNeeded) {
    send(CT_New);
    HubControlArea& area = ui().controlArea();
    // CAST_AddToFront puts the entry at index 0.
    area.Add(u"staticText", u"Plain", CAST_AddToFront);
    area.Add(u"missing", u"Missing", CAST_None);
    EXPECT_EQ(area.GetEntryAt(0)->name, u"Plain");
    EXPECT_EQ(area.FindChildXMLWindow(u"levels", u"parent", idOf<IHubXMLWindow>, &object), E_FAIL);

    // Entry names are found without regard to case. The reference is used to the end of the test,
    // during which no more entries are added.
    const HubControlArea::Entry& levels = *area.FindEntry(u"LEVELS");
    // Asking for the interface is what makes the window, and it stays hidden until the entry is
    // shown.
    EXPECT_EQ(area.GetInterface(u"levels", &object), S_OK);
    EXPECT_TRUE(object.query<IPluginCmdTarget>());
    EXPECT_FALSE(IsWindowVisible(levels.window));
    area.ShowEntry(levels.guid, true);
    EXPECT_TRUE(IsWindowVisible(levels.window));
    // In the 800 by 600 view this is left 220, top 471, right 565 and bottom 553.
    EXPECT_EQ(view.FindChildWindow(levels.id)->GetRect(),
              (RECT{220, 600 - 47 - 82, 800 - 235, 600 - 47}));
    EXPECT_EQ(area.FindChildXMLWindow(u"levels", u"levels.stxt", idOf<IHubXMLWindow>, &object),
              S_OK);

    // Three failures are told apart: a window without the interface, an entry whose window could
    // not be made, and a name that was never added.
    EXPECT_EQ(area.GetInterface(u"staticText", &object), E_INVALIDARG);
    EXPECT_EQ(area.GetInterface(u"missing", &object), E_POINTER);
    EXPECT_EQ(area.Select(u"unknown"), E_FAIL);
    // A raw 1 is not VARIANT_TRUE, which is -1, and the entry ends up with no flags.
    area.Show(u"levels", VARIANT_BOOL(std::int16_t{1}));
    EXPECT_EQ(levels.flags, CAST_None);
}

TEST_F(Host, QuickFindNeedsAnEnabledPaneAndSpeaksForItsTask) {
    QuickFind& pane = *view.child<QuickFind>(u"taskQuickFind");
    // The pane is asked once per request: the first finds it disabled and fails, the second gets
    // the object.
    EXPECT_CALL(pane, IsEnabled).WillOnce(Return(false)).WillOnce(Return(true));
    EXPECT_EQ(hub().QueryTaskObject(u"backupTask", idOf<IHubQuickFind>, &object), E_FAIL);
    const auto quickFind = ofTask<IHubQuickFind2>(u"backupTask");
    // The caller names no task; the object adds the GUID of the task it was requested for.
    EXPECT_CALL(pane, SetExpanded(kBackupTask, true));
    EXPECT_EQ(quickFind->put_Expanded(true), S_OK);
    // The object does not keep the pane alive, so its calls fail once the pane has left the view.
    // The pane reference is not used after this.
    view.removeChildWindow(&pane);
    EXPECT_EQ(quickFind->StopScan(), E_FAIL);
}

TEST_F(Host, ADialogWaitsUntilTheUserHasGoneToItsTask) {
    BoxReader person;
    // Runs while the dialog is waiting. The empty journal shows that nothing has been answered
    // before the task is activated and No is pressed.
    launcher.desktop.then([&] {
        EXPECT_THAT(journal.take(), IsEmpty());
        launcher.tasks().ActivateTask(kBurnTask);
        person.willPress({IDNO});
    });
    send(CT_Explain);
    // 0 is S_OK and 7 is IDNO.
    EXPECT_THAT(journal.take(), ElementsAre(u"asked: 0, button 7"));

    // Ends the wait by quitting: Backup is not the current task, so its question is never shown
    // and the plug-in gets E_FAIL, 80004005, with no button.
    launcher.desktop.then([] { PostQuitMessage(0); });
    send(CT_Explain, kBackupTask);
    EXPECT_THAT(journal.take(), ElementsAre(u"asked: 80004005, button 0"));
    // The loop returns only on a quit message, so this shows that the wait passed the quit on, and
    // it uses it up before the next test.
    MessageLoop::run();
}

TEST_F(Host, QuestionsGiveTheirAnswers) {
    launcher.tasks().ActivateTask(kBurnTask);
    BoxReader person;
    const auto dialogs = ofTask<IHubCommonDlg>();

    // Starts as true to show that the second question, which offers no such check box, sets it
    // back to false.
    VARIANT_BOOL dontAsk = true;
    AskDlgResult asked{};
    person.willPress({IDYES});
    dialogs->ShowAskDlg(u"Title", u"Sure?", ADT_ShowDontAsk, &dontAsk, &asked);
    EXPECT_TRUE(asked == ADR_Yes && dontAsk);
    person.willPress({IDNO});
    dialogs->ShowAskDlg(u"Title", u"Sure?", ADT_OkOnly, &dontAsk, &asked);
    EXPECT_TRUE(asked == ADR_No && !dontAsk);

    ReturnType answer{};
    person.willPress({IDCANCEL});
    dialogs->ShowYesToAllDlg(u"Title", u"Replace?", &answer);
    EXPECT_EQ(answer, RT_Cancel);

    LONG count = 0;
    // One file added with two reasons counts as a single file.
    for (const Text reason : {u"busy", u"missing"}) dialogs->AddFileToFilesDlg(u"C:\\a", reason);
    person.willPress({IDYES});
    dialogs->ShowFilesDlg(u"Go on?", {}, FDT_ShowReason, 0, &answer);
    dialogs->get_FileCountFilesDlg(&count);
    EXPECT_EQ(std::pair(answer, count), std::pair(RT_Yes, 1));

    PromptMediaResult media{};
    EXPECT_EQ(dialogs->PromptForMedia(nullptr, NMT_BLANK, &media), E_INVALIDARG);

    // Cancelling still answers the plug-in, with an empty list.
    person.willPress({IDCANCEL});
    send(CT_OpenAddFiles);
    EXPECT_THAT(journal.take(), ElementsAre(u"0 files"));
}

TEST_F(Host, TheSaveDialogKeepsItsSettingsAndTellsItsFilter) {
    BoxReader person;
    const auto browse = service<IHubBrowseForPath>();
    browse->put_StartPath(launcher.folder.path(u""));
    browse->put_DefaultFile(u"mix");
    browse->put_Filter(u"ISO|*.iso|Cue sheet|*.cue|");
    // Filter positions count from 1, so 2 selects the cue sheet pair.
    browse->put_DefaultFilter(2);
    browse->put_Flags(OFN_EXPLORER);

    BSTR path = u"before";
    // Queues the answers for two dialogs: the first is cancelled, the second confirmed.
    person.willPress({IDCANCEL, IDOK});
    // Cancelling is no failure: the call returns S_OK and the path is emptied.
    EXPECT_EQ(browse->BrowseForFileSave(&path), S_OK);
    EXPECT_EQ(path, u"");
    browse->BrowseForFileSave(&path);
    // No setting was repeated for the second dialog. The name mix gets its extension from the
    // selected filter, giving mix.cue.
    EXPECT_EQ(toUtf8(path), toUtf8(launcher.folder.path(u"mix.cue")));
    LONG filter = 0;
    browse->get_SaveIndex(&filter);
    EXPECT_EQ(filter, 2);
}

}  // namespace
}  // namespace tovan::launcher
