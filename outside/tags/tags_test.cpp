#include "outside/tags/tags.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

TEST(FileTags, TellNoLengthOfJoinedFiles) {
    const TemporaryFolder folder;
    const std::string command =
        "cd " + folder.host().native() +
        " && ffmpeg -v error -f lavfi -i sine=d=9 a.ogg a.opus a.mp3"
        " && ffmpeg -v error -f lavfi -i sine=d=5 b.ogg b.opus b.mp3"
        " && for type in ogg opus mp3; do cat a.$type b.$type > joined.$type; done";
    ASSERT_EQ(std::system(command.c_str()), 0);
    for (const std::u16string type : {u"ogg", u"opus", u"mp3"}) {
        EXPECT_NEAR(readFileTags(folder.path(u"a." + type)).value().milliseconds, 9000, 60);
        EXPECT_EQ(readFileTags(folder.path(u"joined." + type)).value().milliseconds, 0);
    }
}

}  // namespace
}  // namespace tovan
