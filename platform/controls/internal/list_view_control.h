#pragma once

#include "platform/controls/internal/label_editor.h"
#include "platform/controls/internal/row_selection.h"
#include "platform/controls/internal/row_view.h"
#include "platform/controls/internal/typed_search.h"
#include "platform/controls/row_look.h"

namespace tovan {

class ListViewControl final : public RowView, private RowSelection::Owner {
  public:
    using RowView::RowView;

  private:
    const MessageMap& messages() const override;

    // Columns: list_view_control.cpp
    Answer created();
    int insertColumn(int index, const LVCOLUMN& column);
    void setColumn(int index, const LVCOLUMN& column) { header_.setItem(index, column); }
    void setColumnWidth(int index, int width);
    void deleteColumn(int index);
    void columnsChanged();
    LONG widthOfTitle(int column) const;
    LONG widthOfTexts(int column);
    HWND header() { return header_; }
    bool showsHeader() const { return !has(LVS_NOCOLUMNHEADER); }
    // What the header tells; the owner hears of it afterwards.
    Answer columnSized();
    Answer titleClicked(NMHEADER& column);
    Answer edgeClickedTwice(NMHEADER& column);
    Answer tellOwner(int id, NMHDR& record);

    int rowCount() const override { return rows_.count(); }
    LONG tileWidth() const override { return showsTiles() ? columns_->left(1) : 0; }
    LONG contentWidth() const override { return showsTiles() ? 0 : columns_->width(); }
    LONG titleHeight() const override { return titleHeight_; }
    LONG iconHeight() const override { return icons_.imageSize().cy; }
    bool scrolls() const override { return !has(LVS_NOSCROLL); }
    void scrolled() override;
    void fontChanged() override;
    std::optional<CellText> textAt(POINT point) override;

    // Rows
    int insertItem(const LVITEM& item);
    bool setItem(const LVITEM& item);
    bool deleteItem(int row);
    void deleteAllItems();
    void replaceItems(int first, int removed, int added, int indent);
    void rowsChanged();
    std::u16string itemText(int row, int column);
    LPARAM itemParam(int row);
    int findItem(LPARAM param);
    void sortItems(const ItemComparison& compare);
    void redrawItems(int first, int last);
    int imageOf(int row);
    /// Has the owner supply what it kept to itself.
    NMLVDISPINFO askDisplay(int row, int column, DisplayMask what);

    // Look and places
    DWORD setExtendedStyle(DWORD mask, DWORD style);
    void setBkColor(COLORREF color);
    void setImageList(const ImageList& icons);
    SIZE itemSpacing() { return {icons_.imageSize().cx, rowHeight()}; }

    struct FirstCell {
        RECT check;
        RECT icon;
        RECT label;
    };
    bool showsTiles() const { return extra_ & LVS_EX_TILES; }
    RECT cellRect(int row, int column) const;
    FirstCell firstCell(int row) const;
    std::optional<RECT> subItemRect(int row, int column, ItemPart part);
    /// Where a text is cut off.
    RECT textPlace(int row, int column);
    Font fontOf(int column) const;
    LVHITTESTINFO hitTest(POINT point);

    // Selection
    bool selectsSeveral() const override { return !has(LVS_SINGLESEL); }
    void stateChanged(int row, UINT before, UINT after) override;
    UINT itemState(int row) { return rows_.state(row); }
    /// -1 means all rows.
    void setItemState(int row, UINT state, UINT mask);
    int nextItem(int after, UINT states) { return rows_.next(after, states); }
    int selectedCount() { return rows_.selectedCount(); }
    int selectionMark() { return rows_.row(ListRows::mark); }
    void setSelectionMark(int row) { rows_.follow(ListRows::mark, row); }
    int focusedRow() const { return rows_.row(ListRows::focused); }
    /// By a click or a key, and into sight.
    void choose(int row, bool shift, bool ctrl);

    // Mouse and keyboard: list_view_input.cpp
    void press(unsigned keys, POINT point);
    void pressTwice(unsigned keys, POINT point);
    Answer followMouse(unsigned keys, POINT point);
    void release(unsigned keys, POINT point);
    void loseMouse() { press_.reset(); }
    void pressRight(unsigned keys, POINT point);
    Answer releaseRight(unsigned keys, POINT point);
    void tellClick(NotifyCode<NMLISTVIEW> code, POINT point);
    Answer chooseCursor(HWND hit, int part);
    /// Whether the owner has dealt with it.
    bool tellKey(int key);
    Answer pressKey(int key, LPARAM details);
    /// With Alt held.
    Answer pressSystemKey(int key, LPARAM details);
    void type(char16_t letter);
    Answer focusCame();

    // Editing the texts of the first column
    HWND editLabel(int row);
    NMLVLABELEDIT labelEdit();
    void endEditing(const std::optional<std::u16string>& text);
    Answer ended();
    void placeEditor();
    Answer tick(WPARAM timer);

    // Painting: list_view_painting.cpp
    void paint(DC& dc) override;
    void paintCells(DC& dc, int row);
    void paintFirstCell(DC& dc, int row);
    void paintTile(DC& dc, int row);
    void paintText(DC& dc, int row, int column);
    look::RowState lookOf(int row) const;
    COLORREF ground() const { return ground_.value_or(GetSysColor(SysColor::window)); }

    /// The left button is down, on a row or beside all of them.
    struct Press {
        int row;
        POINT at;
        /// The row was one of several that were selected: they stay so while they may be dragged.
        bool chooseOnRelease;
        bool editOnRelease;
    };

    ListRows rows_;
    RowSelection selection_{rows_, *this};
    Header header_;
    std::shared_ptr<const HeaderColumns> columns_ = std::make_shared<HeaderColumns>();
    LONG titleHeight_ = 0;
    /// Of a tile.
    LONG lineHeight_ = 0;
    Font cellFont_;
    ImageList icons_;
    DWORD extra_ = 0;
    std::optional<COLORREF> ground_;
    std::optional<Press> press_;
    TypedSearch search_;
    /// The owner has dealt with the key that is down, and so with what it writes.
    bool keyTaken_ = false;
    std::unique_ptr<LabelEditor> editor_;
};

}  // namespace tovan
