/*
 * Turns clicks, movements and keys into selection, check marks, scrolling and editing of
 * first-column texts, and tells the owner by notifications. A left press stays in press_ until it
 * ends as a click or a drag; a click on the label of a row chosen earlier starts kEditTimer, and
 * tick() then opens the editor. Keys go to the owner first through tellKey(), whose answer also
 * silences type(). Between editLabel() and endEditing() the edited row is looked up in rows_,
 * because the owner may change the list meanwhile.
 */
#include <algorithm>

#include "platform/controls/edit.h"
#include "platform/controls/internal/list_view_control.h"
#include "platform/window/input.h"
#include "platform/window/metrics.h"

/// What the user does with mouse and keyboard.
namespace tovan {

namespace {

/// Between two clicks that shall edit a text and the editing: it may become a double click.
constexpr WPARAM kEditTimer = 0x10F0;

}  // namespace

// Mouse

void ListViewControl::press(unsigned keys, POINT point) {
    const bool alone = !(keys & (MK_SHIFT | MK_CONTROL));
    // Must be read before SetFocus(): the click that brings the focus to the list shall not start
    // an edit.
    const bool hadFocus = focused();
    SetFocus(window());
    const LVHITTESTINFO hit = hitTest(point);
    const UINT state = rows_.state(hit.item);
    const bool selected = state & LVIS_SELECTED;
    // Here `state` dates from before choose() below, so the first click on a row cannot lead to
    // editing; only a later plain click on its label can.
    press_ =
        Press{.row = hit.item,
              .at = point,
              .chooseOnRelease = alone && selected && selectedCount() > 1,
              .editOnRelease = has(LVS_EDITLABELS) && alone && hadFocus && selected &&
                               state & LVIS_FOCUSED && rows_.row(ListRows::chosen) == hit.item &&
                               hit.subItem == 0 && hit.flags == LVHT_ONITEMLABEL};
    SetCapture(window());
    // The row is not chosen here, but the press stays recorded, so release() still tells
    // LVN_CLICK.
    if (hit.flags == LVHT_ONITEMSTATEICON) return selection_.toggleCheck(hit.item);
    if (hit.item >= 0) {
        // With rows 2 to 4 selected, a plain press on 3 changes nothing yet; release() then
        // narrows the selection to 3.
        if (!press_->chooseOnRelease) choose(hit.item, keys & MK_SHIFT, keys & MK_CONTROL);
    } else if (alone) {
        selection_.selectNone();
    }
}

void ListViewControl::pressTwice(unsigned, POINT point) {
    // The first click of the pair may have started this timer, which would open the editor after
    // the double click.
    KillTimer(window(), kEditTimer);
    const LVHITTESTINFO hit = hitTest(point);
    if (hit.flags == LVHT_ONITEMSTATEICON) return selection_.toggleCheck(hit.item);
    tellClick(LVN_DBLCLK, point);
}

Answer ListViewControl::followMouse(unsigned, POINT point) {
    if (!press_ || press_->row < 0) return passOn();
    const POINT way = point - press_->at;
    // The distance must exceed the system's threshold: if that is 4 pixels, 4 is still a click and
    // 5 is a drag.
    const bool drags = std::abs(way.x) > GetSystemMetrics(SM_CXDRAG) ||
                       std::abs(way.y) > GetSystemMetrics(SM_CYDRAG);
    if (drags) {
        // Copied first, because losing the capture may empty press_ through loseMouse(). The owner
        // is told the place of the press, so the record names the row that was grabbed, not the
        // one now under the pointer.
        const Press dragged = *press_;
        ReleaseCapture();
        tellClick(LVN_BEGINDRAG, dragged.at);
    }
    return passOn();
}

void ListViewControl::release(unsigned, POINT point) {
    if (!press_) return;
    const Press pressed = *press_;
    ReleaseCapture();
    if (pressed.chooseOnRelease) choose(pressed.row, false, false);
    tellClick(LVN_CLICK, point);
    // The owner may have moved the focus while handling LVN_CLICK; then nothing is edited.
    if (pressed.editOnRelease && focusedRow() == pressed.row)
        SetTimer(window(), kEditTimer, GetDoubleClickTime());
}

void ListViewControl::pressRight(unsigned keys, POINT point) {
    SetFocus(window());
    const int row = rowAt(point);
    if (row < 0) return selection_.selectNone();
    // A row that is already selected keeps the whole selection, so LVN_RCLICK finds several rows
    // still selected.
    if (!(rows_.state(row) & LVIS_SELECTED)) choose(row, keys & MK_SHIFT, keys & MK_CONTROL);
}

Answer ListViewControl::releaseRight(unsigned, POINT point) {
    tellClick(LVN_RCLICK, point);
    return passOn();
}

void ListViewControl::tellClick(NotifyCode<NMLISTVIEW> code, POINT point) {
    const LVHITTESTINFO hit = hitTest(point);
    NMLISTVIEW record{
        .item = hit.item, .subItem = hit.subItem, .at = point, .param = itemParam(hit.item)};
    notify(code, record);
}

Answer ListViewControl::chooseCursor(HWND hit, int part) {
    const bool link = extra_ & LVS_EX_ONECLICKACTIVATE && hotRow() >= 0;
    if (!link || hit != window() || part != HTCLIENT) return passOn();
    SetCursor(Cursor(SystemCursor::hand));
    return true;
}

// Keyboard

bool ListViewControl::tellKey(int key) {
    NMLVKEYDOWN record{.key = key};
    // Every key press renews the flag, and type() reads it when the character of that key arrives.
    return keyTaken_ = notify(LVN_KEYDOWN, record);
}

Answer ListViewControl::pressSystemKey(int key, LPARAM) {
    // Passing on what the owner leaves alone keeps the system's own Alt combinations working.
    return tellKey(key) ? Answer(0) : passOn();
}

Answer ListViewControl::pressKey(int key, LPARAM) {
    if (tellKey(key)) return 0;
    const bool shift = isKeyDown(VK_SHIFT);
    const bool ctrl = isKeyDown(VK_CONTROL);
    if (const auto row = rowByKey(key, focusedRow())) {
        // Ctrl alone moves the focus and leaves the selection as it is; a blank with Ctrl can then
        // add or remove the focused row.
        if (ctrl && !shift) {
            selection_.focus(*row);
            ensureVisible(*row);
        } else {
            choose(*row, shift, ctrl);
        }
        return 0;
    }
    if (key == VK_LEFT || key == VK_RIGHT) {
        const LONG step = key == VK_LEFT ? -rowHeight() : rowHeight();
        scrollTo({scrollPos().x + step, scrollPos().y});
        return 0;
    }
    // A blank within a word that is being typed belongs to it.
    if (key == VK_SPACE && focusedRow() >= 0 && !search_.typing()) {
        if (extra_ & LVS_EX_CHECKBOXES && !ctrl) {
            selection_.toggleCheck(focusedRow());
        } else {
            choose(focusedRow(), shift, ctrl);
        }
        return 0;
    }
    return passOn();
}

void ListViewControl::type(char16_t letter) {
    // A blank that starts no word was already dealt with in pressKey(); control characters such as
    // Backspace are no part of a search.
    if (keyTaken_ || letter < u' ' || (letter == u' ' && !search_.typing())) return;
    const int row = search_.find(letter, focusedRow(), rows_.count(),
                                 [this](int each) { return itemText(each, 0); });
    if (row >= 0) choose(row, false, false);
}

Answer ListViewControl::focusCame() {
    if (focusedRow() < 0) selection_.focus(0);
    return passOn();
}

// Editing

HWND ListViewControl::editLabel(int row) {
    if (!rows_.find(row)) return {};
    if (editor_) editor_->finish(true);
    ensureVisible(row);
    NMLVLABELEDIT record{.item = row, .param = itemParam(row), .text = itemText(row, 0)};
    // Both finishing the previous editor and this question can run code of the owner that removes
    // rows, hence the second look for the row. A true answer forbids the editing.
    if (notify(LVN_BEGINLABELEDIT, record) || !rows_.find(row)) return {};
    rows_.follow(ListRows::edited, row);
    editor_ = std::make_unique<LabelEditor>(
        window(), itemText(row, 0), font(),
        [this](const std::optional<std::u16string>& text) { endEditing(text); });
    placeEditor();
    // The end is capped at the length of the text: for 8 characters, a wish for 20 selects all 8.
    Edit(*editor_).select(0, static_cast<int>(std::min(record.selected, record.text->size())));
    return editor_->hwnd();
}

NMLVLABELEDIT ListViewControl::labelEdit() {
    if (!editor_) return {};
    const int row = rows_.row(ListRows::edited);
    return {.item = row, .param = itemParam(row), .text = GetWindowText(*editor_)};
}

void ListViewControl::placeEditor() {
    if (!editor_) return;
    const int row = rows_.row(ListRows::edited);
    // The edited row is gone, so there is no place left for the field.
    if (row < 0) return editor_->finish(false);
    // The text stays where it was, inside of the field's border.
    constexpr LONG kBorder = 5;
    constexpr LONG kHighest = 26;
    const RECT label = firstCell(row).label;
    // A label 40 high gives 7 above and below and so a field of 26; one 20 high would give -3,
    // which becomes 1.
    const LONG above = std::max<LONG>((label.height() - kHighest) / 2, 1);
    const RECT field = label.grownBy(kBorder, -above);
    SetWindowPos(*editor_, {}, field, SWP_NOZORDER | SWP_NOACTIVATE);
}

void ListViewControl::endEditing(const std::optional<std::u16string>& text) {
    // The field goes first, so that the owner finds the list as it will be.
    if (GetFocus() == *editor_) SetFocus(window());
    editor_ = nullptr;
    const int row = rows_.row(ListRows::edited);
    if (row < 0) return;
    NMLVLABELEDIT record{.item = row, .param = itemParam(row), .text = text};
    const bool accepted = notify(LVN_ENDLABELEDIT, record);
    // Looked up only after the owner has answered, since it may have deleted the row. A text
    // supplied on demand stays with the owner and is not overwritten here.
    const ListCell* cell = rows_.find(row) ? rows_.find(row)->findCell(0) : nullptr;
    const bool kept = cell && cell->onDemand;
    if (accepted && text && !kept) setItem({.item = row, .text = *text});
    redrawRow(row);
}

Answer ListViewControl::ended() {
    editor_ = nullptr;
    return passOn();
}

Answer ListViewControl::tick(WPARAM timer) {
    if (timer != kEditTimer) return passOn();
    // Windows timers repeat until they are killed.
    KillTimer(window(), timer);
    if (focused()) editLabel(focusedRow());
    return 0;
}

}  // namespace tovan
