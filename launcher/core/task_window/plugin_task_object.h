#pragma once

#include <optional>

#include "launcher/core/tasks/task_properties.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"

namespace tovan::launcher {

/// The plug-in's side of a task: the interfaces that its window object may have. What it has none
/// for is not passed on.
class PluginTaskObject {
  public:
    explicit PluginTaskObject(const ComPtr<IUnknown>& object);

    const ComPtr<IPluginTask>& task() const { return task_; }
    bool takesCommands() const { return bool(commands_); }

    void load(const GUID& id) const;
    /// The answer is the preset one unless the plug-in changes it.
    LONG NotifyTask(TaskNotifyType type, const VARIANT& data = {}, LONG answer = 0) const;
    LONG ExecCmd(LONG command, const VARIANT& data, LONG answer) const;
    /// Whether it has loaded or saved the file.
    bool execFileCommand(CmdType command, std::u16string_view path) const;

    /// Makes of a notification of the task manager the call that stands for it, and writes the
    /// answer back.
    void forward(PropBag& properties, PropertyId id) const;

  private:
    void OnDriveNotify(PropBag& properties, PropertyId id) const;
    void OnTaskStateNotify(PropBag& properties, PropertyId id) const;
    void OnFileViewNotify(PropertyId id) const;
    void OnQuickFindNotify(const PropBag& properties, PropertyId id) const;

    const ComPtr<IPluginTask> task_;
    const ComPtr<IPluginCmdTarget> commands_;
    const ComPtr<IPluginDriveNotify> drives_;
    const ComPtr<IPluginQuickFindNotify> quickFind_;
    const ComPtr<IPluginViewManagerEvents> fileView_;
    const ComPtr<IPluginViewManagerEvents2> fileView2_;
};

}  // namespace tovan::launcher
