#include "launcher/foundation/system_colors.h"

#include <gmock/gmock.h>

#include "platform/drawing/color.h"

namespace tovan::launcher {
namespace {

TEST(SystemColors, JoinThoseOfTheSkin) {
    XMLDocument skin;
    ASSERT_TRUE(skin.load(u"<skin><a><colors/></a><colors><own/></colors><colors/></skin>"));
    setSysColor(SysColor::windowText, RGB(1, 20, 255));
    AddSystemColors(skin);
    setColorScheme(ColorScheme::standard);

    const auto sections = skin.selectNodes(u"//colors");
    EXPECT_TRUE(sections.front().children().empty());
    EXPECT_TRUE(sections.back().children().empty());
    const auto colors = sections[1].children();
    ASSERT_EQ(colors.size(), 1u + 28);
    EXPECT_EQ(colors[1].name(), u"threeddkshadow.sysclr");
    EXPECT_EQ(colors.back().name(), u"windowtext.sysclr");
    const std::vector<XMLAttribute> expected{
        {u"red", u"1"}, {u"green", u"20"}, {u"blue", u"255"}, {u"alpha", u"0"}};
    EXPECT_EQ(colors.back().attributes(), expected);

    skin.load(u"<skin/>");
    AddSystemColors(skin);
    EXPECT_TRUE(skin.documentElement().children().empty());
}

}  // namespace
}  // namespace tovan::launcher
