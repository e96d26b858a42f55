/*
 * Checks which messages reach a filter, what is left in the queue at WM_QUIT, and how colour
 * schemes map to contrast modes.
 */
#include "launcher/foundation/window_helpers.h"

#include <gmock/gmock.h>

#include "platform/drawing/color.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

TEST(PumpMessages, PassesTheFiltersUnlessInDialogMode) {
    int filtered = 0;
    const MessageFilter filter([&](MSG& message) {
        filtered += message.message == WM_USER;
        return false;
    });
    for (int i = 0; i < 3; ++i) PostMessage({}, WM_USER);
    EXPECT_TRUE(PumpMessages(0, true));
    EXPECT_EQ(filtered, 0);
    EXPECT_TRUE(PumpMessages(-1));
    // The call in dialog mode took one of the three messages past the filter. The negative time
    // counts as 0 and still handles the two that were left.
    EXPECT_EQ(filtered, 2);
}

TEST(PumpMessages, LeavesTheEndOfTheProgramToTheOuterLoop) {
    for (const bool dialogMode : {false, true}) {
        PostMessage({}, WM_USER);
        PostQuitMessage(3);
        EXPECT_FALSE(PumpMessages(60'000, dialogMode));
        // Taking WM_QUIT out also leaves the queue empty for the second round.
        const auto left = PeekMessage();
        ASSERT_TRUE(left);
        EXPECT_EQ(left->message, WM_QUIT);
        EXPECT_EQ(left->wparam, 3u);
    }
}

TEST(HighContrast, TellsBlackWindowsFromLightOnes) {
    setColorScheme(ColorScheme::highContrastDark);
    EXPECT_EQ(GetHighContrastMode(), kHighContrastBlack);
    setColorScheme(ColorScheme::highContrastLight);
    EXPECT_EQ(GetHighContrastMode(), kHighContrastLight);
    setColorScheme(ColorScheme::standard);
    EXPECT_EQ(GetHighContrastMode(), kHighContrastOff);
}

}  // namespace
}  // namespace tovan::launcher
