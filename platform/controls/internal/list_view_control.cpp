/*
 * Answers the requests of a list with columns: it keeps a header window above the rows, stores and
 * changes rows, and works out where cells, icons and texts stand. Column widths live in the
 * header; a change there comes back as HDN_ITEMCHANGED and leads to a new layout. Texts and images
 * may be left to the owner, who is then asked whenever they are needed. Changes of rows end in
 * rowsChanged() and changes of columns in columnsChanged(), which lay out, move the label editor
 * and redraw. Rectangles start from rowRect(), so painting places and mouse hits agree.
 */
#include "platform/controls/internal/list_view_control.h"

#include <utility>

#include "platform/controls/row_look.h"
#include "platform/window/paint.h"

/// Columns, rows and where they stand.
namespace tovan {

namespace {

const ControlClass<ListViewControl> kListViewClass({.className = u"SysListView32",
                                                    .style = CS_DBLCLKS});

constexpr LONG kCheckSize = 16;
/// Between a check box, an icon and the text.
constexpr LONG kGap = 8;
/// Rows that a column is fitted to, from the first one that is seen.
constexpr int kMostMeasured = 1000;

}  // namespace

const MessageMap& ListViewControl::messages() const {
    using List = ListViewControl;
    static const MessageMap map{
        {
            onRequest(LVM_INSERTCOLUMN, &List::insertColumn),
            onRequest(LVM_SETCOLUMN, &List::setColumn),
            onRequest(LVM_SETCOLUMNWIDTH, &List::setColumnWidth),
            onRequest(LVM_DELETECOLUMN, &List::deleteColumn),
            onRequest(LVM_GETHEADER, &List::header),

            onRequest(LVM_GETITEMCOUNT, &List::rowCount),
            onRequest(LVM_INSERTITEM, &List::insertItem),
            onRequest(LVM_SETITEM, &List::setItem),
            onRequest(LVM_DELETEITEM, &List::deleteItem),
            onRequest(LVM_DELETEALLITEMS, &List::deleteAllItems),
            onRequest(LVM_REPLACEITEMS, &List::replaceItems),
            onRequest(LVM_GETITEMTEXT, &List::itemText),
            onRequest(LVM_GETITEMPARAM, &List::itemParam),
            onRequest(LVM_FINDITEM, &List::findItem),
            onRequest(LVM_SORTITEMS, &List::sortItems),
            onRequest(LVM_REDRAWITEMS, &List::redrawItems),
            onRequest(LVM_EDITLABEL, &List::editLabel),
            onRequest(LVM_GETLABELEDIT, &List::labelEdit),

            onRequest(LVM_GETNEXTITEM, &List::nextItem),
            onRequest(LVM_GETITEMSTATE, &List::itemState),
            onRequest(LVM_SETITEMSTATE, &List::setItemState),
            onRequest(LVM_GETSELECTEDCOUNT, &List::selectedCount),
            onRequest(LVM_GETSELECTIONMARK, &List::selectionMark),
            onRequest(LVM_SETSELECTIONMARK, &List::setSelectionMark),

            onRequest(LVM_SETEXTENDEDLISTVIEWSTYLE, &List::setExtendedStyle),
            onRequest(LVM_SETBKCOLOR, &List::setBkColor),
            onRequest(LVM_SETIMAGELIST, &List::setImageList),
            onRequest(LVM_SETITEMHEIGHT, &List::setRowHeight),
            onRequest(LVM_GETITEMSPACING, &List::itemSpacing),
            onRequest(LVM_HITTEST, &List::hitTest),
            onRequest(LVM_GETSUBITEMRECT, &List::subItemRect),
            onRequest(LVM_ENSUREVISIBLE, &List::ensureVisible),

            on<WM_CREATE>(&List::created),
            onNotify(HDN_ITEMCHANGED, &List::columnSized),
            onNotify(HDN_ITEMCLICK, &List::titleClicked),
            onNotify(HDN_DIVIDERDBLCLICK, &List::edgeClickedTwice),
            on<WM_NOTIFY>(&List::tellOwner),

            on<WM_LBUTTONDOWN>(&List::press),
            on<WM_LBUTTONDBLCLK>(&List::pressTwice),
            on<WM_MOUSEMOVE>(&List::followMouse),
            on<WM_LBUTTONUP>(&List::release),
            on<WM_CAPTURECHANGED>(&List::loseMouse),
            on<WM_RBUTTONDOWN>(&List::pressRight),
            on<WM_RBUTTONUP>(&List::releaseRight),
            on<WM_SETCURSOR>(&List::chooseCursor),
            on<WM_KEYDOWN>(&List::pressKey),
            on<WM_SYSKEYDOWN>(&List::pressSystemKey),
            on<WM_CHAR>(&List::type),
            on<WM_SETFOCUS>(&List::focusCame),
            on<WM_TIMER>(&List::tick),
            on<WM_DESTROY>(&List::ended),
        },
        rowMessages(),
    };
    return map;
}

// Columns

Answer ListViewControl::created() {
    header_ = Header(CreateWindowEx(
        {.className = u"SysHeader32", .style = WS_CHILD | WS_CLIPSIBLINGS, .parent = window()}));
    // The answer -1 to WM_CREATE makes the creation of the list fail too.
    if (!header_.hwnd()) return -1;
    columns_ = header_.columns();
    // Last, because it measures the header and reads the columns, so both must be there.
    fontChanged();
    return passOn();
}

int ListViewControl::insertColumn(int index, const LVCOLUMN& column) {
    // The header settles the real place, as -1 or too large an index means the end; the cells must
    // move at that same place.
    const int place = header_.insertItem(index, column);
    rows_.insertColumn(place);
    columnsChanged();
    return place;
}

void ListViewControl::deleteColumn(int index) {
    header_.deleteItem(index);
    rows_.eraseColumn(index);
    columnsChanged();
}

void ListViewControl::setColumnWidth(int index, int width) {
    if (!columns_->has(index)) return;
    // Negative widths are requests to fit the column: to its texts or, with
    // LVSCW_AUTOSIZE_USEHEADER, also to its title.
    if (width < 0) {
        const LONG title = width == LVSCW_AUTOSIZE_USEHEADER ? widthOfTitle(index) : 0;
        width = std::max(title, widthOfTexts(index));
    }
    // No layout is needed here: the header reports the new width, and columnSized() does the rest.
    header_.setItem(index, {.width = width});
}

LONG ListViewControl::widthOfTitle(int column) const {
    // Room for the sort mark, kept even when there is none, so the title still fits once the
    // column is sorted. Must match the width the header takes for it.
    constexpr LONG kSortMark = 16;
    return look::titleWidth(font(), (*columns_)[column].text) + kSortMark;
}

LONG ListViewControl::widthOfTexts(int column) {
    MemoryDC dc;
    dc.SelectFont(cellFont_);
    LONG widest = 0;
    const int first = rowsIn(page()).first;
    // Limited because each text may have to come from the owner. With row 200 first in view and
    // 5000 rows, rows 200 to 1199 are measured.
    const int end = std::min(first + kMostMeasured, rows_.count());
    for (int row = first; row < end; ++row) {
        // In the first column the text starts behind the check box, indent and icon, which differs
        // from row to row; elsewhere only the padding is before it.
        const LONG before =
            column == 0 ? firstCell(row).label.left - cellRect(row, 0).left : look::kCellPadding;
        widest = std::max(widest, before + dc.GetTextExtent(itemText(row, column)).cx);
    }
    return widest + look::kCellPadding;
}

void ListViewControl::columnsChanged() {
    // Before scrolled(), which relies on the scroll position that goes with the new widths.
    layOut();
    scrolled();
    redraw();
}

// The header is a child window of its own, so it has to be moved along sideways; it stays at the
// top when the rows go up or down. An open label editor must follow as well.
void ListViewControl::scrolled() {
    const LONG left = scrollPos().x;
    const LONG width = std::max(columns_->width() - left, client().width());
    SetWindowPos(header_, {}, {-left, 0, width, titleHeight_},
                 SWP_NOZORDER | SWP_NOACTIVATE | (showsHeader() ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    placeEditor();
}

void ListViewControl::fontChanged() {
    cellFont_ = look::cellFont(font());
    // Before wantedHeight(), as the header measures with the font it has at that moment.
    SendMessage(header_, WM_SETFONT, font().handle().wparam(), true);
    titleHeight_ = showsHeader() ? header_.wantedHeight() : 0;
    MemoryDC dc;
    dc.SelectFont(cellFont_);
    constexpr LONG kAir = 1;
    lineHeight_ = dc.GetTextMetrics().height + kAir;
    columnsChanged();
}

// Comes for each step of a drag as well as for setColumnWidth(), so the rows follow the edge while
// it moves.
Answer ListViewControl::columnSized() {
    columnsChanged();
    return passOn();
}

Answer ListViewControl::titleClicked(NMHEADER& column) {
    NMLISTVIEW record{.subItem = column.item};
    notify(LVN_COLUMNCLICK, record);
    return passOn();
}

Answer ListViewControl::edgeClickedTwice(NMHEADER& column) {
    setColumnWidth(column.item, LVSCW_AUTOSIZE_USEHEADER);
    return passOn();
}

// The header's notifications arrive here because the list is its parent. The list's own parent
// would not hear of them otherwise; its answer goes back to the header.
Answer ListViewControl::tellOwner(int id, NMHDR& record) {
    return SendMessage(parent(), WM_NOTIFY, static_cast<WPARAM>(id),
                       reinterpret_cast<LPARAM>(&record));
}

// Rows

int ListViewControl::insertItem(const LVITEM& item) {
    ListRow fresh;
    // State image 1 is the empty check box, so new rows start unchecked.
    if (extra_ & LVS_EX_CHECKBOXES) fresh.state = INDEXTOSTATEIMAGEMASK(1);
    LVITEM placed = item;
    // The real place replaces the wanted one: -1 in a list of 5 rows becomes 5, and setItem()
    // needs that index to find the row.
    placed.item = rows_.insert(item.item, std::move(fresh));
    setItem(placed);
    rowsChanged();
    return placed.item;
}

bool ListViewControl::setItem(const LVITEM& item) {
    ListRow* row = rows_.find(item.item);
    // A negative column must not reach ListRow::cell(), which would index outside its cells.
    if (!row || item.subItem < 0) return false;
    if (item.text) row->cell(item.subItem).set(*item.text);
    // What the item does not give keeps its value. Image, param and indent belong to the row,
    // whatever column is named; text and colour belong to the cell.
    row->image = item.image.value_or(row->image);
    row->param = item.param.value_or(row->param);
    row->indent = item.indent.value_or(row->indent);
    if (item.color) row->cell(item.subItem).color = item.color;
    redrawRow(item.item);
    selection_.setState(item.item, item.state, item.stateMask);
    return true;
}

bool ListViewControl::deleteItem(int row) {
    const bool focused = row == focusedRow();
    // The states go while the row still exists, as stateChanged() looks up its param for the
    // notification.
    selection_.setState(row, 0, LVIS_SELECTED | LVIS_FOCUSED);
    // Looked up only now, after the change of state.
    if (!rows_.find(row)) return false;
    rows_.erase(row);
    rowsChanged();
    // The focus goes to the row that moved up or, at the end, to the new last one. Of 5 rows,
    // deleting row 4 gives min(4, 3) = 3; deleting the only row gives -1.
    if (focused) selection_.focus(std::min(row, rows_.count() - 1));
    return true;
}

void ListViewControl::deleteAllItems() {
    selection_.setStateOfAll(0, LVIS_SELECTED | LVIS_FOCUSED);
    rows_.clear();
    rowsChanged();
}

// Puts rows in without any contents: itemText() and imageOf() ask the owner when they are needed,
// so even a large number costs no texts. Removed rows just drop out of the selected count, without
// a call of stateChanged().
void ListViewControl::replaceItems(int first, int removed, int added, int indent) {
    rows_.replace(first, removed, added,
                  {.image = I_IMAGECALLBACK, .indent = indent, .onDemand = true});
    rowsChanged();
}

void ListViewControl::rowsChanged() {
    layOut();
    placeEditor();
    redraw();
}

std::u16string ListViewControl::itemText(int row, int column) {
    const ListRow* found = rows_.find(row);
    const ListCell* cell = found ? found->findCell(column) : nullptr;
    // A cell that was set decides for itself; one that was not follows its row. The owner's answer
    // is not stored, so the next call asks again.
    if (cell ? cell->onDemand : found && found->onDemand)
        return askDisplay(row, column, LVIF_TEXT).text;
    return cell ? cell->text : u"";
}

int ListViewControl::imageOf(int row) {
    const ListRow* found = rows_.find(row);
    const int image = found ? found->image : 0;
    return image == I_IMAGECALLBACK ? askDisplay(row, 0, LVIF_IMAGE).image : image;
}

// The param goes along so that the owner can find its own data without the row number. The answer
// is what the owner wrote into the record.
NMLVDISPINFO ListViewControl::askDisplay(int row, int column, DisplayMask what) {
    NMLVDISPINFO record{.item = row, .subItem = column, .param = itemParam(row), .mask = what};
    notify(LVN_GETDISPINFO, record);
    return record;
}

LPARAM ListViewControl::itemParam(int row) {
    const ListRow* found = rows_.find(row);
    return found ? found->param : 0;
}

// Goes through the rows from the top; of several with the same param the first is found.
int ListViewControl::findItem(LPARAM param) {
    for (int row = 0; row < rows_.count(); ++row) {
        if (rows_.find(row)->param == param) return row;
    }
    return -1;
}

void ListViewControl::sortItems(const ItemComparison& compare) {
    rows_.sort(compare);
    rowsChanged();
}

void ListViewControl::redrawItems(int first, int last) {
    // Everything from the first to the last row, cut to what is in view; rows scrolled out cause
    // no painting.
    const RECT rows = rowRect(first).united(rowRect(last)).intersected(page());
    if (!rows.empty()) InvalidateRect(window(), &rows);
}

// Selection

void ListViewControl::setItemState(int row, UINT state, UINT mask) {
    // The owner selects here and not the user, so the user's last choice no longer counts.
    if (mask & LVIS_SELECTED) rows_.follow(ListRows::chosen, -1);
    // A negative row means all rows.
    if (row >= 0) return selection_.setState(row, state, mask);
    selection_.setStateOfAll(state, mask);
}

void ListViewControl::stateChanged(int row, UINT before, UINT after) {
    redrawRow(row);
    NMLISTVIEW record{
        .item = row, .subItem = 0, .newState = after, .oldState = before, .param = itemParam(row)};
    notify(LVN_ITEMCHANGED, record);
}

void ListViewControl::choose(int row, bool shift, bool ctrl) {
    // Before the selection changes: that can reach the owner, who may select something else
    // through setItemState() and so clear this. Set afterwards, it would bring the outdated choice
    // back.
    rows_.follow(ListRows::chosen, row);
    selection_.choose(row, shift, ctrl);
    ensureVisible(row);
}

// Look and places

DWORD ListViewControl::setExtendedStyle(DWORD mask, DWORD style) {
    // A mask of 0 stands for all bits, so the style replaces the old one entirely.
    if (mask == 0) mask = ~DWORD{0};
    // Only bits in the mask change: 0101 with mask 0011 and style 0010 becomes 0110.
    const DWORD before = std::exchange(extra_, (extra_ & ~mask) | (style & mask));
    // Only when check boxes are newly turned on do all rows become unchecked; asking for them
    // again keeps the checks.
    if (extra_ & ~before & LVS_EX_CHECKBOXES)
        selection_.setStateOfAll(INDEXTOSTATEIMAGEMASK(1), LVIS_STATEIMAGEMASK);
    rowsChanged();
    return before;
}

void ListViewControl::setBkColor(COLORREF color) {
    ground_ = color;
    redraw();
}

void ListViewControl::setImageList(const ImageList& icons) {
    icons_ = icons;
    rowsChanged();
}

RECT ListViewControl::cellRect(int row, int column) const {
    RECT cell = rowRect(row);
    if (showsTiles()) {
        cell.top += (cell.height() - columns_->count() * lineHeight_) / 2 + column * lineHeight_;
        cell.bottom = cell.top + lineHeight_;
        return cell;
    }
    // The right edge comes first: both are counted from the row's left edge, which the next line
    // changes.
    cell.right = cell.left + columns_->left(column + 1);
    cell.left += columns_->left(column);
    return cell;
}

// Cuts check box, indent and icon off the label's left side in that order, so check boxes line up
// whatever the indent. From 8, a check box takes 8 to 24 and the label moves to 32; an indent of 1
// with icons 16 wide moves it to 48, the icon ends at 64 and the text starts at 72.
ListViewControl::FirstCell ListViewControl::firstCell(int row) const {
    FirstCell parts{.label = cellRect(row, 0).grownBy(-look::kCellPadding, 0)};
    const RECT whole = rowRect(row);
    const LONG middle = (whole.top + whole.bottom) / 2;
    const auto takeLeft = [&](SIZE size) {
        const RECT taken = RECT::at({parts.label.left, middle - size.cy / 2}, size);
        parts.label.left = taken.right + kGap;
        return taken;
    };
    if (extra_ & LVS_EX_CHECKBOXES) parts.check = takeLeft({kCheckSize, kCheckSize});
    const SIZE icon = icons_.imageSize();
    if (const ListRow* found = rows_.find(row)) parts.label.left += found->indent * icon.cx;
    // Without icons the rectangle has no width, so a hit test cannot land on it.
    parts.icon = {parts.label.left, parts.label.top, parts.label.left, parts.label.bottom};
    if (icons_) parts.icon = takeLeft(icon);
    return parts;
}

std::optional<RECT> ListViewControl::subItemRect(int row, int column, ItemPart part) {
    if (!rows_.find(row)) return std::nullopt;
    // In a tile the further lines start below the first label, so whatever part is asked for, the
    // place of the text is given.
    if (column > 0 && showsTiles()) return firstCell(row).label.movedBy(0, column * lineHeight_);
    if (column > 0)
        return cellRect(row, column).grownBy(part == LVIR_LABEL ? -look::kCellPadding : 0, 0);
    switch (part) {
        case LVIR_ICON:
            return firstCell(row).icon;
        case LVIR_LABEL:
            return firstCell(row).label;
        default:
            return rowRect(row);
    }
}

RECT ListViewControl::textPlace(int row, int column) {
    if (showsTiles()) return firstCell(row).label.movedBy(0, column * lineHeight_);
    if (column > 0) return cellRect(row, column).grownBy(-look::kCellPadding, 0);
    RECT place = firstCell(row).label;
    // The first text, such as that of a group, runs on over cells that have none.
    const bool runsOn = (*columns_)[0].format == LVCFMT_LEFT;
    // Extends the first text to the end of each empty neighbour and stops at the first cell with a
    // text. This may ask the owner for those texts.
    for (int next = 1; runsOn && next < columns_->count() && itemText(row, next).empty(); ++next)
        place.right = cellRect(row, next).right - look::kCellPadding;
    return place;
}

std::optional<RowView::CellText> ListViewControl::textAt(POINT point) {
    const int row = rowAt(point);
    // From the left, so the first column is tried before the cells its text may run over.
    for (int column = 0; row >= 0 && column < columns_->count(); ++column) {
        const RECT place = textPlace(row, column);
        if (place.contains(point)) return CellText{itemText(row, column), place, fontOf(column)};
    }
    return std::nullopt;
}

LVHITTESTINFO ListViewControl::hitTest(POINT point) {
    const int row = rowAt(point);
    if (row < 0) return {};
    const FirstCell parts = firstCell(row);
    // Columns are counted from the start of the contents and the point from the window, so the
    // scroll position is added. Tiles have no columns side by side and answer 0. What is neither
    // check box nor icon counts as label.
    return {.item = row,
            .subItem = showsTiles() ? 0 : columns_->at(point.x + scrollPos().x),
            .flags = parts.check.contains(point)  ? LVHT_ONITEMSTATEICON
                     : parts.icon.contains(point) ? LVHT_ONITEMICON
                                                  : LVHT_ONITEMLABEL};
}

}  // namespace tovan
