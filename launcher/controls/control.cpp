#include "launcher/controls/control.h"

#include "launcher/controls/controls_app.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

const MessageMap& XMLControlImpl::messages() const {
    static const MessageMap map({on<WM_MOUSEACTIVATE>(&XMLControlImpl::OnMouseActivate)},
                                XMLWindowImpl::messages());
    return map;
}

HWND XMLControlImpl::TransferToWindowObject() {
    const HWND window = unsubclass();
    if (auto* const heir = of<XMLControlImpl>(window)) heir->CopyState(*this);
    return window;
}

void XMLControlImpl::CopyState(const XMLControlImpl& other) {
    SetSkin(other.GetSkin());
    if (other.GetXMLNode() && other.parent()) Attach(other.GetXMLNode(), *other.parent());
    toolTipText_ = other.toolTipText_;
    InvalidateBackground();
}

LRESULT XMLControlImpl::OnMouseActivate(HWND frame, int) {
    const UIControlsApp* app = GetUIControlsApp();
    const bool wakesOnly = frame != GetForegroundWindow() && app && app->eatActivationClick;
    return wakesOnly ? MA_ACTIVATEANDEAT : MA_ACTIVATE;
}

bool XMLControlImpl::focused() const {
    return GetFocus() == hwnd();
}

bool XMLControlImpl::showsFocus() const {
    return focused() && !(SendMessage(hwnd(), WM_QUERYUISTATE) & UISF_HIDEFOCUS);
}

}  // namespace tovan::launcher
