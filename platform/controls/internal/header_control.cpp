/*
 * Draws a row of column titles and lets the mouse click them or drag their right edges, telling
 * the owner of both. A press decides between the two: it sets either sized_ or pressed_, mouse
 * moves then resize or highlight, and the release sends the matching notification. The columns are
 * kept in one shared object that is changed in place, so whoever got it through HDM_GETCOLUMNS
 * reads current widths without asking again. Hot, pressed and sized columns are plain indexes with
 * -1 for none, and are dropped when a column is deleted.
 */
#include <utility>

#include "platform/controls/control.h"
#include "platform/controls/header.h"
#include "platform/controls/look.h"
#include "platform/controls/row_look.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan {

namespace {

/// Above and below the titles together.
constexpr LONG kHeaderAir = 14;
/// How near to an edge the mouse takes hold of it.
constexpr LONG kGrip = 5;
// Holds for dragging only; a width set by HDM_SETITEM may go down to 0.
constexpr int kNarrowest = 16;
// Taken off the room of a sorted title. The list view adds the same 16 when it fits a column to
// its title.
constexpr LONG kMarkWidth = 16;

class HeaderControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;
    void paintColumn(DC& dc, int index);

    int insertItem(int index, const HDITEM& item);
    void deleteItem(int index);
    void setItem(int index, const HDITEM& item);
    RECT itemRect(int index);
    int wantedHeight();
    // Hands out the object itself, read-only, and not a copy.
    std::shared_ptr<const HeaderColumns> columns() { return columns_; }

    Answer chooseCursor(HWND hit, int part);
    void press(unsigned keys, POINT point);
    void pressTwice(unsigned keys, POINT point);
    Answer followMouse(unsigned keys, POINT point);
    void release(unsigned keys, POINT point);
    void loseMouse();
    Answer mouseLeft();

    /// The column whose right edge the mouse can take hold of, or -1.
    int edgeAt(LONG x) const;
    void setHot(int index);
    template <class Code>
    void tell(Code code, int index);

    // The pointer is const because others hold the same object: replacing it would leave them with
    // outdated columns.
    const std::shared_ptr<HeaderColumns> columns_ = std::make_shared<HeaderColumns>();
    // Column under the mouse while no edge is held or near.
    int hot_ = -1;
    // Column whose title the button went down on. After a press at most one of pressed_ and sized_
    // is not -1.
    int pressed_ = -1;
    int sized_ = -1;
    /// From the mouse to the edge that it holds.
    LONG grabbedAt_ = 0;
};

// Without CS_DBLCLKS the window would get no WM_LBUTTONDBLCLK, and pressTwice() would never run.
const ControlClass<HeaderControl> kHeaderClass({.className = u"SysHeader32", .style = CS_DBLCLKS});

const MessageMap& HeaderControl::messages() const {
    static const MessageMap map{
        {
            onRequest(HDM_INSERTITEM, &HeaderControl::insertItem),
            onRequest(HDM_DELETEITEM, &HeaderControl::deleteItem),
            onRequest(HDM_SETITEM, &HeaderControl::setItem),
            onRequest(HDM_GETITEMRECT, &HeaderControl::itemRect),
            onRequest(HDM_LAYOUT, &HeaderControl::wantedHeight),
            onRequest(HDM_GETCOLUMNS, &HeaderControl::columns),
            on<WM_SETCURSOR>(&HeaderControl::chooseCursor),
            on<WM_LBUTTONDOWN>(&HeaderControl::press),
            on<WM_LBUTTONDBLCLK>(&HeaderControl::pressTwice),
            on<WM_MOUSEMOVE>(&HeaderControl::followMouse),
            on<WM_LBUTTONUP>(&HeaderControl::release),
            on<WM_CAPTURECHANGED>(&HeaderControl::loseMouse),
            on<WM_MOUSELEAVE>(&HeaderControl::mouseLeft),
        },
        commonMessages(),
    };
    return map;
}

// Columns

int HeaderControl::insertItem(int index, const HDITEM& item) {
    const int place = columns_->insert(index, item);
    redraw();
    return place;
}

void HeaderControl::deleteItem(int index) {
    columns_->erase(index);
    // The indexes behind the deleted column have shifted, so a drag or click under way is given up
    // rather than continued on a neighbour.
    hot_ = pressed_ = sized_ = -1;
    redraw();
}

void HeaderControl::setItem(int index, const HDITEM& item) {
    columns_->set(index, item);
    redraw();
    // Sent for a width from a drag and from a request alike, after the new width is in place. A
    // change of text or format alone is not reported.
    if (item.width) tell(HDN_ITEMCHANGED, index);
}

RECT HeaderControl::itemRect(int index) {
    if (!columns_->has(index)) return {};
    // The right edge is the left one of the next column; for the last column, left() gets the
    // count and gives the total width.
    return {columns_->left(index), 0, columns_->left(index + 1), client().bottom};
}

int HeaderControl::wantedHeight() {
    MemoryDC dc;
    dc.SelectFont(font());
    return dc.GetTextMetrics().height + kHeaderAir;
}

template <class Code>
void HeaderControl::tell(Code code, int index) {
    // Callers may pass -1 or an outdated index; nothing is sent then.
    if (!columns_->has(index)) return;
    NMHEADER record{.item = index, .width = (*columns_)[index].width};
    notify(code, record);
}

// Mouse

