#pragma once

#include <functional>
#include <optional>

#include "platform/browser/internal/html_page.h"
#include "platform/window/window_object.h"

namespace tovan {

/// The browser's window: it scrolls through one page and tells which link the user follows.
class PageView : public CWindowImpl {
  public:
    using Follow = std::function<void(const std::u16string& address)>;

    explicit PageView(Follow follow) : follow_(std::move(follow)) {}

    void show(std::unique_ptr<HtmlPage> page);

  private:
    const MessageMap& messages() const override;

    void layOut();
    void showScrollBar(bool shown);
    void scrollTo(LONG top);
    void scroll(int code);
    void turnWheel(int distance);
    void paint(DC* given);
    void paintOn(DC& dc) const;
    bool erase() { return true; }

    std::optional<int> linkAt(POINT client) const;
    /// The one that Tab or Shift+Tab leads to; nothing at the end of the page.
    std::optional<int> nextLink() const;
    void focusLink(std::optional<int> link);
    void follow(int link);

    void press(unsigned keys, POINT at);
    void release(unsigned keys, POINT at);
    Answer chooseCursor(HWND over, int part);
    LRESULT wantedKeys(const MSG& message) const;
    Answer pressKey(int key);
    void focusCame();
    void focusLeft() { focusLink({}); }

    const Follow follow_;
    std::unique_ptr<HtmlPage> page_ = HtmlPage::saying({});
    LONG top_ = 0;
    bool layingOut_ = false;
    std::optional<int> pressed_;
    std::optional<int> focused_;
};

}  // namespace tovan
