/*
 * Shows the entries of one folder in a list view that holds no texts or pictures itself. A row
 * carries the place of its entry in entries_, and the control asks for a cell's content through
 * OnGetDispInfo, which finds the entry by that place. Sorting moves rows and leaves entries_
 * alone, and a removed row leaves its entry behind, so places stay valid until fill replaces the
 * whole vector. After a fill, a question to the disk finds out which source files are gone.
 */
#include "launcher/file_view/entry_list.h"

#include <algorithm>

#include "launcher/foundation/text_size.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/list_selection.h"
#include "platform/system/folders.h"
#include "platform/window/metrics.h"
#include "platform/window/paint.h"

namespace tovan::launcher::file_view {
namespace {

/// In the order of Column.
constexpr int kTitles[] = {text::kColumnName, text::kColumnSize, text::kColumnType,
                           text::kColumnPath, text::kColumnModified};
constexpr int kColumns = std::ssize(kTitles);

}  // namespace

// LVS_SHAREIMAGELISTS keeps the control from destroying the image list, which belongs to the
// icons. They are held by reference and must outlive this list.
EntryList::EntryList(HWND parent, int id, EntryIcons& icons)
    : ListView(CreateWindowEx({.className = u"SysListView32",
                               .style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN |
                                        WS_TABSTOP | LVS_EDITLABELS | LVS_SHAREIMAGELISTS |
                                        LVS_SHOWSELALWAYS | LVS_REPORT,
                               .parent = parent,
                               .id = id})),
      icons_(icons) {
    setImageList(icons.images());
    for (int column = 0; column < kColumns; ++column) {
        const auto shown = static_cast<Column>(column);
        const unsigned format = shown == Column::size   ? LVCFMT_RIGHT
                                : shown == Column::path ? LVCFMT_PATHS
                                                        : LVCFMT_LEFT;
        insertColumn(column, {.text = LoadResString(kTitles[column]), .format = format});
    }
}

void EntryList::fitColumns() {
    constexpr int kLeastShared = 280;
    const auto [size, time] = measureFileColumns(*this);
    // Whether there is a scroll bar or not, so that the columns don't jump.
    const int room = GetWindowRect(*this).width() - GetSystemMetrics(SM_CXVSCROLL);
    // Name, type and path share what size and time leave over. With 500 pixels left they get 210,
    // 140 and 150; below 280 the share stays at 280 and the columns grow wider than the window.
    const int shared = std::max(room - time - size, kLeastShared);
    const int widths[] = {shared * 42 / 100, size, shared * 28 / 100, shared * 30 / 100, time};
    for (int column = 0; column < kColumns; ++column) setColumnWidth(column, widths[column]);
}

// Rows

void EntryList::fill(std::vector<Entry> entries) {
    // Redrawing is off while the rows are put in and sorted, so that the steps between are not
    // seen.
    SendMessage(*this, WM_SETREDRAW, false);
    deleteAllItems();
    entries_ = std::move(entries);
    for (std::size_t entry = 0; entry < entries_.size(); ++entry) insertRow(-1, entry);
    sort();
    SendMessage(*this, WM_SETREDRAW, true);
    findMissing();
}

void EntryList::findMissing() {
    std::vector<std::pair<std::size_t, std::u16string>> sources;
    for (std::size_t i = 0; i < entries_.size(); ++i) {
        const Entry& entry = entries_[i];
        if (!entry.isFolder() && !entry.sourcePath.empty())
            sources.emplace_back(i, entry.sourcePath);
    }
    // Dropped even if there is nothing new to ask: the places in an older answer belong to entries
    // that fill has replaced, and would mark the wrong ones or lie past the end.
    missing_.drop();
    if (sources.empty()) return;
    // The question takes its own copies of places and paths, so that it doesn't touch entries_
    // while the list may change.
    const auto look = [sources = std::move(sources)] {
        std::vector<std::size_t> missing;
        for (const auto& [entry, source] : sources)
            if (!GetFileAttributes(source)) missing.push_back(entry);
        return missing;
    };
    missing_.ask(look, [this](const std::vector<std::size_t>& missing) {
        for (const std::size_t entry : missing) entries_[entry].isMissing = true;
        if (!missing.empty()) InvalidateRect(*this);
    });
}

// The entry goes to the end of entries_, which leaves the places held by other rows as they are.
// The new row is not sorted in until the next sort.
int EntryList::InsertItem(Entry entry) {
    entries_.push_back(std::move(entry));
    return insertRow(ascending_ ? 0 : -1, entries_.size() - 1);
}

int EntryList::insertRow(int row, std::size_t entry) {
    row = insertItem({.item = row,
                      .text = LPSTR_TEXTCALLBACK,
                      .image = I_IMAGECALLBACK,
                      .param = static_cast<LPARAM>(entry)});
    // Column 0 has had its text from insertItem, so the loop ends at 1.
    for (int column = kColumns - 1; column > 0; --column) {
        setItem({.item = row, .subItem = column, .text = LPSTR_TEXTCALLBACK});
    }
    return row;
}

void EntryList::replace(std::u16string_view mediaPath, const Entry& entry) {
    // A row that was removed may have had the same path.
    std::ranges::replace_if(
        entries_, [&](const Entry& each) { return each.mediaPath == mediaPath; }, entry);
}

void EntryList::sortBy(Column column) {
    // Another column keeps the present direction.
    if (std::exchange(sortColumn_, column) == column) ascending_ = !ascending_;
    sort();
}

void EntryList::sort() {
    // Keys are made for the entries of removed rows too, since a row's place must find its key
    // without being recounted.
    const std::vector<SortKey> keys = sortKeys(entries_, sortColumn_);
    const auto CompareItems = [&](LPARAM one, LPARAM other) {
        const auto order =
            keys[static_cast<std::size_t>(one)] <=> keys[static_cast<std::size_t>(other)];
        // If one stands before other, the comparison gives -1 in ascending order and 1 in
        // descending order. The whole key is turned round, so folders come last when descending.
        return order == 0 ? 0 : (order < 0) == ascending_ ? -1 : 1;
    };
    sortItems(CompareItems);
    header().markSorted(static_cast<int>(sortColumn_), ascending_);
}

void EntryList::OnGetDispInfo(NMLVDISPINFO& cell) {
    const Entry* const entry = at(cell.item);
    if (!entry) return;
    if (cell.mask & LVIF_TEXT) cell.text = cellText(*entry, static_cast<Column>(cell.subItem));
    if (cell.mask & LVIF_IMAGE) cell.image = icons_.of(*entry);
}

// Row numbers and places differ once the list is sorted, so the way to an entry leads through the
// row's data. A pointer from here may dangle after InsertItem, as the vector can move.
const Entry* EntryList::at(int row) const {
    if (row < 0 || row >= itemCount()) return nullptr;
    return &entries_[static_cast<std::size_t>(itemParam(row))];
}

// Selection

std::vector<int> EntryList::selectedRows() const {
    return selectedItems(*this);
}

int EntryList::folderRowAt(POINT screen) const {
    const int row = hitTest(ScreenToClient(*this, screen)).item;
    return at(row) && at(row)->isFolder() ? row : -1;
}

void EntryList::select(int row, bool selected) const {
    setItemState(row, selected ? UINT{LVIS_SELECTED} : 0, LVIS_SELECTED);
}

// Runs at each move of a drag, so a mark that is already right is left alone. With no row marked,
// nextItem gives -1, which also matches a request for none.
void EntryList::markDropTarget(int row) const {
    const int marked = nextItem(-1, LVIS_DROPHILITED);
    if (marked == row) return;
    if (marked >= 0) setItemState(marked, 0, LVIS_DROPHILITED);
    if (row >= 0) setItemState(row, LVIS_DROPHILITED, LVIS_DROPHILITED);
}

}  // namespace tovan::launcher::file_view
