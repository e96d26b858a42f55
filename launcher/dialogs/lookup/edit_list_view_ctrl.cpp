/*
 * Lets the cells of a list view be edited in place, with one edit field that is laid over the
 * current cell. Clicks, F2 and Tab lead to beginEditing(), which sets edited_, the mark that an
 * edit is going on; endEditing() clears it and writes the text back if asked. The field does not
 * end the edit itself but posts endMessage() to the list, its parent. PlaceEdit() keeps the field
 * on its cell while the list scrolls. A second, separate field tells its parent when it loses the
 * focus.
 */
#include "launcher/dialogs/lookup/edit_list_view_ctrl.h"

#include <utility>

#include "platform/controls/edit.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

// The field over a cell

UINT ListViewEditCtrl::endMessage() {
    return RegisterWindowMessage(u"ListViewEditEnd");
}

const MessageMap& ListViewEditCtrl::messages() const {
    static const MessageMap map{
        on<WM_KEYDOWN>(&ListViewEditCtrl::OnKeyDown),
        on<WM_CHAR>(&ListViewEditCtrl::OnChar),
        on<WM_KILLFOCUS>(&ListViewEditCtrl::OnKillFocus),
        on<WM_GETDLGCODE>(&ListViewEditCtrl::OnGetDlgCode),
    };
    return map;
}

Answer ListViewEditCtrl::OnKeyDown(int key) {
    if (key == VK_TAB) return SendMessage(GetParent(hwnd()), WM_KEYDOWN, VK_TAB);
    if (key != VK_ESCAPE && key != VK_RETURN) return passOn();
    // Escape posts 0, which drops the text, and Return 1, which keeps it.
    PostMessage(GetParent(hwnd()), endMessage(), key == VK_RETURN);
    return 0;
}

Answer ListViewEditCtrl::OnChar(char16_t character) {
    // OnKeyDown() has acted on these keys already, and a single-line field would beep at their
    // characters.
    const bool dealtWith = character == VK_TAB || character == VK_RETURN || character == VK_ESCAPE;
    return dealtWith ? Answer(0) : passOn();
}

Answer ListViewEditCtrl::OnKillFocus() {
    PostMessage(GetParent(hwnd()), endMessage(), true);
    return passOn();
}

LRESULT ListViewEditCtrl::OnGetDlgCode() {
    // Otherwise a dialog around the list would use Tab, Return and Escape for itself.
    return callReplaced() | DLGC_WANTALLKEYS;
}

// The list

const MessageMap& EditListViewCtrl::messages() const {
    static const MessageMap map{
        on<WM_LBUTTONDOWN>(&EditListViewCtrl::OnLButtonDown),
        onReflectedNotify(LVN_CLICK, &EditListViewCtrl::OnClick),
        onReflectedNotify(LVN_DBLCLK, &EditListViewCtrl::OnClick),
        on<WM_KEYDOWN>(&EditListViewCtrl::OnKeyDown),
        on<WM_HSCROLL>(&EditListViewCtrl::OnScroll),
        on<WM_VSCROLL>(&EditListViewCtrl::OnScroll),
        on<WM_MOUSEWHEEL>(&EditListViewCtrl::OnScroll),
        onMessage(ListViewEditCtrl::endMessage(), &EditListViewCtrl::OnEditEnd),
    };
    return map;
}

Answer EditListViewCtrl::OnLButtonDown() {
    // Before the list takes the focus, which would keep an empty text too.
    finishEditing();
    return passOn();
}

void EditListViewCtrl::OnClick(const NMLISTVIEW& click) {
    if (click.item < 0 || click.subItem < 0) return;
    // The first click on a row is only remembered; a further one on the same row, if still
    // selected, opens the cell.
    const bool again = std::exchange(lastClickedItem_, click.item) == click.item;
    if (again && list().nextItem(-1, LVNI_SELECTED) == click.item) {
        beginEditing({click.item, click.subItem});
    }
}

