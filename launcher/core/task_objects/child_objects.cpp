/*
 * Looks up a window by its id below a root and hands out the COM object of the wanted interface
 * for it. findChildObject() picks the window and objectOf() the object; the lookup runs inside
 * give(), which turns a throw into the returned HRESULT.
 */
#include "launcher/core/task_objects/child_objects.h"

#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/task_objects/hub_view_manager.h"
#include "launcher/core/task_objects/hub_xml_window.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/core/task_window/xml_plugin_window.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

ComPtr<IUnknown> objectOf(XMLWindow& window, const GUID& id) {
    if (id == idOf<IHubXMLWindow>) return makeObject<HubXMLWindow>(window.hwnd());
    if (id == idOf<IHubViewManager> && dynamic_cast<FileView*>(&window)) {
        return makeObject<HubViewManager>(window.hwnd());
    }
    const auto* host = dynamic_cast<XMLPluginWindow*>(&window);
    // A plug-in window is handed out as it is, not wrapped in a new object; while the host has
    // none, the request ends in E_INVALIDARG.
    if (id == idOf<IPluginXMLWindow> && host && host->pluginWindow()) return host->pluginWindow();
    throw E_INVALIDARG;
}

}  // namespace

HRESULT findChildObject(XMLWindow* root, std::u16string_view windowId, const GUID& id,
                        ComPtr<IUnknown>* object) {
    if (!root) return E_FAIL;
    XMLWindow* const window =
        equalIgnoringCase(windowId, u"parent") ? root : root->FindChildWindow(windowId, true);
    if (!window) return E_INVALIDARG;
    return give(object, [&] { return objectOf(*window, id); });
}

}  // namespace tovan::launcher
