#include "launcher/controls/command_router.h"

#include <utility>

#include "launcher/skin/xml_attribute_parser.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

/// The child that has the focus or holds the window that has it.
HWND focusedChild(HWND parent) {
    HWND child = GetFocus();
    if (!IsChild(parent, child)) return {};
    while (GetParent(child) != parent) child = GetParent(child);
    return child;
}

}  // namespace

UINT updateUiMessage() {
    static const UINT message = RegisterWindowMessage(u"Tovan.UPDATE_UI");
    return message;
}

void CommandMessageRouter::ReadRoutingAttributes(const XMLAttributeParser& attributes) {
    untilHandled_ = attributes.GetBool(u"routeCommandsUntilHandled");
    enabled_ = attributes.GetBool(u"routeCommandsUntilHandled",
                                  attributes.GetBool(u"enableCommandRouting"));
}

Answer CommandMessageRouter::RouteToChild(XMLWindow* child, MSG message) {
    if (!child || !IsWindow(*child)) return passOn();
    message.window = *child;
    return child->ProcessWindowMessage(message);
}

Answer CommandMessageRouter::RouteMessage(const XMLWindow& router, const MSG& message) {
    if (!enabled_ || std::exchange(routing_, true)) return passOn();
    const HWND window = router;
    const HWND focused = focusedChild(window);
    std::vector<HWND> panes{focused};
    for (HWND pane = GetFirstChild(window); pane && untilHandled_; pane = GetNextSibling(pane)) {
        if (pane != focused) panes.push_back(pane);
    }
    Answer answer;
    for (const HWND pane : panes) {
        answer = RouteToChild(router.FindChildByHandle(pane), message);
        // The command may have closed the container.
        if (!IsWindow(window)) return 0;
        if (answer) break;
    }
    routing_ = false;
    return answer;
}

}  // namespace tovan::launcher
