/*
 * Shows rows_ in a Windows list view and tells the parent window what the user does with them. The
 * view's own items carry little more than an indent: texts and pictures are asked for by index and
 * answered from rows_, so both must agree in number and order. Changes to the rows therefore end
 * in replaced items or a redraw. A column has both a FileColumn and an index in the view, and
 * these differ while the size column is hidden.
 */
#include "launcher/finder/file_list.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

#include "launcher/foundation/texts.h"
#include "launcher/skin/drag_data.h"
#include "platform/base/format.h"
#include "platform/controls/list_selection.h"
#include "platform/controls/row_look.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_font.h"

namespace tovan::launcher {
namespace {

constexpr int kRowHeight = 30;
constexpr int kNarrowestName = 90;
/// What further columns must leave to the name.
constexpr int kRoomyName = 170;
/// A wider one is shown from this width on, with the room that there is.
constexpr int kNarrowestWide = 110;

std::size_t slot(FileColumn column) {
    return static_cast<std::size_t>(column);
}

/// The first selected row, and how many come with it.
std::u16string dragLabel(const ListView& view) {
    const std::vector<int> rows = selectedItems(view);
    if (rows.empty()) return {};
    const std::u16string first = view.itemText(rows.front(), 0);
    return rows.size() == 1 ? first : format(u"%s  +%d", first, static_cast<int>(rows.size() - 1));
}

}  // namespace

CFileList::~CFileList() {
    // The window goes while the members still exist, because OnDestroy() empties rows_ and the
    // view.
    DestroyWindow(hwnd());
}

WNDCLASSEX& CFileList::windowClass() const {
    static WNDCLASSEX kind = [] {
        WNDCLASSEX list = GetClassInfoEx(u"SysListView32").value();
        list.className = u"SndFileList";
        return list;
    }();
    return kind;
}

const MessageMap& CFileList::messages() const {
    // Reflected notifications come back from the parent, and the requests for cell texts are among
    // them: under a parent that does not reflect, the cells stay blank. HDN_ENDTRACK comes
    // straight from the header, whose parent is this list.
    static const MessageMap map{
        on<WM_CREATE>(&CFileList::OnCreate),
        on<WM_DESTROY>(&CFileList::OnDestroy),
        on<WM_SIZE>(&CFileList::OnSize),
        on<WM_GETDLGCODE>(&CFileList::OnGetDlgCode),
        on<WM_KEYDOWN>(&CFileList::OnKeyDown),
        on<WM_KEYUP>(&CFileList::OnSelecting),
        on<WM_LBUTTONDOWN>(&CFileList::OnSelecting),
        on<WM_LBUTTONUP>(&CFileList::OnSelecting),
        on<WM_RBUTTONDOWN>(&CFileList::OnSelecting),
        on<WM_CONTEXTMENU>(&CFileList::OnContextMenu),
        onNotify(HDN_ENDTRACK, &CFileList::OnEndTrack),
        onReflectedNotify(LVN_DBLCLK, &CFileList::OnDoubleClick),
        onReflectedNotify(LVN_COLUMNCLICK, &CFileList::OnColumnClick),
        onReflectedNotify(LVN_GETDISPINFO, &CFileList::OnGetDispInfo),
        onReflectedNotify(LVN_BEGINDRAG, &CFileList::OnBeginDrag),
    };
    return map;
}

bool CFileList::Create(HWND parent, const RECT& place) {
    return static_cast<bool>(create({.style = WS_TABSTOP | LVS_REPORT | LVS_SHOWSELALWAYS,
                                     .x = place.left,
                                     .y = place.top,
                                     .cx = place.width(),
                                     .cy = place.height(),
                                     .parent = parent,
                                     .id = GetControlId()}));
}

LRESULT CFileList::OnCreate() {
    // The control sets itself up in its own WM_CREATE, so this comes before anything is asked of
    // the view.
    const LRESULT result = callReplaced();
    view().setImageList(icons_.images());
    view().setItemHeight(kRowHeight);
    for (int column = 0; column < kFileColumnCount; ++column) insertColumn(FileColumn{column});
    menu_ = Menu::create();
    menu_.append({.id = static_cast<UINT>(FileMenuItem::add), .isDefault = true});
    menu_.append({.id = static_cast<UINT>(FileMenuItem::preview)});
    return result;
}

Answer CFileList::OnDestroy() {
    DeleteAllItems();
    return passOn();
}

// Rows

void CFileList::setRows(std::vector<FileListItem> rows) {
    view().deleteAllItems();
    rows_ = std::move(rows);
    sortRows();
    showRows(0, 0, std::ssize(rows_));
}

void CFileList::updateRows(std::vector<FileListItem> rows) {
    const std::vector<FileListItem> before = std::exchange(rows_, std::move(rows));
    const int focused = view().nextItem(-1, LVNI_FOCUSED);
    sortRows();
    const auto alike = std::mem_fn(&FileListItem::looksLike);
    // Only the rows between the common beginning and the common end are replaced, so the others
    // keep their selection. From A B C D to A X C D, the first mismatch is at 1 and the search
    // from the back stops at B and X, which gives showRows(1, 1, 2).
    const auto first =
        std::mismatch(before.begin(), before.end(), rows_.begin(), rows_.end(), alike);
    // The backward search ends where the common beginning does, so no row counts twice. From A A
    // to A, one row matches in front and none behind, and showRows(1, 1, 1) removes the second A.
    const auto last = std::mismatch(before.rbegin(), std::reverse_iterator(first.first),
                                    rows_.rbegin(), std::reverse_iterator(first.second), alike);
    showRows(first.second - rows_.begin(), last.first.base() - first.first,
             last.second.base() - rows_.begin());
    // Rows that were kept may still have a new size, time or place, which looksLike() does not
    // compare.
    view().redrawItems(0, view().itemCount() - 1);
    // The focus is lost if its row was replaced. It then goes to the same index, or to the last
    // row if the list got shorter.
    if (focused < 0 || rows_.empty() || view().nextItem(-1, LVNI_FOCUSED) >= 0) return;
    view().setItemState(std::min(focused, view().itemCount() - 1), LVIS_FOCUSED, LVIS_FOCUSED);
}

// `first` and `count` must lie within rows_. The new rows stay where they are put, whatever order
// the user has chosen, until the next sort.
void CFileList::replaceRows(int first, int count, std::vector<FileListItem> rows) {
    const auto place = rows_.erase(rows_.begin() + first, rows_.begin() + first + count);
    rows_.insert(place, rows.begin(), rows.end());
    showRows(first, count, first + static_cast<int>(rows.size()));
}

// rows_ must hold the new rows already, as the indents are read from it and `end` counts in it.
// Indents of 0 1 1 0 take three insertions, of 1, 2 and 1 items.
void CFileList::showRows(std::ptrdiff_t first, std::ptrdiff_t removed, std::ptrdiff_t end) {
    const auto place = [&](auto row) { return static_cast<int>(row - rows_.begin()); };
    view().replaceItems(static_cast<int>(first), static_cast<int>(removed), 0);
    // Each run of rows with one indent at once.
    for (auto run = rows_.begin() + first; run != rows_.begin() + end;) {
        const auto next = std::find_if(run, rows_.begin() + end, [&](const FileListItem& row) {
            return row.indent() != run->indent();
        });
        view().replaceItems(place(run), 0, static_cast<int>(next - run), run->indent());
        run = next;
    }
}

int CFileList::InsertItem(int index, FileListItem row) {
    const int count = static_cast<int>(rows_.size());
    const int place = index < 0 ? count : std::min(index, count);
    replaceRows(place, 0, {std::move(row)});
    return place;
}

void CFileList::setOpen(int row, bool open) {
    rows_.at(static_cast<std::size_t>(row)).setOpen(open);
    view().redrawItems(row, row);
}

void CFileList::SortByColumn(FileColumn column) {
    // A first click on a column sorts upwards, a second downwards, a third upwards again; another
    // column starts upwards.
    order_ = Order{column, !order_ || order_->column != column || !order_->ascending};
    view().header().markSorted(indexOf(column), order_->ascending);
    const std::vector<std::size_t> from = sortRows();
    // `from` gives the old place of each new row, and `to` turns that round. With from = {2, 0,
    // 1}, to becomes {1, 2, 0}, so a selected row 2 moves to 0.
    std::vector<int> to(from.size());
    for (std::size_t row = 0; row < from.size(); ++row) to[from[row]] = static_cast<int>(row);

    // The selection goes with its rows.
    const std::vector<int> selected = selectedItems(view());
    const int focused = view().nextItem(-1, LVNI_FOCUSED);
    const auto now = [&](int row) { return to[static_cast<std::size_t>(row)]; };
    // All old marks go before any new one is set. If rows 0 and 1 trade places, a single loop
    // would select 1 for the first and then clear it again for the second.
    for (const int row : selected) view().setItemState(row, 0, LVIS_SELECTED);
    for (const int row : selected) view().setItemState(now(row), LVIS_SELECTED, LVIS_SELECTED);
    if (focused >= 0) view().setItemState(now(focused), LVIS_FOCUSED, LVIS_FOCUSED);
    view().redrawItems(0, view().itemCount() - 1);
}

std::vector<std::size_t> CFileList::sortRows() {
    // Without a chosen order the result is empty, so only a caller that has set order_ may index
    // with it.
    if (!order_) return {};
    const auto from = sortedOrder(rows_, contentOf(order_->column), order_->ascending);
    std::vector<FileListItem> sorted;
    sorted.reserve(rows_.size());
    for (const std::size_t row : from) sorted.push_back(std::move(rows_[row]));
    rows_ = std::move(sorted);
    return from;
}

void CFileList::OnColumnClick(const NMLISTVIEW& click) {
    if (sortsOnClick()) SortByColumn(columnAt(click.subItem));
}

void CFileList::OnGetDispInfo(NMLVDISPINFO& cell) {
    // Covers the moments when rows_ has changed and the view has not yet followed, as in
    // updateRows().
    if (cell.item < 0 || cell.item >= std::ssize(rows_)) return;
    const FileListItem& row = rows_[static_cast<std::size_t>(cell.item)];
    if (cell.mask & LVIF_TEXT) cell.text = cellText(row, contentOf(columnAt(cell.subItem)));
    if (cell.mask & LVIF_IMAGE) cell.image = icons_.imageOf(row);
}

// Columns

FileColumn CFileList::columnAt(int index) const {
    // With the size column hidden, index 1 is time, whose value is 2. indexOf() is the reverse and
    // must change along with this.
    return FileColumn{index > 0 && !showsSizeColumn_ ? index + 1 : index};
}

int CFileList::indexOf(FileColumn column) const {
    const int index = static_cast<int>(column);
    if (showsSizeColumn_ || column == FileColumn::name) return index;
    return column == FileColumn::size ? -1 : index - 1;
}

FileColumn CFileList::contentOf(FileColumn column) const {
    return column == FileColumn::time && timeShowsSize_ ? FileColumn::size : column;
}

void CFileList::insertColumn(FileColumn column) {
    const auto& [title, width] = columns_[slot(column)];
    const unsigned format = column == FileColumn::path ? LVCFMT_PATHS : LVCFMT_LEFT;
    view().insertColumn(indexOf(column), {.text = title, .width = width, .format = format});
    fitNameColumn();
}

int CFileList::leastWidth(FileColumn column) const {
    constexpr int kLongestTime = 100 * 60 * 60 - 1;
    constexpr std::int64_t kMostDigits = 1023 * 1024;
    const auto widthOf = [&](std::u16string_view number) {
        return static_cast<int>(look::cellWidth(GetWindowFont(hwnd()), number));
    };
    switch (contentOf(column)) {
        case FileColumn::time:
            return widthOf(FormatDuration(kLongestTime));
        case FileColumn::size:
            return widthOf(FormatByteSize(kMostDigits));
        default:
            return 0;
    }
}

/// Until the user gives it a width, the name fills the list beside the next column. The others
/// appear as the list gets wide enough for them, so that nothing needs scrolling sideways.
void CFileList::fitNameColumn() {
    const bool nameFills = columns_[slot(FileColumn::name)].width <= 0;
    const int count = view().header().columns()->count();
    int room = GetClientRect(hwnd()).width();
    bool fits = true;
    for (int index = 1; index < count; ++index) {
        const FileColumn column = columnAt(index);
        const int wanted = std::max(columns_[slot(column)].width, leastWidth(column));
        // In a list 400 wide with the default widths, size takes 72 and time 76, which leaves 252.
        // Type wants 120 but could get only 252 - 170 = 82, less than the 110 it needs, so it is
        // hidden and the name gets 252. At 700, path gets 262 of its 320 and the name 170. This
        // holds while leastWidth() asks for no more.
        const int width = !nameFills || index == 1 ? wanted : std::min(wanted, room - kRoomyName);
        // Once one column fails, all after it are hidden too, even narrower ones, so columns
        // vanish from the right.
        fits = fits && width >= std::min(wanted, kNarrowestWide);
        view().setColumnWidth(index, fits ? width : 0);
        if (fits) room -= width;
    }
    if (nameFills) view().setColumnWidth(0, std::max(room, kNarrowestName));
}

LRESULT CFileList::OnSize() {
    const LRESULT result = callReplaced();
    fitNameColumn();
    return result;
}

void CFileList::SetColumnText(FileColumn column, std::u16string_view text, int width) {
    // Title and width are kept even while the column is hidden, and insertColumn() uses them when
    // it is shown.
    Column& kept = columns_[slot(column)];
    if (!text.empty()) kept.title = text;
    if (width > 0) kept.width = width;
    if (indexOf(column) < 0) return;
    view().setColumn(indexOf(column), {.text = kept.title});
    if (width <= 0) return;
    // Needed for the name, which fitNameColumn() leaves alone once it has a width of its own.
    view().setColumnWidth(indexOf(column), width);
    fitNameColumn();
}

void CFileList::ShowSizeColumn(bool show) {
    if (std::exchange(showsSizeColumn_, show) == show) return;
    if (show) return insertColumn(FileColumn::size);
    // showsSizeColumn_ is false by now, so indexOf() would give -1; the enum value 1 is the index
    // the column still has.
    view().deleteColumn(static_cast<int>(FileColumn::size));
    fitNameColumn();
}

void CFileList::SetTimeShowsSize(bool showsSize) {
    timeShowsSize_ = showsSize;
    fitNameColumn();
    view().redrawItems(0, view().itemCount() - 1);
}

Answer CFileList::OnEndTrack(const NMHEADER& sized) {
    // The lists of one parent take turns in one place, and must look alike.
    for (HWND window = GetFirstChild(GetParent(hwnd())); window; window = GetNextSibling(window)) {
        // This list is among the windows too, and so remembers the width. Each list turns the
        // column into its own index.
        if (auto* const list = of<CFileList>(window)) {
            list->SetColumnText(columnAt(sized.item), {}, sized.width);
        }
    }
    return passOn();
}

// The selection

std::vector<FileListItem> CFileList::GetSelectedItems() const {
    // Rows and selection must both come from the shown list, because the indexes of one list mean
    // nothing in another.
    const CFileList& list = shownList();
    std::vector<FileListItem> items;
    for (const int row : selectedItems(list.view())) {
        items.push_back(list.rows_.at(static_cast<std::size_t>(row)));
    }
    return items;
}

SelectionCounts CFileList::GetSelectionCounts() const {
    SelectionCounts counts;
    for (const FileListItem& item : GetSelectedItems()) {
        counts.files += item.isFile();
        counts.rows += item.kind != FileListItem::Kind::noneFound;
    }
    return counts;
}

std::vector<std::u16string> CFileList::GetSelectedPaths() const {
    const std::vector<FileListItem> items = GetSelectedItems();
    std::vector<std::u16string> paths;
    if (items.empty() || !items.front().isFile()) return paths;
    for (const FileListItem& item : items) {
        if (item.isFile()) paths.push_back(item.path());
    }
    return paths;
}

std::u16string CFileList::GetSelectionText() const {
    return BuildDragText(GetSelectedItems());
}

GlobalMemory CFileList::BuildFileDrop() const {
    const std::vector<std::u16string> paths = GetSelectedPaths();
    return paths.empty() ? GlobalMemory() : makeFileDrop(paths);
}

void CFileList::ClearSelection() {
    view().setItemState(-1, 0, LVIS_SELECTED);
}

void CFileList::tellSelection() const {
    const auto [files, rows] = GetSelectionCounts();
    SendMessage(GetParent(hwnd()), kFileSelectionChanged, static_cast<WPARAM>(files), rows);
}

LRESULT CFileList::OnSelecting() {
    // The control must act on the input first, or the counts would be those of the previous
    // selection. Ctrl+A is reported this way too, when a key is released.
    const LRESULT result = callReplaced();
    tellSelection();
    return result;
}

// What the user does with it

void CFileList::activate(int row) const {
    // -1 arrives here when nothing is selected or the double click misses the rows.
    if (row < 0 || !rows_.at(static_cast<std::size_t>(row)).isFile()) return;
    // A copy, because the parent may change the rows while it handles the message. The address is
    // good only until SendMessage() returns.
    const std::u16string path = rows_[static_cast<std::size_t>(row)].path();
    SendMessage(GetParent(hwnd()), kFileActivated, reinterpret_cast<WPARAM>(&path));
}

LRESULT CFileList::OnGetDlgCode() {
    // Otherwise a dialog would take Enter for its default button. Other keys, such as Tab, are
    // left as the control answers.
    const bool isEnter = currentMessage().wparam == VK_RETURN;
    return callReplaced() | (isEnter ? LRESULT{DLGC_WANTALLKEYS} : 0);
}

Answer CFileList::OnKeyDown(int key) {
    if (key == VK_RETURN) {
        activate(view().nextItem(-1, LVNI_SELECTED));
    } else if (key == 'A' && isKeyDown(VK_CONTROL)) {
        view().setSelectionMark(0);
        view().setItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
    } else {
        return passOn();
    }
    return 0;
}

void CFileList::SetMenuItemText(FileMenuItem item, std::u16string_view text) {
    if (MenuItem* const found = menu_.find(static_cast<UINT>(item))) found->text = text;
}

bool CFileList::PrepareContextMenu() {
    const std::size_t files = GetSelectedPaths().size();
    menu_.find(static_cast<UINT>(FileMenuItem::preview))->enabled = files == 1;
    return files > 0;
}

void CFileList::OnContextMenu(HWND, POINT screen) {
    constexpr POINT kByKeyboard{-1, -1};
    if (screen == kByKeyboard) {
        const std::vector<int> selected = selectedItems(view());
        if (selected.empty()) return;
        const int last = selected.back();
        view().ensureVisible(last);
        screen = ClientToScreen(hwnd(), view().itemRect(last, LVIR_LABEL).value().origin());
    } else if (view().hitTest(ScreenToClient(hwnd(), screen)).item < 0) {
        return;
    }
    if (!PrepareContextMenu()) return;
    // Fetched before the menu runs its own message loop, during which the list might be destroyed.
    // OnBeginDrag() does the same for the drag.
    const HWND parent = GetParent(hwnd());
    // 0 means that the menu was closed without a choice, so no FileMenuItem may be 0.
    const int chosen = TrackPopupMenu(menu_, TPM_RETURNCMD | TPM_NONOTIFY, screen, hwnd());
    if (chosen) SendMessage(parent, kFileMenuChosen, static_cast<WPARAM>(chosen));
}

void CFileList::OnBeginDrag() {
    const std::u16string text = GetSelectionText();
    if (text.empty()) return;
    const auto data = makeObject<CDataObjectImpl>();
    data->SetData({dragFormat_}, {TYMED_HGLOBAL, CreateTextHGlobal(text)}, true);
    DWORD effect = DROPEFFECT_NONE;
    const HWND parent = GetParent(hwnd());
    // Returns only when the drag is over. If it is cancelled or refused, the effect stays none and
    // the parent hears nothing.
    DoDragDrop(data.get(), makeObject<CDropSourceImpl>().get(), DROPEFFECT_COPY | DROPEFFECT_MOVE,
               &effect, dragLabel(shownList().view()));
    if (effect != DROPEFFECT_NONE) SendMessage(parent, kFilesDragged);
}

}  // namespace tovan::launcher
