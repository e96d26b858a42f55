/*
 * Runs the copy plug-in inside a launcher scene and checks what a user or another program would
 * notice: its answers to COM calls, its stored options, the Launch function and the opening of an
 * image file. Tests of the option page go through editOptions, which opens the dialog, finds the
 * page, runs the given steps and presses the closing button. It leaves the window handles in
 * options and page, which item and isChecked then use, so those belong inside the steps.
 */
#include <span>

#include "launcher/core/plugins/plugin.h"
#include "launcher/hubapi/hub_app.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "platform/com/activation.h"
#include "platform/controls/tree_view.h"
#include "platform/formats/scrambling.h"
#include "platform/system/host_folders.h"
#include "platform/system/registry.h"
#include "plugins/copy/options/copy_page.h"
#include "plugins/copy/settings.h"
#include "plugins/copy/testing/disc_scene.h"
#include "plugins/framework/launcher_program.h"

namespace tovan::caddeck {
namespace {

using enum CopyOptionPage::Control;

/// A copy of the plug-in with another product configuration.
struct FullEdition {
    FullEdition() {
        std::filesystem::copy(programFolder() / "Copy", copy.host(),
                              std::filesystem::copy_options::recursive);
        std::string items =
            "[All]\r\nShowSpanOptions=1\r\nToggleFWWithVerify=1\r\nCopyVerify=1\r\n";
        // The configuration file is kept scrambled, so the plain text is scrambled in place before
        // it is written into the copied folder.
        scramble(std::as_writable_bytes(std::span(items)), Scrambling::apply);
        copy.write("pconfig.dcf", items);
    }
    const TemporaryFolder copy;
};

class CopyPlugin : public plugin::PluginScene {
  protected:
    explicit CopyPlugin(Plugin plugin = kCaddeck, std::u16string language = u"ENU")
        : PluginScene({.plugin = plugin, .task = kExactCopyClass, .language = language}) {}

    // The launcher's options
    static constexpr int kTree = 100;
    static constexpr int kRestore = 102;

    // The handler has to be in place before the click at the end, because that click opens the
    // dialog. The steps run while the page is open, and button then decides between storing and
    // discarding.
    void editOptions(const std::function<void()>& steps, int button) {
        boxes.will([&](HWND dialog) {
            launcher.desktop.then([&, dialog] {
                options = dialog;
                const TreeView tree(GetDlgItem(dialog, kTree));
                SetFocus(tree);
                // Walks down the tree from its first row until the selected page has the kStaged
                // control, giving up after 20 rows. On a second call the old page's window is
                // gone, so the search starts again.
                for (int row = 0; row < 20 && !GetDlgItem(page, kStaged); ++row) {
                    launcher.desktop.tap(row == 0 ? VK_HOME : VK_DOWN);
                    page = HWND::from(tree.itemParam(tree.selection()));
                }
                steps();
                click(GetDlgItem(dialog, button));
            });
        });
        click(u"options.btn");
    }
    HWND item(int id) const { return GetDlgItem(page, id); }
    bool isChecked(int id) const { return IsDlgButtonChecked(page, id); }

