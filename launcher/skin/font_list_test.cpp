/*
 * Checks the list on the fonts of the machine it runs on.
 */
#include "launcher/skin/font_list.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tovan::launcher {
namespace {

TEST(FontList, HasEachFamilyOnceAndShowsItsName) {
    FontList list;
    const std::vector<FontListEntry>& fonts = list.GetFonts();
    const auto face = [](const FontListEntry& entry) { return entry.logFont.face; };
    // Finding no neighbour that is greater or equal proves two things at once: the faces are
    // sorted, and none occurs twice.
    EXPECT_EQ(std::ranges::adjacent_find(fonts, std::ranges::greater_equal(), face), fonts.end());
    const auto own = std::ranges::find(fonts, Font::system().description().face, face);
    ASSERT_NE(own, fonts.end());
    EXPECT_TRUE(own->showsOwnName);
    EXPECT_GT(own->width, own->height);
    // The same address shows that the list is not built again.
    EXPECT_EQ(&list.GetFonts(), &fonts);
}

}  // namespace
}  // namespace tovan::launcher
