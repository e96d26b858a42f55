#include "launcher/controls/gradient_panel.h"

#include "platform/window/paint.h"

namespace tovan::launcher {

WNDCLASSEX& CXPPanel::windowClass() const {
    static WNDCLASSEX kind{.className = u"XPPanel",
                           .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
                           .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

const MessageMap& CXPPanel::messages() const {
    static const MessageMap map({on<WM_SYSCOLORCHANGE>(&CXPPanel::OnSysColorChange)},
                                XMLWindowImpl::messages());
    return map;
}

Answer CXPPanel::OnSysColorChange() {
    InvalidateBackground();
    InvalidateRect(hwnd());
    return passOn();
}

void CXPPanel::PaintBackground(DC& dc) {
    dc.GradientFill(clientArea(), RGB(122, 161, 230), RGB(99, 117, 214));
}

}  // namespace tovan::launcher
