/*
 * Tests copy scripts at three levels: chosen in the plug-in and run with a whole copy, run by a
 * CopyScriptRunner alone, and through the application object that scripts call. A test of the
 * first kind chooses a script, prepares an answer for the progress dialog, then copies and looks
 * at what the dialogs have said. The answer has to be prepared before the run, because the dialog
 * opens while the script is running.
 */
#include "platform/base/path_text.h"
#include "platform/com/activation.h"
#include "platform/shell/special_folders.h"
#include "platform/system/registry.h"
#include "platform/testing/wait_until.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/copy/script/caddeck_app.h"
#include "plugins/copy/script/copy_script_runner.h"
#include "plugins/copy/testing/disc_scene.h"

namespace tovan::caddeck {
namespace {

class Script : public DiscScene {
  protected:
    Script() : DiscScene({.plugin = kCaddeck, .task = kExactCopyClass}) {}

    /// For buttons that are hidden.
    void order(int id) {
        SendMessage(GetParent(control(u"exactcopy.script.button")), WM_COMMAND, id);
    }
    void chooseScript(const std::string& text) {
        files.write("before.vbs", text);
        willChoose(path("before.vbs"));
        order(command::kChooseScript);
        // Drops what was said while choosing, so that copies() returns only the messages of its
        // own run.
        boxes.take();
    }
    void willWait() {
        // OK leaves the script running to its end, where IDCANCEL would end it with E_ABORT.
        boxes.will([](HWND box) { PostMessage(box, WM_COMMAND, IDOK); });
    }
    /// What the dialogs have said meanwhile.
    std::vector<std::string> copies() {
        // An earlier copy has left its own image in the drive, so the original goes in anew for
        // each run.
        insert(simulated, "data.iso");
        EXPECT_EQ(run(), DLG_Complete) << paneText();
        expectSame(imageIn(simulated), "data.iso");
        send(CT_Complete_Done);
        expectAllFree({simulated});
        return boxes.take();
    }
    /// The result, and the source path afterwards.
    std::pair<HRESULT, std::string> runAlone(const std::string& text) {
        files.write("alone.vbs", text);
        CopyScriptRunner runner(path("alone.vbs"), u"D:\\");
        const HMODULE library =
            LoadLibrary(joinPath(SHGetFolderPath(CSIDL_SYSTEM), u"Copy\\MainrENU.dll"));
        runner.Run(library, frame());
        FreeLibrary(library);
        return {runner.result(), toUtf8(runner.sourcePath())};
    }
    static ComPtr<ICaddeckApp> makeApp() {
        GUID id;
        ComPtr<ICaddeckApp> app;
        CheckError(CLSIDFromProgID(u"Caddeck.CaddeckApp", &id));
        CheckError(CoCreateInstance(id, &app));
        return app;
    }
};

TEST_F(Script, RunsBeforeTheCopyUntilANewProjectBegins) {
    files.write("note.sh", "sleep 0.3; echo \"$1\" >> " + host("noted"));
    // The loop holds the script until the program has ended, so the note is complete when it is
    // read; for a drive D it says D:True.
    chooseScript("Dim h\nCaddeckApp.LaunchProgram \"sh\", \"" + host("note.sh") +
                 " \" & Left(sourcepath, 2) & SourceIsDVDMovie, h\n"
                 "Do While IsProgramRunning(h, False): Loop");
    EXPECT_THAT(text(u"exactcopy.script.text"), HasSubstr("before.vbs"));
    willWait();
    EXPECT_THAT(copies(), ElementsAre(HasSubstr("script is running")));
    EXPECT_EQ(files.read("noted"), toUtf8(pathOf(simulated).substr(0, 2)) + "True\n");
    EXPECT_FALSE(IsWindowVisible(control(u"exactcopy.script.button")));

    order(command::kNewProject);
    EXPECT_THAT(copies(), IsEmpty());
}

TEST_F(Script, CopyGoesOnAfterAScriptThatIsCancelledFaultyOrGone) {
    chooseScript("Do: Loop");
    boxes.will([&](HWND box) {
        settle();
        keep("script-running", box);
        PostMessage(box, WM_COMMAND, IDCANCEL);
    });
    // The one message is the progress dialog: cancelling is not reported as a fault.
    EXPECT_EQ(copies().size(), 1u);

    chooseScript("x = 1\nNonsense x");
    willWait();
    EXPECT_THAT(copies(),
                ElementsAre(testing::_,
                            HasSubstr("“before.vbs” has an error in line 2 (Sub or Function not "
                                      "defined: nonsense)")));

    std::filesystem::remove(host("before.vbs"));
    willWait();
    EXPECT_THAT(copies(), ElementsAre(testing::_, HasSubstr("could not be read")));
}

TEST_F(Script, OnlyARunThatGoesWellChangesTheSourcePath) {
    const std::string change = "SourcePath = SourcePath & \"Film\"\n";
    willWait();
    EXPECT_EQ(runAlone(change), std::pair(S_OK, std::string("D:\\Film")));
    willWait();
    // The first line has changed the path by the time the second fails, yet the runner gives back
    // the one it was made with.
    EXPECT_EQ(runAlone(change + "SourceIsDVDMovie = False"),
              std::pair(E_FAIL, std::string("D:\\")));
    willWait();
    // An If without the rest does not compile, which gives another code than the E_FAIL of errors
    // while running.
    EXPECT_EQ(runAlone(change + "If"), std::pair(makeResult(0x800A03EA), std::string("D:\\")));
    boxes.willPress({IDCANCEL});
    EXPECT_EQ(runAlone(change + "Do: Loop"), std::pair(E_ABORT, std::string("D:\\")));
}

TEST_F(Script, FindsProgramsInTheRegistryAndElseOnTheDesktop) {
    const auto enter = [](std::u16string_view key, std::u16string_view text) {
        ASSERT_TRUE(RegistryKey::create(Hive::classesRoot, key).set(u"", text));
    };
    const auto programFor = [app = makeApp()](std::u16string_view extension) {
        // An extension without a program still gives S_OK, so only this text tells that the result
        // was left untouched.
        VARIANT program = u"as it was";
        EXPECT_EQ(app->GetAssociatedProgram(extension, &program), S_OK);
        return toUtf8(*program.get<BSTR>());
    };
    EXPECT_EQ(programFor(u".film"), "as it was");
    enter(u".film", u"Film");
    enter(u"Film\\shell\\open\\command", u"\"C:\\My films\\show.exe\" /a.exe \"%1\"");
    EXPECT_EQ(programFor(u".film"), "\"C:\\My films\\show.exe\"");
    // The default value of the shell key names the verb that is looked up in place of open.
    enter(u"Film\\shell", u"play");
    enter(u"Film\\shell\\play\\command", u"C:\\play.exe %1");
    EXPECT_EQ(programFor(u".film"), "\"C:\\play.exe\"");
    // The ending is matched in small letters, so this command yields no program.
    enter(u"Film\\shell\\play\\command", u"C:\\play.EXE %1");
    EXPECT_EQ(programFor(u".film"), "as it was");

    const std::filesystem::path applications =
        std::getenv("XDG_DATA_HOME") + std::string("/applications");
    create_directories(applications);
    // There is no gone.desktop, so the next in the list counts. Of pad.desktop it is the Exec of
    // the main group that is taken, without its %U.
    std::ofstream(applications / "mimeapps.list")
        << "[Default Applications]\ntext/plain=gone.desktop;pad.desktop;\n";
    std::ofstream(applications / "pad.desktop")
        << "[Desktop Action new]\nExec=no\n[Desktop Entry]\nExec=pad --wait %U\n";
    EXPECT_EQ(programFor(u".txt"), "pad --wait");
}

TEST_F(Script, StartsAndWatchesPrograms) {
    const auto app = makeApp();
    const auto launch = [&](std::u16string_view program, std::u16string_view arguments) {
        VARIANT handle;
        EXPECT_EQ(app->LaunchProgram(program, arguments, &handle), S_OK);
        return handle;
    };
    const auto runs = [&](const VARIANT& handle, bool any) {
        VARIANT running;
        app->get_IsProgramRunning(handle, any, &running);
        return running;
    };
    EXPECT_TRUE(launch(u"no-such-program", u"").empty());
    EXPECT_TRUE(launch(u"", u"true").empty());
    EXPECT_TRUE(launch(u"true", std::u16string(1020, u'a')).empty());
    EXPECT_TRUE(runs({}, false).empty());
    // Numbers that belong to no program give False, where the empty handle above gives an empty
    // value.
    for (const LONG unused : {-1, 5, 19, 20}) EXPECT_EQ(runs(unused, true), VARIANT(false));

    std::filesystem::copy("/bin/sh", host("my shell"));
    files.write("wait.sh", "while [ -e " + host("wait.sh") + " ]; do sleep 0.05; done");
    const std::u16string shell = u'"' + path("my shell") + u'"';
    const VARIANT waiting = launch(shell, path("wait.sh")), brief = launch(shell, u"-c :");
    EXPECT_EQ(runs(waiting, false), VARIANT(true));
    EXPECT_TRUE(waitUntil([&] { return runs(brief, false) == VARIANT(false); }));
    // With True for any, the program that still waits answers for the one that has ended.
    EXPECT_EQ(runs(brief, true), VARIANT(true));
    std::filesystem::remove(host("wait.sh"));
    EXPECT_TRUE(waitUntil([&] { return runs(brief, true) == VARIANT(false); }));

    // The two shells count as 0 and 1, so these get 2 to 18 and the last one 0 again, which is
    // free since its program has ended.
    for (LONG count = 2; count < 20; ++count) EXPECT_EQ(launch(u"true", u""), VARIANT(count % 19));
}

}  // namespace
}  // namespace tovan::caddeck
