/*
 * Fills a gallery page with a long track list, a tree, a list of tiles and a plain list box. The
 * controls are created without a place, and the size handler lays them out. The track list stores
 * a number per row and no texts: when a cell is to be drawn, the list asks for its text, which is
 * worked out from that number. Sorting reorders the rows by the same number, so the texts follow
 * their rows.
 */
#include "platform/base/format.h"
#include "platform/controls/list_box.h"
#include "platform/controls/list_view.h"
#include "platform/controls/tree_view.h"
#include "tools/gallery/page.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {

namespace {

constexpr int kRows = 100'000;
constexpr int kTileHeight = 44;
constexpr int kNumberWidth = 112;
constexpr int kLengthWidth = 88;

class ListPage final : public Page {
  public:
    ListPage() : Page(kListPage) {}

  private:
    enum : int { tracks = 1301, number, title, length, folders, genres, seasons };

    const MessageMap& messages() const override {
        static const MessageMap map(
            {
                on<WM_SIZE>(&ListPage::resized),
                onNotify(tracks, LVN_GETDISPINFO, &ListPage::writeCell),
                onNotify(tracks, LVN_COLUMNCLICK, &ListPage::sort),
            },
            Page::messages());
        return map;
    }

    void fill() override;
    void fillTree(const TreeView& tree) const;
    void fillTiles(const ListView& list) const;
    void resized(SizeKind kind, SIZE client);
    void writeCell(NMLVDISPINFO& cell);
    void sort(const NMLISTVIEW& column);

    // The present order of the track list. The rows are inserted in ascending order, so it starts
    // as true.
    bool ascending_ = true;
};

void ListPage::fill() {
    const ListView list(
        add(u"SysListView32", tracks, {}, WS_TABSTOP | WS_BORDER | LVS_REPORT | LVS_SHOWSELALWAYS));
    list.setExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT,
                          LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    list.insertColumn(0, {.text = galleryText(number), .width = kNumberWidth});
    // No width is given here, because resized gives this column what the other two leave.
    list.insertColumn(1, {
                             .text = galleryText(title),
                         });
    list.insertColumn(2,
                      {.text = galleryText(length), .width = kLengthWidth, .format = LVCFMT_RIGHT});
    // The texts are asked for when they are seen.
    for (int row = 0; row < kRows; ++row) {
        // The param is the track's lasting identity. After a sort the row index no longer tells
        // which track it is.
        list.insertItem({.text = LPSTR_TEXTCALLBACK, .param = row});
        for (const int cell : {1, 2})
            list.setItem({.item = row, .subItem = cell, .text = LPSTR_TEXTCALLBACK});
    }
    list.header().markSorted(0, ascending_);

    fillTree(TreeView(add(u"SysTreeView32", folders, {},
                          WS_TABSTOP | WS_BORDER | TVS_HASBUTTONS | TVS_LINESATROOT |
                              TVS_SHOWSELALWAYS | TVS_FULLROWSELECT)));

    fillTiles(ListView(add(u"SysListView32", seasons, {},
                           WS_TABSTOP | WS_BORDER | LVS_REPORT | LVS_SINGLESEL |
                               LVS_NOCOLUMNHEADER | LVS_SHOWSELALWAYS)));

    const ListBox box(
        add(u"LISTBOX", genres, {}, WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY));
    for (const std::u16string_view text : {u"Ambient", u"Blues", u"Chamber music", u"Folk", u"Jazz",
                                           u"Opera", u"Rock", u"Soul", u"Swing", u"Tango"}) {
        box.addString(text);
    }
}

void ListPage::fillTree(const TreeView& tree) const {
    for (const std::u16string_view year : {u"2024", u"2025"}) {
        const HTREEITEM folder = tree.insertItem(TVI_ROOT, {.text = year});
        for (const std::u16string_view season : {u"Spring", u"Summer", u"Autumn", u"Winter"})
            tree.insertItem(folder, {.text = season});
    }
    // Opens just the first year, so the tree shows one folder open and one closed.
    tree.expand(tree.firstChild());
}

void ListPage::fillTiles(const ListView& list) const {
    constexpr int kTileWidth = 140;
    list.setExtendedStyle(LVS_EX_TILES, LVS_EX_TILES);
    list.setItemHeight(kTileHeight);
    list.insertColumn(0, {.width = kTileWidth});
    list.insertColumn(1, {});
    for (const auto& [season, months] : {std::pair(u"Spring", u"March to May"),
                                         {u"Summer", u"June to August"},
                                         {u"Autumn", u"September to November"},
                                         {u"Winter", u"December to February"}}) {
        // The inner call runs first and returns the new item's index, so the months go to the
        // season just inserted.
        list.setItem({.item = list.insertItem({.text = season}), .subItem = 1, .text = months});
    }
}

void ListPage::resized(SizeKind, SIZE client) {
    constexpr LONG kSide = 184;
    constexpr LONG kGap = 16;
    const LONG right = client.cx - kLeft;
    const LONG bottom = client.cy - kLeft;
    // The middle of the right-hand column, where the tree ends 8 above and the list box starts 8
    // below.
    const LONG middle = (kTop + bottom) / 2;
    const LONG side = right - kSide;
    const ListView list(GetDlgItem(hwnd(), tracks));
    // Leaves room for two rows of tiles, 88 high, under the track list.
    const LONG tiles = bottom - 2 * kTileHeight;
    MoveWindow(list, {kLeft, kTop, side - kGap, tiles - kGap});
    MoveWindow(GetDlgItem(hwnd(), seasons), {kLeft, tiles, side - kGap, bottom});
    // Must follow the move of the list, since it measures the new client area. That area leaves
    // out the border and the scroll bar, so the three columns fit exactly: 500 wide gives the
    // titles 300.
    list.setColumnWidth(1, GetClientRect(list).right - kNumberWidth - kLengthWidth);
    MoveWindow(GetDlgItem(hwnd(), folders), {side, kTop, right, middle - kGap / 2});
    MoveWindow(GetDlgItem(hwnd(), genres), {side, middle + kGap / 2, right, bottom});
}

void ListPage::writeCell(NMLVDISPINFO& cell) {
    const auto track = static_cast<int>(cell.param);
    // Made-up lengths from 90 to 489 seconds, the same at each call for a given track. Track 0 has
    // 90 seconds and reads 1:30; track 1 has 90 + 37, or 127, and reads 2:07; at track 11 the
    // product 407 wraps to 7, which gives 97 and reads 1:37.
    const int seconds = 90 + track * 37 % 400;
    if (cell.subItem == 0) cell.text = format(u"%d", track + 1);
    if (cell.subItem == 1) cell.text = format(u"Track %d", track + 1);
    if (cell.subItem == 2) cell.text = format(u"%d:%02d", seconds / 60, seconds % 60);
}

void ListPage::sort(const NMLISTVIEW& column) {
    // Clicks on the title and length headers change nothing.
    if (column.subItem != 0) return;
    // Turned before sorting, since both the comparison and the header mark read it.
    ascending_ = !ascending_;
    const ListView list(column.hwndFrom);
    list.sortItems(
        [this](LPARAM a, LPARAM b) { return static_cast<int>(ascending_ ? a - b : b - a); });
    list.header().markSorted(0, ascending_);
}

}  // namespace

std::unique_ptr<Page> makeListPage() {
    return std::make_unique<ListPage>();
}

}  // namespace tovan::gallery
