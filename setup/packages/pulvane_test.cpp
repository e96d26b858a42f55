#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "platform/system/processes.h"
#include "platform/testing/temporary_folder.h"
#include "setup/packages/installer_runs.h"

namespace tovan::pulvane {
namespace {

namespace fs = std::filesystem;

TEST(Pulvane, RunsTheInstallerOneRunAfterTheOtherWhateverItAnswers) {
    // The system folder is the one that the suite is installed in.
    const TemporaryFolder folder;
    for (const fs::path file : {PROGRAM, PLATFORM}) fs::copy(file, folder.host() / file.filename());
    fs::permissions(
        folder.write("Msiexec.exe",
                     "#!/bin/sh\nprintf '[%s]' \"$@\" >> runs\nsleep 0.1\necho >> runs\nexit 1\n"),
        fs::perms::owner_all);

    const Process pulvane = CreateProcess(
        folder.path(u"Pulvane"), u"PATH=\"a.msi|$(b) c.msi\" PID=\"{1}|{2}\"", folder.path(u""));
    ASSERT_TRUE(pulvane.wait(std::chrono::seconds(60)));
    EXPECT_EQ(pulvane.exitCode(), 0);
    const std::string how =
        "[ALLUSERS=1][ADDLOCAL=ALL][REBOOT=Suppress][ARPSYSTEMCOMPONENT=1][/qn]\n";
    EXPECT_EQ(folder.read("runs"), "[/ia.msi]" + how + "[/i$(b) c.msi]" + how +
                                       "[/x{1}][REMOVE=ALL][REBOOT=Suppress][/qn]\n");
}

TEST(Pulvane, TakesEntriesWholeOrNotAtAll) {
    const auto planned = [](const std::vector<std::string>& arguments,
                            std::u16string_view installer = u"M") {
        std::string all;
        for (const std::u16string& run : installerRuns(installer, arguments))
            all += '[' + toUtf8(splitCommandLine(run).front()) + ']';
        return all;
    };
    EXPECT_EQ(planned({"PID={1}||{2} | {3}"}), "[/x{1}][/x{2} ][/x {3}]");
    EXPECT_EQ(planned({"PID=\"{1}|{2}\" PATH=\"a.msi\""}), "[/ia.msi][/x{1}]");
    EXPECT_EQ(planned({"PATH=\"\"", "PID=\"{1}|{2}"}), "[/x{1}]");
    EXPECT_EQ(planned({"PATH=/srv/a.msi|C:\\srv\\b.msi"}), "[/i/srv/a.msi][/i/srv/b.msi]");
    EXPECT_EQ(planned({"PATH=\"a\"b.msi|c.msi\"", "PID={\"1}|{2}"}), "[/ic.msi]");
    EXPECT_EQ(planned({"PID={1}|" + std::string(260, '2')}), "[/x{1}]");
    EXPECT_EQ(planned({"PID=" + std::string(99, '1') + "|{2}"}, std::u16string(400, u'M')),
              "[/x{2}]");
    EXPECT_EQ(planned({"PID=", "/other"}), "");
}

}  // namespace
}  // namespace tovan::pulvane
