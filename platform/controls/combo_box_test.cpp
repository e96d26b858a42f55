#include "platform/controls/combo_box.h"

#include "platform/controls/list_box.h"
#include "platform/controls/testing/test_dialog.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ComboBoxes : public TestDialog {
  protected:
    ComboBox addBox(DWORD style = CBS_DROPDOWNLIST | CBS_HASSTRINGS) {
        const ComboBox box(add(u"COMBOBOX", {10, 10, 210, 210}, WS_TABSTOP | style, 8));
        for (const auto* text : {u"Artists", u"Albums", u"Genres"}) box.addString(text);
        return box;
    }
    /// The middle of an item in the open list.
    static POINT itemAt(const ComboBox& box, int index) {
        const RECT field = GetWindowRect(box);
        return {field.left + 50, field.bottom + 8 + index * box.itemHeight() + 10};
    }
};

TEST_F(ComboBoxes, KeepItemsWithTheirData) {
    const ComboBox box = addBox(CBS_DROPDOWNLIST | CBS_HASSTRINGS | CBS_SORT);
    EXPECT_EQ(box.text(0), u"Albums");
    EXPECT_EQ(box.selected(), -1);
    EXPECT_EQ(box.text(-1), std::nullopt);
    constexpr LPARAM kWide = -1234567890123;
    EXPECT_TRUE(box.setItemData(1, kWide));
    EXPECT_TRUE(box.select(1));
    EXPECT_EQ(GetWindowText(box), u"Artists");
    EXPECT_EQ(box.addString(u"Aachen"), 0);
    EXPECT_EQ(box.selected(), 2);
    EXPECT_EQ(box.itemData(2), kWide);
    EXPECT_EQ(box.findString(-1, u"ar"), 2);
    EXPECT_EQ(box.deleteString(2), 3);
    EXPECT_EQ(box.selected(), -1);
    EXPECT_EQ(box.deleteString(7), -1);
    EXPECT_THAT(told(), IsEmpty());
}

TEST_F(ComboBoxes, AreAsHighAsTheirFieldWhateverTheListNeeds) {
    const ComboBox box = addBox();
    EXPECT_EQ(GetPlace(box), (RECT{10, 10, 210, 40}));
    MoveWindow(box, {10, 10, 110, 310});
    EXPECT_EQ(GetPlace(box), (RECT{10, 10, 110, 40}));
    box.setFieldHeight(18);
    EXPECT_EQ(GetPlace(box).height(), 24);
}

TEST_F(ComboBoxes, OpenForTheMouse) {
    const ComboBox box = addBox();
    click(box);
    EXPECT_TRUE(box.isDropped());
    EXPECT_THAT(told(), ElementsAre(Command(8, CBN_SETFOCUS), Command(8, CBN_DROPDOWN)));
    desktop.click(itemAt(box, 2));
    EXPECT_FALSE(box.isDropped());
    EXPECT_EQ(box.selected(), 2);
    EXPECT_EQ(GetFocus(), box.hwnd());
    EXPECT_THAT(told(), ElementsAre(Command(8, CBN_SELENDOK), Command(8, CBN_CLOSEUP),
                                    Command(8, CBN_SELCHANGE)));
    desktop.passTime(1000);
    click(box);
    desktop.click({350, 250});
    EXPECT_FALSE(box.isDropped());
    EXPECT_THAT(told(), ElementsAre(Command(8, CBN_DROPDOWN), Command(8, CBN_SELENDCANCEL),
                                    Command(8, CBN_CLOSEUP)));
    desktop.passTime(1000);
    click(box);
    desktop.passTime(1000);
    click(box);
    EXPECT_FALSE(box.isDropped());
}

TEST_F(ComboBoxes, AreUsedByKeyboard) {
    const ComboBox box = addBox();
    desktop.tap(VK_TAB);
    told();
    desktop.tap(VK_DOWN);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(box.selected(), 1);
    EXPECT_THAT(told(), ElementsAre(Command(8, CBN_SELCHANGE), Command(8, CBN_SELCHANGE)));
    desktop.type(u"g");
    EXPECT_EQ(box.selected(), 2);

    // What the keys lead to in the open list is only chosen by Enter.
    desktop.tap(VK_F4);
    desktop.tap(VK_HOME);
    desktop.tap(VK_ESCAPE);
    EXPECT_EQ(box.selected(), 2);
    desktop.tap(VK_DOWN, {VK_MENU});
    desktop.tap(VK_UP);
    desktop.tap(VK_RETURN);
    EXPECT_EQ(box.selected(), 1);
    EXPECT_FALSE(box.isDropped());
}

