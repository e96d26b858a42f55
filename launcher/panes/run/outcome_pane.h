#pragma once

#include "launcher/panes/task_pane.h"

namespace tovan::launcher {

/// Base of the panes that tell how a run has ended and ask what shall follow. The machine may sleep
/// again once one is made, and it takes the focus if nobody else has a use for it.
class OutcomePane : public TaskPane {
  public:
    void Attach(TaskElement* task) override;
    /// Gives the message the height that its lines need.
    void RepositionChildren() override;

  protected:
    /// `message` is the id of the text that tells the outcome.
    explicit OutcomePane(std::u16string_view message) : message_(message) {}

    const MessageMap& messages() const override;
    void showMessage(std::u16string_view text);

    LRESULT OnCreate();

  private:
    Answer OnShowWindow(bool shown);
    void OnTimer(WPARAM id);

    const std::u16string_view message_;
};

}  // namespace tovan::launcher