Answer EditListViewCtrl::OnKeyDown(int key) {
    if (key == VK_F2) {
        if (const int item = list().nextItem(-1, LVNI_SELECTED); item >= 0) beginEditing({item, 0});
    } else if (key == VK_TAB && edited_) {
        const int columns = list().header().columns()->count();
        const int step = isKeyDown(VK_SHIFT) ? -1 : 1;
        // Cells are numbered row by row. With two columns, Tab in row 1, column 1 gives 1 * 2 + 1
        // + 1 = 4, which is row 2, column 0. Going past either end of the list keeps the text and
        // ends the edit.
        const int next = edited_->item * columns + edited_->subItem + step;
        if (next < 0 || next >= list().itemCount() * columns) {
            endEditing(true);
            return 0;
        }
        // Stored without endEditing(), so that the field stays open and keeps the focus.
        list().setItem(
            {.item = edited_->item, .subItem = edited_->subItem, .text = GetWindowText(edit_)});
        beginEditing({next / columns, next % columns});
    } else {
        return passOn();
    }
    return 0;
}

LRESULT EditListViewCtrl::OnScroll() {
    const LRESULT answer = callReplaced();
    // Comes after the list has scrolled, since the place is taken from the cell's new position.
    PlaceEdit();
    RedrawWindow(hwnd(), nullptr, RDW_UPDATENOW | RDW_ERASE | RDW_INVALIDATE);
    return answer;
}

void EditListViewCtrl::OnEditEnd(const MSG& end) {
    // A field that is hidden under the header may lose the focus, and that must not end the edit.
    if (!editHidden_) endEditing(end.wparam != 0);
}

void EditListViewCtrl::finishEditing() {
    if (edited_) endEditing(!GetWindowText(edit_).empty());
}

void EditListViewCtrl::beginEditing(Cell cell) {
    if (!edit_.hwnd()) {
        edit_.subclass(
            CreateWindowEx({.className = u"EDIT",
                            .style = WS_CHILD | WS_BORDER | WS_CLIPSIBLINGS | ES_AUTOHSCROLL,
                            .parent = hwnd()}));
        SendMessage(edit_, WM_SETFONT, static_cast<WPARAM>(SendMessage(hwnd(), WM_GETFONT)));
    }
    edited_ = cell;
    // The row has to be in view before PlaceEdit() asks for its rectangle.
    list().ensureVisible(cell.item);
    SetWindowText(edit_, list().itemText(cell.item, cell.subItem));
    PlaceEdit();
    Edit(edit_).selectAll();
    SendMessage(edit_, EM_SCROLLCARET);
}

void EditListViewCtrl::endEditing(bool keep) {
    // Cleared here, so that the end message posted when the field loses the focus below finds
    // nothing to do.
    const std::optional<Cell> cell = std::exchange(edited_, std::nullopt);
    if (!cell) return;
    if (keep)
        list().setItem(
            {.item = cell->item, .subItem = cell->subItem, .text = GetWindowText(edit_)});
    editHidden_ = false;
    if (GetFocus() == edit_) SetFocus(hwnd());
    ShowWindow(edit_, Show::hide);
}

void EditListViewCtrl::PlaceEdit() {
    if (!edited_) return;
    // Without a rectangle the top is 0, which counts as under the header, so the field is hidden.
    RECT place = list().subItemRect(edited_->item, edited_->subItem, LVIR_LABEL).value_or(RECT{});
    place.right -= 2;
    place.bottom += 4;
    SetWindowPos(edit_, HWND_TOP, place, SWP_NOACTIVATE);

    editHidden_ = place.top < GetPlace(list().header()).bottom;
    const bool wasVisible = ShowWindow(edit_, editHidden_ ? Show::hide : Show::show);
    // Newly opened or back from hiding, the field takes the focus; a mere move leaves the focus
    // alone.
    if (!editHidden_ && !wasVisible) SetFocus(edit_);
}

// The artist's field

UINT SubmitArtistEditCtrl::doneMessage() {
    // The name is the message's identity, so its spelling has to match wherever it is registered.
    return RegisterWindowMessage(u"SumbitArtistEditCtrlDoneEdititing");
}

const MessageMap& SubmitArtistEditCtrl::messages() const {
    static const MessageMap map{on<WM_KILLFOCUS>(&SubmitArtistEditCtrl::OnKillFocus)};
    return map;
}

Answer SubmitArtistEditCtrl::OnKillFocus() {
    PostMessage(GetParent(hwnd()), doneMessage());
    return passOn();
}

}  // namespace tovan::launcher
