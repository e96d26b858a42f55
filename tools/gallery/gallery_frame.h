#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/controls/command_bar.h"
#include "platform/controls/static_text.h"
#include "platform/window/frame_window.h"
#include "platform/window/input.h"
#include "tools/gallery/page.h"
#include "tools/gallery/page_list.h"

namespace tovan::gallery {

/// The gallery's main window: menus, a list of the pages, the page itself, and a line that shows
/// what the controls tell.
class GalleryFrame final : public CFrameWindowImpl {
  public:
    /// Opens the window.
    GalleryFrame();

  private:
    const MessageMap& messages() const override;

    void created();
    void resized(SizeKind kind, SIZE client);
    void limitSize(MINMAXINFO& limits);
    void focusCame() { SetFocus(pageList_); }
    LRESULT erase(DC& dc);
    LRESULT colorChrome(DC& dc);

    void choosePage();
    void openPage(int number);
    void useColors(int command);
    void markChoices();
    void openAbout();
    void close() { PostMessage(hwnd(), WM_CLOSE); }

    CommandBar commandBar_;
    PageList pageList_;
    StaticText status_;
    std::vector<std::unique_ptr<Page>> pages_;
    int page_ = 0;
    std::optional<MessageFilter> keys_;
};

}  // namespace tovan::gallery
