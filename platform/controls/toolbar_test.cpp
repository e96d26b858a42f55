/*
 * Drives a toolbar in a test dialog by mouse and keys, and checks the commands and notifications
 * that reach the parent as well as the places and states of the buttons. The fixture builds one
 * bar with plain, grouped and drop-down buttons, which most tests share. Calls name a button
 * either by command or by index, and the two differ here.
 */
#include "platform/controls/toolbar.h"

#include "platform/controls/testing/test_dialog.h"
#include "platform/controls/tool_tip.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ToolbarTest : public TestDialog {
  protected:
    // Commands start at 1 while places start at 0, and the separator takes a place too: grid is
    // command 4 at index 3, open is command 6 at index 5.
    enum : int { add = 1, up, down, grid, list, open };

    // The command add hides the dialog's function of that name, so the call has to be qualified.
    ToolbarTest() : bar(TestDialog::add(u"ToolbarWindow32", {10, 10, 300, 50}, TBSTYLE_FLAT)) {
        bar.addButton({.command = add});
        bar.addButton({.command = up});
        // For a separator the image number is its width, here 20.
        bar.addButton({.image = 20, .style = TBSTYLE_SEP});
        bar.addButton({.command = grid, .style = TBSTYLE_CHECK | TBSTYLE_GROUP});
        bar.addButton({.command = list, .style = TBSTYLE_CHECK | TBSTYLE_GROUP});
        bar.addButton({.command = open, .style = TBSTYLE_DROPDOWN});
    }
    // The distance from the right edge chooses the part of the button: 20 meets its body, 5 the
    // arrow of a drop-down button.
    void press(int command, LONG fromRight = 20) {
        const RECT rect = bar.itemRect(bar.indexOf(command));
        desktop.click(ClientToScreen(bar, {rect.right - fromRight, 15}));
    }
    // The command must belong to a button of the bar, as the result is used without a test for
    // none.
    bool checked(int command) const {
        return bar.button(bar.indexOf(command))->state & TBSTATE_CHECKED;
    }

    const Toolbar bar;
};

TEST_F(ToolbarTest, ButtonsTellTheParentAndStayDownInGroups) {
    press(add);
    press(grid);
    EXPECT_TRUE(checked(grid));
    press(list);
    EXPECT_FALSE(checked(grid));
    EXPECT_TRUE(checked(list));
    // Pressing a disabled button must tell nothing, so three commands are expected from four
    // presses.
    bar.enableButton(up, false);
    press(up);
    EXPECT_THAT(told(), ElementsAre(Command(add, 0), Command(grid, 0), Command(list, 0)));

    // A button that is left before it is released was not meant.
    desktop.moveMouse(ClientToScreen(bar, {5, 5}));
    desktop.press();
    // The bar is 40 high, so 90 is well below it when the mouse button is released.
    desktop.moveMouse(ClientToScreen(bar, {5, 90}));
    desktop.release();
    EXPECT_THAT(told(), IsEmpty());
}

TEST_F(ToolbarTest, TheArrowOpensWhileTheButtonStaysDown) {
    RECT opened;
    UINT state = 0;
    dialog.answer = [&](const MSG& m) {
        if (m.message == WM_NOTIFY) {
            const auto& record = *reinterpret_cast<NMTOOLBAR*>(m.lparam);
            opened = record.code == TBN_DROPDOWN ? record.rect : RECT();
            // Read during the notification, because the button is held down only until the answer;
            // afterwards the test expects it up again.
            state = bar.button(bar.indexOf(record.command))->state;
        }
        return passOn();
    };
    press(open, 5);
    EXPECT_EQ(opened, bar.itemRect(5));
    EXPECT_TRUE(state & TBSTATE_PRESSED);
    EXPECT_FALSE(bar.button(5)->state & TBSTATE_PRESSED);
}

TEST_F(ToolbarTest, KeysWalkAndPress) {
    bar.enableButton(up, false);
    SetFocus(bar);
    desktop.tap(VK_RIGHT);
    // From the first button the key passes over up, which is disabled, and the separator, and so
    // arrives at index 3. The way back skips both again.
    EXPECT_EQ(bar.hotItem(), bar.indexOf(grid));
    desktop.tap(VK_SPACE);
    EXPECT_THAT(told(), ElementsAre(Command(grid, 0)));
    desktop.tap(VK_LEFT);
    EXPECT_EQ(bar.hotItem(), 0);
}

TEST_F(ToolbarTest, TipsComeFromTheOwnerOrFromHiddenTexts) {
    ModifyStyle(bar, 0, TBSTYLE_TOOLTIPS);
    // Without text rows the button's text is out of sight, which is when its tip has to tell it.
    bar.setMaxTextRows(0);
    // Moves the others on by one: add is now at 1 and up at 2.
    bar.insertButton(0, {.command = 20, .text = u"Save && &close"});
    dialog.answer = [&](const MSG& m) -> Answer {
        if (m.message != WM_NOTIFY) return passOn();
        auto& record = *reinterpret_cast<NMHDR*>(m.lparam);
        // For a toolbar's tip the id is the command of the button, not a window.
        if (record.code == TTN_GETDISPINFO && record.idFrom == up)
            static_cast<NMTTDISPINFO&>(record).text = u"Move up";
        return 0;
    };
    desktop.stopClock();
    const auto tipAt = [&](int index) {
        const RECT rect = bar.itemRect(index);
        desktop.moveMouse(ClientToScreen(bar, {rect.left + 5, 10}));
        desktop.passTime(1000);
        const HWND tip = FindWindow(u"tooltips_class32");
        return IsWindowVisible(tip) ? GetWindowText(tip) : u"";
    };
    // The double "&" stands for one that is shown, the single one only marks a letter and is
    // dropped.
    EXPECT_EQ(tipAt(0), u"Save & close");
    EXPECT_EQ(tipAt(2), u"Move up");
    // This button has no text of its own and gets none from the owner, so no tip may appear.
    EXPECT_EQ(tipAt(1), u"");
}

TEST_F(ToolbarTest, RoomFollowsImagesAndTexts) {
    bar.setButtonSize({23, 23});
    EXPECT_EQ(bar.itemRect(1), (RECT{23, 0, 46, 23}));
    bar.hideButton(add);
    EXPECT_EQ(bar.itemRect(1).left, 0);
    // A hidden button takes no room but keeps its index, so the first one in sight is number 1.
    EXPECT_EQ(bar.hitTest({5, 5}), 1);

    const Toolbar menu(
        TestDialog::add(u"ToolbarWindow32", {10, 60, 300, 90}, TBSTYLE_FLAT | TBSTYLE_LIST));
    for (const auto* text : {u"&File", u"&Tools and more"})
        menu.addButton({.style = TBSTYLE_AUTOSIZE, .text = text});
    EXPECT_LT(menu.itemRect(0).width() + 20, menu.itemRect(1).width());
    menu.autoSize();
    EXPECT_EQ(GetClientRect(menu).right, menu.itemRect(1).right);
    // With the texts gone, nothing is left to make the two widths differ.
    menu.setMaxTextRows(0);
    EXPECT_EQ(menu.itemRect(0).width(), menu.itemRect(1).width());
}

}  // namespace
}  // namespace tovan
