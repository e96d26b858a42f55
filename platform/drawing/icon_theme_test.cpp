/*
 * Checks the theme search with small themes written into a temporary folder. Each readable icon is
 * a square of one colour, so the first pixel found tells which file it came from.
 */
#include "platform/drawing/icon_theme.h"

#include <gtest/gtest.h>

#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

class IconThemes : public testing::Test {
  protected:
    void writeIcon(const std::string& name, const std::string& color) const {
        folder_.write(name,
                      "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 1 1'>"
                      "<rect width='1' height='1' fill='#" +
                          color + "'/></svg>");
    }

    TemporaryFolder folder_;
};

TEST_F(IconThemes, HaveTheBestPictureOfTheChosenTheme) {
    // This theme names itself as its parent, which must not keep the reading going for ever.
    folder_.write("mine/index.theme",
                  "[Icon Theme]\nInherits=mine, parent\nDirectories=small/types,large/types\n"
                  "[small/types]\nSize=8\n[large/types]\nSize=48\nMinSize=24\nType=Scalable\n");
    folder_.write("parent/index.theme", "[Icon Theme]\nDirectories=all\n[all]\nSize=16\n");
    folder_.write("hicolor/index.theme", "[Icon Theme]\nDirectories=all\n[all]\nSize=16\n");
    writeIcon("mine/small/types/audio.svg", "111111");
    writeIcon("mine/large/types/audio.svg", "222222");
    writeIcon("parent/all/audio-mpeg.svg", "333333");
    folder_.write("parent/all/text.png", "damaged");
    writeIcon("hicolor/all/text.svg", "444444");

    // The first place does not exist and must simply add nothing.
    const IconTheme theme({folder_.host() / "missing", folder_.host()}, "mine");
    const auto colorOf = [&](std::vector<std::string> names, LONG size) {
        const Icon icon = theme.find(names, size);
        return icon ? icon.picture().pixels()[0] : 0;
    };
    // The chosen theme has no "audio-mpeg", yet its "audio" wins over the exact name in the
    // parent. At 16 pixels the folder for 24 to 48 beats the one for 8.
    EXPECT_EQ(colorOf({"audio-mpeg", "audio"}, 16), 0xFF222222);
    EXPECT_EQ(colorOf({"audio"}, 8), 0xFF111111);
    EXPECT_EQ(colorOf({"audio-mpeg"}, 16), 0xFF333333);
    // The parent's picture is damaged, so the search goes on to the common theme.
    EXPECT_EQ(colorOf({"text"}, 16), 0xFF444444);
    EXPECT_EQ(colorOf({"video"}, 16), 0u);
    // Without a theme's name the common one is still read, but it has no such icon.
    EXPECT_FALSE(IconTheme({folder_.host()}, "").find(std::vector<std::string>{"audio"}, 16));
}

}  // namespace
}  // namespace tovan
