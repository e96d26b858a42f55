/*
 * Joins scrolling rows with the items of a list box: the bases call back for the number of rows,
 * the text at a point, the item kind and the styles, and this class adds painting, mouse and
 * keyboard. Its behaviour hangs on window styles that are read when needed, not copied into
 * fields. LBS_COMBOBOX is the widest switch, deciding on focus, look and notifications.
 */
#pragma once

#include "platform/controls/internal/row_view.h"
#include "platform/controls/internal/typed_search.h"
#include "platform/controls/list_box.h"
#include "platform/controls/row_look.h"

namespace tovan {

class ListBoxControl final : public ItemControl<RowView> {
  public:
    using ItemControl::ItemControl;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;
    void paintItem(DC& dc, int index);
    void letOwnerPaint(DC& dc, int index);

    int rowCount() const override { return items().count(); }
    std::optional<CellText> textAt(POINT point) override;
    // Used for painting and by textAt(), so that both agree on where the text stands.
    RECT textPlace(int index) const { return rowRect(index).grownBy(-look::kCellPadding, 0); }
    bool sorted() const override { return has(LBS_SORT); }
    bool ownerDraws() const override { return has(LBS_OWNERDRAWFIXED); }
    UINT kind() const override { return ODT_LISTBOX; }
    bool inComboBox() const { return has(LBS_COMBOBOX); }
    /// The keyboard works here, or in the combo box around.
    bool active() const { return inComboBox() || focused(); }

    Answer created();
    void itemsChanged() override;
    void selectionChanged() override;
    // The index is ignored here and in setItemHeight(): the rows share one height.
    LONG itemHeight(int) const { return rowHeight(); }
    void setItemHeight(int, LONG height) { setRowHeight(height); }

    Answer followMouse(unsigned keys, POINT mouse);
    void press(unsigned keys, POINT mouse);
    void release(unsigned keys, POINT mouse);
    void pressTwice(unsigned keys, POINT mouse);
    Answer pressKey(int key, LPARAM details);
    void type(char16_t letter);
    // In a dialog, arrows and letters come to the list, while Tab and Enter stay with the dialog.
    LRESULT wantedKeys() const { return DLGC_WANTARROWS | DLGC_WANTCHARS; }
    Answer focusCame();
    Answer focusLeft();

    /// The user has chosen.
    void choose(int index);
    void tell(int code);

    TypedSearch search_;
};

}  // namespace tovan
