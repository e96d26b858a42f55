/*
 * Checks numbering across case, given numbers and the limit in bytes.
 */
#include "platform/system/free_names.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

TEST(FreeNames, GiveEveryFileItsOwn) {
    FreeNames names;
    EXPECT_EQ(names.take(u"a.txt"), u"a.txt");
    EXPECT_EQ(names.take(u"A.txt"), u"A (2).txt");
    EXPECT_EQ(names.take(u"a (3).txt"), u"a (3).txt");
    // 2 was used for "A.txt" and 3 is taken.
    EXPECT_EQ(names.take(u"a.txt"), u"a (4).txt");
    EXPECT_EQ(names.take(u".profile"), u".profile");
    EXPECT_EQ(names.take(u".profile"), u".profile (2)");
    // 255 bytes are the most, and these take three each.
    const std::u16string longName(85, u'\u65E5');
    names.take(longName);
    // " (2)" needs four bytes, so two characters go: 249 + 4 = 253.
    EXPECT_EQ(names.take(longName), std::u16string(83, u'\u65E5') + u" (2)");
}

}  // namespace
}  // namespace tovan
