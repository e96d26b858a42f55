/*
 * Redraws the drop area whenever its size changes, then passes WM_SIZE on for the usual handling.
 */
#include "plugins/archive/drop/zel_drop_wnd.h"

#include "platform/window/paint.h"

namespace tovan::ferrow {

const MessageMap& ZelDropWnd::messages() const {
    static const MessageMap map{on<WM_SIZE>(&ZelDropWnd::OnSize), reflectNotifications()};
    return map;
}

Answer ZelDropWnd::OnSize() {
    InvalidateRect(hwnd());
    return passOn();
}

}  // namespace tovan::ferrow
