/*
 * Checks the configuration against registry entries and files that the tests make themselves.
 * Entries go in through the fixture or writeSetting, product files are scrambled into a temporary
 * folder, and the results are read back through Config, PConfigFile or ExternalApps. Entries
 * outlast the Config that wrote them, which lets a test read with one object what another stored,
 * and the fixture removes them after each test.
 */
#include "launcher/core/config/config.h"

#include <gmock/gmock.h>

#include "platform/base/locale.h"
#include "platform/formats/scrambling.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/memory_desktop.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

class Configuration : public testing::Test {
  protected:
    ~Configuration() override {
        // Both hives are cleared, or a value stored by one test would hide the fallback that
        // another expects. A destructor does this even after a failed ASSERT.
        for (const Hive hive : {Hive::currentUser, Hive::localMachine}) {
            RegistryKey::open(hive, u"").deleteTree(u"SOFTWARE");
        }
    }

    std::u16string productFile(std::string text) const {
        // PConfigFile reads scrambled files. The text is taken by value because it is scrambled in
        // place.
        scramble(std::as_writable_bytes(std::span(text)), Scrambling::apply);
        folder.write("pconfig.dcf", text);
        return folder.path(u"pconfig.dcf");
    }

    template <class Value>
    static void enter(const std::u16string& key, std::u16string_view name, Value value) {
        // "Plugins" stands for SOFTWARE\Zembo\Mavelin33\Plugins, while a key that starts with
        // SOFTWARE, such as one of the App Paths, is taken whole.
        const std::u16string path =
            key.starts_with(u"SOFTWARE") ? key : uR"(SOFTWARE\Zembo\Mavelin33\)" + key;
        ASSERT_TRUE(RegistryKey::create(Hive::localMachine, path).set(name, value));
    }

    const std::u16string appPaths = uR"(SOFTWARE\Microsoft\Windows\CurrentVersion\App Paths\)";
    const TemporaryFolder folder;
};

TEST_F(Configuration, ProductFilesAreIniTextWithRulesOfTheirOwn) {
    // In order: case, outer blanks and anything after a semicolon do not count, and only the first
    // equals sign divides; a key before its section is lost; the last of two equal keys wins, even
    // without a value; a blank line cuts off what follows; an unclosed bracket starts no section;
    // a section can be reopened and keeps its keys; a lone line feed ends no line; and a long note
    // does no harm to the UTF-8 value after it.
    const std::pair<std::string, std::u16string> cases[] = {
        {"[ all ] rest\r\n\tKEY = a=b ; why\r\n", u"a=b"},
        {"Key=a\r\n[All]\r\n", u""},
        {"[All]\r\nKey=a\r\nKey=b", u"b"},
        {"[All]\r\nKey=a\r\nKey", u""},
        {"[All]\r\n \r\nKey=a", u""},
        {"[All]\r\n;note\r\n[Other\r\nKey=a", u"a"},
        {"[All]\r\nKey=a\r\n[Other]\r\nKey=b\r\n[All]\r\nMore=c", u"a"},
        {"[All]\nKey=a\n", u""},
        {"[All]\r\n;" + std::string(700, '.') + "\r\nKey=ä", u"ä"},
    };
    PConfigFile file;
    for (const auto& [text, value] : cases) {
        EXPECT_TRUE(file.Load(productFile(text)));
        EXPECT_EQ(file.GetValue(u"All", u"Key"), value) << text;
    }
    // A missing file leaves the values of the last one in place, whereas a file of 32769 bytes is
    // refused with the old values gone.
    EXPECT_FALSE(file.Load(folder.path(u"missing.dcf")));
    EXPECT_EQ(file.GetValue(u"All", u"Key"), u"ä");
    EXPECT_FALSE(file.Load(productFile(std::string(32769, ' '))));
    EXPECT_EQ(file.GetValue(u"All", u"Key"), u"");
}

TEST_F(Configuration, TheBuildWritesTheProductFile) {
    // Nothing is entered first, so no stored preference can hide what the product's file says.
    const Config config;
    EXPECT_EQ(config.GetMediaLibImpl(), 1);
    EXPECT_TRUE(config.GetOfflineWelcome());
    EXPECT_TRUE(config.GetEnableInternetLookup());
    EXPECT_TRUE(config.GetDisableWebLinks());
}

TEST_F(Configuration, PreferencesAreConvertedAndNeverCached) {
    Config config;
    EXPECT_EQ(config.GetAppPlacement().x, kPositionNotSet);
    // Another object writes and the first one reads, which would fail if Config kept a copy.
    Config().SetAppPlacement({-20, 5, 800, 600});
    EXPECT_EQ(config.GetAppPlacement().x, -20);

    const std::u16string user = config.GetGNUsername();
    // 32 hexadecimal digits, 4 hyphens and 2 braces.
    EXPECT_EQ(user.size(), 38u);
    EXPECT_EQ(Config().GetGNUsername(), user);

    // Each round reads before it increments: 0 is raised to 2, and 2 to 3.
    for (const int count : {0, 2, 3}) {
        EXPECT_EQ(config.GetTaskUseCount(u"copy"), count);
        config.IncrementTaskUseCount(u"copy");
    }
    config.SetDriveCDSpeed(u"one", 0);
    config.SetDriveDVDSpeed(u"one", 8);
    EXPECT_EQ(config.GetCDSpeed(u"one"), Config::kSpeedNotSet);
    EXPECT_EQ(config.GetDVDSpeed(u"one"), 8);
    EXPECT_EQ(config.GetDVDSpeed(u"two"), Config::kSpeedNotSet);

    writeSetting(setting::kMediaLibImpl, 7);
    EXPECT_EQ(config.GetMediaLibImpl(), 2);
}

