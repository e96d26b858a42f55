#pragma once

#include "launcher/panes/task_pane.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

/// Base of the panes that tell how a run has ended and ask what shall follow. It takes the focus:
/// when it is new, and later if nobody else has a use for it.
class OutcomePane : public TaskPane {
  public:
    void Attach(TaskElement* task) override;
    /// Gives the message the height that its lines need. One with too many gets a scroll bar.
    void RepositionChildren() override;

  protected:
    /// `message` is the id of the text that tells the outcome, `answer` that of the button for
    /// Enter, which must start nothing.
    OutcomePane(std::u16string_view message, std::u16string_view answer)
        : message_(message), answer_(answer) {}

    const MessageMap& messages() const override;
    void showMessage(std::u16string_view text);

  private:
    Answer OnShowWindow(bool shown);
    void OnTimer(WPARAM id);
    bool pressByEnter(const MSG& message) const;

    const std::u16string_view message_;
    const std::u16string_view answer_;
    bool isNew_ = false;
    MessageFilter filter_{[this](MSG& message) { return pressByEnter(message); }};
};

}  // namespace tovan::launcher
