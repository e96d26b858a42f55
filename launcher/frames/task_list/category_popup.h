#pragma once

#include "launcher/hubcontrols/hub_category.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

/// A category's tasks in a window above the frame. Like a menu it leaves the frame active, and
/// takes its keys and clicks while it is open.
class CategoryPopup final : public HubCategory {
  public:
    /// `dismiss` is told that the user wants none of the tasks.
    CategoryPopup(const TaskListStyle& style, CategoryContent content, Activate activate,
                  std::function<void()> dismiss);

    /// `corner` is on the screen.
    void open(HWND frame, POINT corner, bool byKeyboard);
    void close(bool fade);
    bool isOpen() const { return filter_.has_value(); }

    std::optional<COLORREF> GetBackgroundColor() const override { return style_.itemBackClr; }

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return WS_POPUP; }
    bool showsCursor() const override { return keyboardUsed_; }
    void paint(DC& dc) override;

  private:
    bool PreTranslateMessage(const MSG& message);
    LRESULT OnMouseActivate() const { return MA_NOACTIVATE; }
    /// The desktop may close it at a click on itself.
    void OnClose() { dismiss_(); }

    const std::function<void()> dismiss_;
    std::optional<MessageFilter> filter_;
    bool keyboardUsed_ = false;
};

}  // namespace tovan::launcher
