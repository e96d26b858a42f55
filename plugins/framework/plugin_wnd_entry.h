#pragma once

#include <string>
#include <string_view>

#include "platform/com/unknown.h"

namespace tovan::plugin {

struct PluginWndInfo {
    /// What the launcher knows the task by.
    GUID taskId;
    GUID interfaceId;
    GUID classId;
    /// Of the task's element in the skin.
    std::u16string windowName;
};

/// Enters a task window into the module's list for as long as it lives. Where two entries fit, the
/// first one holds.
class PluginWndEntryBase {
  public:
    explicit PluginWndEntryBase(PluginWndInfo info);
    ~PluginWndEntryBase();
    PluginWndEntryBase(const PluginWndEntryBase&) = delete;
    PluginWndEntryBase& operator=(const PluginWndEntryBase&) = delete;

    /// Without regard to case; null for an unknown name.
    static const PluginWndInfo* FindByName(std::u16string_view windowName);
    /// Empty for an unknown id.
    static std::u16string GetNameByTaskId(const GUID& taskId);

  private:
    const PluginWndInfo info_;
};

/// A static one makes a task known to the launcher. `Task` names its `kClassId`, and is among the
/// classes of the module's server.
///
///     const PluginWndEntry<ConvertTask> convertWindow(u"ConvertTask");
template <class Task>
class PluginWndEntry : public PluginWndEntryBase {
  public:
    explicit PluginWndEntry(std::u16string_view name) : PluginWndEntry(Task::kClassId, name) {}
    /// For one of several windows of a class.
    PluginWndEntry(const GUID& taskId, std::u16string_view name)
        : PluginWndEntryBase(
              {taskId, idOf<typename Task::Interface>, Task::kClassId, std::u16string(name)}) {}
};

}  // namespace tovan::plugin
