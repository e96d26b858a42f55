#include "platform/browser/web_browser.h"

#include <gmock/gmock.h>

#include "platform/base/text.h"
#include "platform/com/event_sink.h"
#include "platform/controls/object_host.h"
#include "platform/controls/testing/test_dialog.h"
#include "platform/testing/desktop_opener.h"
#include "platform/window/scroll_bar.h"

namespace tovan {
namespace {

using testing::ElementsAre;

class Browser : public TestDialog {
  protected:
    Browser() {
        folder.write("first.html",
                     "<a href='s%C3%BCd%20page.html#top'>The <b>second</b> page</a><br>"
                     "<a href='https://www.zembo.example/a?b=c'>Web</a><br>"
                     "<a href='run://program'>Program</a>");
        std::string lines;
        for (int i = 0; i < 100; ++i) lines += "<p>A line</p>";
        folder.write("süd page.html", lines + "<a href='first.html'>Back</a>");
        EXPECT_EQ(events.advise(browser.get()), S_OK);
        browser->Navigate(folder.path(u"first.html"));
    }

    std::string location() const {
        BSTR address;
        browser->get_LocationURL(&address);
        return toUtf8(address.str().substr(address.str().rfind(u'\\') + 1));
    }
    HWND view() const { return GetFirstChild(host); }
    void tabToLink(int number) {
        SetFocus(before);
        for (int i = 0; i < number; ++i) desktop.tap(VK_TAB);
    }

    void historyChanged(LONG command, VARIANT_BOOL enable) {
        (command == CSC_NAVIGATEBACK ? canGoBack : canGoForward) = bool(enable);
    }
    void beforeNavigate(std::u16string_view, VARIANT_BOOL* cancel) { *cancel = refuses; }
    void failed(std::u16string_view, LONG status, VARIANT_BOOL*) { errors.push_back(status); }

    DesktopOpener opener;
    TemporaryFolder folder;
    const HWND before = add(u"BUTTON", {0, 0, 10, 10}, WS_TABSTOP, 1);
    const HWND host =
        add(u"AtlAxWin71", {10, 10, 290, 190}, WS_TABSTOP, 2, StringFromGUID2(CLSID_WebBrowser));
    const HWND behind = add(u"BUTTON", {10, 0, 20, 10}, WS_TABSTOP, 3);
    const ComPtr<IWebBrowser2> browser = AtlAxGetControl(host).query<IWebBrowser2>();

    bool canGoBack = true;
    bool canGoForward = true;
    bool refuses = false;
    std::vector<LONG> errors;
    EventSink<DWebBrowserEvents2> events{
        this, onEvent(DWebBrowserEvents2::CommandStateChange, &Browser::historyChanged),
        onEvent(DWebBrowserEvents2::BeforeNavigate2, &Browser::beforeNavigate),
        onEvent(DWebBrowserEvents2::NavigateError, &Browser::failed)};
};

TEST_F(Browser, FollowsAClickedLinkAndKeepsAHistory) {
    EXPECT_FALSE(canGoBack || canGoForward);
    desktop.click(ClientToScreen(view(), POINT{200, 32}));
    EXPECT_EQ(location(), "first.html");
    desktop.click(ClientToScreen(view(), POINT{70, 32}));
    EXPECT_EQ(location(), "süd page.html");
    EXPECT_TRUE(canGoBack && !canGoForward);

    EXPECT_EQ(browser->GoBack(), S_OK);
    EXPECT_EQ(location(), "first.html");
    EXPECT_TRUE(!canGoBack && canGoForward);
    EXPECT_EQ(browser->GoBack(), E_FAIL);

    refuses = true;
    browser->GoForward();
    EXPECT_EQ(location(), "first.html");
}

TEST_F(Browser, TabGoesThroughTheLinksAndOutOnBothSides) {
    tabToLink(3);
    EXPECT_EQ(GetFocus(), view());
    desktop.tap(VK_TAB);
    EXPECT_EQ(GetFocus(), behind);

    for (int i = 0; i < 3; ++i) desktop.tap(VK_TAB, {VK_SHIFT});
    desktop.tap(VK_RETURN);
    EXPECT_EQ(location(), "süd page.html");
}

TEST_F(Browser, ScrollsByWheelAndKeysAndToTheLinkThatHasTheFocus) {
    EXPECT_FALSE(GetWindowStyle(view()) & WS_VSCROLL);
    browser->Navigate(folder.path(u"süd page.html"));
    const int end = GetScrollInfo(view()).lastPos();
    desktop.click(ClientToScreen(view(), POINT{5, 5}));
    desktop.turnWheel(-1);
    EXPECT_GT(GetScrollPos(view()), 0);
    desktop.tap(VK_END);
    EXPECT_EQ(GetScrollPos(view()), end);
    desktop.tap(VK_HOME);
    EXPECT_EQ(GetScrollPos(view()), 0);
    desktop.tap(VK_TAB);
    EXPECT_GT(GetScrollPos(view()), end - 30);
}

TEST_F(Browser, HandsOnlyWebAddressesToTheDesktop) {
    tabToLink(3);
    desktop.tap(VK_RETURN);
    browser->Navigate(folder.path(u"missing.html"));
    browser->put_Offline(true);
    browser->Navigate(u"https://www.zembo.example/offline");
    EXPECT_THAT(errors, ElementsAre(INET_E_RESOURCE_NOT_FOUND, HTTP_STATUS_NOT_FOUND,
                                    INET_E_RESOURCE_NOT_FOUND));

    browser->Navigate(folder.path(u"first.html"));
    tabToLink(2);
    desktop.tap(VK_RETURN);
    EXPECT_TRUE(opener.opens("\n"));
    EXPECT_EQ(opener.opened(), "https://www.zembo.example/a?b=c\n");
    EXPECT_EQ(location(), "first.html");
}

}  // namespace
}  // namespace tovan
