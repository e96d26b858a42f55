#pragma once

#include "launcher/core/tasks/task_listeners.h"
#include "launcher/panes/task_pane.h"

namespace tovan::launcher {

struct ExternalAppRecord;

/// Links to the other programs that setup has entered, in two groups: applications and utilities.
class TaskApplications : public TaskPane, public TaskWindowNotify {
  public:
    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;

  protected:
    const MessageMap& messages() const override;

  private:
    void fitCaption(std::u16string_view id, int stringId);
    void AddAppButtons();
    void AddAppButton(const ExternalAppRecord& application, int index);

    LRESULT OnCreate();
};

}  // namespace tovan::launcher
