/*
 * Sorts three rows both ways and reads the order back from their data.
 */
#include "launcher/dialogs/list_view_sort.h"

#include <gmock/gmock.h>

#include "platform/controls/list_view.h"
#include "platform/window/memory_desktop.h"

namespace tovan::launcher {
namespace {

TEST(ListViewSort, SortedRowsKeepTheirData) {
    const MemoryDesktop desktop;
    const ListView list(CreateWindowEx({.className = u"SysListView32", .style = WS_POPUP}));
    list.insertColumn(0, {});
    // Each row's data is its own letter, so a mix-up would show.
    for (const char16_t* text : {u"b", u"C", u"a"}) list.insertItem({.text = text, .param = *text});
    const auto data = [&] {
        std::string all;
        for (int item = 0; item < 3; ++item) all += static_cast<char>(list.itemParam(item));
        return all;
    };
    // The temporary is gone at the end of the statement, and with it the indexes. C comes after b
    // only because case is ignored.
    CSortClass(list, 0).Sort(true);
    EXPECT_EQ(data(), "abC");
    CSortClass(list, 0).Sort(false);
    EXPECT_EQ(data(), "Cba");
    DestroyWindow(list);
}

}  // namespace
}  // namespace tovan::launcher
