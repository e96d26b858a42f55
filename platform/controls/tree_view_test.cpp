/*
 * Works a small tree by keys, by mouse and by calls, and checks the selection, the places of the
 * rows and the notified changes. The fixture fixes the row height at 20, so the top of an item
 * tells how many rows are visible above it.
 */
#include "platform/controls/tree_view.h"

#include "platform/controls/testing/test_dialog.h"

namespace tovan {
namespace {

using testing::ElementsAre;

/// The pages of an options dialog: audio (CD, jukebox), backup.
class TreeViewTest : public TestDialog {
  protected:
    TreeViewTest()
        : tree(add(u"SysTreeView32", {0, 0, 200, 200}, TVS_HASBUTTONS | TVS_LINESATROOT)) {
        // The params 1 to 4 identify the items in changes, where 0 stands for no item.
        audio = tree.insertItem(TVI_ROOT, {.text = u"Audio", .param = 1});
        cd = tree.insertItem(audio, {.text = u"Audio CD", .param = 2});
        jukebox = tree.insertItem(audio, {.text = u"Jukebox disc", .param = 3});
        backup = tree.insertItem(TVI_ROOT, {.text = u"Backup", .param = 4});
        tree.setItemHeight(20);
        dialog.answer = [this](const MSG& m) {
            if (m.message == WM_NOTIFY) {
                const auto& record = *reinterpret_cast<NMTREEVIEW*>(m.lparam);
                if (record.code == TVN_SELCHANGED)
                    changes.emplace_back(record.oldParam, record.newParam);
            }
            return passOn();
        };
    }
    // The item must be in sight. The rectangle of one in a closed item is empty, and the click
    // would land in the first row.
    void clickAt(HTREEITEM item, LONG x) {
        desktop.click(ClientToScreen(tree, {x, tree.itemRect(item).top + 10}));
    }

    const TreeView tree;
    HTREEITEM audio;
    HTREEITEM cd;
    HTREEITEM jukebox;
    HTREEITEM backup;
    std::vector<std::pair<LPARAM, LPARAM>> changes;
};

TEST_F(TreeViewTest, OpensClosesAndWalksByKeys) {
    SetFocus(tree);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(tree.selection(), audio);
    EXPECT_EQ(tree.itemRect(cd), RECT());
    desktop.tap(VK_RIGHT);
    // The first press opens the item, the second goes to its first child.
    desktop.tap(VK_RIGHT);
    EXPECT_EQ(tree.selection(), cd);
    desktop.tap(VK_DOWN);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(tree.selection(), backup);
    // Typing starts from backup, the last item, and still has to find one above it.
    desktop.type(u"juke");
    EXPECT_EQ(tree.selection(), jukebox);
    desktop.tap(VK_LEFT);
    // The first press goes up to the parent, the second closes it, which brings backup from 60
    // back to 20.
    desktop.tap(VK_LEFT);
    EXPECT_EQ(tree.selection(), audio);
    EXPECT_EQ(tree.itemRect(backup).top, 20);
}

TEST_F(TreeViewTest, TheArrowOpensAndTheRowSelects) {
    // x = 15 meets the arrow of a top item, which opens it without selecting; 150 lies on the row
    // beyond it.
    clickAt(audio, 15);
    EXPECT_FALSE(tree.selection());
    EXPECT_EQ(tree.itemRect(jukebox).top, 40);
    clickAt(jukebox, 150);
    // What is selected never hides in a closed item.
    clickAt(audio, 15);
    EXPECT_EQ(tree.selection(), audio);
    EXPECT_THAT(changes, ElementsAre(std::pair(0, 3), std::pair(3, 1)));
}

TEST_F(TreeViewTest, SelectingOpensTheWayAndDeletingMovesOn) {
    tree.select(cd);
    EXPECT_EQ(tree.itemRect(cd).top, 20);
    // The selection passes to the next sibling. When audio goes with the selected jukebox in it,
    // backup is next.
    tree.deleteItem(cd);
    EXPECT_EQ(tree.selection(), jukebox);
    tree.deleteItem(audio);
    EXPECT_EQ(tree.selection(), backup);
    EXPECT_EQ(tree.firstChild(), backup);
    EXPECT_FALSE(tree.nextSibling(backup));
    // The handle outlived its item, and asking with it must give an empty text.
    EXPECT_EQ(tree.itemText(jukebox), u"");
    tree.deleteItem(TVI_ROOT);
    EXPECT_FALSE(tree.selection());
    EXPECT_FALSE(tree.firstChild());
}

}  // namespace
}  // namespace tovan
