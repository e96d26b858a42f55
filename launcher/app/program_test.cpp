/*
 * Runs the program as child processes and judges them by exit code, log and the windows and
 * messages they bring about. Started spawns a child, reaps it and kills what is left of it, while
 * the Program fixture removes the log and gives each test a folder of its own. In the hand-over
 * tests FirstInstance plays the launcher that already runs. Its window lives in this process, so a
 * child's SendMessage is answered only while this process pumps messages, as exitCode() does. What
 * a test changes with setenv reaches the children started after it, through environ.
 */
#include <gmock/gmock.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <list>

#include "launcher/app/single_instance.h"
#include "launcher/app/splash_dlg.h"
#include "launcher/core/hand_over_messages.h"
#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "launcher/testing/running_launcher.h"
#include "platform/base/text.h"
#include "platform/display/testing/x_server.h"
#include "platform/system/host_folders.h"
#include "platform/testing/wait_until.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

namespace tovan::launcher {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

/// The program, started as a shell does it.
class Started {
  public:
    explicit Started(std::vector<std::string> arguments = {},
                     const fs::path& folder = programFolder()) {
        // This comes before the pointers are collected, because inserting moves the strings and
        // would leave earlier pointers dangling.
        arguments.insert(arguments.begin(), folder / "Mavelin");
        std::vector<char*> pointers;
        for (std::string& argument : arguments) pointers.push_back(argument.data());
        pointers.push_back(nullptr);
        // The result is an error number, with zero for success. After the throw no destructor
        // runs, so kill() never gets an id_ of 0, which would mean this process's whole group.
        if (posix_spawn(&id_, pointers[0], nullptr, nullptr, pointers.data(), environ) != 0) {
            throw std::runtime_error("no program");
        }
    }
    // Two copies would both kill and reap the same process.
    Started(const Started&) = delete;
    // An ended child is left alone, since its id, once reaped, may belong to another process.
    // After the kill, waitpid returns only when the child is gone, so the next start does not meet
    // it.
    ~Started() {
        if (hasEnded()) return;
        kill(id_, SIGKILL);
        waitpid(id_, nullptr, 0);
    }

    void terminate() const { kill(id_, SIGTERM); }
    // With WNOHANG, waitpid gives 0 while the child runs and its id just once after the end. The
    // status is therefore kept, and later calls answer from it.
    bool hasEnded() {
        int status = 0;
        if (!status_ && waitpid(id_, &status, WNOHANG) == id_) status_ = status;
        return status_.has_value();
    }
    /// Answers its messages meanwhile. -1 when it does not end by itself.
    int exitCode() {
        // A child that hands over is stuck in SendMessage until this process answers, so waiting
        // without pumping would hold up both. The second pump handles what was posted just before
        // the child ended.
        const bool ended = waitUntil([&] { return MessageLoop::pump(0) && hasEnded(); });
        MessageLoop::pump(0);
        // Death by a signal also gives -1, so a crash is not mistaken for the exit codes 0 or 1.
        return ended && WIFEXITED(*status_) ? WEXITSTATUS(*status_) : -1;
    }

  private:
    pid_t id_ = 0;
    // The raw status from waitpid, to be read with WIFEXITED and WEXITSTATUS; empty until the
    // child is reaped.
    std::optional<int> status_;
};

class Program : public testing::Test {
  protected:
    Program() {
        installSuite();
        fs::remove(logFile);
    }

    // The log is UTF-16, so its size in bytes is halved to get the number of characters.
    std::string log() const {
        const std::string bytes = folder.read(logFile);
        return toUtf8({reinterpret_cast<const char16_t*>(bytes.data()), bytes.size() / 2});
    }

    const fs::path logFile = homeFolder() / "Mavelin33.log";
    const TemporaryFolder folder;
};

/// Stands where a running launcher has its frame, and notes what arrives there.
class FirstInstance final : public CWindowImpl {
  public:
    // The claim comes before the window, as a child tries the claim first and looks for a frame
    // only when it fails.
    FirstInstance() {
        EXPECT_EQ(instance_.claimOrHandOver({}), SingleInstance::Outcome::first);
        create({.cx = 100, .cy = 100});
    }

    std::vector<std::u16string> takeHeard() { return std::exchange(heard_, {}); }

    bool isEnding = false;

  private:
    DWORD defaultStyle() const override { return WS_POPUP | WS_VISIBLE; }
    // The class name is that of the real frame, because a later start finds the frame by it.
    WNDCLASSEX& windowClass() const override {
        static WNDCLASSEX kind{.className = std::u16string(kFullFrameClass)};
        return kind;
    }
    const MessageMap& messages() const override {
        static const MessageMap none{};
        return none;
    }
    // takeFile() empties the shared memory, which tells the sender that its file was accepted. A
    // schedule is only noted, and a zero from the base class makes the sender go on to
    // kAskWhetherStaying.
    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override {
        if (message == kOpenHandedOverFile) heard_.push_back(instance_.takeFile());
        if (message == kRunSchedule) heard_.push_back(format(u"schedule %d", wparam));
        if (message == kAskWhetherStaying) return !isEnding;
        return CWindowImpl::handle(window, message, wparam, lparam);
    }

