/*
 * Makes short tones with ffmpeg in a temporary folder and checks the length that readFileTags
 * gives: within 60 ms where it is known for the whole file, else 0. Without ffmpeg each test ends
 * at its first assertion.
 */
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
        // These last 9 + 5 = 14 seconds, so the 9000 of the first part would be as wrong as 5000.
        EXPECT_EQ(readFileTags(folder.path(u"joined." + type)).value().milliseconds, 0);
    }
}

TEST(FileTags, TellNoLengthThatIsAGuess) {
    const TemporaryFolder folder;
    // Only told.mp3 keeps the header with the length. The tone grows higher and louder, so that
    // -q:a 2 changes the bit rate along the way.
    const std::string command =
        "cd " + folder.host().native() +
        " && ffmpeg -v error -f lavfi -i 'aevalsrc=sin(300*t*t)*t/9:d=9' -write_xing 0"
        " -b:a 128k constant.mp3 -write_xing 0 -q:a 2 variable.mp3 -q:a 2 told.mp3";
    ASSERT_EQ(std::system(command.c_str()), 0);
    EXPECT_NEAR(readFileTags(folder.path(u"constant.mp3")).value().milliseconds, 9000, 60);
    EXPECT_NEAR(readFileTags(folder.path(u"told.mp3")).value().milliseconds, 9000, 60);
    EXPECT_EQ(readFileTags(folder.path(u"variable.mp3")).value().milliseconds, 0);
}

}  // namespace
}  // namespace tovan
