#pragma once

#include "launcher/core/tasks/task_listeners.h"
#include "launcher/core/tasks/task_object.h"

namespace tovan::launcher {

/// One of a task's objects: its state is properties, whose changes it reports.
class PropChangeNotifier : public TaskObject, public PropBag {
  public:
    virtual NotifierType GetNotifierType() const = 0;

    /// Null ends the reports: plug-ins may keep the object longer than the listener lives.
    void SetListener(PropChangeListener* listener) { listener_ = listener; }
    void NotifyPropChange(PropertyId id);
    /// Stores and notifies; S_OK, for the methods that do nothing else.
    HRESULT change(PropertyId id, const VARIANT& value);

  private:
    PropChangeListener* listener_ = nullptr;
};

}  // namespace tovan::launcher