    HWND options;
    HWND page;
};

TEST_F(CopyPlugin, AnswersTheLauncher) {
    ComPtr<IPluginApp> app;
    CheckError(CoCreateInstance(kPluginClass, &app));
    // Borrows the hub of the plug-in that the launcher has loaded and hands it over before
    // InitInstance, which works through the host.
    app->SetHubApp(launcher.tasks().plugins().FindByTask(kExactCopyClass)->GetHubApp());
    VARIANT_BOOL started = true;
    // An unknown language is no failed call: the result is S_OK and the refusal shows in the flag,
    // which therefore starts as true. The same object can still be started with u"ENU" afterwards.
    EXPECT_EQ(app->InitInstance(u"XYZ", &started), S_OK);
    EXPECT_FALSE(started);
    app->InitInstance(u"ENU", &started);
    EXPECT_TRUE(started);

    GUID task;
    EXPECT_EQ(app->GetTaskID(u"ExactCopyInData", &task), S_OK);
    EXPECT_EQ(task, kExactCopyInDataTask);
    ComPtr<IUnknown> window;
    EXPECT_EQ(app->SetupWindow(u"exactcopyindata", &window), S_OK);
    EXPECT_TRUE(window.query<IExactCopy>());
}

TEST_F(CopyPlugin, StoresItsOptionsOnlyWithOk) {
    // The box for this setting is hidden, so the 1 expected at the end shows that pressing OK does
    // not lose a value the user cannot see.
    store(u"RawCopy", 1);
    editOptions(
        [&] {
            keep("copy-options", options);
            EXPECT_TRUE(isChecked(kVerify));
            EXPECT_FALSE(IsWindowVisible(item(kRaw)) || IsWindowVisible(item(kLanguage)));
            click(item(kVerify));
            click(item(kStaged));
        },
        IDOK);
    EXPECT_EQ(boxes.take().size(), 1u);
    editOptions(
        [&] {
            // Restoring checks verify and clears staged, but Cancel follows. The stored values
            // must remain 0 and 1, as the first round left them.
            click(GetDlgItem(options, kRestore));
            EXPECT_TRUE(isChecked(kVerify) && !isChecked(kStaged));
        },
        IDCANCEL);
    EXPECT_EQ(storedNumber(u"VerifyData"), 0);
    EXPECT_EQ(storedNumber(u"StagedCopy"), 1);
    EXPECT_EQ(storedNumber(u"RawCopy"), 1);
}

TEST_F(CopyPlugin, StartsTheInstalledLauncherForOthers) {
    const auto programs = RegistryKey::create(
        Hive::localMachine, uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths)");
    // Stands in for the launcher. Started with "copy", the script creates a file named like itself
    // with "-copy" added, which proves both the start and the argument.
    const std::string program = launcher.folder.write("launcher", "#!/bin/sh\ntouch \"$0-$1\"\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    ASSERT_TRUE(
        RegistryKey::create(Hive::localMachine,
                            uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths\Mavelin33.exe)")
            .set(u"", fromHostPath(program)));
    const HMODULE library = LoadLibrary(kCaddeck.file);
    entry<void(HWND, HMODULE, const char*, int)>(library, "Launch")({}, {}, "copy", 1);
    FreeLibrary(library);
    EXPECT_TRUE(comesTo([&] { return std::filesystem::exists(program + "-copy"); }));
    // Now the entry holds a bare name instead of a full path, and the lookup is expected to place
    // it in the program folder.
    ASSERT_TRUE(programs.create(u"Mavelin33.exe").set(u"", u"Mavelin"));
    EXPECT_EQ(toHostPath(plugin::GetHubProgramPath(u"Mavelin33.exe")), programFolder() / "Mavelin");
    programs.deleteTree(u"Mavelin33.exe");
}

// The order of the members matters: image is initialised by writing into downloads, so the folder
// must be declared first.
struct Download {
    const TemporaryFolder downloads;
    const std::u16string image = fromHostPath(downloads.write("album.cue", "x").native());
};

// Download is the first base, so the image exists before the scene puts its path on the command
// line. The quotes keep a path with spaces in one piece.
struct OpenedImage : Download, plugin::PluginScene {
    OpenedImage() : PluginScene({.plugin = kCaddeck, .commandLine = u'"' + image + u'"'}) {}
};

TEST_F(OpenedImage, LeadsToItsTask) {
    settle();
    EXPECT_EQ(launcher.tasks().GetCurrentTaskElement()->guid, kBurnImageClass);
    const ComboBox images(control(u"burnimagejob.images.combobox"));
    EXPECT_THAT(toUtf8(images.text(images.selected()).value_or(u"")), HasSubstr("album.cue"));
    // The file holds just "x", yet leading the user to the burn task must not bring up a message.
    EXPECT_THAT(boxes.take(), IsEmpty());
}

// FullEdition has to be the first base, because the path of its copied library is an argument for
// CopyPlugin.
struct FullGermanPlugin : private FullEdition, CopyPlugin {
    FullGermanPlugin() : CopyPlugin({copy.path(u"Caddeck.dll"), kCaddeck.progId}, u"DEU") {}

    std::string language() const {
        const ComboBox box(item(kLanguage));
        return toUtf8(box.text(box.selected()).value_or(u""));
    }
};

TEST_F(FullGermanPlugin, OffersTheMainTitleAndAsksBeforeBluRayGoesUnverified) {
    editOptions(
        [&] {
            keep("copy-options-de", options);
            // No language has been stored yet, so the list shows the default for u"DEU".
            EXPECT_EQ(language(), "Deutsch");
            ComboBox(item(kLanguage)).select(2);
            // The answer is arranged before the click, since the question appears during it.
            boxes.willPress({IDNO});
            click(item(kVerify));
            EXPECT_TRUE(isChecked(kVerify));
        },
        IDOK);
    editOptions(
        [&] {
            // Row 2, chosen in the first round, was stored as u"fr" and is found again.
            EXPECT_EQ(language(), "Französisch");
            click(item(kSpanMainTitle));
            EXPECT_FALSE(IsWindowEnabled(item(kLanguage)));
        },
        IDOK);
    EXPECT_EQ(storedNumber(u"SpanMainTitle"), 1);
    // The second OK was pressed with the title spanning, so save left the language as it was.
    EXPECT_EQ(taskHost(kExactCopyWindow).get(setting::kMainTitleLanguage), u"fr");
}

}  // namespace
}  // namespace tovan::caddeck
