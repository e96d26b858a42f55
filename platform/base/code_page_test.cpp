#include "platform/base/code_page.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

class CodePage : public testing::Test {
  protected:
    ~CodePage() override { setAnsiCodePage(CP_UTF8); }
};

TEST_F(CodePage, LosesNothingByDefault) {
    const std::u16string name = u"\u00DCber \u97F3\u697D \U0001F4BF";
    EXPECT_EQ(fromAnsi(toAnsi(name)), name);
    EXPECT_FALSE(IsDBCSLeadByte(0xE3));
}

TEST_F(CodePage, ReadsOldTextsAsTheyWereWritten) {
    EXPECT_EQ(fromAnsi("caf\xE9"), u"caf\u00E9");
    EXPECT_EQ(fromAnsi("\x93x\x94 \x81"), u"\u201Cx\u201D \uFFFD");
    EXPECT_EQ(fromAnsi("\xC3\x9C"
                       "ber caf\xC3"),
              u"\u00DCber caf\uFFFD");
}

TEST_F(CodePage, ReplacesWhatAnOldPageLacks) {
    ASSERT_TRUE(setAnsiCodePage(1252));
    EXPECT_EQ(toAnsi(u"\u00DCber \u20AC\U0001F4BF\u97F3."),
              "\xDC"
              "ber \x80??.");
    EXPECT_EQ(fromAnsi("\xDC"
                       "ber \x80\x81."),
              u"\u00DCber \u20AC\uFFFD.");
    const std::string text(10'000, '\xE4');
    EXPECT_EQ(fromAnsi(text), std::u16string(10'000, u'\u00E4'));
    EXPECT_FALSE(setAnsiCodePage(1));
    EXPECT_EQ(GetACP(), 1252u);
}

TEST_F(CodePage, KnowsCharactersOfTwoBytes) {
    ASSERT_TRUE(setAnsiCodePage(932));
    EXPECT_EQ(toAnsi(u"\u97F3a"),
              "\x89\xB9"
              "a");
    EXPECT_EQ(fromAnsi("\x89\xB9"
                       "a\x89"),
              u"\u97F3a\uFFFD");
    EXPECT_TRUE(IsDBCSLeadByte(0x89));
    EXPECT_FALSE(IsDBCSLeadByte(0xB9));
}

TEST_F(CodePage, DecodesUpToTheFirstMistake) {
    std::string_view text = "\xC3\xA4z\xE4z";
    EXPECT_EQ(decodeText(text, "UTF-8"), u"\u00E4z");
    EXPECT_EQ(text, "\xE4z");
    EXPECT_EQ(decodeText(text, "no such encoding"), u"");
    EXPECT_EQ(decodeText(text, "windows-1252"), u"\u00E4z");
}

}  // namespace
}  // namespace tovan
