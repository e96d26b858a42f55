#include <gmock/gmock.h>

#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/display/testing/x_server.h"
#include "platform/formats/scrambling.h"
#include "platform/system/processes.h"
#include "platform/system/registry.h"
#include "platform/testing/temporary_folder.h"
#include "setup/prompt/rating_prompt_app.h"
#include "setup/prompt/setup_file_reader.h"

namespace tovan::tennow {
namespace {

using testing::HasSubstr;
using Arguments = std::vector<std::string>;

constexpr int kSeenAsRatedLower = 144;

class Tennow : public testing::Test {
  protected:
    std::string setupFile(std::string text, const std::string& name = "my setup.dcf") const {
        scramble(std::as_writable_bytes(std::span(text)), Scrambling::apply);
        return folder.write(name, text);
    }
    static void rate(DWORD rating, std::u16string_view key = u"SOFTWARE\\Tovan\\DataPlugin") {
        ASSERT_TRUE(RegistryKey::create(Hive::currentUser, key).set(u"ModuleRating", rating));
    }
    Process start(const std::string& line) const {
        std::filesystem::create_directories(folder.host() / "a/b");
        return CreateProcess(fromHostPath(PROGRAM), fromUtf8(line), folder.path(u"a\\b"));
    }
    static std::optional<int> endOf(const Process& process) {
        EXPECT_TRUE(process.wait(std::chrono::seconds(60)));
        return process.exitCode();
    }
    std::optional<int> run(const std::string& line) const { return endOf(start(line)); }
    static std::string question(const Arguments& arguments) {
        return toUtf8(RatingPromptApp(readSwitches(arguments)).question());
    }

    const TemporaryFolder folder;
};

TEST_F(Tennow, ComparesTheInstalledRatingWithTheSetupFile) {
    const std::tuple<DWORD, std::string, int> cases[] = {{2, "1", 0},
                                                         {1, "1", 0},
                                                         {0, "0", 0},
                                                         {1, "2", 1168},
                                                         {9, "3", 1168},
                                                         {2, "-1", 1168},
                                                         {2, "1a", 1168},
                                                         {2, "", 1168},
                                                         {2, "4294967297", 1168},
                                                         {0xFFFFFFFF, "1", 1168}};
    for (const auto& [installed, offered, expected] : cases) {
        SCOPED_TRACE(offered);
        rate(installed);
        const std::string file = setupFile("[Property]\r\nModuleRating=" + offered + "\r\n");
        EXPECT_EQ(RatingPromptApp(readSwitches(Arguments{"-s\"" + file + '"'})).InitInstance(),
                  expected);
        EXPECT_EQ(run("\"-s" + file + '"'), expected ? kSeenAsRatedLower : 0);
    }
}

TEST_F(Tennow, FindsFileKeyAndEntryByDefaultOrAsTold) {
    rate(2);
    EXPECT_EQ(run(""), RatingPromptApp::kNoSetupFile);
    setupFile("[Property]\r\nModuleRating=2\r\n", "bin/setup.dcf");
    EXPECT_EQ(run(""), 0);
    EXPECT_EQ(run("-rSOFTWARE\\Nobody"), kSeenAsRatedLower);

    rate(1, u"SOFTWARE\\Other");
    setupFile("Rank=2\r\n;" + std::string(300, '-') +
                  "\r\n[ Mine ]\r\nRank=2\r\n\r\n[Broken\r\n\tRank = 1 \r\n ;Rank=2\r\nrank=2",
              "a/own.dcf");
    EXPECT_EQ(run("-x -S../own.dcf -RSOFTWARE\\Other -tOld -tMine -eRank"), 0);
    EXPECT_EQ(run("-s../own.dcf -tmine -eRank"), kSeenAsRatedLower);
    setupFile(std::string(SetupFileReader::kLargestSize + 1, ' '), "bin/setup.dcf");
    EXPECT_EQ(run(""), RatingPromptApp::kNoSetupFile);
}

TEST_F(Tennow, AsksInTheNearestLanguage) {
    setUserLocale("de_AT");
    const std::pair<std::string, std::string> cases[] = {{"FRB", "Une version précédente"},
                                                         {"jpn", "続行しますか"},
                                                         {"ZHH", "之前已安裝過"},
                                                         {"ZHI", "以前安装的"},
                                                         {"PTG", "Já está"},
                                                         {"ESP", "Ya está"},
                                                         {"ELL", "A previously"},
                                                         {"RUS", "^^^A previously"},
                                                         {"XXX", "Es ist bereits"}};
    for (const auto& [code, words] : cases) EXPECT_THAT(question({"-l" + code}), HasSubstr(words));
    setUserLocale("");
}

TEST_F(Tennow, NamesTheProduct) {
    EXPECT_THAT(question({"-lENU", "-n\"My Suite\"", "-v2.1"}),
                HasSubstr("of My Suite 2.1 already"));
    EXPECT_THAT(question({"-nMy Suite", "-v\"3", "-v4"}), HasSubstr("My Suite 0.00"));
    EXPECT_THAT(question({"-kSuite"}), HasSubstr("UnknownProduct UnknownVersion"));
    ASSERT_TRUE(
        RegistryKey::create(Hive::currentUser,
                            u"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\Suite")
            .set(u"DisplayName", u"Old Suite"));
    EXPECT_THAT(question({"-kSuite", "-nNew"}), HasSubstr("Old Suite UnknownVersion"));
}

TEST_F(Tennow, AnswersAsTheUserDoesAndNoWithoutADisplay) {
    EXPECT_EQ(run("-P"), IDNO);
    const display::XServer screen({800, 600}, 1);
    for (const auto& [keys, answer] :
         {std::pair{"Return", IDYES}, {"Tab space", IDNO}, {"alt+o", IDYES}}) {
        const Process prompt = start("-p -lFRB");
        screen.use(
            std::string("search --sync --onlyvisible --name ^Installation$ windowfocus --sync"));
        // Keys that come with the question were meant for something else.
        screen.use(std::string("sleep 2.1 key ") + keys);
        EXPECT_EQ(endOf(prompt), answer);
    }
}

}  // namespace
}  // namespace tovan::tennow
