#pragma once

#include "launcher/core/tasks/outcome_text.h"
#include "launcher/panes/task_pane.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

/// Base of the panes that tell how a run has ended and ask what shall follow: a headline, the
/// details, and a row of buttons. It takes the focus: when it is new, and later if nobody else has
/// a use for it.
class OutcomePane : public TaskPane {
  public:
    void Attach(TaskElement* task) override;
    /// Makes the buttons as wide as their words and the texts as high as their lines. Details with
    /// too many get a scroll bar.
    void RepositionChildren() override;

  protected:
    static constexpr std::u16string_view kDetails = u"outcome.details.stxt";

    /// `headline` is the id of the text that tells the outcome, `answer` that of the button for
    /// Enter, which must start nothing.
    OutcomePane(std::u16string_view headline, std::u16string_view answer)
        : headline_(headline), answer_(answer) {}

    const MessageMap& messages() const override;
    void showMessage(std::u16string_view text);

  private:
    void fitHeights();
    Answer OnShowWindow(bool shown);
    void OnTimer(WPARAM id);
    bool pressByEnter(const MSG& message) const;

    const std::u16string_view headline_;
    const std::u16string_view answer_;
    bool isNew_ = false;
    MessageFilter filter_{[this](MSG& message) { return pressByEnter(message); }};
};

}  // namespace tovan::launcher
