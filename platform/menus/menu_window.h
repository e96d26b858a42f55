#pragma once

#include <vector>

#include "platform/controls/internal/popup.h"
#include "platform/menus/menu.h"
#include "platform/window/input.h"
#include "platform/window/window_object.h"

namespace tovan {

/// One open menu: shows its items, and which of them is chosen. What the user does with it is the
/// business of MenuTracker.
class MenuWindow final : public CWindowImpl {
  public:
    static constexpr int kNone = -1;

    /// Shows the menu as it is now; it may change while it is open. `opener` is the position of the
    /// item that opens it.
    MenuWindow(const Menu& menu, int opener, HWND owner);

    /// With the flags of TrackPopupMenu.
    void open(const RECT& anchor, PopupSide side, UINT flags);

    const Menu& menu() const { return menu_; }
    int opener() const { return opener_; }
    const MenuItem& item(int index) const { return items_[static_cast<std::size_t>(index)]; }
    /// The item at a point of the screen, if it can be chosen.
    int itemAt(POINT screen) const;
    /// Where on the screen the menu of an item opens.
    RECT anchorOf(int index) const;
    /// The next item from there that can be chosen, going round; from kNone the first, or the last
    /// going back.
    int next(int from, int step) const;
    /// The same among those whose letter is underlined.
    int next(int from, char16_t letter) const;

    int selected() const { return selected_; }
    void select(int index);
    void scroll(LONG by);

  private:
    struct Row {
        LONG top;
        LONG bottom;
        bool ownerDrawn;
    };

    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return WS_POPUP; }
    const MessageMap& messages() const override;

    void measure();
    /// Without a height when the owner does not draw the item.
    SIZE sizeByOwner(const MenuItem& item) const;
    bool canChoose(int index) const;
    int count() const { return static_cast<int>(items_.size()); }
    /// In client coordinates.
    RECT rowOf(int index) const;

    /// The desktop closes menus at a click on itself. Without the mouse, the tracker ends them.
    void dismiss() { ReleaseCapture(); }
    void paint(DC* given);
    void paintItem(DC& dc, const MenuItem& item, const RECT& row, bool selected) const;
    void letOwnerPaint(DC& dc, const MenuItem& item, const RECT& row, bool selected) const;

    const Menu menu_;
    const int opener_;
    const HWND owner_;
    const std::vector<MenuItem> items_;
    std::vector<Row> rows_;
    /// From the left edge to the texts.
    LONG textAt_ = 0;
    SIZE size_;
    LONG scrolled_ = 0;
    int selected_ = kNone;
};

}  // namespace tovan
