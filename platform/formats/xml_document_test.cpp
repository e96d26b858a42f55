#include "platform/formats/xml_document.h"

#include <gmock/gmock.h>

#include "platform/base/com_error.h"

namespace tovan {
namespace {

using testing::ElementsAre;

std::span<const std::byte> bytesOf(std::string_view text) {
    return std::as_bytes(std::span(text));
}

XMLDocument parsed(std::u16string_view text) {
    XMLDocument document;
    EXPECT_TRUE(document.load(text));
    return document;
}

std::vector<std::u16string> namesOf(const std::vector<XMLNode>& nodes) {
    std::vector<std::u16string> names;
    for (const XMLNode& node : nodes) names.push_back(node.name());
    return names;
}

TEST(XMLDocument, GivesNodesInTheirOrder) {
    const XMLDocument document = parsed(
        u"<?xml version='1.0'?>\n<!-- skin -->\n<skin b='2' a='&lt;\u00E4'>\n  <x.y/>\n  "
        u"text\n</skin>");
    EXPECT_EQ(document.children().front().type(), XMLNodeType::comment);
    const XMLNode skin = document.documentElement();
    EXPECT_EQ(skin.attribute(u"a"), u"<\u00E4");
    EXPECT_EQ(skin.attribute(u"c"), std::nullopt);
    EXPECT_THAT(skin.attributes(),
                ElementsAre(XMLAttribute{u"b", u"2"}, XMLAttribute{u"a", u"<\u00E4"}));
    ASSERT_EQ(skin.children().size(), 2u);
    EXPECT_EQ(skin.children()[0].name(), u"x.y");
    EXPECT_EQ(skin.children()[1].type(), XMLNodeType::text);
}

TEST(XMLDocument, SelectsByPath) {
    const XMLDocument document = parsed(
        u"<d><bars><bar id='a'/><bar id='main'><one/></bar></bars>"
        u"<d><fonts><Language.17><two/></Language.17></fonts></d><fonts><three/></fonts></d>");
    struct Case {
        std::u16string_view path;
        std::vector<std::u16string> names;
    };
    for (const Case& c : {
             Case{u"/d/fonts/*", {u"three"}},
             Case{u"//d/fonts/*", {u"Language.17", u"three"}},
             Case{u"//fonts/Language.17/two", {u"two"}},
             Case{u"//d/bars/bar[@id = \"main\"]/*", {u"one"}},
             Case{u"//d/bars/bar[@id = \"none\"]", {}},
             Case{u"*", {u"d"}},
             Case{u"fonts", {}},
         }) {
        EXPECT_EQ(namesOf(document.selectNodes(c.path)), c.names);
    }
    EXPECT_EQ(document.documentElement().selectSingleNode(u"fonts/*").name(), u"three");
    EXPECT_THROW(document.selectNodes(u"//d/fonts/a,b"), _com_error);
    EXPECT_THROW(XMLDocument().selectNodes(u"*"), _com_error);
}

TEST(XMLDocument, ChangesWhileNodesAreHeld) {
    XMLNode include;
    XMLNode color;
    {
        const XMLDocument document = parsed(u"<skin><include file='colors.xml'/><fonts/></skin>");
        const XMLDocument colors = parsed(u"<colors><red value='1'/></colors>");
        const XMLNode skin = document.documentElement();
        include = skin.selectSingleNode(u"include");
        EXPECT_FALSE(document.replaceChild(include, {}));
        EXPECT_TRUE(skin.replaceChild(include, colors.selectNodes(u"*")));
        EXPECT_FALSE(skin.replaceChild(include, {}));
        EXPECT_EQ(namesOf(skin.children()), (std::vector<std::u16string>{u"colors", u"fonts"}));
        EXPECT_THAT(document.selectNodes(u"//include"), ElementsAre());
        EXPECT_THAT(document.selectNodes(u"*"), ElementsAre(skin));
        EXPECT_THAT(document.children(), ElementsAre(skin));

        color = skin.selectSingleNode(u"colors").appendElement(u"face.sysclr");
        color.setAttribute(u"value", u"1");
        color.setAttribute(u"value", u"2");
        skin.appendCopy(color);
        EXPECT_EQ(document.selectNodes(u"//face.sysclr[@value = '2']").size(), 2u);
        EXPECT_EQ(colors.selectNodes(u"//face.sysclr").size(), 0u);
    }
    EXPECT_EQ(include.attribute(u"file"), u"colors.xml");
    EXPECT_EQ(color.attributes().size(), 1u);
}

TEST(XMLDocument, TellsWhereATextIsWrong) {
    struct Case {
        std::u16string_view text;
        int line;
        int position;
    };
    for (const Case& c : {
             Case{u"<a>\r\n  <\u00E4>\r\n</b></a>", 3, 3},
             Case{u"<a>\n\u00E4\u00E4 <b c=1/></a>", 2, 9},
             Case{u"<a/>\n<b/>", 2, 2},
             Case{u"<a/>\n text", 2, 2},
             Case{u"<!-- nothing -->", 1, 17},
             Case{u"", 1, 1},
         }) {
        XMLDocument document = parsed(u"<before/>");
        EXPECT_FALSE(document.load(c.text));
        EXPECT_FALSE(document);
        EXPECT_FALSE(document.documentElement());
        EXPECT_FALSE(document.parseError().reason.empty());
        EXPECT_EQ(document.parseError().line, c.line);
        EXPECT_EQ(document.parseError().position, c.position);
    }
}

TEST(XMLDocument, ReadsBytesInTheirEncoding) {
    for (const std::string_view text : {
             std::string_view("<a b='\xC3\xA4'/>"),
             std::string_view("\xEF\xBB\xBF<a b='\xC3\xA4'/>"),
             std::string_view("<?xml version=\"1.0\" encoding='windows-1252'?><a b='\xE4'/>"),
             std::string_view("\xFF\xFE<\0a\0 \0b\0=\0'\0\xE4\0'\0/\0>\0", 22),
         }) {
        XMLDocument document;
        EXPECT_TRUE(document.load(bytesOf(text)));
        EXPECT_EQ(document.documentElement().attribute(u"b"), u"\u00E4");
    }
    // An old text without a declaration is not taken for UTF-8.
    XMLDocument document;
    EXPECT_FALSE(document.load(bytesOf("<a>\n<b c='\xE4'/></a>")));
    EXPECT_EQ(document.parseError().line, 2);
    EXPECT_EQ(document.parseError().position, 7);
}

}  // namespace
}  // namespace tovan
