#include "launcher/foundation/texts.h"

#include <gmock/gmock.h>

#include "launcher/testing/suite_texts.h"
#include "platform/base/locale.h"

namespace tovan::launcher {
namespace {

TEST(Texts, ShowSizesInFittingUnits) {
    struct Case {
        std::int64_t kilobytes;
        int decimals;
        std::u16string_view text;
    };
    const Case cases[] = {
        {0, 0, u"0\u00A0KB"},
        {1023, 0, u"1,023\u00A0KB"},
        {1024, 0, u"1\u00A0MB"},
        {1536, 1, u"1.5\u00A0MB"},
        {1048575, 0, u"1,024\u00A0MB"},
        {1048576, 0, u"1.0\u00A0GB"},
        {4831839, 2, u"4.61\u00A0GB"},
        {0x3FFFFFFF, 0, u"1,024.0\u00A0GB"},
        {0x40000000, 0, u"1.0\u00A0TB"},
        {-1, 0, u"(1)\u00A0KB"},
    };
    const SuiteTexts texts;
    setUserLocale("en_US");
    EXPECT_EQ(formatBytes(0), u"0\u00A0KB");
    EXPECT_EQ(formatBytes(1), u"1\u00A0KB");
    EXPECT_EQ(formatBytes(13'000'000), u"12\u00A0MB");
    for (const auto& [kilobytes, decimals, text] : cases) {
        EXPECT_EQ(FormatByteSize(kilobytes, decimals), text);
    }
    setUserLocale("de_DE");
    EXPECT_EQ(FormatByteSize(1048576), u"1,0\u00A0GB");
    EXPECT_EQ(FormatNumberForLocale(4294967295), u"4.294.967.295");
    setUserLocale("");
}

TEST(Texts, ShowTimesAsPlayersDo) {
    EXPECT_EQ(FormatDuration(59), u"0:59");
    EXPECT_EQ(FormatDuration(3599), u"59:59");
    EXPECT_EQ(FormatDuration(3600), u"1:00:00");
}

TEST(Texts, OfMenusLoseTheMarksOfTheirKeys) {
    const std::pair<std::u16string_view, std::u16string_view> cases[] = {
        {u"&Copy disc", u"Copy disc"},
        {u"Drag && &drop && &go", u"Drag && drop && &go"},
        {u"\u30B3\u30D4\u30FC (&C)", u"\u30B3\u30D4\u30FC"},
        {u"&&", u"&&"},
        {u"End&", u"End"},
        {u"", u""},
    };
    for (const auto& [menu, text] : cases) EXPECT_EQ(StripMenuAccelerator(menu), text);
}

}  // namespace
}  // namespace tovan::launcher
