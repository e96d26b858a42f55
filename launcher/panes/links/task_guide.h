#pragma once

#include "launcher/core/tasks/task_listeners.h"
#include "launcher/panes/task_pane.h"

namespace tovan::launcher {

/// The first page of a category: its title, its pictures, and what each of its tasks is for.
class TaskGuide : public TaskPane, public TaskWindowNotify {
  public:
    void Attach(TaskElement* task) override;
    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;

  private:
    void decorate(const CategoryElement& category);
};

}  // namespace tovan::launcher
