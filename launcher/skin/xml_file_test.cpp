/*
 * Checks reading from a skin package and the conversion of attributes, on small packages and
 * documents built in the tests.
 */
#include "launcher/skin/xml_file.h"

#include <gtest/gtest.h>

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/testing/test_skin.h"
#include "platform/base/com_error.h"

namespace tovan::launcher {
namespace {

TEST(XMLFile, ReadsOldFilesInTheCodePageOfTheirAuthors) {
    // The byte E9 followed by a quote is not valid UTF-8, so the first parse fails and the code
    // page is tried. The second entry is broken in any encoding.
    const TestPackage package({{"a.xml", "<a t='caf\xE9'/>"}, {"b.xml", "<a"}});
    XMLFile file(std::make_shared<ZipFile>(package.folder.path(u"test.skn")), u"");
    // Asks in another case than the entry was stored in: names are matched regardless of case.
    EXPECT_TRUE(file.Load(u"A.xml"));
    EXPECT_EQ(file.SelectSingleNode(u"/a").attribute(u"t"), u"caf\u00E9");
    EXPECT_FALSE(file.Load(u"b.xml"));
    // The failed load must also have dropped the document of the first one.
    EXPECT_FALSE(file.GetDocument());
}

TEST(ZipFile, HandsOutAnEntryAsAStream) {
    const TestPackage package({{"a.txt", std::string("abc")}});
    ZipFile file(package.folder.path(u"test.skn"));
    EXPECT_FALSE(file.OpenStream(u"b.txt"));
    const auto stream = file.OpenStream(u"A.TXT");
    ASSERT_TRUE(stream);
    // One character longer than the entry, so the count has to report 3 rather than the size asked
    // for.
    std::string read(4, ' ');
    std::size_t count = 0;
    stream->Read(std::as_writable_bytes(std::span(read)), &count);
    EXPECT_EQ(read.substr(0, count), "abc");
}

TEST(XMLAttributeParser, ReadsValuesAsTheyAreMeant) {
    XMLDocument document;
    document.load(
        u"<a yes='True' no='0' one='-1' word='yes' byte='255' large='256' hex='0x80000010'"
        u" octal='010' empty=''/>");
    const XMLAttributeParser attributes(document.documentElement());
    EXPECT_TRUE(attributes.GetBool(u"yes"));
    // The fallback is the opposite of the value, which shows that the attribute wins.
    EXPECT_FALSE(attributes.GetBool(u"no", true));
    EXPECT_TRUE(attributes.GetBool(u"one"));
    EXPECT_TRUE(attributes.GetBool(u"missing", true));
    EXPECT_THROW(attributes.GetBool(u"word"), _com_error);
    EXPECT_EQ(attributes.GetInt(u"one"), -1);
    EXPECT_EQ(attributes.GetInt(u"missing", 7), 7);
    // An empty attribute is there, so it is converted and fails; it doesn't count as missing.
    EXPECT_THROW(attributes.GetInt(u"empty"), _com_error);
    EXPECT_EQ(attributes.GetByte(u"byte"), 255);
    // 256 is one more than a BYTE holds and must not wrap to 0.
    EXPECT_THROW(attributes.GetByte(u"large"), _com_error);
    EXPECT_EQ(attributes.GetString(u"empty", u"x"), u"");
    EXPECT_EQ(attributes.getStyle(u"hex"), 0x80000010);
    EXPECT_EQ(attributes.getStyle(u"octal"), 8u);
    EXPECT_EQ(attributes.getStyle(u"word"), 0u);
    EXPECT_THROW(XMLAttributeParser{XMLNode()}, _com_error);
}

}  // namespace
}  // namespace tovan::launcher
