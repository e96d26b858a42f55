/*
 * Drives the suite as a user would, through its tasks, options, dialogs and small window, and
 * checks at the stops on the way that no text is cut off. Outside the bare dialogs it also demands
 * that the texts do not contradict each other. A Look sets language, screen and scale, and the
 * constructor builds the scene and its sample files from it before a test begins. Most tests then
 * select a task, fill it in with choose() or a drop, and let run() carry it through to its result.
 */
#include <gmock/gmock.h>

#include "launcher/controls/static_text.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/outcome_text.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/mini/mini_frame.h"
#include "launcher/frames/mini/mini_view.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/testing/contradictions.h"
#include "launcher/testing/cut_texts.h"
#include "outside/recorder/testing/programs.h"
#include "platform/controls/tree_view.h"
#include "platform/dialogs/dialog.h"
#include "platform/resources/resources.h"
#include "platform/shell/drag_drop.h"
#include "platform/system/installed_files.h"
#include "platform/window/input.h"
#include "plugins/archive/backup/schedules/schedule_naming.h"
#include "plugins/archive/ferrow_lib.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/copy/caddeck_lib.h"
#include "plugins/framework/file_account.h"
#include "plugins/testing/plugin_scene.h"

/// Goes through the pages of the suite, in every language. With TEST_PICTURES it leaves a picture
/// of each there, and does the same on larger screens.
namespace tovan {
namespace {

using recorder::outputOf;

// Also the limit in SetUp(): looks on wider screens are skipped unless TEST_PICTURES is set.
constexpr SIZE kSmallest{900, 600};
// A long name with spaces and a comma, to strain the labels that show it. The file holds a single
// byte, so nothing in it tells what kind of image it is.
constexpr const char* kUnknown = "Second summer by the sea, with all songs and the film.iso";

struct Look {
    std::string language;
    SIZE screen;
    double scale = 1;
};

// Serves as test name and as beginning of the picture names, for example ENU_1366x768_scaled.
// GoogleTest accepts only letters, digits and underscores here, and no name twice. The scale
// itself is not in the name, so two scales other than 1 for the same language and screen would
// clash.
std::string nameOf(const Look& look) {
    return look.language + '_' + std::to_string(look.screen.cx) + 'x' +
           std::to_string(look.screen.cy) + (look.scale == 1 ? "" : "_scaled");
}

// GoogleTest finds this by its name and prints it in place of the raw bytes of the parameter.
void PrintTo(const Look& look, std::ostream* out) {
    *out << nameOf(look);
}

struct BackupsInstalled {
    BackupsInstalled() { EXPECT_TRUE(registerLibrary(u"Quillet.dll")); }
};

// Bases are built in the order they are listed, so BackupsInstalled has registered its library
// before PluginScene starts the suite. Keep it first.
class Tour : BackupsInstalled,
             public plugin::PluginScene,
             public testing::WithParamInterface<Look> {
  protected:
    Tour()
        : PluginScene({.plugin = kBrantor,
                       .language = fromUtf8(GetParam().language),
                       .others = {{u"Copy\\Caddeck.dll", u"Caddeck.Plugin"},
                                  {u"Archive\\Ferrow.dll", u"Ferrow.Plugin"}},
                       .screen = GetParam().screen,
                       .scale = GetParam().scale}) {
        MoveWindow(frame(), {0, 0, GetParam().screen.cx, GetParam().screen.cy});
        // 700 sectors of 2352 bytes, raw CD audio. At 75 sectors a second the second track, at
        // 00:05:00, begins at sector 375, which leaves 375 sectors for the first and 325 for the
        // second.
        files.write("audio.bin", std::string(700 * 2352, 'x'));
        files.write("Summer.cue",
                    "TITLE \"Second summer\"\nPERFORMER \"Ida Vale\"\nFILE \"audio.bin\" BINARY\n"
                    "  TRACK 01 AUDIO\n    TITLE \"Open road\"\n    INDEX 01 00:00:00\n"
                    "  TRACK 02 AUDIO\n    TITLE \"Paper moon\"\n    INDEX 01 00:05:00\n");
        // The sheet names a file that is never written, which makes it the damaged one.
        files.write("Damaged.cue", "FILE \"gone.bin\" BINARY\n");
        files.write(kUnknown, "x");
    }

    void SetUp() override {
        if (GetParam().screen.cx > kSmallest.cx && !std::getenv("TEST_PICTURES"))
            GTEST_SKIP() << "only worth a look";
    }

    void photograph(const std::string& what, HWND window = {}) {
        // The window only limits the search for cut texts, while contradictions() takes none.
        photographLayout(what, window);
        EXPECT_THAT(launcher::contradictions(), testing::IsEmpty()) << what;
    }
    /// Whatever it says.
    void photographLayout(const std::string& what, HWND window) {
        // Without a window the search for cut texts covers the whole frame.
        keep(nameOf(GetParam()) + '_' + what, window);
        EXPECT_THAT(launcher::cutTexts(window ? window : frame()), testing::IsEmpty()) << what;
    }
    std::u16string path(const std::string& name) const {
        return fromHostPath((files.host() / name).native());
    }
    void choose(std::u16string_view button, const std::string& file) {
        // The status is read before the click, as a change in it is the only sign that the file
        // has arrived. A file that leaves the status as it was would fail here, so successive
        // choices on one page must differ in what they say.
        const std::string before = text(u"actionStatus.stxt");
        // The answer has to be ready before the click that asks for it.
        willChoose(path(file));
        click(button);
        boxes.take();
        // The engine hears of it by its poll.
        EXPECT_TRUE(comesTo([&] { return text(u"actionStatus.stxt") != before; })) << before;
        settle();
    }
    // Needs a selected task that is already filled in. Leaves the page as it is after Done, which
    // gets a picture too.
    void run(const std::string& task) {
        go();
        EXPECT_EQ(finish(), DLG_Complete) << paneText();
        expectRoomInSmallWindow(fromUtf8(paneText()));
        photograph(task + "-complete");
        send(CT_Complete_Done);
        settle();
        photograph(task + "-after");
    }

    /// For the headline of a result.
    void expectRoomInSmallWindow(std::u16string_view result) {
        // The small window's label does the measuring even while the large window is in use, so
        // each result is tried against the narrow space as well. It passes if the headline,
        // wrapped to that label, is no taller than two lines.
        const auto& headline =
            *launcher.suite().miniFrame()->view().child<launcher::TovanStaticText>(
                u"miniCompleteText.stxt");
        const std::u16string text = launcher::outcomeText(result).headline;
        EXPECT_LE(headline.heightFor(text), headline.heightFor(u"Two\nlines")) << toUtf8(text);
    }

    const TemporaryFolder files;
};

TEST_P(Tour, OfTheTasks) {
    photograph("home");
    // The list comes from the task manager, so a new task is toured without a change here.
    for (const auto& category : launcher.tasks().categories()) {
        for (const launcher::TaskElement* task : category.tasks) {
            select(task->guid);
            photograph("task-" + toUtf8(task->windowName));
        }
    }
}

TEST_P(Tour, OfCopiesAndImages) {
    select(caddeck::kExactCopyClass);
    choose(u"exactcopy.source.eject.button", "Summer.cue");
    photograph("copy-chosen");
    run("copy");
    select(caddeck::kSaveImageClass);
    choose(u"saveimagejob.eject.btn", "Summer.cue");
    photograph("save-chosen");
    select(caddeck::kBurnImageClass);
    // Damaged, good and unknown follow each other on the same page, so each choice must also clear
    // away what the last one said.
    choose(u"burnimagejob.browse.button", "Damaged.cue");
    photograph("record-damaged");
    choose(u"burnimagejob.browse.button", "Summer.cue");
    photograph("record-chosen");
    choose(u"burnimagejob.browse.button", kUnknown);
    photograph("record-unknown");
}

TEST_P(Tour, OfMusic) {
    std::vector<std::u16string> songs;
    for (const char* title : {"Open road", "Paper moon", "Low tide"}) {
        // Writing the file first yields its path, and -y lets ffmpeg replace it with five seconds
        // of tone. The title stands in single quotes in the command, so it must not contain one.
        const std::string song = files.write(title + std::string(".flac"));
        outputOf("ffmpeg -v error -y -f lavfi -i sine=d=5 -metadata title='" + std::string(title) +
                 "' -metadata artist='Ida Vale' '" + song + "'");
        songs.push_back(fromHostPath(song));
    }
    for (const auto& [task, list, name] :
         {std::tuple(brantor::kAudioCDTaskClass, u"audioCDTask.listbox", "audio-cd"),
          std::tuple(brantor::kJukeboxCDTaskClass, u"jukeboxCDTask.listbox", "jukebox")}) {
        select(task);
        const RECT place = GetWindowRect(control(list));
        const POINT below{place.left + 100, place.bottom - 30};
        {
            // The block ends the drag before finish() is called.
            Drag drag(makeDataObject({}, songs), DROPEFFECT_COPY);
            drag.move(below, 0);
            drag.drop(below, 0);
        }
        finish();
        photograph(name + std::string("-tracks"));
        run(name);
    }
    select(brantor::kConvertTaskClass);
    choose(u"convertTask.source.eject.button", "Summer.cue");
    photograph("convert-chosen");
    run("convert");
}

TEST_P(Tour, OfBackups) {
    select(ferrow::kArchiveTaskClass);
    click(u"archiveTask.extensions.radio");
    photograph("backup-kinds");
    click(u"scheduler.expand.btn");
    // Hides the member of the same name within this test. Home goes to the first entry before the
    // steps down, so the result does not depend on the entry chosen before: 2 always means the
    // third. The keys go to whatever has the focus, hence SetFocus() first.
    const auto choose = [&](int often) {
        SetFocus(control(u"scheduler.option.combo"));
        launcher.desktop.tap(VK_HOME);
        for (int step = 0; step < often; ++step) launcher.desktop.tap(VK_DOWN);
        photograph("backup-schedule-" + std::to_string(often));
    };
    for (int often = 0; often < 4; ++often) choose(often);
    click(u"archiveTask.allFiles.radio");
    for (int often = 0; often < 4; ++often) {
        choose(often);
        // Set up before the click that opens the naming dialog. IDOK is posted, not sent, so this
        // handler returns before the dialog acts on it. The number as name keeps the four
        // schedules apart.
        boxes.will([&](HWND naming) {
            SetDlgItemText(naming, ferrow::ScheduleNameDialog::kName, format(u"%d", often));
            PostMessage(naming, WM_COMMAND, IDOK);
        });
        click(u"archiveTask.save.button");
        settle();
        photograph("backup-saved-" + std::to_string(often));
    }
    click(u"archiveTask.newProject.button");
    willChoose(fromHostPath(files.host().native()));
    click(u"archiveTask.browse.button");
    // Every few minutes needs a folder.
    choose(0);
    run("backup");
}

TEST_P(Tour, OfTheOptions) {
    constexpr int kTree = 100;
    boxes.will([&](HWND options) {
        // The walk is put off until the handler has returned, so the window is captured by value.
        launcher.desktop.then([this, options] {
            const TreeView tree(GetDlgItem(options, kTree));
            SetFocus(tree);
            launcher.desktop.tap(VK_HOME);
            // Ends when Down no longer moves the selection. With five rows it takes pictures 0 to
            // 4, and the fifth Down changes nothing. The limit of 20 only guards against a tree
            // that never stops.
            for (int row = 0; row < 20; ++row) {
                photograph("options-" + std::to_string(row), options);
                const auto before = tree.selection();
                launcher.desktop.tap(VK_DOWN);
                if (tree.selection() == before) break;
            }
            // Closes the dialog, so that the click below can return.
            launcher.desktop.tap(VK_ESCAPE);
        });
    });
    click(u"options.btn");
}

/// As they are before anything is filled in.
TEST_P(Tour, OfAllDialogs) {
    boxes.look = [] {};
    for (const char16_t* const folder : {u"", u"Audio\\", u"Copy\\", u"Archive\\"}) {
        // Gives for example Audio\MainrDEU.dll. GetModuleHandle() finds only what is already
        // loaded, which is why the constructor names the copy and archive plug-ins besides the
        // audio one.
        const std::u16string name = u"Mainr" + fromUtf8(GetParam().language) + u".dll";
        const HMODULE library = GetModuleHandle(folder + name);
        ASSERT_TRUE(library) << toUtf8(folder);
        // The counter must be wider than 16 bits: a WORD would wrap from 0xFFFF to 0 and never end
        // the loop.
        for (UINT id = 1; id <= 0xFFFF; ++id) {
            if (!findDialog(library, id)) continue;
            CDialogImpl dialog(library, id);
            // Nobody closes it.
            boxes.will([](HWND) {});
            ShowWindow(dialog.create(frame()), Show::normal);
            MessageLoop::pump(0);
            // A dialog that did not come up would have no cut texts either and pass unnoticed.
            ASSERT_TRUE(IsWindowVisible(GetFirstChild(dialog)));
            photographLayout("dialog-" + std::to_string(id), dialog);
            DestroyWindow(dialog);
        }
    }
}

TEST_P(Tour, OfTheSmallWindow) {
    SendMessage(frame(), WM_COMMAND, launcher::menu::kMiniMode);
    settle();
    const launcher::MiniFrame& mini = *launcher.suite().miniFrame();
    for (const GUID& task : {brantor::kAudioCDTaskClass, caddeck::kExactCopyClass}) {
        launcher.tasks().ActivateMiniTask(task);
        settle();
        photograph(task == caddeck::kExactCopyClass ? "mini-copy" : "mini-audio-cd", mini);
    }

    // The loop above ended on the copy task, and the results below belong to the audio one.
    launcher.tasks().ActivateMiniTask(brantor::kAudioCDTaskClass);
    const plugin::TaskHost host = taskHost(u"AudioCDTask");
    plugin::FileAccount account;
    const auto tell = [&](const std::string& name) {
        const std::u16string result =
            account.text(host, host.skinText(u"audioTask.message.leftOut.rest.estr"));
        // Measured before the path is added to the text for the pane.
        expectRoomInSmallWindow(result);
        launcher::HubCompletePane& pane = ui().completePane();
        pane.put_Flags(CFT_ShowDone | CFT_Incomplete);
        pane.put_Text(result + u"\n~/Documents/Disc Images/Early anger.cue");
        // As at the end of a run.
        ui().SetPropertyBool(TPBT_Running, true);
        pane.Show(true);
        ui().SetPropertyBool(TPBT_Running, false);
        settle();
        photograph("mini-" + name, mini);
        pane.Show(false);
    };
    // The account gathers what it is told, so the first result speaks of one file and the second
    // of two, which tries both the singular and the plural.
    account.leaveOut(path("Early anger.flac"), u"?");
    tell("one-left-out");
    account.leaveOut(path("Paper moon.flac"), u"?");
    tell("left-out");
    // Starts afresh, or the files left out would be mentioned along with the changed ones.
    account = {};
    account.distrust(path("Early anger.flac"), u"?");
    tell("one-changed");
    account.distrust(path("Paper moon.flac"), u"?");
    tell("changed");
}

// The empty prefix gives names such as Tour.OfMusic/ENU_900x600. Of the eight looks, the first two
// run without TEST_PICTURES.
INSTANTIATE_TEST_SUITE_P(, Tour,
                         testing::Values(Look{"ENU", kSmallest}, Look{"DEU", kSmallest},
                                         Look{"ENU", {1366, 768}}, Look{"DEU", {1366, 768}},
                                         Look{"ENU", {1920, 1080}}, Look{"DEU", {1920, 1080}},
                                         Look{"ENU", {1366, 768}, 2}, Look{"DEU", {1366, 768}, 2}),
                         [](const auto& test) { return nameOf(test.param); });

}  // namespace
}  // namespace tovan
