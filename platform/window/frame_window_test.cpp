/*
 * Takes one frame with real resources through its life: creation, layout of the view, focus, a key
 * and closing.
 */
#include "platform/window/frame_window.h"

#include <gmock/gmock.h>

#include "platform/base/path_text.h"
#include "platform/system/paths.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

TEST(Frames, TakeWhatTheyShowFromALibrary) {
    MemoryDesktop desktop;
    const std::u16string program = GetModuleFileName();
    const HMODULE library = LoadLibrary(joinPath(parentFolder(program), u"MainrENU.dll"));
    {
        // Frame, filter and view live in this block so that they are gone before the library is
        // freed.
        CFrameWindowImpl frame(u"Test frame", library, 4);
        ASSERT_TRUE(frame.create());
        EXPECT_EQ(GetWindowText(frame), u"Test program");
        EXPECT_TRUE(frame.menu().find(1005));
        const MessageFilter keys([&](MSG& m) { return frame.TranslateAccelerator(m); });
        TestWindow view(child(frame, {0, 0, 1, 1}));
        frame.setView(view);
        EXPECT_EQ(GetPlace(view), GetClientRect(frame));
        MoveWindow(frame, {0, 0, 300, 200});
        // The title bar takes nothing from the client area, so the view gets the full 300 by 200.
        EXPECT_EQ(GetPlace(view), (RECT{0, 0, 300, 200}));
        ShowWindow(frame, Show::show);
        EXPECT_EQ(GetFocus(), view);
        desktop.tap(VK_F1, {VK_SHIFT});
        // Closing destroys the frame, whose WM_DESTROY handler posts the quit message; without it
        // run() would not return.
        SendMessage(frame, WM_CLOSE);
        EXPECT_EQ(MessageLoop::run(), 0);
    }
    FreeLibrary(library);
}

}  // namespace
}  // namespace tovan
