/*
 * Shows a FileChooser's rows in a list with columns for name, size and time. The list stores no
 * texts or icons: refresh() inserts placeholders, and describe() fills a cell when the list asks
 * for it. A row has the same number in the list and in the chooser, so refresh() has to follow
 * each change of the rows before selections are read. To keep a selection across that, take
 * selectedNames() before and select() them after.
 */
#include "launcher/dialogs/open_save/folder_view.h"

#include <algorithm>

#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/text_size.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/controls/list_selection.h"
#include "platform/shell/file_info.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {
namespace {

using Column = FileChooser::Column;

// The list's column numbers are the values of Column, so a cast is enough to go from one to the
// other.
constexpr int kNameColumn = static_cast<int>(Column::name);
constexpr int kSizeColumn = static_cast<int>(Column::size);
constexpr int kModifiedColumn = static_cast<int>(Column::modified);

std::u16string cellText(const FolderItem& item, int column) {
    if (column == kNameColumn) return item.shownName;
    if (column == kModifiedColumn) return formatFileTime(item.lastWrite);
    return item.isFolder() ? u"" : formatBytes(item.size);
}

}  // namespace

FolderView::FolderView(HWND list, HWND note, const FileChooser& chooser)
    : list_(list), note_(note), chooser_(chooser) {
    if (!chooser.rules().several) ModifyStyle(list, 0, LVS_SINGLESEL);
    // Keeps the list from painting over a sibling that lies above it.
    ModifyStyle(list, 0, WS_CLIPSIBLINGS);
    list_.setImageList(ImageList::system());
    list_.insertColumn(kNameColumn, {.text = LoadResString(text::kColumnName)});
    list_.insertColumn(kSizeColumn,
                       {.text = LoadResString(text::kColumnSize), .format = LVCFMT_RIGHT});
    list_.insertColumn(kModifiedColumn, {.text = LoadResString(text::kColumnModified)});
    fitColumns();
}

void FolderView::fitColumns() {
    const auto [size, time] = measureFileColumns(list_);
    // Whether there is a scroll bar or not, so that the columns don't jump.
    const int room = GetWindowRect(list_).width() - GetSystemMetrics(SM_CXVSCROLL) -
                     2 * GetSystemMetrics(SM_CXEDGE);
    // The name gets what is left, but no less than the time. With 400 of room, 70 for size and 120
    // for time it gets 210; with 200 it gets 120, and the columns run past the edge.
    list_.setColumnWidth(kNameColumn, std::max(room - time - size, time));
    list_.setColumnWidth(kSizeColumn, size);
    list_.setColumnWidth(kModifiedColumn, time);
}

void FolderView::refresh() {
    // Painting is off while rows are inserted, so the list isn't redrawn for each.
    SendMessage(list_, WM_SETREDRAW, false);
    list_.deleteAllItems();
    for (int row = 0; row < std::ssize(chooser_.rows()); ++row) {
        list_.insertItem({.text = LPSTR_TEXTCALLBACK, .image = I_IMAGECALLBACK});
        for (const int column : {kSizeColumn, kModifiedColumn}) {
            list_.setItem({.item = row, .subItem = column, .text = LPSTR_TEXTCALLBACK});
        }
    }
    SendMessage(list_, WM_SETREDRAW, true);
    list_.header().markSorted(static_cast<int>(chooser_.sortColumn()), chooser_.sortsAscending());
    SetWindowText(note_, note());
    ShowWindow(note_, chooser_.rows().empty() ? Show::show : Show::hide);
}

std::u16string FolderView::note() const {
    const std::optional<FolderListing>& listing = chooser_.listing();
    // The order matters: without a listing there is no error to look at, and an unreadable folder
    // has no items either, so it would pass for empty. The last texts are for items that are there
    // but not shown.
    if (!listing) return LoadResString(text::kFolderLoading);
    if (listing->error) {
        // System messages end in a line break, which trim() takes off.
        return FormatMessage(LoadResString(text::kFolderUnreadable),
                             {trim(systemMessage(listing->error))});
    }
    if (listing->items.empty()) return LoadResString(text::kFolderEmpty);
    const bool wantsFolder = chooser_.rules().purpose == FileChooser::Purpose::folder;
    return LoadResString(wantsFolder ? text::kFolderWithoutFolders : text::kFolderWithoutMatch);
}

void FolderView::describe(NMLVDISPINFO& cell) const {
    // The chooser's rows can change before refresh() has run, so the list may ask for one that is
    // gone.
    if (cell.item < 0 || cell.item >= std::ssize(chooser_.rows())) return;
    const FolderItem& item = *chooser_.rows()[cell.item];
    if (cell.mask & LVIF_TEXT) cell.text = cellText(item, cell.subItem);
    if (cell.mask & LVIF_IMAGE) cell.image = SHGetFileInfo(item.name, item.attributes).iconIndex;
}

std::vector<int> FolderView::selectedRows() const {
    return selectedItems(list_);
}

std::set<std::u16string> FolderView::selectedNames() const {
    std::set<std::u16string> names;
    for (const int row : selectedRows()) names.insert(chooser_.rows()[row]->name);
    return names;
}

// Adds to the selection without clearing it. Names no longer listed are passed over, and the last
// one found has the focus.
void FolderView::select(const std::set<std::u16string>& names) {
    for (int row = 0; row < std::ssize(chooser_.rows()); ++row) {
        if (!names.contains(chooser_.rows()[row]->name)) continue;
        list_.setItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        list_.ensureVisible(row);
    }
}

void FolderView::selectAll(bool selected) {
    // Item -1 stands for all items.
    list_.setItemState(-1, selected ? UINT{LVIS_SELECTED} : 0, LVIS_SELECTED);
}

void FolderView::deselectFolders() {
    // The rows are gathered before the first one is deselected, so the changes don't disturb the
    // loop.
    for (const int row : selectedRows()) {
        if (chooser_.rows()[row]->isFolder()) list_.setItemState(row, 0, LVIS_SELECTED);
    }
}

void FolderView::pointTo(std::u16string_view name) {
    const auto found = std::ranges::find(chooser_.rows(), name, &FolderItem::name);
    if (found == chooser_.rows().end()) return;
    const auto row = static_cast<int>(found - chooser_.rows().begin());
    // Sets the focus but doesn't select, so the row doesn't count as chosen.
    list_.setItemState(row, LVIS_FOCUSED, LVIS_FOCUSED);
    list_.ensureVisible(row);
}

}  // namespace tovan::launcher