int HeaderControl::edgeAt(LONG x) const {
    // Goes from the right because columns of width 0 share their edge with the one before. With
    // widths 100 and 0 both edges are at 100, and the hit is column 1, so a column closed to
    // nothing can be pulled open again.
    for (int i = columns_->count() - 1; i >= 0; --i) {
        if (std::abs(x - columns_->left(i + 1)) <= kGrip) return i;
    }
    return -1;
}

Answer HeaderControl::chooseCursor(HWND, int) {
    // WM_SETCURSOR brings no mouse position, so it is asked for here.
    const POINT mouse = ScreenToClient(window(), GetCursorPos());
    if (edgeAt(mouse.x) < 0) return passOn();
    SetCursor(Cursor(SystemCursor::sizeWE));
    // True ends the handling; passing on could set another cursor over this one.
    return true;
}

void HeaderControl::press(unsigned, POINT point) {
    sized_ = edgeAt(point.x);
    pressed_ = sized_ < 0 ? columns_->at(point.x) : -1;
    // Keeps the edge from jumping to the mouse. An edge at 180 taken hold of at 178 gives 2. The
    // value is used only while sized_ is not -1.
    grabbedAt_ = columns_->left(sized_ + 1) - point.x;
    // With the capture, moves and the release arrive even when the mouse has left the header.
    SetCapture(window());
    redraw();
}

void HeaderControl::pressTwice(unsigned keys, POINT point) {
    const int edge = edgeAt(point.x);
    // The second press of a quick pair comes as a double click and not as WM_LBUTTONDOWN. Away
    // from the edges it counts as a normal press, so two quick clicks on a title are two clicks.
    if (edge < 0) return press(keys, point);
    tell(HDN_DIVIDERDBLCLICK, edge);
}

Answer HeaderControl::followMouse(unsigned, POINT point) {
    if (sized_ >= 0) {
        // For a column that starts at 100, with grabbedAt_ 2 and the mouse at 200, the width
        // becomes 102.
        const LONG width = point.x + grabbedAt_ - columns_->left(sized_);
        setItem(sized_, {.width = std::max<int>(width, kNarrowest)});
    } else {
        // During a press the capture also brings moves from outside, hence the test against the
        // client area.
        setHot(client().contains(point) && edgeAt(point.x) < 0 ? columns_->at(point.x) : -1);
    }
    return passOn();
}

void HeaderControl::release(unsigned, POINT point) {
    // Both are taken out before the capture is released: ReleaseCapture() sends WM_CAPTURECHANGED,
    // and loseMouse() would set them to -1 first.
    const int sized = std::exchange(sized_, -1);
    const int pressed = std::exchange(pressed_, -1);
    if (GetCapture() == window()) ReleaseCapture();
    redraw();
    if (sized >= 0) return tell(HDN_ENDTRACK, sized);
    // A click needs the release over the title that was pressed. If both are -1, tell() sends
    // nothing.
    if (client().contains(point) && columns_->at(point.x) == pressed) tell(HDN_ITEMCLICK, pressed);
}

// Runs when the capture goes to another window in the middle of a drag or click. The width reached
// so far stays, and no notification is sent.
void HeaderControl::loseMouse() {
    sized_ = pressed_ = -1;
    redraw();
}

Answer HeaderControl::mouseLeft() {
    setHot(-1);
    return passOn();
}

void HeaderControl::setHot(int index) {
    if (std::exchange(hot_, index) != index) redraw();
}

// Painting

void HeaderControl::paint(DC& dc) {
    const RECT area = client();
    dc.FillRect(area, GetSysColor(SysColor::window));
    dc.SelectFont(look::quietFont(font()));
    for (int i = 0; i < columns_->count(); ++i) paintColumn(dc, i);
    dc.DrawEdge(area, Edge::raised, BF_BOTTOM);
}

void HeaderControl::paintColumn(DC& dc, int index) {
    const RECT rect = itemRect(index);
    // Columns outside the part to be painted are skipped.
    if (rect.intersected(dc.GetClipBox()).empty()) return;
    const auto& [text, width, format] = (*columns_)[index];
    if (index == hot_ || index == pressed_) {
        dc.FillRect(rect, look::lifted(GetSysColor(SysColor::window),
                                       GetSysColor(SysColor::windowText), true, index == pressed_));
    }
    // The edges show while they can be taken hold of.
    if (hot()) dc.DrawEdge(rect.grownBy(0, -8), Edge::sunken, BF_RIGHT);

    RECT room = rect.grownBy(-look::kCellPadding, 0);
    const bool sorted = format & (HDF_SORTUP | HDF_SORTDOWN);
    // Taken off before the text is drawn, so a long title ends before the mark.
    if (sorted) room.right -= kMarkWidth;
    dc.SetTextColor(sorted ? GetSysColor(SysColor::windowText) : look::quietText());
    dc.DrawText(text, room, look::cellFormat(format & HDF_JUSTIFYMASK));
    if (!sorted) return;
    const LONG textWidth = std::min(dc.GetTextExtent(text).cx, room.width());
    // Behind a left-aligned title the mark follows the text; otherwise it stands in the space kept
    // free at the right. With room from 10 to 100, a text 30 wide puts it at 40, and one 200 wide
    // at 100.
    const LONG markAt = format & HDF_JUSTIFYMASK ? room.right : room.left + textWidth;
    const auto mark = format & HDF_SORTUP ? look::Glyph::chevronUp : look::Glyph::chevronDown;
    look::paintGlyph(dc, {markAt, rect.top, markAt + kMarkWidth, rect.bottom}, mark,
                     dc.textColor());
}

}  // namespace

}  // namespace tovan
