/*
 * Finds the launcher's objects for a plug-in that knows the older interfaces. Objects of a task
 * are wrapped in a new adapter for each query, while objects of the plug-in are handed out
 * unwrapped, with only the id translated. An unqualified interface name that exists in both
 * namespaces means the older one here.
 */
#include "plugins/archive/host_api/hub_app_trans.h"

#include "plugins/archive/host_api/hub_common_dlg_trans.h"
#include "plugins/archive/host_api/hub_scheduler_trans.h"
#include "plugins/archive/host_api/hub_task_ui_trans.h"

namespace tovan::ferrow::vn {
namespace {

/// No adapter is handed out without the launcher's object behind it.
template <class Adapter, class Interface>
HRESULT adapt(tovan::IHubApp& host, std::u16string_view windowName, ComPtr<IUnknown>* adapter) {
    // A failed lookup becomes the result before the adapter is assigned, so the caller's pointer
    // stays null.
    return resultOf([&] {
        ComPtr<IUnknown> object;
        CheckError(host.QueryTaskObject(windowName, idOf<Interface>, &object));
        *adapter = makeObject<Adapter>(object.query<Interface>());
    });
}

}  // namespace

HRESULT HubAppTrans::QueryTaskObject(std::u16string_view windowName, GUID id,
                                     ComPtr<IUnknown>* object) {
    *object = nullptr;
    if (id == idOf<IHubTaskUI>) {
        return adapt<HubTaskUITrans, tovan::IHubTaskUI>(*host_, windowName, object);
    }
    if (id == idOf<IHubCommonDlg>) {
        return adapt<HubCommonDlgTrans, tovan::IHubCommonDlg>(*host_, windowName, object);
    }
    if (id == idOf<IHubScheduler>) {
        return adapt<HubSchedulerTrans, tovan::IHubScheduler>(*host_, windowName, object);
    }
    // The one launcher id that is let through, to the object without an adapter.
    if (id == idOf<tovan::IHubScheduler>) return host_->QueryTaskObject(windowName, id, object);
    return E_NOINTERFACE;
}

HRESULT HubAppTrans::QueryPluginObject(GUID id, ComPtr<IUnknown>* object) {
    if (id == kIHubPConfig) id = idOf<IHubPConfig>;
    // Two older ids lead to the same interface of the launcher.
    if (id == kIHubBrowseForPath || id == kIHubBrowseForPath2) id = idOf<IHubBrowseForPath>;
    return host_->QueryPluginObject(id, object);
}

// The class id plays no part in the lookup. An id without a translation goes on unchanged.
HRESULT HubAppTrans::QueryPluginObjectForClass(GUID, GUID id, ComPtr<IUnknown>* object) {
    if (id == kIHubPConfig) id = idOf<IHubPConfig>;
    if (id == kIHubConfig) id = idOf<IHubConfig>;
    return host_->QueryPluginObject(id, object);
}

}  // namespace tovan::ferrow::vn
