#pragma once

#include <array>

#include "platform/controls/internal/row_view.h"
#include "platform/controls/internal/tree_items.h"
#include "platform/controls/internal/typed_search.h"

namespace tovan {

class TreeViewControl final : public RowView {
  public:
    using RowView::RowView;

  private:
    const MessageMap& messages() const override;

    // Items
    HTREEITEM insertItem(HTREEITEM parent, const TVITEM& item);
    void deleteItem(HTREEITEM item);
    std::u16string itemText(HTREEITEM item);
    LPARAM itemParam(HTREEITEM item);
    HTREEITEM nextItem(HTREEITEM from, TreeStep step);
    void expand(HTREEITEM item, bool expand);
    /// What is selected once the item is gone.
    HTREEITEM neighbourOf(const TreeItem& item);
    void rowsChanged();

    int rowCount() const override { return static_cast<int>(rows_.size()); }
    LONG contentWidth() const override { return width_; }
    LONG iconHeight() const override { return images_.imageSize().cy; }
    void fontChanged() override { rowsChanged(); }
    TreeItem* itemAt(int row) const;
    /// -1 for an item that is in a closed one.
    int rowOf(const TreeItem* item) const;

    // Selection
    HTREEITEM selection() { return selected_; }
    void select(HTREEITEM item);
    void setDropTarget(HTREEITEM item);
    void showItem(HTREEITEM item);
    HTREEITEM hitTest(POINT point);
    RECT itemRect(HTREEITEM item);

    // Look
    void setIndent(int indent);
    void setImageList(const ImageList& images);
    void setColor(TreeColor which, COLORREF color);
    COLORREF colorOf(TreeColor which, SysColor usual) const;

    // Mouse and keyboard
    void press(unsigned keys, POINT point);
    void pressTwice(unsigned keys, POINT point);
    Answer pressKey(int key, LPARAM details);
    void type(char16_t letter);

    // Painting: tree_view_painting.cpp
    void paint(DC& dc) override;
    void paintItem(DC& dc, int row);
    void paintLines(DC& dc, const TreeItem& item, const RECT& rect);
    bool hasArrow(const TreeItem& item) const;
    RECT arrowRect(int row) const;
    /// Where the image and the text begin, from the left edge of the row.
    LONG imageAt(const TreeItem& item) const;
    LONG textAt(const TreeItem& item) const;

    static constexpr LONG kUsualIndent = 18;
    /// The arrow that opens an item, left of its image and text.
    static constexpr LONG kArrowWidth = 18;
    /// Between an image and the text.
    static constexpr LONG kGap = 8;

    TreeItems items_;
    std::vector<TreeItem*> rows_;
    LONG width_ = 0;
    LONG indent_ = kUsualIndent;
    ImageList images_;
    std::array<std::optional<COLORREF>, 3> colors_;
    HTREEITEM selected_;
    HTREEITEM dropTarget_;
    TypedSearch search_;
};

}  // namespace tovan
