#include "launcher/core/task_window/xml_plugin_window.h"

#include "launcher/core/plugins/call_plugin.h"

namespace tovan::launcher {

XMLPluginWindow::XMLPluginWindow(const ComPtr<IUnknown>& object, XMLSkin* skin, std::u16string name)
    : plugin_(object.query<IPluginXMLWindow>()),
      preTranslate_(object.query<IPluginPreTranslateMessage>()),
      name_(std::move(name)),
      class_(GetWndClassInfo()) {
    SetSkin(skin);
    if (preTranslate_)
        filter_.emplace([this](MSG& message) { return PreTranslateMessage(message); });
}

XMLPluginWindow::~XMLPluginWindow() {
    // While the plug-in can still be told.
    if (hwnd()) DestroyWindow(hwnd());
}

WNDCLASSEX XMLPluginWindow::GetWndClassInfo() const {
    BSTR name;
    BSTR superclass;
    DWORD style = 0;
    LONG brush = 0;
    const HRESULT result =
        callPlugin(plugin_, &IPluginXMLWindow::GetClassInfo, &name, &superclass, &style, &brush);
    WNDCLASSEX kind{.className = u"TovanPluginWindow", .cursor = Cursor(SystemCursor::arrow)};
    if (FAILED(result)) return kind;
    if (const auto base = superclass.empty() ? std::nullopt : GetClassInfoEx(superclass)) {
        kind = *base;
    } else {
        kind.style = style;
        kind.background = Brush(HBRUSH(brush));
    }
    // Without a name the class gets one of its own.
    kind.className = name.str();
    return kind;
}

const MessageMap& XMLPluginWindow::messages() const {
    static const MessageMap map({pluginFirst()}, XMLWindowImpl::messages());
    return map;
}

MessageMap::Entry XMLPluginWindow::pluginFirst() {
    return onMessages(0, std::numeric_limits<UINT>::max(), &XMLPluginWindow::offerToPlugin);
}

Answer XMLPluginWindow::offerToPlugin(const MSG& message) {
    if (message.message == WM_DESTROY) {
        filter_.reset();
        callPlugin(plugin_, &IPluginXMLWindow::NotifyDestroy);
    }
    LRESULT answer = 0;
    VARIANT_BOOL processed;
    const HRESULT result =
        callPlugin(plugin_, &IPluginXMLWindow::ProcessPluginWndMsg, hwnd(), message.window,
                   message.message, message.wparam, message.lparam, &answer, &processed);
    return SUCCEEDED(result) && processed ? Answer(answer) : passOn();
}

bool XMLPluginWindow::PreTranslateMessage(MSG& message) const {
    VARIANT_BOOL handled;
    callPlugin(preTranslate_, &IPluginPreTranslateMessage::NotifyPreTranslateMessage, &message,
               &handled);
    return handled;
}

}  // namespace tovan::launcher
