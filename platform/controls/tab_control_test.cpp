/*
 * Tests that clicks and keys change the tab only if the owner agrees, and that a change by the
 * program is not announced. The dialog's answer plays the owner: it notes each notification code
 * and refuses while `refuses` is set.
 */
#include "platform/controls/tab_control.h"

#include "platform/controls/testing/test_dialog.h"

namespace tovan {
namespace {

TEST_F(TestDialog, TabsChangeByMouseAndKeysIfTheOwnerAgrees) {
    const TabControl tabs(add(u"SysTabControl32", {0, 0, 300, 200}));
    tabs.insertItem(-1, {.text = u"Tracks", .param = 1});
    tabs.insertItem(-1, {.text = u"Album", .param = 2});
    EXPECT_EQ(tabs.selection(), 0);

    std::vector<int> codes;
    bool refuses = false;
    dialog.answer = [&](const MSG& m) -> Answer {
        if (m.message != WM_NOTIFY) return passOn();
        codes.push_back(reinterpret_cast<NMHDR*>(m.lparam)->code);
        // Only the question before the change is ever refused; other notifications are answered
        // with false.
        return refuses && codes.back() == TCN_SELCHANGING;
    };
    const auto clickTab = [&](int index) {
        // The tab's rectangle is in client coordinates, but the desktop clicks on the screen.
        desktop.click(ClientToScreen(tabs, tabs.itemRect(index).origin() + POINT{5, 5}));
    };
    clickTab(1);
    EXPECT_EQ(tabs.selection(), 1);
    EXPECT_THAT(codes, testing::ElementsAre(TCN_SELCHANGING, TCN_SELCHANGE));
    refuses = true;
    clickTab(0);
    EXPECT_EQ(tabs.selection(), 1);
    refuses = false;
    SetFocus(tabs);
    desktop.tap(VK_LEFT);
    // The param of 1 belongs to "Tracks", so Left has led back to the first tab.
    EXPECT_EQ(tabs.item(tabs.selection()).param, 1);
    codes.clear();
    tabs.select(1);
    EXPECT_THAT(codes, testing::IsEmpty());
}

}  // namespace
}  // namespace tovan
