/*
 * Tests the expansion of variables, the network setting and the version that is kept in a file
 * beside a library. The first two change the environment and the registry of the process's user,
 * and clean up after their checks.
 */
#include "platform/system/environment.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/system/file_version.h"
#include "platform/system/registry.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

TEST(Environment, FillsInWhatIsSet) {
    setenv("SUITE_TEST", "/opt/my programs", 1);
    setenv("SUITE_PATHS", "/bin:/usr/bin", 1);
    // The mark after "100" pairs with the one before SUITE_PATHS, and the marks between NONE and
    // SUITE_TEST pair with each other. Neither pair may swallow the name behind it.
    EXPECT_EQ(
        ExpandEnvironmentStrings(u"\"%SUITE_TEST%\\x\" 100% %SUITE_PATHS% %NONE%%SUITE_TEST%"),
        u"\"C:\\opt\\my programs\\x\" 100% /bin:/usr/bin %NONE%C:\\opt\\my programs");
    unsetenv("SUITE_TEST");
    unsetenv("SUITE_PATHS");
}

TEST(Environment, TheUserMaySayWhetherThereIsANetwork) {
    const auto settings = RegistryKey::create(Hive::currentUser, u"SOFTWARE\\Tovan\\Network");
    for (const DWORD online : {0, 1}) {
        EXPECT_TRUE(settings.set(u"Online", online));
        EXPECT_EQ(InternetGetConnectedState(), online != 0);
    }
    settings.deleteValue(u"Online");
}

TEST(FileVersion, StandsBesideTheFile) {
    const TemporaryFolder folder;
    const auto version = [&](const std::string& text) {
        // The file is written in lower case and asked for as "QV.dll", so the lookup has to ignore
        // case.
        folder.write("qv.dll.version", text);
        return GetFileVersionInfo(folder.path(u"QV.dll"));
    };
    EXPECT_EQ(GetFileVersionInfo(folder.path(u"qv.dll")), std::nullopt);
    EXPECT_EQ(version("7.1.2.500\n"), (FileVersion{7, 1, 2, 500}));
    // 65536 is one more than 16 bits hold.
    for (const char* const damaged : {"", "7.1.2", "7.1.2.65536", "7.1.2.x", "7.-1.2.3"}) {
        EXPECT_EQ(version(damaged), std::nullopt) << damaged;
    }
}

}  // namespace
}  // namespace tovan
