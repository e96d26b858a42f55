#include "platform/menus/accelerators.h"

#include <algorithm>

#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

namespace tovan {

bool TranslateAccelerator(HWND window, const AcceleratorTable& keys, const MSG& message,
                          const Menu& menu) {
    const bool pressed = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    if (!pressed || !IsWindowEnabled(window)) return false;
    const auto found = std::ranges::find_if(keys, [&](const Accelerator& each) {
        return each.key == static_cast<int>(message.wparam) && each.ctrl == isKeyDown(VK_CONTROL) &&
               each.shift == isKeyDown(VK_SHIFT) && each.alt == isKeyDown(VK_MENU);
    });
    if (found == keys.end()) return false;
    const MenuItem* const item = menu.find(found->command);
    if (item && !item->enabled) return true;
    constexpr WORD kByAccelerator = 1;
    SendMessage(window, WM_COMMAND, MAKELONG(static_cast<WORD>(found->command), kByAccelerator));
    return true;
}

}  // namespace tovan
