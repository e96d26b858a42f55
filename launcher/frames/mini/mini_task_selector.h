#pragma once

#include "launcher/core/tasks/task_news.h"
#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

class HubTovanButton;
class MiniTaskElement;

/// Where the user picks a task in mini mode: a button for each.
class MiniTaskSelector : public XMLWindowImpl, TaskNews::Listener {
  public:
    /// Marks it, and offers the way back to it. Null is none.
    void SetSelectedTask(const MiniTaskElement* task);
    /// To the selected task, if there is one.
    void goBack();

  protected:
    const MessageMap& messages() const override;

  private:
    struct Choice {
        const MiniTaskElement* task;
        HubTovanButton* button = nullptr;
    };

    /// A button and a name for each.
    void addChoiceElements() const;
    /// Marks the selected task, and those that have something to tell.
    void OnNewsChange() override;

    LRESULT OnCreate();
    Answer OnTaskButton(int id);
    void OnOptions();
    /// The view behind lets the frame be dragged.
    LRESULT OnNcHitTest() const { return HTTRANSPARENT; }

    std::vector<Choice> choices_;
    const MiniTaskElement* selectedTask_ = nullptr;
    Subscription news_;
};

}  // namespace tovan::launcher
