#pragma once

#include "launcher/core/shell.h"
#include "launcher/panes/moving_dots.h"
#include "launcher/panes/task_pane.h"

namespace tovan::launcher {

/// Covers a task while it runs: what is being done, with moving dots, and a line of more to know.
class TaskProgress : public TaskPane, public ProgressPane {
  public:
    void Attach(TaskElement* task) override;

    void Reset() override;
    /// An empty text changes nothing.
    void SetStatus(std::u16string_view text) override;
    void SetExtraStatus(std::u16string_view text) override;
    bool ConfirmCancel() override;

  protected:
    const MessageMap& messages() const override;

  private:
    void showAtOnce(int stringId);

    LRESULT OnCreate();
    void OnTimer();

    std::u16string status_;
    MovingDots dots_;
};

}  // namespace tovan::launcher
