#include "launcher/core/session_display.h"

#include <gtest/gtest.h>

namespace tovan::launcher {
namespace {

TEST(SessionDisplays, AreApartOnlyWhereNoNameIsShared) {
    const SessionDisplay desktop{.x11 = 1, .wayland = 2};
    EXPECT_TRUE(desktop.isApartFrom({.x11 = 3})) << "over the network";
    EXPECT_TRUE(desktop.isApartFrom({.x11 = 3, .wayland = 4}));
    EXPECT_FALSE(desktop.isApartFrom({.x11 = 3, .wayland = 2}));
    EXPECT_FALSE(desktop.isApartFrom({.wayland = 2})) << "a service has started it";
    EXPECT_FALSE(SessionDisplay{.x11 = 1}.isApartFrom({.wayland = 4})) << "nobody knows";
}

}  // namespace
}  // namespace tovan::launcher
