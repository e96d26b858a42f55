#pragma once

#include <optional>

#include "platform/controls/control.h"
#include "platform/controls/internal/whole_text_tip.h"
#include "platform/window/scroll_bar.h"

namespace tovan {

/// Where a key leads to from one of `count` rows: arrows, Home and End, and page keys, which go
/// `page` rows at a time. With several rows side by side, Left and Right go from one to the next.
std::optional<int> rowByKey(int key, int from, int count, int page, int across = 1);

/// Base of controls that show rows of one height, of which there may be more than fit. Where a row
/// stands is arithmetic, so a hundred thousand rows cost no more than ten.
class RowView : public Control {
  public:
    explicit RowView(HWND window) : Control(window), wholeText_(window) {}

  protected:
    /// Scrolling and following the mouse, over what all controls do.
    static const MessageMap& rowMessages();

    virtual int rowCount() const = 0;
    /// As many rows stand side by side as are at least that wide; 0 gives each the whole width.
    virtual LONG tileWidth() const { return 0; }
    /// How wide the rows want to be at least.
    virtual LONG contentWidth() const { return 0; }
    /// The room above the rows, which stays where it is.
    virtual LONG titleHeight() const { return 0; }
    virtual LONG iconHeight() const { return 0; }
    virtual bool scrolls() const { return true; }
    void fontChanged() override { layOut(); }
    /// A text of a row, in the place that it is cut to.
    struct CellText {
        std::u16string text;
        RECT place;
        Font font;
    };
    /// At a point of the window. What has been cut off can be read there in a tip.
    virtual std::optional<CellText> textAt(POINT) { return std::nullopt; }
    /// The rows have moved in the window, or the window has another size.
    virtual void scrolled() {}

    /// 0 lets the font and the icons decide.
    void setRowHeight(LONG height);
    LONG rowHeight() const { return rowHeight_; }

    /// Fits scroll bars to the rows; to be called when there are more or fewer, or wider ones.
    void layOut();
    POINT scrollPos() const { return pos_; }
    void scrollTo(POINT pos);
    void ensureVisible(int row);

    /// The part of the window that shows rows.
    RECT page() const;
    RECT rowRect(int row) const;
    /// The row at a point of the window, or -1.
    int rowAt(POINT point) const;
    /// The rows that an area of the window touches: the first one, and the one behind the last.
    std::pair<int, int> rowsIn(const RECT& area) const;
    void redrawRow(int row);

    /// Whether the row that the keyboard works on is marked. A border around the view does enough
    /// for a row that is the only one selected.
    bool marksRow(bool isSelection) const;
    /// The row under the mouse, or -1.
    int hotRow() const { return hotRow_; }

    /// Where a key leads to from a row.
    std::optional<int> rowByKey(int key, int from) const;

  private:
    Answer resized();
    void scroll(ScrollSide side, int code);
    void scrollAcross(int code, int, HWND) { scroll(SB_HORZ, code); }
    void scrollDown(int code, int, HWND) { scroll(SB_VERT, code); }
    Answer turnWheel(int turned, POINT screen);
    Answer followMouse(unsigned keys, POINT point);
    void tellWholeText(POINT point);
    Answer mouseLeft();
    LRESULT wantedKeys() { return DLGC_WANTARROWS | DLGC_WANTCHARS; }
    void setHotRow(int row);
    SIZE contentSize() const;

    LONG wantedRowHeight_ = 0;
    LONG rowHeight_ = 1;
    /// How many rows stand side by side.
    int across_ = 1;
    POINT pos_;
    int hotRow_ = -1;
    WholeTextTip wholeText_;
};

}  // namespace tovan
