/*
 * Starts small shell scripts through CreateProcess and checks arguments, working folder, open
 * descriptors, exit codes and errors. The fixture writes each script into a temporary folder. Two
 * of them report into a file there, so the test waits for their end before it reads. The last test
 * turns to command lines and moves the whole process to another working folder and back.
 */
#include "platform/system/processes.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include "platform/base/last_error.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using testing::ElementsAre;

class Processes : public testing::Test {
  protected:
    /// A program that writes down how it was started.
    std::u16string script(const std::string& name, const std::string& text) {
        folder_.write(name, "#!/bin/sh\n" + text);
        fs::permissions(folder_.host() / name, fs::perms(0755));
        return folder_.path(fromHostName(name));
    }

    TemporaryFolder folder_;
};

TEST_F(Processes, GetArgumentsAndPathsOfTheHost) {
    // printf repeats its format for each argument, so each item ends in a bar and the empty
    // argument shows as "||".
    const std::u16string program = script("my tool", "printf '%s|' \"$PWD\" \"$@\" > \"$1\"");
    folder_.write("in here/a:b");
    // The last argument opens its quotation marks in the middle: IN" Here\"a:b is one word, IN
    // Here\a:b, and reaches the script as in here/a:b, in the host's spelling.
    const std::u16string arguments = u" \"" + folder_.path(u"out put") + u"\"  /Sched D: \"\" " +
                                     folder_.path(u"IN") + u"\" Here\\\"" + fromHostName("a:b");
    const std::string host = folder_.host();
    const std::string expected =
        host + "/in here|" + host + "/out put|/Sched|D:||" + host + "/in here/a:b|";

    const Process process = CreateProcess(program, arguments, folder_.path(u"in here"));
    process.wait();
    EXPECT_EQ(process.exitCode(), 0);
    EXPECT_EQ(folder_.read("out put"), expected);
    // The program may also begin the command line, with or without quotation marks.
    for (const char16_t* const mark : {u"", u"\""}) {
        fs::remove(folder_.host() / "out put");
        CreateProcess({}, mark + program + mark + arguments, folder_.path(u"in here")).wait();
        EXPECT_EQ(folder_.read("out put"), expected);
    }
}

TEST_F(Processes, InheritNothingThatIsOpen) {
    // $$ is the shell itself, and the redirection belongs to ls alone, so the output file is not
    // among the descriptors listed.
    const std::u16string program = script("list", "ls /proc/$$/fd > \"$1\"");
    const int open = ::open("/dev/null", O_RDONLY);
    // Gives the lowest free number from 100 on, without close-on-exec, so a plain exec would pass
    // it on.
    const int high = fcntl(open, F_DUPFD, 100);
    CreateProcess(program, folder_.path(u"open")).wait();
    close(high);
    close(open);
    EXPECT_THAT(folder_.read("open"), testing::StartsWith("0\n1\n"));
    EXPECT_THAT(folder_.read("open"), testing::Not(testing::HasSubstr("100")));
}

TEST_F(Processes, AreWaitedFor) {
    // The script blocks on this pipe until somebody writes, which keeps it running for the first
    // two checks without any timing.
    const fs::path gate = folder_.host() / "gate";
    mkfifo(gate.c_str(), 0600);
    const Process process =
        CreateProcess(script("wait", "read line < \"$1\"; exit 7"), folder_.path(u"gate"));
    EXPECT_FALSE(process.wait(0ms));
    EXPECT_EQ(process.exitCode(), std::nullopt);
    std::ofstream(gate) << "go\n";
    process.wait();
    EXPECT_EQ(process.exitCode(), 7);
}

TEST_F(Processes, MissingOrUnfitSayWhy) {
    folder_.write("text", "no program");
    const auto error = [](std::u16string_view program, std::u16string_view folder = {}) {
        // Clears the code of an earlier start, which could otherwise pass for this one's.
        SetLastError(ERROR_SUCCESS);
        EXPECT_FALSE(CreateProcess(program, {}, folder));
        return GetLastError();
    };
    EXPECT_EQ(error(folder_.path(u"none")), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(error(folder_.path(u"text")), ERROR_ACCESS_DENIED);
    EXPECT_EQ(error(u"C:\\bin\\sh", folder_.path(u"none")), ERROR_PATH_NOT_FOUND);
}

TEST_F(Processes, KnowTheirFilesFromTheirSwitches) {
    // As a file of this name exists, the first 12 becomes a path, while the 12 after /Sched stays
    // a word.
    folder_.write("12");
    const auto before = fs::current_path();
    fs::current_path(folder_.host());
    const std::string project = folder_.host() / "my disc.zembo";
    EXPECT_EQ(
        commandLineOf(std::vector<std::string>{"12", project, "/Sched", "12", "", "/Min"}),
        folder_.path(u"12") + u" \"" + folder_.path(u"my disc.zembo") + u"\" /Sched 12 \"\" /Min");
    fs::current_path(before);
}

}  // namespace
}  // namespace tovan
