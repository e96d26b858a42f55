/*
 * Checks ShellExecute(), openOrTell(), HtmlHelp() and SHGetFolderPath() by starting real processes
 * and using real folders. The fixture puts a folder with two small scripts at the front of PATH,
 * and each script appends its arguments to a file "opened" beside it. A test starts something,
 * waits for the process or for that file, and compares what was recorded. PATH, the registry and
 * the environment are shared with the other tests of the process.
 */
#include "platform/shell/execute.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "platform/base/last_error.h"
#include "platform/shell/special_folders.h"
#include "platform/system/registry.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/window.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

class Shell : public testing::Test {
  protected:
    // Copies PATH before it is changed, so that the destructor can put it back.
    Shell() : path_(std::getenv("PATH")) {
        // Programs that write down what they were given.
        for (const char* name : {"player", "xdg-open"}) {
            // The shell's printf repeats its format for each argument, so `/x` and `a b` are
            // recorded as "/x|a b|" and a space inside an argument can be told from a gap between
            // two. A first argument ending in ".unknown" makes the script exit with 4, as a
            // desktop does that finds no program.
            folder_.write(name,
                          "#!/bin/sh\nprintf '%s|' \"$@\" >> \"$(dirname \"$0\")/opened\"\n"
                          "case \"$1\" in *.unknown) exit 4; esac\n");
            fs::permissions(folder_.host() / name, fs::perms(0755));
        }
        setenv("PATH", (folder_.host().native() + ":" + path_).c_str(), 1);
    }
    ~Shell() override { setenv("PATH", path_.c_str(), 1); }

    // Links the extension to a type, names "play" as the type's usual verb and gives that verb its
    // command. An empty verb therefore leads to the command, while another verb finds none.
    void registerType(std::u16string_view extension, const std::u16string& command) {
        const auto set = [](const std::u16string& key, std::u16string_view text) {
            EXPECT_TRUE(RegistryKey::create(Hive::classesRoot, key).set(u"", text));
        };
        set(std::u16string(extension), u"Suite.Test");
        set(u"Suite.Test\\shell", u"play");
        set(u"Suite.Test\\shell\\play\\command", command);
    }

    // Returns the arguments that the started script recorded. The old record goes first because
    // the scripts append, and the wait ensures that the new one is complete before it is read.
    std::string opened(std::u16string_view verb, const std::u16string& file,
                       std::u16string_view parameters = {}) {
        fs::remove(folder_.host() / "opened");
        Process process;
        EXPECT_GT(ShellExecute(verb, file, parameters, {}, &process), 33);
        process.wait();
        return folder_.read("opened");
    }

    TemporaryFolder folder_;
    const std::string path_;
};

TEST_F(Shell, OpensFilesWithTheRegisteredProgram) {
    folder_.write("my song.tst");
    const std::string song = folder_.host() / "my song.tst";
    const std::u16string player = folder_.path(u"player");
    // A quoted placeholder, a bare one and none at all must give the same two arguments: the space
    // in the path never splits it, and without %1 the path is added at the end. The file is asked
    // for as "My Song.tst" but arrives in the spelling it has on disk.
    for (const std::u16string& command :
         {u'"' + player + u"\" /play \"%1\"", player + u" /play %1", player + u" /play"}) {
        registerType(u".tst", command);
        EXPECT_EQ(opened(u"", folder_.path(u"My Song.tst")), "/play|" + song + "|");
        EXPECT_EQ(GetAssociatedProgram(u".tst"), player);
    }
    // The type is registered, but only with "play".
    EXPECT_EQ(ShellExecute(u"print", folder_.path(u"my song.tst")), SE_ERR_NOASSOC);
    // The destructor restores PATH but not the registry.
    RegistryKey::open(Hive::classesRoot, u"").deleteTree(u".tst");
}

TEST_F(Shell, LeavesTheRestToTheDesktop) {
    folder_.write("a.txt");
    folder_.write("a.unknown");
    EXPECT_EQ(opened(u"open", folder_.path(u"a.txt")), folder_.host().native() + "/a.txt|");
    EXPECT_EQ(opened(u"", u"https://example.org/a?b=c d"), "https://example.org/a?b=c d|");
    // A program is started itself, with its parameters split at spaces outside the quotes and the
    // quotes dropped.
    EXPECT_EQ(opened(u"runas", folder_.path(u"player"), u"/x \"a b\""), "/x|a b|");
    EXPECT_EQ(ShellExecute(u"open", folder_.path(u"none.txt")), int{ERROR_FILE_NOT_FOUND});
}

