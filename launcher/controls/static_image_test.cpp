/*
 * Renders three image controls in one scene and reads single pixels to tell a stretched, a centred
 * and a missing picture apart.
 */
#include "launcher/controls/static_image.h"

#include <gtest/gtest.h>

#include "launcher/controls/controls_skin.h"
#include "launcher/testing/skin_scene.h"

namespace tovan::launcher {
namespace {

TEST(StaticImage, FillsItsPlaceOrStandsInTheMiddle) {
    SkinScene<UIControlsSkin> scene(
        "<colors><ground red='9' green='9' blue='9'/></colors>"
        "<bitmaps><dot file='dot.svg' alpha='true'/></bitmaps><window bkgndColor='ground'>"
        "<staticImage id='whole' image='dot' width='40' height='20'/>"
        "<staticImage id='middle' image='dot' centerImage='true' offsetTop='20' width='40'"
        " height='20'/><staticImage id='none' offsetTop='40' width='40' height='20'/></window>",
        {100, 100},
        {{"dot.svg",
          "<svg xmlns='http://www.w3.org/2000/svg' width='10' height='10'>"
          "<rect width='10' height='10' fill='#000001'/></svg>"}});
    constexpr COLORREF kDot = RGB(0, 0, 1);
    constexpr COLORREF kGround = RGB(9, 9, 9);
    EXPECT_EQ(scene.colorAt(scene.frame[u"whole"], {1, 1}), kDot);
    EXPECT_EQ(scene.colorAt(scene.frame[u"whole"], {38, 18}), kDot);
    // The dot moves by (40 - 10) / 2 = 15 and (20 - 10) / 2 = 5. Row 6 therefore crosses it, with
    // ground up to column 14, the dot from 15 to 24 and ground again from 25.
    EXPECT_EQ(scene.colorAt(scene.frame[u"middle"], {14, 6}), kGround);
    EXPECT_EQ(scene.colorAt(scene.frame[u"middle"], {15, 6}), kDot);
    EXPECT_EQ(scene.colorAt(scene.frame[u"middle"], {25, 6}), kGround);
    // PaintBackground returns early without a picture, so the window's own colour remains.
    EXPECT_EQ(scene.colorAt(scene.frame[u"none"]), kGround);
}

}  // namespace
}  // namespace tovan::launcher
