#include "plugins/archive/categories.h"

#include <gmock/gmock.h>

#include "platform/system/host_folders.h"
#include "platform/system/paths.h"

namespace tovan::ferrow {
namespace {

using namespace testing;

TEST(FileKinds, ComeBackAsTheyWereStored) {
    const FileKinds kinds{{kMusic, u"Musik", {u".mp3", u".flac"}}, {kCustom, u"Eigene Arten", {}}};
    EXPECT_EQ(kindsFromText(toText(kinds)), kinds);
    EXPECT_EQ(kindsFromText(u"8>Musik>.mp3|4096>Later>.x|nonsense||>>").size(), 1u);
}

TEST(SystemExcludes, AreWhatTheSuiteWritesUnlessThatIsAskedFor) {
    const auto excluded = [](const std::filesystem::path& source) {
        std::vector<std::u16string> folders;
        AddSystemExcludes(fromHostPath(source.native()), folders);
        return folders;
    };
    const std::u16string settings = fromHostPath(userDataFolder().native());
    EXPECT_THAT(excluded(homeFolder()), Contains(settings));
    EXPECT_THAT(excluded(userDataFolder()), Not(Contains(settings)));
}

}  // namespace
}  // namespace tovan::ferrow