TEST_F(Shell, TellsWhenNothingTakesAFile) {
    MemoryDesktop desktop;
    // From here the desktop's time moves only through passTime().
    desktop.stopClock();
    const HWND owner = CreateWindowEx({.className = u"STATIC"});
    ASSERT_TRUE(IsWindow(owner));
    int refusals = 0;
    const auto open = [&](std::u16string_view name) {
        return openOrTell(owner, {}, folder_.path(name), {}, [&] { ++refusals; });
    };
    EXPECT_FALSE(open(u"none.txt"));
    EXPECT_EQ(refusals, 1);

    folder_.write("a.txt");
    folder_.write("a.unknown");
    EXPECT_TRUE(open(u"a.txt"));
    // True although it will be refused: the script's exit code isn't known yet, so the count below
    // is still 1.
    EXPECT_TRUE(open(u"a.unknown"));
    EXPECT_EQ(refusals, 1);
    const auto hearsOne = [&] {
        // The script ends in real time, while the desktop's clock has to be moved by hand; each
        // try does a little of both.
        desktop.passTime(100);
        return refusals > 1;
    };
    EXPECT_TRUE(waitUntil(hearsOne));
    // Further time brings no second refusal for the same file, and none for "a.txt".
    desktop.passTime(1000);
    EXPECT_EQ(refusals, 2);

    EXPECT_TRUE(open(u"a.unknown"));
    // With its owner gone, the refusal that is still due must be dropped.
    DestroyWindow(owner);
    desktop.passTime(1000);
    EXPECT_EQ(refusals, 2);
}

TEST_F(Shell, ShowsHelpPages) {
    folder_.write("Suite.chm/index.html");
    folder_.write("Suite.chm/burning.html");
    const std::string pages = folder_.host() / "Suite.chm/";
    const std::u16string help = folder_.path(u"Suite.chm");
    // What follows the help file's name, and the page that must open. "Burning.html" finds
    // "burning.html" in spite of its case, and the unknown topic "none" falls back to the first
    // page.
    const std::pair<const char16_t*, const char*> cases[] = {
        {u"", "index.html"},
        {u"::/Burning.html", "burning.html"},
        {u"::/redirect.1.html#its:burning", "burning.html"},
        {u"::/redirect.1.html#its:none", "index.html"},
    };
    for (const auto& [target, page] : cases) {
        fs::remove(folder_.host() / "opened");
        HtmlHelp({}, help + target, [] { FAIL(); });
        // HtmlHelp() hands out no process to wait for, so the record itself is watched.
        ASSERT_TRUE(waitUntil([&] { return !folder_.read("opened").empty(); }));
        EXPECT_EQ(folder_.read("opened"), pages + page + "|");
    }
    // The first parent_path() only takes off the slash at the end of "Suite.chm/"; the second
    // leads to the folder that holds both help files.
    const fs::path other = fs::path(pages).parent_path().parent_path() / "Audio.chm/play.html";
    folder_.write(other);
    fs::remove(folder_.host() / "opened");
    HtmlHelp({}, help + u"::/redirect.1.html#its:Audio.chm::/play.html", [] { FAIL(); });
    ASSERT_TRUE(waitUntil([&] { return !folder_.read("opened").empty(); }));
    EXPECT_EQ(folder_.read("opened"), other.native() + "|");
    bool refused = false;
    HtmlHelp({}, folder_.path(u"None.chm"), [&] { refused = true; });
    // Checked without waiting, since a missing help file is refused before HtmlHelp() returns.
    EXPECT_TRUE(refused);
}

TEST_F(Shell, FindsTheUsersFolders) {
    // HOME, XDG_CONFIG_HOME and XDG_DATA_HOME must be set, and the home must hold neither a
    // "Documents" nor a "Music" folder at the start.
    const fs::path home = std::getenv("HOME");
    const auto folder = [](SpecialFolder which) { return SHGetFolderPath(which); };
    EXPECT_EQ(folder(CSIDL_PROFILE), fromHostPath(home.native()));
    EXPECT_EQ(folder(CSIDL_PERSONAL), folder(CSIDL_PROFILE));
    EXPECT_EQ(folder(CSIDL_MYMUSIC), u"");

    folder_.write("Texte/x");
    fs::create_directory(home / "Musik");
    // The line behind "#" must be ignored, "$HOME" replaced and a full path taken as it is. The
    // stream is a temporary, so the file is written and closed before the next statement reads it.
    std::ofstream(fs::path(std::getenv("XDG_CONFIG_HOME")) / "user-dirs.dirs")
        << "# XDG_MUSIC_DIR=\"$HOME/x\"\nXDG_MUSIC_DIR=\"$HOME/Musik\"\nXDG_DOCUMENTS_DIR=\""
        << folder_.host().native() << "/Texte\"\n";
    EXPECT_EQ(folder(CSIDL_MYMUSIC), fromHostPath((home / "Musik").native()));
    EXPECT_EQ(folder(CSIDL_PERSONAL), folder_.path(u"Texte"));
    fs::remove(fs::path(std::getenv("XDG_CONFIG_HOME")) / "user-dirs.dirs");
    fs::remove(home / "Musik");

    const std::string data = std::getenv("XDG_DATA_HOME");
    // The folder doesn't exist yet; asking for it creates it.
    setenv("XDG_DATA_HOME", (folder_.host() / "new/data").c_str(), 1);
    EXPECT_EQ(folder(CSIDL_APPDATA), folder_.path(u"new\\data"));
    EXPECT_TRUE(fs::exists(folder_.host() / "new/data"));
    setenv("XDG_DATA_HOME", data.c_str(), 1);
}

}  // namespace
}  // namespace tovan
