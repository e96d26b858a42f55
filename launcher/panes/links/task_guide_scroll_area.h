#pragma once

#include "launcher/panes/task_pane.h"

namespace tovan::launcher {

class FullTaskElement;

/// The guide's links, one below the other. It scrolls by moving the first: the others are bound to
/// that.
class TaskGuideScrollArea : public TaskPane {
  public:
    /// Adds a link for every other task of the category that says what it is for.
    void Attach(TaskElement* task) override;
    void PaintBackground(DC& dc) override;

    void ScrollBy(int delta) { SetScrollPosition(position_ + delta); }
    /// Goes no further than to the end of the content.
    void SetScrollPosition(int position);
    /// Scrolls as little as shows the whole link.
    void reveal(HWND link);

  protected:
    const MessageMap& messages() const override;

  private:
    /// The answer is the new button's id.
    std::u16string AddGuideButton(std::u16string_view previous, FullTaskElement& task, int index);
    int contentHeight() const;

    void UpdateScrollRange();
    void OnVScroll(int code);
    void OnMouseWheel(int turn);

    XMLWindow* first_ = nullptr;
    XMLWindow* last_ = nullptr;
    int position_ = 0;
};

}  // namespace tovan::launcher
