#pragma once

#include "launcher/core/shell.h"
#include "launcher/panes/run/outcome_pane.h"

namespace tovan::launcher {

/// Covers a task whose work is done: what was made, and the ways to go on.
class TaskComplete : public OutcomePane, public CompletePane {
  public:
    TaskComplete();

    void Attach(TaskElement* task) override;
    /// Chooses between tick and warning; buttons it only takes away.
    void SetFlags(LONG flags) override;
    /// Without a text it goes on saying that the task is finished.
    void SetText(std::u16string_view text) override;

  protected:
    const MessageMap& messages() const override;

  private:
    LRESULT OnCreate();
    void OnDone();
    void OnLabeler();
    void OnMakeAnother();
};

}  // namespace tovan::launcher
