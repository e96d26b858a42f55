#include "launcher/skin/font_list.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tovan::launcher {
namespace {

TEST(FontList, HasEachFamilyOnceAndShowsItsName) {
    const std::vector<std::u16string>& fonts = GetFonts();
    ASSERT_FALSE(fonts.empty());
    EXPECT_EQ(std::ranges::adjacent_find(fonts, std::ranges::greater_equal()), fonts.end());
    const FontSample& sample = GetFontSample(fonts.front());
    EXPECT_GT(sample.size.cx, sample.size.cy);
}

}  // namespace
}  // namespace tovan::launcher