TEST_F(Configuration, ASettingOfAnotherTypeCountsAsAbsentAndIsReplaced) {
    // A text where a number belongs, and a number where a text belongs.
    writeSetting(TextSetting{setting::kUser, u"AppPosX"}, u"5");
    writeSetting(NumberSetting{setting::kUser, u"GNUsername"}, 7);
    Config config;
    EXPECT_EQ(config.GetAppPlacement().x, kPositionNotSet);
    config.SetAppPlacement({.x = 20});
    EXPECT_EQ(config.GetAppPlacement().x, 20);
    EXPECT_EQ(config.GetGNUsername().size(), 38u);
    // Two equal answers show that the GUID has replaced the number; otherwise each call would make
    // a new one.
    EXPECT_EQ(config.GetGNUsername(), config.GetGNUsername());
}

TEST_F(Configuration, TheLanguageFollowsTheUserUnlessOneIsStored) {
    const Config config;
    // Austria gets the German of DEU, as the language matters and not the country. Greek falls
    // back to English.
    setUserLocale("de_AT");
    EXPECT_EQ(config.GetBuildLang(), u"DEU");
    setUserLocale("el_GR");
    EXPECT_EQ(config.GetBuildLang(), u"ENU");
    // Lower case on purpose: the look-up must still find the language, whose LCID 0x0C0A is 3082
    // in decimal.
    writeSetting(setting::kBuildLang, u"esn");
    EXPECT_EQ(config.GetBuildLangLCID(), u"3082");
    setUserLocale("");
}

TEST_F(Configuration, ListsPluginsAndDescribesLaunchers) {
    for (const std::u16string& name : {std::u16string(u"B"), std::u16string(300, u'x'), {u"A"}}) {
        enter(u"Plugins", name, u"");
    }
    enter(u"Launchers\\A\\play", u"ProcessCreateUsingAppPaths", u"player");
    enter(u"Launchers\\A\\play", u"HideTask", DWORD{2});
    enter(appPaths + u"player", u"", u"C:\\bin\\player");
    enter(appPaths + u"player", u"Path", u"C:\\bin");
    // Made only after the plug-ins are entered, because the constructor reads their list.
    // "UseAppPathDir" can follow later, as launcher entries are read at each call.
    const Config config;
    // The name of 300 characters is dropped. The other two keep the order they were entered in, so
    // A has index 1.
    ASSERT_EQ(config.GetPluginCount(), 2);
    EXPECT_EQ(config.GetPluginName(1), u"A");
    EXPECT_TRUE(config.IsLauncher(u"A"));
    EXPECT_FALSE(config.IsLauncher(u"B"));
    EXPECT_FALSE(config.GetLauncherHideTask(u"A", u"play"));
    EXPECT_EQ(config.GetLauncherProcess(u"A", u"play"), u"C:\\bin\\player");
    EXPECT_EQ(config.GetLauncherWorkingFolder(u"A", u"play"), u"");
    enter(u"Launchers\\A\\play", u"UseAppPathDir", DWORD{1});
    EXPECT_EQ(config.GetLauncherWorkingFolder(u"A", u"play"), u"C:\\bin");
}

TEST_F(Configuration, OffersTheApplicationsThatCanBeStartedInTheirOrder) {
    // Has to exist before ExternalApps is made, which reads icons.
    const MemoryDesktop desktop;
    folder.write("notes.txt");
    const auto add = [](const std::u16string& name, const char16_t* how,
                        const std::u16string& what) {
        enter(u"Applications\\" + name + how, u"Name", name);
        enter(u"Applications\\" + name + how, how, what);
    };
    add(u"b", u"ProcessCreate", u"C:\\bin\\sh -c true");
    add(u"B", u"ShellExecute", folder.path(u"notes.txt"));
    // This one and the next two must not be offered: the file is missing, the name has no App
    // Paths entry, and a name of 260 characters is too long.
    add(u"gone", u"ProcessCreate", folder.path(u"gone"));
    add(u"unknown", u"ProcessCreateUsingAppPath", u"unknown");
    add(std::u16string(260, u'x'), u"ProcessCreate", u"C:\\bin\\sh");
    add(u"z", u"ShellExecuteUsingAppPath", u"shell");
    enter(u"Applications\\zShellExecuteUsingAppPath", u"LaunchArea", static_cast<DWORD>(-1));
    enter(appPaths + u"shell", u"", u"C:\\bin\\sh");

    std::vector<std::pair<std::u16string, bool>> offered;
    const ExternalApps apps;
    for (const ExternalAppRecord& app : apps.all()) {
        offered.emplace_back(app.name, app.createProcess);
        EXPECT_TRUE(app.minimizeAtLaunch && app.restoreAtClose);
    }
    using testing::Pair;
    // The launch area of -1 puts z first although it was entered last, and B comes before b. z
    // counts as a process to create even though it was entered for ShellExecute through the App
    // Paths.
    EXPECT_THAT(offered, ElementsAre(Pair(u"z", true), Pair(u"B", false), Pair(u"b", true)));
}

}  // namespace
}  // namespace tovan::launcher
