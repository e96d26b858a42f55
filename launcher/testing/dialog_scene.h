#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "platform/base/text.h"
#include "platform/controls/control_styles.h"
#include "platform/drawing/dc.h"
#include "platform/testing/pictures.h"
#include "platform/testing/wait_until.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

/// For tests that act inside a modal dialog: `desktop.then([&] { press(IDOK); })`.
namespace tovan::launcher {

/// A control of the dialog in front.
inline HWND control(int id) {
    return GetDlgItem(GetActiveWindow(), id);
}

inline void clickOn(MemoryDesktop& desktop, HWND window) {
    ASSERT_TRUE(IsWindowVisible(window));
    const RECT place = GetWindowRect(window);
    desktop.click({place.left + std::min(place.width() / 2, 40), place.top + place.height() / 2});
}

inline void keepDialogPicture(MemoryDesktop& desktop, const std::string& name) {
    MessageLoop::pump(0);
    keepPicture(desktop.picture(GetActiveWindow()), name);
}

}  // namespace tovan::launcher
