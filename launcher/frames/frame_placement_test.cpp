/*
 * Checks the placement arithmetic with a least frame of 900 by 650 on a screen of 1280 by 1024.
 * Several cases lie right at a limit or one pixel beyond it. The corner {190, 187} is the centred
 * one, from 640 - 450 and 512 - 325, and shows that no stored corner was used.
 */
#include "launcher/frames/frame_placement.h"

#include <gtest/gtest.h>

#include "platform/window/memory_desktop.h"

namespace tovan::launcher {
namespace {

constexpr SIZE kScreen{1280, 1024};
constexpr SIZE kLeast{900, 650};

TEST(FramePlacement, LargeFontsAndJapaneseNeedMoreRoomIfTheScreenHasIt) {
    const SizeLimits skin{kLeast};
    EXPECT_EQ(adaptLimits(skin, 1, u"ENU", kScreen), skin);
    EXPECT_EQ(adaptLimits(skin, 1.25, u"ENU", kScreen).least, (SIZE{1135, 720}));
    // Japanese adds 30 to the width, and the lower case shows that the case of the language code
    // does not matter.
    EXPECT_EQ(adaptLimits(skin, 1.25, u"jpn", kScreen).least, (SIZE{1165, 720}));
    // A screen smaller than the skin's least size becomes the least size itself.
    EXPECT_EQ(adaptLimits(skin, 1, u"ENU", {819, 614}).least, (SIZE{819, 614}));
}

TEST(FramePlacement, AFrameThatWouldLeaveTheScreenIsCentredForItsLeastSize) {
    // {380, 374} is the last corner that keeps the least frame on the screen; 381 or 375 is
    // refused. A stored size of 1700 by 1060 is cut to the screen, which leaves only the origin as
    // its corner.
    const struct {
        std::optional<POINT> corner;
        SIZE stored;
        RECT place;
    } cases[] = {
        {std::nullopt, {1000, 0}, RECT::at({190, 187}, {1000, 650})},
        {POINT{380, 374}, {500, 700}, RECT::at({380, 324}, {900, 700})},
        {POINT{100, 100}, {1700, 1060}, RECT::at({}, kScreen)},
        {POINT{381, 0}, {}, RECT::at({190, 187}, kLeast)},
        {POINT{0, 375}, {}, RECT::at({190, 187}, kLeast)},
        {POINT{INT32_MAX, 0}, {}, RECT::at({190, 187}, kLeast)},
        {POINT{-40, -8}, {}, RECT::at({-40, -8}, kLeast)},
        {POINT{-1000, 0}, {}, RECT::at({190, 187}, kLeast)},  // of a monitor that is gone
    };
    for (const auto& each : cases) {
        EXPECT_EQ(placeFrame(each.corner, each.stored, kLeast, kScreen), each.place);
    }
}

TEST(FramePlacement, AFrameComesBackToItsSecondMonitor) {
    struct TwoMonitors : MemoryDesktop {
        std::vector<Monitor> monitors() const override {
            return {{RECT::at({}, kScreen)}, {RECT::at({kScreen.cx, 0}, kScreen)}};
        }
    } desktop;
    // 1450 + 900 ends at 2350, within the second monitor, which reaches from 1280 to 2560. A
    // corner at 2600 is beyond both.
    EXPECT_EQ(placeCorner(POINT{1450, 100}, kLeast, kScreen), (POINT{1450, 100}));
    EXPECT_EQ(placeCorner(POINT{2600, 100}, kLeast, kScreen), (POINT{190, 187}));
    EXPECT_EQ(placeFrame(POINT{1450, 100}, {1000, 700}, kLeast, kScreen),
              RECT::at({1450, 100}, {1000, 700}));
    // The width of 1700 is cut to 1280, so the frame fits only from the monitor's left edge.
    EXPECT_EQ(placeFrame(POINT{1450, 100}, {1700, 700}, kLeast, kScreen),
              RECT::at({kScreen.cx, 100}, {kScreen.cx, 700}));
}

TEST(FramePlacement, AllEightBordersSizeTheFrame) {
    // The inner rectangle runs from 108 to 492 across and from 208 to 492 down. The grip begins at
    // 492 - 15 = 477 both ways, so 476 is just outside it.
    const std::pair<POINT, std::optional<HitCode>> cases[] = {
        {{107, 300}, HTLEFT},       {{492, 300}, HTRIGHT},       {{300, 207}, HTTOP},
        {{300, 492}, HTBOTTOM},     {{100, 200}, HTTOPLEFT},     {{499, 200}, HTTOPRIGHT},
        {{100, 499}, HTBOTTOMLEFT}, {{499, 499}, HTBOTTOMRIGHT}, {{477, 477}, HTBOTTOMRIGHT},
        {{476, 477}, std::nullopt}, {{108, 208}, std::nullopt},
    };
    for (const auto& [at, border] : cases) {
        EXPECT_EQ(sizingBorderAt({100, 200, 500, 500}, {8, 8}, at), border) << at.x << ", " << at.y;
    }
}

}  // namespace
}  // namespace tovan::launcher
