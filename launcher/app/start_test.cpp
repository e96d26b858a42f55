/*
 * Tests the start from the command line to the notices that follow it. The parser, the splash, the
 * tracker and the tutorial update are called directly, while the Start and WebLinks tests bring up
 * a RunningLauncher and look at its suite, log and desktop. Windows and timers need messages to be
 * handled, so several tests pass time or pump the loop before they check.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/app/spawned_application_tracker.h"
#include "launcher/app/splash_dlg.h"
#include "launcher/app/start_request.h"
#include "launcher/app/start_warnings.h"
#include "launcher/app/tutorial_update.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/places.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/held_file.h"
#include "platform/testing/pictures.h"
#include "platform/testing/wait_until.h"
#include "platform/window/keys.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

using testing::HasSubstr;

TEST(CommandLine, OnlyTheFirstSwitchInRankCounts) {
    using enum StartRequest::Command;
    constexpr GUID kTask = "{01020304-0506-0708-090A-0B0C0D0E0F10}"_guid;
    const TemporaryFolder folder;
    const std::u16string file = fromHostPath(folder.write("my mix.zembo").native());
    const std::u16string quoted = u'"' + file + u'"';
    const std::u16string task = StringFromGUID2(kTask);
    // Where a line has several switches, the rank decides and not the position: a file loses to
    // /Launch but wins over /Sched. The bare path is split at the space in "my mix.zembo", so it
    // is two words and names no file. Names of switches are case-sensitive, hence the empty
    // request for "/launch Audio". A /Sched with three values falls back to a normal launch, but
    // one with four that isn't ours asks for nothing.
    const std::pair<std::u16string, StartRequest> cases[] = {
        {u"", {}},
        {quoted, {.file = file}},
        {file, {}},
        {u"C:\\gone.zembo", {.file = u"C:\\gone.zembo"}},
        {u"--help", {}},
        {quoted + u" /Launch Audio", {.taskName = u"Audio"}},
        {u"/Launch " + task, {.taskId = kTask}},
        {u"/Launch {nonsense}", {}},
        {u"/Launch two words", {}},
        {u"/launch Audio", {}},
        {u"/Sched VoRidIdez 7 1 " + task + u" 0~0", {.scheduleId = 7}},
        {u"Sched VoRidIdez 7 1 " + task + u" 0~0", {.scheduleId = 7}},
        {quoted + u" /Sched VoRidIdez 7 1 " + task, {.file = file}},
        {u"/Sched VoRidIdez 7 1", {}},
        {u"/Sched Other 7 1 " + task, {nothing}},
        {u"/Sched VoRidIdez 7 1 task", {nothing}},
        {u"/Launch Audio /RegTypeLib /UnregTypeLib", {unregisterTypeLibrary}},
        {u"/HomePage shop /UpdateTutorial", {updateTutorial}},
        {u"/HomePage shop", {.linkTag = u"shop"}},
    };
    for (const auto& [line, request] : cases) {
        EXPECT_TRUE(ParseCommandLine(line) == request) << toUtf8(line);
    }
}

TEST(Start, WithoutPluginsHasHomeAndEndsInOrder) {
    RunningLauncher launcher;
    ASSERT_EQ(launcher.tasks().GetCategoryCount(), 1);
    EXPECT_EQ(launcher.tasks().GetCategoryName(0), u"Home");
    EXPECT_EQ(launcher.suite().GetStartTask(), u"Home");
    const HWND frame = launcher.suite().GetMainWindow();
    EXPECT_TRUE(IsWindowVisible(frame));
    EXPECT_TRUE(launcher.suite().miniFrame());

    // A weak pointer doesn't keep the task manager alive, so expired() below shows that the
    // shutdown has let go of the last reference.
    const std::weak_ptr<TaskMgr> tasks = launcher.suite().GetTaskMgr();
    // Held across the shutdown, so that the engine can still be asked for its drives when the
    // suite no longer has it.
    const ComPtr<IEngineQv> engine = launcher.suite().GetEngine();
    launcher.shutDown();
    LONG drives = 0;
    engine->get_DriveCount(&drives);
    EXPECT_EQ(drives, 0);
    EXPECT_FALSE(IsWindow(frame));
    EXPECT_TRUE(tasks.expired());
    EXPECT_FALSE(launcher.suite().GetEngine());
}

// Five sessions with the same task follow each other, and what one leaves unsaved should come back
// in a later one, once. While somebody else holds the ".running" file, the project "theirs" must
// stay where it is, and sessions pass on just their own.
TEST(Start, LeavesUnsavedProjectsToAnotherComputerAtTheSameHome) {
    const GUID id = CoCreateGuid();
    /// What the task has got back. It leaves `change` unsaved, or gives everything up.
    const auto session = [&](std::optional<std::string> change) {
        ScriptedPlugin plugin(R"(
            <buttons/> <categories><audio type="Audio"/></categories>
            <tasks><first string="Burn" category="audio"/></tasks> <cd task="first"/>)");
        TaskScript& cd = plugin[u"cd"] = {.id = id, .project = ""};
        RunningLauncher launcher;
        // The script set the project to an empty string, so any other text here was given back by
        // the launcher during its start.
        const std::string found = cd.project;
        const HWND frame = launcher.suite().fullFrameWindow();
        if (change) {
            launcher.tasks().ActivateTask(id);
            cd.project = *change;
            HubTaskUI& ui = *launcher.tasks().GetTaskUI(id);
            // Without the modified flag, the task would have nothing unsaved to leave behind.
            ui.SetPropertyBool(TPBT_EnableSaveMenu, true);
            ui.SetPropertyBool(TPBT_Modified, true);
            // The session's end, unlike WM_CLOSE below, is used here to leave the change unsaved,
            // with no box to answer.
            SendMessage(frame, WM_ENDSESSION, true);
        } else {
            BoxReader boxes;
            // Arranged beforehand, because SendMessage doesn't return until the window has handled
            // WM_CLOSE, question included.
            boxes.willPress({IDNO});
            SendMessage(frame, WM_CLOSE);
        }
        return found;
    };
    EXPECT_EQ(session("theirs"), "");
    {
        const std::u16string path = joinPath(GetAppDataFolder(), u".running");
        // Plays the other computer: the test holds the file itself and then replaces its text with
        // that of a different machine.
        HeldFile theirs(path);
        ASSERT_EQ(theirs.take(""), HeldFile::Holder::self);
        std::ofstream(toHostPath(path)) << "another machine\n";
        EXPECT_EQ(session("ours"), "");
        EXPECT_EQ(session("ours"), "ours");
    }
    // The holder is gone with the block above, so both leftovers are free. Each session takes one,
    // "theirs" and then "ours", and the last finds none.
    EXPECT_EQ(session(std::nullopt), "theirs");
    EXPECT_EQ(session(std::nullopt), "ours");
    EXPECT_EQ(session(std::nullopt), "");
}

TEST(Start, SetsTheEngineUpByThePreferences) {
    // The setting has to be there before the engine is set up, hence the hook instead of a write
    // afterwards.
    const RunningLauncher launcher(
        {.beforeStart = [] { writeSetting(setting::kEngineDriver, u"IMAPI2"); }});
    EXPECT_EQ(launcher.config().GetEngineDriver(), PDT_IMAPI2);
    // The log names the driver that the engine really has.
    EXPECT_THAT(toUtf8(launcher.log()),
                HasSubstr("Engine started with driver: SPTI.  Now loading plug-ins..."));
    EXPECT_EQ(readSetting(setting::kGNUsername).size(), 38u);
    BSTR name;
    VARIANT_BOOL cancelsAutoPlay = VARIANT_FALSE;
    launcher.suite().GetEngine()->get_AppName(&name);
    launcher.suite().GetEngine()->get_EnableCancelAutoPlay(&cancelsAutoPlay);
    EXPECT_EQ(std::u16string_view(name), u"Mavelin");
    EXPECT_TRUE(cancelsAutoPlay);
}

TEST(Start, TellsOnceOfAMissingPluginAndADamagedSchedule) {
    const std::filesystem::path schedules =
        toHostPath(SHGetFolderPath(CSIDL_APPDATA) + u"\\Tovan\\Tasks");
    const TemporaryFolder files;
    files.write(schedules / "VoRidIdez 0 1 {task} 0~0.job", "Job1 cut short");
    RunningLauncher launcher({.plugins = {{{}, u"Gone.Plugin"}}});
    // Gives the notice time to come up; it isn't shown within the start itself.
    launcher.desktop.passTime(1);
    const HWND notice = GetActiveWindow();
    std::string told;
    // The notice's text is spread over its child windows, so they are joined before the search.
    for (HWND part = GetFirstChild(notice); part; part = GetNextSibling(part))
        told += toUtf8(GetWindowText(part));
    EXPECT_THAT(told, AllOf(HasSubstr("could not be loaded (Gone.Plugin)"),
                            HasSubstr("could not read a saved schedule")));
    keepPicture(launcher.desktop.picture(), "start_warnings");
    launcher.desktop.tap(VK_RETURN);
    EXPECT_FALSE(IsWindowVisible(notice) || launcher.suite().IsMainWindowDisabled());

    // The start has already taken the warnings. The missing plug-in is now remembered in the
    // settings, and the damaged schedule has been renamed from .job to .damaged with its content
    // kept.
    EXPECT_EQ(takeStartWarnings(), u"");
    EXPECT_EQ(files.read(schedules / "VoRidIdez 0 1 {task} 0~0.damaged"), "Job1 cut short");
}

TEST(WebLinks, CarryNothingButTheirOwnParameters) {
    const RunningLauncher launcher({.commandLine = u"/HomePage a&b=c"});
    EXPECT_EQ(BuildRedirectURL(u"Main"), GetProgramFolder() + u"Html\\ENU\\welcome_offline.htm");
    // The tag "a&b=c" arrives as "a%26b%3Dc" and stays one value; unescaped, it would add a
    // parameter "b" to the link.
    EXPECT_THAT(toUtf8(BuildRedirectURL(u"Media Guide")),
                HasSubstr("/links.aspx?PROD=25&LANG=ENU&type=Media%20Guide&EXTEND1=Mavelin"
                          "&TLA=a%26b%3Dc&sysl="));
}

TEST(Splash, ShowsItsPictureWhileTheStartIsBusy) {
    const MemoryDesktop desktop;
    // Taken before the splash exists, as the background to compare with.
    const Bitmap empty = desktop.picture();
    SplashDlg splash(GetProgramFolder());
    splash.Start();
    const HWND window = splash.hwnd();
    ASSERT_TRUE(IsWindowVisible(window));
    EXPECT_EQ(FindWindow(SplashDlg::kWindowClass), window);
    const auto shows = [&] {
        const Bitmap screen = desktop.picture();
        return !std::ranges::equal(screen.row(512), empty.row(512));
    };
    // Start returns when the window is visible, but it is painted later by the splash's own
    // thread, so the picture needs waiting for.
    EXPECT_TRUE(waitUntil(shows));
    keepPicture(desktop.picture(), "splash");
    splash.Close();
    // A second call finds no joinable thread and does nothing.
    splash.Close();
    EXPECT_FALSE(IsWindow(window));

    // Neither picture exists in this folder; the window must show all the same, in its fixed size.
    SplashDlg withoutPicture(u"C:\\nowhere");
    withoutPicture.Start();
    EXPECT_TRUE(IsWindowVisible(withoutPicture.hwnd()));
}

TEST(Tracker, TellsOfEveryProgramThatEndsAndOfNoOther) {
    const TemporaryFolder folder;
    // The script runs until a file "end" appears. It also stops when wait.sh itself is gone, so it
    // doesn't outlive the folder if the test fails early.
    folder.write("wait.sh", "while [ ! -e end ] && [ -e wait.sh ]; do sleep 0.01; done");
    const auto start = [&](const char16_t* arguments) {
        return CreateProcess(u"C:\\bin\\sh", arguments, folder.path(u""));
    };
    int ended = 0;
    // The tracker's timer fires through this thread's messages, so waiting has to pump them.
    const auto comesTo = [&](int count) {
        return waitUntil([&] { return MessageLoop::pump(0) && ended == count; });
    };
    CSpawnedApplicationTracker tracker([&] { ++ended; });
    const Process lasting = start(u"wait.sh");
    // The lasting process is added twice but must count once. The two short ones end first and
    // make 2, and the lasting one makes 3 after "end" is written.
    for (const Process& process : {lasting, lasting, start(u"-c true"), start(u"-c true")})
        tracker.Add(process);
    EXPECT_TRUE(comesTo(2));
    EXPECT_FALSE(lasting.exitCode());
    folder.write("end");
    EXPECT_TRUE(comesTo(3));
    // The list has run empty and polling has stopped; a new process must set it going again.
    tracker.Add(start(u"-c true"));
    EXPECT_TRUE(comesTo(4));
}

TEST(TutorialUpdate, ListsOnlyWhatIsInstalled) {
    const TemporaryFolder folder;
    const std::u16string path = folder.path(u"");
    folder.write("here.js");
    folder.write("Tutorial_intro.htm", "old");
    folder.write(
        "Tutorial_intro_notgenerated.htm",
        "<script language=\"x\" src=\"gone.js\">\n[Begin Script Include]\n"
        "<script language=\"x\" src=\"gone.js\">\n<script language=\"x\" src=\"here.js\">\n"
        "<script language=\"x\">\n[End Script Include]\n");
    // The script's template is still missing, and the old page must then stay untouched.
    EXPECT_FALSE(UpdateTutorial(path));
    EXPECT_EQ(folder.read("Tutorial_intro.htm"), "old");

    folder.write("tutorial_notgenerated.js",
                 "// [topic array]\r\nfirst \"gone\"\r\nmyArray[0] = \"gone\"\r\n"
                 "myArray[1] = \"here.js\"\r\n// [end topic array]\r\nlast \"gone\"");
    EXPECT_TRUE(UpdateTutorial(path));
    // Between the markers, the entry for the missing file goes and "here.js" moves up from index 1
    // to 0. Lines outside them stay, even those that name "gone".
    EXPECT_EQ(folder.read("tutorial.js"),
              "// [topic array]\r\nfirst \"gone\"\r\n    myArray[0] = \"here.js\"\r\n"
              "// [end topic array]\r\nlast \"gone\"\r\n");
    EXPECT_EQ(folder.read("Tutorial_intro.htm"),
              "<script language=\"x\" src=\"gone.js\">\r\n[Begin Script Include]\r\n"
              "<script language=\"x\" src=\"here.js\">\r\n<script language=\"x\">\r\n"
              "[End Script Include]\r\n");

    std::filesystem::remove(folder.host() / "tutorial.js");
    // A folder of that name now stands where the file should go, so writing fails.
    folder.write("tutorial.js/in the way");
    EXPECT_FALSE(UpdateTutorial(path));
}

TEST(TutorialUpdate, KeepsEveryTutorialOfThisProductInEachLanguage) {
    // The update writes into the folder it is given, so it gets a copy of the installed one.
    const std::filesystem::path installed = toHostPath(Config::GetSharedTutorialFolder());
    const TemporaryFolder folder;
    std::filesystem::copy(installed, folder.host() / "all",
                          std::filesystem::copy_options::recursive);
    EXPECT_TRUE(updateAllTutorials(folder.path(u"all")));
    for (const std::string language : {"all/", "all/DEU/"}) {
        const std::string titles = folder.read(language + "titles.js");
        std::istringstream lines(folder.read(language + "tutorial_notgenerated.js"));
        int count = 0;
        for (std::string line; std::getline(lines, line);) {
            // Passes over lines that assign no array entry. For myArray[0] = "here.js", the whole
            // line must be in tutorial.js, index included, and "here.js" with its quotes and a
            // colon in titles.js.
            if (line.find("] = \"") == line.npos) continue;
            EXPECT_THAT(folder.read(language + "tutorial.js"), HasSubstr(line));
            EXPECT_THAT(titles, HasSubstr(line.substr(line.find('"')) + ": "));
            ++count;
        }
        // Without any entry the loop would have checked nothing and still passed.
        EXPECT_GT(count, 0);
    }
}

}  // namespace
}  // namespace tovan::launcher
