/*
 * Passes the launcher's calls on to the virtual hooks of a task and of its window. A notification
 * goes first to the hook of its type, if there is one, then to OnNotifyTask, which can therefore
 * see and change the answer already given. Window messages are looked up in the message map of the
 * derived class, and the launcher learns whether it still has to handle them. Notifications run
 * behind a guard, so an exception in a hook reaches the launcher as E_FAIL.
 */
#include "plugins/framework/plugin_task.h"

#include "launcher/hubapi/interfaces/drive_use.h"
#include "launcher/hubapi/interfaces/reports.h"
#include "plugins/framework/plugin_wnd_entry.h"

namespace tovan::plugin {
namespace {

/// The background that every task declares; the launcher paints its own over it.
constexpr LONG kClassBackground = 1;

}  // namespace

HRESULT IPluginTaskImpl::NotifyTask(TaskNotifyType type, const VARIANT& data, LONG* result) {
    return guardedCall([&] {
        callHook(type, data, result);
        OnNotifyTask(type, data, result);
    });
}

void IPluginTaskImpl::callHook(TaskNotifyType type, const VARIANT& data, LONG* result) {
    using Self = IPluginTaskImpl;
    static constexpr std::pair<TaskNotifyType, void (Self::*)()> kPlainHooks[] = {
        {TNT_LoadTask, &Self::OnLoadTask},
        {TNT_UnloadTask, &Self::OnUnloadTask},
        {TNT_Activate, &Self::OnActivate},
        {TNT_PostActivateTask, &Self::OnPostActivate},
        {TNT_Deactivate, &Self::OnDeactivate},
        {TNT_MiniModeActivate, &Self::OnMiniModeActivate},
        {TNT_MiniModeDeactivate, &Self::OnMiniModeDeactivate},
        {TNT_OptionsOpened, &Self::OnOptionsOpened},
        {kDriveUseChanged, &Self::OnDriveUseChanged},
        {kReportsWanted, &Self::OnReportsWanted},
    };
    for (const auto& [notification, hook] : kPlainHooks) {
        if (notification == type) (this->*hook)();
    }
    if (type == TNT_OptionsClosed) OnOptionsClosed(data == VARIANT(true));
    // Only these two questions write to result; for other types it keeps what the launcher put
    // there, unless OnNotifyTask sets it.
    if (type == TNT_QueryClose) *result = OnQueryClose();
    if (type == TNT_CanSaveTasks) *result = OnCanSaveTasks();
}

HRESULT IPluginTaskImpl::NotifyUIChange(UIChangeNotifyType type) {
    return guardedCall([&] { OnUIChange(type); });
}

HRESULT IPluginTaskImpl::SetTaskID(const GUID& taskId) {
    taskId_ = taskId;
    // PluginTask's constructor calls this with the class id, so a later call with another id
    // replaces both values. An id without an entry leaves the name empty.
    return resultOf([&] { taskWindowName_ = PluginWndEntryBase::GetNameByTaskId(taskId); });
}

HRESULT PluginXMLWindowImpl::ProcessPluginWndMsg(HWND host, HWND receiver, UINT message,
                                                 WPARAM wparam, LPARAM lparam, LRESULT* result,
                                                 VARIANT_BOOL* processed) {
    if (!window_) window_ = host;
    const Answer answer = messages().answer(
        *this, {.window = receiver, .message = message, .wparam = wparam, .lparam = lparam});
    *result = answer.value_or(0);
    *processed = answer.has_value();
    // Also for a message that nobody answered: only processed tells that, since result is 0 then
    // and 0 can be an answer too.
    return S_OK;
}

HRESULT PluginXMLWindowImpl::GetClassInfo(BSTR* name, BSTR* superclassName, DWORD* style,
                                          LONG* backgroundBrush) {
    *superclassName = {};
    *style = 0;
    *backgroundBrush = kClassBackground;
    return resultOf([&] { *name = windowClassName(); });
}

HRESULT PluginXMLWindowImpl::SetTaskNodeName(std::u16string_view name) {
    return resultOf([&] { taskNodeName_ = name; });
}

HRESULT PluginXMLWindowImpl::NotifyPostCreate() {
    return guardedCall([&] { OnPostCreate(); });
}

HRESULT PluginXMLWindowImpl::NotifyDestroy() {
    return guardedCall([&] { OnDestroy(); });
}

}  // namespace tovan::plugin
