/*
 * Runs a list of single-line items, either as a control of its own or as the drop-down part of a
 * combo box, and paints the rows itself or has the owner do it. Alone, it takes the focus, and a
 * press, key or typed letter goes through choose(), which selects and tells the owner. In a combo
 * box the selection follows the mouse silently, and only the release over a row reports it.
 * Changes of items or selection come back through itemsChanged() and selectionChanged(), which
 * bring the view up to date.
 */
#include "platform/controls/internal/list_box_control.h"

#include "platform/controls/internal/popup.h"
#include "platform/window/input.h"

namespace tovan {

namespace {

const ControlClass<ListBoxControl> kListBoxClass({.className = u"LISTBOX", .style = CS_DBLCLKS});

}  // namespace

const MessageMap& ListBoxControl::messages() const {
    using List = ListBoxControl;
    // The requests that deal with items, built upon those for rows; the map below is built upon
    // these in turn.
    static const MessageMap items = itemMessages(kListBoxRequests, rowMessages());
    static const MessageMap map{
        {
            on<WM_CREATE>(&List::created),
            on<WM_MOUSEMOVE>(&List::followMouse),
            on<WM_LBUTTONDOWN>(&List::press),
            on<WM_LBUTTONUP>(&List::release),
            on<WM_LBUTTONDBLCLK>(&List::pressTwice),
            on<WM_KEYDOWN>(&List::pressKey),
            on<WM_CHAR>(&List::type),
            on<WM_GETDLGCODE>(&List::wantedKeys),
            on<WM_SETFOCUS>(&List::focusCame),
            on<WM_KILLFOCUS>(&List::focusLeft),
            onRequest(LB_GETITEMRECT, &List::rowRect),
            onRequest(kListBoxRequests.height, &List::itemHeight),
            onRequest(kListBoxRequests.setHeight, &List::setItemHeight),
        },
        items,
    };
    return map;
}

// Items

Answer ListBoxControl::created() {
    layOut();
    if (ownerDraws()) {
        // Asked once, for item 0, as LBS_OWNERDRAWFIXED has one height for all rows. The present
        // height goes along, so it stays if the owner leaves the field alone.
        MEASUREITEMSTRUCT item{.type = kind(), .item = 0, .height = rowHeight()};
        askOwner(item);
        setRowHeight(item.height);
    }
    return passOn();
}

void ListBoxControl::itemsChanged() {
    layOut();
    redraw();
}

void ListBoxControl::selectionChanged() {
    ensureVisible(selected());
    redraw();
}

// Painting

void ListBoxControl::paint(DC& dc) {
    paintGround(dc, client(), WM_CTLCOLORLISTBOX);
    // Only the rows that touch the part to be painted; end is one behind the last.
    const auto [first, end] = rowsIn(dc.GetClipBox());
    for (int i = first; i < end; ++i) {
        // Saved for each row, so that colours or fonts set for one, above all by an owner, do not
        // carry over to the next.
        const auto saved = dc.save();
        if (ownerDraws()) {
            letOwnerPaint(dc, i);
        } else {
            paintItem(dc, i);
        }
    }
}

void ListBoxControl::paintItem(DC& dc, int index) {
    const RECT rect = rowRect(index);
    const look::RowState state{.selected = index == selected(),
                               .hot = index == hotRow(),
                               .active = active(),
                               .enabled = enabled()};
    if (!inComboBox()) {
        look::paintRow(dc, rect, state, dc.bkColor());
    } else if (state.selected) {
        // The choice in a popup has its own ground, and the text takes the colour that goes with
        // it. Other rows in a combo box need no ground of their own.
        dc.SetTextColor(paintPopupChoice(dc, rect, dc.bkColor()));
    }
    dc.DrawText(items()[index].text, textPlace(index), look::cellFormat(0));
}

std::optional<RowView::CellText> ListBoxControl::textAt(POINT point) {
    const int row = rowAt(point);
    // Where the owner draws, the list cannot know what text stands where.
    if (row < 0 || ownerDraws()) return std::nullopt;
    return CellText{items()[row].text, textPlace(row), font()};
}

// Asks the owner once for the whole row and, for the selected row of an active list, a second time
// with ODA_FOCUS. The states add up, so the second call still has ODS_SELECTED.
void ListBoxControl::letOwnerPaint(DC& dc, int index) {
    DRAWITEMSTRUCT item{.type = kind(),
                        .item = index,
                        .action = ODA_DRAWENTIRE,
                        .dc = &dc,
                        .rect = rowRect(index),
                        .data = items()[index].data};
    const bool chosen = index == selected();
    if (chosen) item.state |= ODS_SELECTED;
    // In a combo box the row under the mouse is already the selected one.
    if (index == hotRow() && !inComboBox()) item.state |= ODS_HOTLIGHT;
    if (!enabled()) item.state |= ODS_DISABLED;
    askOwner(item);
    if (!chosen || !active()) return;
    item.action = ODA_FOCUS;
    item.state |= ODS_FOCUS;
    if (!inComboBox() && !showsFocus()) item.state |= ODS_NOFOCUSRECT;
    askOwner(item);
}

// Mouse and keyboard

Answer ListBoxControl::followMouse(unsigned, POINT mouse) {
    const int row = rowAt(mouse);
    // Outside the rows the last selection stays.
    if (inComboBox() && row >= 0) select(row);
    return passOn();
}

void ListBoxControl::press(unsigned, POINT mouse) {
    // The focus stays with the combo box, and the release makes the choice.
    if (inComboBox()) return;
    SetFocus(window());
    // A press below the last row gives -1, which choose() ignores, so the selection stays.
    choose(rowAt(mouse));
}

void ListBoxControl::release(unsigned, POINT mouse) {
    if (inComboBox() && rowAt(mouse) >= 0) tell(LBN_SELCHANGE);
}

void ListBoxControl::pressTwice(unsigned keys, POINT mouse) {
    // The second press comes as a double click only, so the normal press is made up for here. A
    // newly chosen row is thus reported before LBN_DBLCLK.
    press(keys, mouse);
    if (rowAt(mouse) >= 0) tell(LBN_DBLCLK);
}

Answer ListBoxControl::pressKey(int key, LPARAM) {
    const auto row = rowByKey(key, selected());
    if (!row) return passOn();
    // The key counts as used even if the row does not change, as with an arrow key at the end of
    // the list.
    choose(*row);
    return 0;
}

void ListBoxControl::type(char16_t letter) {
    // WM_CHAR also brings control characters, such as those of Enter, Tab and Backspace; they must
    // not become part of a search.
    if (letter < u' ') return;
    choose(search_.find(letter, selected(), rowCount(), [this](int i) { return items()[i].text; }));
}

Answer ListBoxControl::focusCame() {
    tell(LBN_SETFOCUS);
    return passOn();
}

Answer ListBoxControl::focusLeft() {
    tell(LBN_KILLFOCUS);
    return passOn();
}

void ListBoxControl::choose(int index) {
    // No row, or the one already selected, is not a new choice and is not reported.
    if (index < 0 || index == selected()) return;
    select(index);
    if (!inComboBox()) tell(LBN_SELCHANGE);
}

void ListBoxControl::tell(int code) {
    // Without LBS_NOTIFY the owner hears of no selection, double click or change of focus.
    if (has(LBS_NOTIFY)) command(code);
}

}  // namespace tovan