TEST_F(ComboBoxes, CloseWhenTheUserGoesElsewhere) {
    const ComboBox box = addBox();
    click(box);
    desktop.switchTo({});
    EXPECT_FALSE(box.isDropped());
}

TEST_F(ComboBoxes, OpenAgainAfterTheDesktopHasClosedTheirList) {
    const ComboBox box = addBox();
    click(box);
    deliver(CloseEvent{GetTopLevelWindow(WindowFromPoint(itemAt(box, 2)))});
    desktop.passTime(1000);
    EXPECT_FALSE(box.isDropped());
    click(box);
    desktop.click(itemAt(box, 2));
    EXPECT_EQ(box.selected(), 2);
}

TEST_F(ComboBoxes, LetTheirOwnerPaintAndForgetItems) {
    struct Item {
        int index;
        UINT action;
        UINT state;
        bool operator==(const Item&) const = default;
    };
    std::vector<Item> drawn;
    std::vector<LPARAM> deleted;
    dialog.answer = [&](const MSG& m) -> Answer {
        if (m.message == WM_MEASUREITEM)
            reinterpret_cast<MEASUREITEMSTRUCT*>(m.lparam)->height = 16;
        if (m.message == WM_DELETEITEM) {
            deleted.push_back(reinterpret_cast<DELETEITEMSTRUCT*>(m.lparam)->data);
        }
        if (m.message != WM_DRAWITEM) return passOn();
        const auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(m.lparam);
        EXPECT_EQ(item.type, ODT_COMBOBOX);
        EXPECT_EQ(item.id, 8);
        drawn.push_back({item.item, item.action, item.state});
        return true;
    };
    const ComboBox box = addBox(CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS);
    EXPECT_EQ(GetPlace(box).height(), 22);
    box.setItemData(1, 77);
    box.select(1);
    UpdateWindow(dialog);
    EXPECT_THAT(drawn, ElementsAre(Item{1, ODA_DRAWENTIRE, ODS_COMBOBOXEDIT}));

    box.showDropDown();
    drawn.clear();
    MessageLoop::pump(0);
    EXPECT_THAT(drawn, testing::IsSupersetOf({Item{0, ODA_DRAWENTIRE, 0},
                                              Item{1, ODA_DRAWENTIRE, ODS_SELECTED},
                                              Item{1, ODA_FOCUS, ODS_SELECTED | ODS_FOCUS}}));
    box.showDropDown(false);
    EXPECT_THAT(deleted, IsEmpty());
    box.deleteString(1);
    EXPECT_THAT(deleted, ElementsAre(77));
}

TEST_F(ComboBoxes, CanBeWrittenIn) {
    const ComboBox box = addBox(CBS_DROPDOWN | CBS_HASSTRINGS);
    box.select(0);
    desktop.tap(VK_TAB);
    told();
    desktop.type(u"My");
    EXPECT_EQ(GetWindowText(box), u"My");
    EXPECT_THAT(told(), ElementsAre(Command(8, CBN_EDITCHANGE), Command(8, CBN_EDITCHANGE)));
    desktop.tap(VK_DOWN);
    EXPECT_EQ(GetWindowText(box), u"Albums");
    EXPECT_THAT(told(), ElementsAre(Command(8, CBN_SELCHANGE)));
}

class ListBoxes : public TestDialog {};

TEST_F(ListBoxes, AreChosenFrom) {
    const ListBox list(add(u"LISTBOX", {10, 10, 210, 110}, WS_TABSTOP | LBS_NOTIFY));
    for (const auto* text : {u"Artists", u"Albums", u"Genres"}) list.addString(text);
    const RECT second = list.itemRect(1);
    desktop.click(ClientToScreen(list, {second.left + 5, second.top + 5}));
    EXPECT_EQ(list.selected(), 1);
    EXPECT_THAT(told(), ElementsAre(Command(1, LBN_SETFOCUS), Command(1, LBN_SELCHANGE)));
    desktop.tap(VK_DOWN);
    desktop.type(u"ar");
    EXPECT_EQ(list.selected(), 0);
    EXPECT_EQ(told().size(), 2u);
}

}  // namespace
}  // namespace tovan
