#pragma once

#include "launcher/core/tasks/task_listeners.h"
#include "launcher/panes/task_pane.h"

namespace tovan::launcher {

/// Home: the quick links, the welcome page with its buttons to navigate, and a line for those whose
/// discs become image files.
class TaskWelcome : public TaskPane, public TaskWindowNotify, public PropChangeListener {
  public:
    void Attach(TaskElement* task) override;
    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;
    void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) override;

  protected:
    const MessageMap& messages() const override;

  private:
    void followHistory(const PropBag& ui, PropertyId id);
    void showImageNote();

    LRESULT OnCreate();
    void OnBack();
    void OnForward();
    void OnHome();

    Subscription changes_;
};

}  // namespace tovan::launcher
