/*
 * Runs message boxes on a desktop in memory, once over a visible main window and once over a
 * minimized one. The box holds up its caller until it is answered, so each check is queued before
 * the box is opened and ends by pressing a key.
 */
#include "launcher/skin/centered_message_box.h"

#include <gmock/gmock.h>

#include "launcher/skin/skin_app.h"
#include "platform/window/keys.h"
#include "platform/window/memory_desktop.h"

namespace tovan::launcher {
namespace {

TEST(CenteredMessageBox, StandsInTheMiddleOfTheMainWindowAndLeavesItMinimized) {
    MemoryDesktop desktop;
    TovanSkinApp app(u"test");
    app.setAppName(u"Burner");
    const HWND frame = CreateWindowEx({.className = u"Static",
                                       .style = WS_POPUP | WS_VISIBLE,
                                       .x = 100,
                                       .y = 50,
                                       .cx = 800,
                                       .cy = 600});
    app.SetMainWindow(frame);
    desktop.then([&] {
        const RECT box = GetWindowRect(GetActiveWindow());
        // The frame's middle is 100 + 800 / 2 = 500 across and 50 + 600 / 2 = 350 down. One pixel
        // is allowed for rounding.
        EXPECT_NEAR((box.left + box.right) / 2, 500, 1);
        EXPECT_NEAR((box.top + box.bottom) / 2, 350, 1);
        EXPECT_EQ(GetWindowText(GetActiveWindow()), u"Burner");
        // Return presses the default button, here Yes.
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(CenteredMsgBox(u"Go on?", MB_YESNO).result(), IDYES);

    ShowWindow(frame, Show::minimize);
    desktop.then([&] {
        EXPECT_TRUE(IsIconic(frame));
        EXPECT_FALSE(GetActiveWindow());
        EXPECT_EQ(GetOwner(desktop.callingWindow()), frame);
        // The box becomes active only once its owner is restored, and can then take the key.
        ShowWindow(frame, Show::restore);
        EXPECT_EQ(GetWindowText(GetActiveWindow()), u"Burner");
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(CenteredMsgBox(u"Go on?", MB_YESNO).result(), IDYES);
    DestroyWindow(frame);
}

}  // namespace
}  // namespace tovan::launcher
