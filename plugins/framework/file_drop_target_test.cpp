/*
 * Drags over a list view and a tree view with one item each, and detects the mark as a change of
 * colour at a single point. Both controls go through the same sequence of calls: onto the item,
 * below it, back, out of the window and a drop.
 */
#include "plugins/framework/file_drop_target.h"

#include <gmock/gmock.h>

#include "platform/controls/list_view.h"
#include "platform/controls/testing/test_dialog.h"
#include "platform/controls/tree_view.h"

namespace tovan::plugin {
namespace {

using testing::ElementsAre;

struct DropMark : TestDialog {
    /// `onItem` lies on the control's only item, beside its text.
    void expectMarkFollowsTheDrag(HWND control, FileDropTarget::Mode mode, POINT onItem) {
        std::vector<POINT> drops;
        const auto target = makeObject<FileDropTarget>(
            control, mode, [&](IDataObject&, POINT at) { drops.push_back(at); });
        const COLORREF plain = colorAt(control, onItem);
        const auto isMarked = [&] { return colorAt(control, onItem) != plain; };
        const POINT screen = ClientToScreen(control, onItem);
        // Begins as a move, so that the copy expected at the end must have been written by the
        // target.
        DWORD effect = DROPEFFECT_MOVE;

        target->DragOver(0, screen, &effect);
        EXPECT_TRUE(isMarked());
        // Lies below the only item, whose own highlight has to go in both modes.
        target->DragOver(0, screen + POINT{0, 100}, &effect);
        EXPECT_FALSE(isMarked());
        target->DragOver(0, screen, &effect);
        target->DragLeave();
        EXPECT_FALSE(isMarked());
        target->Drop(makeDataObject({}, {}).get(), 0, screen, &effect);
        EXPECT_FALSE(isMarked());
        EXPECT_EQ(effect, DROPEFFECT_COPY);
        EXPECT_THAT(drops, ElementsAre(onItem));
    }
};

TEST_F(DropMark, FollowsTheDragInListsAndTrees) {
    const ListView list(add(u"SysListView32", {0, 0, 200, 200}, LVS_REPORT));
    list.insertColumn(0, {.width = 180});
    list.insertItem({.text = u"a"});
    const RECT row = list.itemRect(0, LVIR_LABEL).value();
    // 100 is inside the column of width 180 but to the right of the one-letter text, so the point
    // shows background.
    expectMarkFollowsTheDrag(list, FileDropTarget::Mode::list, {100, row.top + 4});

    const TreeView tree(add(u"SysTreeView32", {200, 0, 400, 200}));
    const RECT item = tree.itemRect(tree.insertItem(TVI_ROOT, {.text = u"a"}));
    expectMarkFollowsTheDrag(tree, FileDropTarget::Mode::tree, {100, item.top + 4});
}

}  // namespace
}  // namespace tovan::plugin
