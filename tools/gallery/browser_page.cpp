/*
 * Shows an HTML page in a web browser control that fills a gallery page. The host window is
 * created first and makes the control named by its text; the control is then fetched from the
 * host, asked for its browser interface and sent to the address of a local file.
 */
#include "platform/browser/web_browser.h"
#include "platform/controls/object_host.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "tools/gallery/page.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {
namespace {

constexpr int kBrowser = 1701;

/// Shows the launcher's help, which has all that pages use.
class BrowserPage final : public Page {
  public:
    BrowserPage() : Page(kBrowserPage) {}

  private:
    void fill() override {
        // The host window takes its text as the class id of the control to create, so the text
        // here is no caption.
        const HWND host = CreateWindowEx({.className = u"AtlAxWin71",
                                          .text = StringFromGUID2(CLSID_WebBrowser),
                                          .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_BORDER,
                                          .x = kLeft,
                                          .y = kTop,
                                          .cx = 540,
                                          .cy = 340,
                                          .parent = hwnd(),
                                          .id = kBrowser});
        // The path runs on through OZTHome.chm to index.html as if that were a folder.
        const auto help = programFolder() / "Zembo Shared/9.0/Help/OZTHome.chm/index.html";
        AtlAxGetControl(host).query<IWebBrowser2>()->Navigate(fromHostPath(help.native()));
    }
};

}  // namespace

std::unique_ptr<Page> makeBrowserPage() {
    return std::make_unique<BrowserPage>();
}

}  // namespace tovan::gallery
