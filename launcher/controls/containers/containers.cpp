#include "launcher/controls/containers/containers.h"

#include "launcher/skin/xml_attribute_parser.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

const MessageMap& TovanWorkspaceContainer::messages() const {
    static const MessageMap map(
        {
            reflectNotifications(),
            onMessage(WM_COMMAND, &TovanWorkspaceContainer::OnCommand),
            onMessage(updateUiMessage(), &TovanWorkspaceContainer::OnCommand),
        },
        XMLWindowImpl::messages());
    return map;
}

void TovanWorkspaceContainer::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindowImpl::ReadAttributes(attributes);
    router_.ReadRoutingAttributes(attributes);
}

const MessageMap& ForwardingContainer::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&ForwardingContainer::OnCreate),
            onMessage(WM_NEXTDLGCTL, &ForwardingContainer::OnNextDlgCtl),
            onMessages(WM_USER, WM_APP - 1, &ForwardingContainer::OnMessageForParent),
        },
        XMLWindowImpl::messages());
    return map;
}

LRESULT ForwardingContainer::OnCreate() {
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    return XMLWindowImpl::OnCreate();
}

Answer ForwardingContainer::OnMessageForParent(const MSG& message) {
    const HWND window = hwnd();
    SendMessage(GetParent(window), message.message, message.wparam, message.lparam);
    return IsWindow(window) ? passOn() : 0;
}

const MessageMap& DialogCtrlContainer::messages() const {
    static const MessageMap map(
        {
            onMessage(WM_COMMAND, &DialogCtrlContainer::OnMessageForParent),
            onMessages(0, WM_USER - 1, &DialogCtrlContainer::OnNotification),
        },
        ForwardingContainer::messages());
    return map;
}

void DialogCtrlContainer::ReadAttributes(const XMLAttributeParser& attributes) {
    ForwardingContainer::ReadAttributes(attributes);
    reflectNotifications_ = attributes.GetBool(u"reflectNotifications");
}

Answer DialogCtrlContainer::OnNotification(const MSG& message) {
    return reflectNotifications_ ? reflectNotifications().call(*this, message) : passOn();
}

}  // namespace tovan::launcher
