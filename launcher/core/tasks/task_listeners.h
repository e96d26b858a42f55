#pragma once

#include "launcher/core/subscription.h"
#include "launcher/core/tasks/task_properties.h"

namespace tovan::launcher {

/// Which of a task's objects has changed.
enum class NotifierType {
    taskUI = 1,
    playControl,
    errorPane,
    progressPane,
    completePane,
    controlArea,
};

/// Hears what plug-ins set on the objects of their tasks.
class PropChangeListener {
  public:
    virtual void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) = 0;

  protected:
    ~PropChangeListener() = default;
};

/// Hears what is said to a task, and may answer in `properties`, which are the task manager's.
class TaskWindowNotify {
  public:
    virtual void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) = 0;

  protected:
    ~TaskWindowNotify() = default;
};

/// Gets each task's answer to a broadcast, and may stop that.
class NotifyItemListener {
  public:
    virtual void OnItem(PropertyId id, const VARIANT& answer, bool& stop) = 0;

  protected:
    ~NotifyItemListener() = default;
};

}  // namespace tovan::launcher
