/*
 * Starts a real second program that has to find this one's window, bring it to the front and end
 * with code 0. The loop runs meanwhile, so the window can answer the other process. A second test
 * covers message numbers that are registered by name.
 */
#include "platform/window/internal/other_processes.h"

#include <gmock/gmock.h>

#include "platform/base/path_text.h"
#include "platform/system/modules.h"
#include "platform/system/processes.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;

TEST(OtherProcesses, FindAWindowAndHandOverToIt) {
    MemoryDesktop desktop;
    WNDCLASSEX kind{.className = u"First instance"};
    RegisterClassEx(kind);
    CREATESTRUCT description = popup({0, 0, 100, 100});
    description.className = kind.className;
    TestWindow frame(description, [](const MSG& m) -> Answer {
        // The sum lets the sender see that both parameters arrived: 3 and 4 give 7.
        if (m.message == WM_USER + 500) return static_cast<LRESULT>(m.wparam) + m.lparam;
        if (m.message != WM_COPYDATA) return passOn();
        const auto& copied = *reinterpret_cast<const COPYDATASTRUCT*>(m.lparam);
        // Depends on the number and on the length of the data, so a loss of either changes the
        // answer.
        return static_cast<LRESULT>(copied.dwData + copied.data.size());
    });
    // Makes the later check of IsIconic() mean something: the window is only restored if the
    // second program did it.
    ShowWindow(frame, Show::minimize);

    std::u16string program = GetModuleFileName();
    program = joinPath(parentFolder(program), u"");
    // The helper program has to lie in the same folder as the test program.
    const Process second = CreateProcess(program + u"second-instance", {});
    // The end of a program brings no message.
    SetTimer(frame, 1, 10);
    MessageLoop::runUntil([&] { return second.exitCode().has_value(); });
    EXPECT_EQ(second.exitCode(), 0);
    EXPECT_FALSE(IsIconic(frame));
    EXPECT_EQ(GetForegroundWindow(), frame);

    // Who starts a program twice has not seen what it is asking.
    frame.messages.clear();
    // The first key and the first click after the handover must not reach the window; the next
    // ones, made knowingly, must.
    desktop.typeBlindly(u" ");
    desktop.clickBlindly(GetCursorPos());
    EXPECT_THAT(frame.taken({WM_KEYDOWN, WM_LBUTTONDOWN}), ElementsAre());
    desktop.type(u" ");
    desktop.click({50, 50});
    EXPECT_THAT(frame.taken({WM_KEYDOWN, WM_LBUTTONDOWN}), ElementsAre(WM_KEYDOWN, WM_LBUTTONDOWN));
}

TEST(RegisteredMessages, HaveOneNumberForEachName) {
    const UINT cancel = RegisterWindowMessage(u"QueryCancelAutoPlay");
    // Registered numbers start at 0xC000, above the range that begins at WM_APP.
    EXPECT_GE(cancel, 0xC000U);
    // Upper and lower case make no difference to the name.
    EXPECT_EQ(RegisterWindowMessage(u"querycancelautoplay"), cancel);
    EXPECT_NE(RegisterWindowMessage(u"WM_ATLGETCONTROL"), cancel);
}

}  // namespace
}  // namespace tovan
