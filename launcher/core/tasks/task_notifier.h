#pragma once

#include "launcher/core/tasks/task_catalog.h"
#include "launcher/core/tasks/task_listeners.h"
#include "launcher/foundation/critical_section.h"

namespace tovan::launcher {

/// Carries notifications between the shell and the windows of tasks, and to all who listen. A task
/// that is null hears nothing.
class TaskNotifier {
  public:
    TaskNotifier(PropBag& properties, const TaskCatalog& catalog)
        : properties_(properties), catalog_(catalog) {}

    Subscription add(PropChangeListener& listener) { return changeListeners_.add(listener); }
    Subscription add(TaskWindowNotify& listener) { return taskListeners_.add(listener); }

    // From the shell to a task: its window first, then the listeners.
    void notify(const PluginTaskInfo* task, PropertyId id);
    /// Stores the value first.
    void tell(const PluginTaskInfo* task, PropertyId id, const VARIANT& value);
    LONG command(const PluginTaskInfo* task, LONG code, const VARIANT& data, LONG presetAnswer);
    void broadcast(PropertyId id, NotifyItemListener* listener);
    bool allAgree(Property<bool> question);

    /// From a task's objects to the shell: the listeners first, then its window.
    void passChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id);

  private:
    PropBag& properties_;
    const TaskCatalog& catalog_;
    Subscribers<PropChangeListener> changeListeners_;
    Subscribers<TaskWindowNotify> taskListeners_;
    TovanCriticalSection lock_;
};

}  // namespace tovan::launcher
