#pragma once

#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "platform/com/object.h"
#include "platform/window/error_guard.h"
#include "platform/window/window_object.h"

namespace tovan::plugin {

/// For a call of the launcher: what `work` throws is shown to the user, and answered with E_FAIL.
HRESULT guardedCall(const auto& work) {
    return guarded([&] { return work(), S_OK; }, E_FAIL);
}

/// Hears of a task's life. What a hook throws is shown to the user, like an error in a message
/// handler.
class IPluginTaskImpl : public IPluginTask {
  public:
    HRESULT NotifyTask(TaskNotifyType type, const VARIANT& data, LONG* result) override;
    HRESULT NotifyUIChange(UIChangeNotifyType type) override;
    HRESULT SetTaskID(const GUID& taskId) override;

    const GUID& taskId() const { return taskId_; }
    /// What the task's PluginWndEntry calls it.
    const std::u16string& taskWindowName() const { return taskWindowName_; }

  protected:
    ~IPluginTaskImpl() = default;

    /// The controls of the skin are there.
    virtual void OnLoadTask() {}
    virtual void OnUnloadTask() {}
    virtual void OnActivate() {}
    virtual void OnPostActivate() {}
    virtual void OnDeactivate() {}
    virtual void OnMiniModeActivate() {}
    virtual void OnMiniModeDeactivate() {}
    /// Another task has taken a drive, or let go of one (see otherUserOf()), or one was plugged in
    /// or unplugged.
    virtual void OnDriveUseChanged() {}
    /// Its user has come for a report of the task that is not on its page.
    virtual void OnReportsWanted() {}
    virtual void OnOptionsOpened() {}
    virtual void OnOptionsClosed(bool /*saved*/) {}
    virtual bool OnQueryClose() { return true; }
    virtual bool OnCanSaveTasks() { return true; }
    /// After the hook of its own, for every notification.
    virtual void OnNotifyTask(TaskNotifyType, const VARIANT& /*data*/, LONG* /*result*/) {}
    virtual void OnUIChange(UIChangeNotifyType) {}

  private:
    void callHook(TaskNotifyType type, const VARIANT& data, LONG* result);

    GUID taskId_;
    std::u16string taskWindowName_;
};

/// Answers the messages of a window that the launcher makes and owns. hwnd() is that window from
/// its first message on.
class PluginXMLWindowImpl : public IPluginXMLWindow, public CWindow, public MessageTarget {
  public:
    HRESULT ProcessPluginWndMsg(HWND host, HWND receiver, UINT message, WPARAM wparam,
                                LPARAM lparam, LRESULT* result, VARIANT_BOOL* processed) override;
    HRESULT GetClassInfo(BSTR* name, BSTR* superclassName, DWORD* style,
                         LONG* backgroundBrush) override;
    HRESULT SetTaskNodeName(std::u16string_view name) override;
    HRESULT NotifyPostCreate() override;
    HRESULT NotifyDestroy() override;

    /// Of the task in whose window this one stands.
    const std::u16string& taskNodeName() const { return taskNodeName_; }

  protected:
    virtual std::u16string_view windowClassName() const = 0;
    /// What it leaves unanswered, the launcher handles. That also gives static controls their
    /// colours.
    virtual const MessageMap& messages() const = 0;
    virtual void OnPostCreate() {}
    virtual void OnDestroy() {}

  private:
    std::u16string taskNodeName_;
};

/// Base of every task: `Dispatch` is the interface of its class, `More` what else it implements.
///
///     class ConvertTask : public PluginTask<IConvertTask> {
///       public:
///         static constexpr GUID kClassId = "{5FE596AF-...}"_guid;
///         ConvertTask() : PluginTask(kClassId) {}
template <class Dispatch, class... More>
class PluginTask : public ComObject<Dispatch, PluginXMLWindowImpl, IPluginXMLWindow,
                                    IPluginTaskImpl, IPluginTask, IPluginCmdTarget, More...> {
  public:
    using Interface = Dispatch;

  protected:
    explicit PluginTask(const GUID& classId) { this->SetTaskID(classId); }
};

}  // namespace tovan::plugin
