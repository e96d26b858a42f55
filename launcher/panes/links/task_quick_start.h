#pragma once

#include "launcher/core/tasks/task_listeners.h"
#include "launcher/panes/task_pane.h"

namespace tovan::launcher {

class FullTaskElement;

/// Links to the tasks that are used most, as things stand when it is made.
class TaskQuickStart : public TaskPane, public TaskWindowNotify {
  public:
    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;

  protected:
    const MessageMap& messages() const override;

  private:
    struct Candidate {
        int uses;
        /// Within its category.
        int place;
        FullTaskElement* task;
    };

    static std::vector<Candidate> CollectTasks();
    /// As many as get a link, in the order of their links.
    static std::vector<Candidate> mostUsed(std::vector<Candidate> candidates);
    void AddLinks(const std::vector<Candidate>& candidates);
    void AddLink(FullTaskElement& task, int index);

    LRESULT OnCreate();
};

}  // namespace tovan::launcher