    SingleInstance instance_;
    std::vector<std::u16string> heard_;
};

TEST_F(Program, ASecondStartHandsItsRequestOver) {
    const MemoryDesktop desktop;
    FirstInstance first;
    ShowWindow(first, Show::minimize);
    // A schedule is handed over before the frame would be brought forward, so the minimized window
    // stays as it is.
    EXPECT_EQ(
        Started({"Sched", "VoRidIdez", "7", "1", "{01020304-0506-0708-090A-0B0C0D0E0F10}", "0~0"})
            .exitCode(),
        0);
    EXPECT_THAT(first.takeHeard(), ElementsAre(u"schedule 7"));
    EXPECT_TRUE(IsIconic(first));

    EXPECT_EQ(Started().exitCode(), 0);
    EXPECT_THAT(first.takeHeard(), ElementsAre(u"")) << "it shows what is unread";
    EXPECT_FALSE(IsIconic(first));

    const fs::path file = folder.write("my music/a mix.zembo");
    // One file in three spellings: absolute, relative to the working directory that the child
    // inherits, and as a URL with %20 for the blanks. Each must arrive as the same full path.
    for (const fs::path& given :
         {file, fs::relative(file),
          fs::path("file://" + folder.host().native() + "/my%20music/a%20mix.zembo")}) {
        EXPECT_EQ(Started({given}).exitCode(), 0);
        EXPECT_THAT(first.takeHeard(), ElementsAre(fromHostPath(file.native())));
    }

    fs::path deep;
    while (deep.native().size() < 2048) deep /= std::string(200, 'x');
    // Eleven folders of 200 letters with their separators make 2210 characters. That is over 4420
    // bytes, more than the 4096 of the shared memory, so nothing is sent.
    EXPECT_EQ(Started({folder.write(deep)}).exitCode(), 1);
    EXPECT_THAT(first.takeHeard(), ElementsAre());
    EXPECT_THAT(log(), HasSubstr("xx” is too long"));

    const SharedMemory memory(u"TovanMavelin", 4096);
    // 4096 bytes of x are 2048 characters without a NUL, which takeFile() must report as no text.
    std::ranges::fill(memory.bytes(), std::byte{'x'});
    SendMessage(first, kOpenHandedOverFile);
    EXPECT_THAT(first.takeHeard(), ElementsAre(u""));
}

TEST_F(Program, WhatAnEndingLauncherIsAskedForIsDoneByTheNext) {
    const MemoryDesktop desktop;
    std::optional<FirstInstance> first(std::in_place);
    first->isEnding = true;
    // The request is noted, but the first instance says that it is not staying, so the second
    // keeps polling. Once reset() frees the claim, it does the work itself.
    Started second({"/Sched", "VoRidIdez", "7", "1", "{01020304-0506-0708-090A-0B0C0D0E0F10}"});
    ASSERT_TRUE(waitUntil([&] { return MessageLoop::pump(0) && !first->takeHeard().empty(); }));
    EXPECT_FALSE(second.hasEnded());
    first.reset();
    EXPECT_EQ(second.exitCode(), 0);
    EXPECT_THAT(log(), HasSubstr("No previous instance"));
}

TEST_F(Program, CommandsWithoutAWindowWriteNoLog) {
    const std::u16string key = u"TypeLib\\" + StringFromGUID2(kPluginApiLibrary.id);
    // Unregistering comes first, so the key found after /RegTypeLib can only come from that run.
    EXPECT_EQ(Started({"/UnregTypeLib"}).exitCode(), 0);
    EXPECT_FALSE(RegistryKey::open(Hive::classesRoot, key));
    EXPECT_EQ(Started({"/RegTypeLib"}).exitCode(), 0);
    EXPECT_TRUE(RegistryKey::open(Hive::classesRoot, key));
    EXPECT_EQ(Started({"/Sched", "Other", "1", "2", "3"}).exitCode(), 0);
    EXPECT_FALSE(fs::exists(logFile));
}

TEST_F(Program, AStartThatFailsSaysWhy) {
    const fs::path copy = folder.host() / "program";
    fs::copy(programFolder(), copy, fs::copy_options::recursive);
    // "Session Ended" shows that the failure was caught and the shutdown still ran.
    const auto expectFailure = [&](const char* message) {
        EXPECT_EQ(Started({}, copy).exitCode(), 1);
        EXPECT_THAT(log(), AllOf(HasSubstr(message), HasSubstr("Session Ended")));
    };
    const std::pair<const char*, const char*> cases[] = {
        {"MainrENU.dll", "its texts (MainrENU.dll) are missing"},
        {"Ostrel.dll", "Mavelin cannot start, because it cannot reach the disc drives"},
        {"qv.dll", "it cannot reach the disc drives"},
        {"Skins/Mavelin.skn", "its skin is missing or damaged"},
    };
    for (const auto& [file, message] : cases) {
        // Each file is put back before the next is moved, so every start lacks exactly one.
        fs::rename(copy / file, copy / "away");
        expectFailure(message);
        fs::rename(copy / "away", copy / file);
    }
    writeSetting(setting::kBuildLang, u"XYZ");
    expectFailure("a language that it does not know (\"XYZ\")");
    writeSetting(setting::kBuildLang, u"ENU");
}

TEST_F(Program, WithoutADisplayOnlyCommandsRun) {
    for (const char* name : {"QT_QPA_PLATFORM", "DISPLAY", "WAYLAND_DISPLAY"}) setenv(name, "", 1);
    EXPECT_EQ(Started({"/RegTypeLib"}).exitCode(), 0);
    // hasDesktop() decides whether a box is shown; the reason goes to the log in either case.
    EXPECT_EQ(Started().exitCode(), 1);
    EXPECT_THAT(log(), HasSubstr("There is no display"));
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
}

TEST_F(Program, TheSplashHidesNoMessageAboutTheFileToOpen) {
    const Started program({folder.write("damaged.zembo", "junk")});
    // #32770 is the window class of standard dialogs. The box stays unanswered, and the destructor
    // kills the program.
    ASSERT_TRUE(waitUntil([] { return bool(FindWindow(u"#32770")); }));
    EXPECT_FALSE(FindWindow(SplashDlg::kWindowClass));
}

// After a timeout the test has failed but goes on, so callers that need the frame assert on the
// result.
HWND awaitFrame() {
    HWND frame;
    EXPECT_TRUE(waitUntil([&] { return bool(frame = FindWindow(kFullFrameClass)); }));
    return frame;
}

TEST_F(Program, TenStartsAtOnceLeaveOneEvenAfterACrash) {
    {
        // The end of this block kills the program with SIGKILL, so it can give back nothing by
        // itself.
        const Started crashing;
        ASSERT_TRUE(awaitFrame());
    }
    std::list<Started> starts(10);
    // Nine must hand over and end while the tenth keeps the frame. That one ends only at the
    // WM_CLOSE below.
    ASSERT_TRUE(waitUntil([&] { return std::ranges::count_if(starts, &Started::hasEnded) >= 9; }));
    EXPECT_TRUE(PostMessage(awaitFrame(), WM_CLOSE));
    for (Started& each : starts) EXPECT_EQ(each.exitCode(), 0);
}

TEST_F(Program, HasItsHomeForItselfInAllSessions) {
    // Two sessions differ in runtime folder and display but share the home, so only the claim on
    // the home can keep them apart.
    const auto enterSession = [&](const char* display) {
        const fs::path runtime = folder.host() / display;
        fs::create_directory(runtime);
        fs::permissions(runtime, fs::perms::owner_all);
        setenv("XDG_RUNTIME_DIR", runtime.c_str(), 1);
        setenv("DISPLAY", display, 1);
    };
    {
        enterSession(":1");
        const Started first;
        ASSERT_TRUE(awaitFrame());
        enterSession(":2");
        EXPECT_EQ(Started().exitCode(), 1);
        EXPECT_THAT(log(), HasSubstr("already open on another display"));
    }
    // The first was killed.
    const Started next;
    EXPECT_TRUE(awaitFrame());
}

TEST_F(Program, ShowsItsFrameOnADisplay) {
    const display::XServer server({1280, 800}, 1);
    Started program;
    // Beside the splash.
    EXPECT_TRUE(server.comesToPaint({300, 400}));
    EXPECT_TRUE(PostMessage(awaitFrame(), WM_CLOSE));
    EXPECT_EQ(program.exitCode(), 0);
    EXPECT_THAT(log(), AllOf(HasSubstr("Done selecting a task"), HasSubstr("Session Ended")));
}

TEST_F(Program, EndsInOrderAtSigtermAndWhenTheDisplayGoesAway) {
    for (const bool bySignal : {true, false}) {
        // Otherwise the "Session Ended" of the first round would satisfy the second.
        fs::remove(logFile);
        // Optional, so that the server can be taken away while the program runs.
        std::optional<display::XServer> server(std::in_place, SIZE{1280, 800}, 1);
        Started program;
        ASSERT_TRUE(server->comesToPaint({300, 400}));
        bySignal ? program.terminate() : server.reset();
        EXPECT_EQ(program.exitCode(), 0) << bySignal;
        EXPECT_THAT(log(), HasSubstr("Session Ended")) << bySignal;
    }
}

}  // namespace
}  // namespace tovan::launcher
