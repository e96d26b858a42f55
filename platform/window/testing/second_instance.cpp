#include <array>

#include "platform/window/input.h"
#include "platform/window/message_arguments.h"
#include "platform/window/message_loop.h"

/// Hands over to a running program, as its second instance would. The exit code tells how far it
/// came.
int main() {
    using namespace tovan;
    const HWND frame = FindWindow(u"First instance");
    if (!frame) return 1;
    if (!IsIconic(frame) || !PostMessage(frame, WM_SYSCOMMAND, SC_RESTORE)) return 2;
    constexpr std::array data{std::byte{1}, std::byte{2}};
    const COPYDATASTRUCT copied{7, data};
    if (SendMessage(frame, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&copied)) != 9) return 3;
    if (SendMessage(frame, WM_USER + 500, 20, 22) != 42) return 4;
    return SetForegroundWindow(frame) ? 0 : 5;
}
