#include "platform/base/format.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

TEST(Format, FillsPlaceholdersAsPrintfDoes) {
    EXPECT_EQ(format(u"%s: %d of %u (%.1f %%)", u"Track", -3, 4000000000u, 12.25),
              u"Track: -3 of 4000000000 (12.2 %)");
    EXPECT_EQ(format(u"%02d:%.2d|%5d|%-5d|%05d", 7, 7, 42, 42, -42), u"07:07|   42|42   |-0042");
    EXPECT_EQ(format(u"%8.8X %x %lu", 0xBEEF, -1, std::uint64_t(1) << 40),
              u"0000BEEF ffffffff 1099511627776");
    // A code that came as an unsigned number is still negative as "%d".
    EXPECT_EQ(format(u"%d", 0xFFFFFFFFu), u"-1");
    EXPECT_EQ(format(u"%c%5.2s|%.0f", u'x', u"abc", 2), u"x   ab|2");
}

TEST(Format, LeavesWhatHasNoFittingArgument) {
    EXPECT_EQ(format(u"100% %s %d", u"%s"), u"100% %s %d");
    EXPECT_EQ(format(u"%d %s %", u"text", 5), u"%d %s %");
}

TEST(FormatMessage, TakesInsertsInAnyOrderAndReadsThemOnce) {
    EXPECT_EQ(FormatMessage(u"%2 in %1%n%1!03d! %3 %%", {5, u"%1"}), u"%1 in 5\r\n005 %3 %");
    EXPECT_EQ(FormatMessage(u"%1!s! and %1!d!", {u"a"}), u"a and a!d!");
    // Once filled, a text may still hold a place for the next one.
    EXPECT_EQ(FormatMessage(FormatMessage(u"%1: %2", {u"Disc", u"%1"}), {u"full"}), u"Disc: full");
}

}  // namespace
}  // namespace tovan
