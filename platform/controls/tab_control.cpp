/*
 * Implements a row of tabs, one of them selected, that the mouse and the keyboard can change. No
 * layout is stored: itemRect measures the texts at each call, and painting and finding the tab
 * under the mouse both rely on it, so they agree. What the user does goes through choose, which
 * asks the owner first and tells it afterwards; the owner's own request goes straight to select,
 * which does neither.
 */
#include "platform/controls/tab_control.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/controls/control.h"
#include "platform/controls/look.h"
#include "platform/controls/row_look.h"
#include "platform/window/input.h"

namespace tovan {

namespace {

/// Beside and around the text of a tab, on both sides together.
constexpr LONG kAirBeside = 28;
constexpr LONG kAirAround = 16;
constexpr LONG kMark = 2;
/// Where the other tabs are no paler.
constexpr LONG kStrongMark = 4;

class TabsControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;

    int count() { return static_cast<int>(tabs_.size()); }
    bool exists(int index) { return index >= 0 && index < count(); }
    int insertItem(int index, const TCITEM& item);
    TCITEM item(int index);
    void setItem(int index, const TCITEM& item);
    RECT itemRect(int index);
    int selection() { return selected_; }
    void select(int index);

    /// Does what the user wants, if the owner agrees.
    void choose(int index);
    int tabAt(POINT point);
    void press(unsigned keys, POINT point);
    Answer followMouse(unsigned keys, POINT point);
    Answer pressKey(int key, LPARAM details);
    LRESULT wantedKeys() { return DLGC_WANTARROWS; }

    void paint(DC& dc) override;
    void paintTab(DC& dc, int index);

    std::vector<TCITEM> tabs_;
    // -1 only as long as there are no tabs; after that it is the index of one that exists.
    int selected_ = -1;
    // Is not reset when the mouse leaves the window, so painting asks hot() as well.
    int hotTab_ = -1;
};

const ControlClass<TabsControl> kTabsClass({.className = u"SysTabControl32"});

const MessageMap& TabsControl::messages() const {
    using Tabs = TabsControl;
    static const MessageMap map{
        {
            onRequest(TCM_GETITEMCOUNT, &Tabs::count),
            onRequest(TCM_INSERTITEM, &Tabs::insertItem),
            onRequest(TCM_GETITEM, &Tabs::item),
            onRequest(TCM_SETITEM, &Tabs::setItem),
            onRequest(TCM_GETITEMRECT, &Tabs::itemRect),
            onRequest(TCM_GETCURSEL, &Tabs::selection),
            onRequest(TCM_SETCURSEL, &Tabs::select),
            on<WM_LBUTTONDOWN>(&Tabs::press),
            on<WM_MOUSEMOVE>(&Tabs::followMouse),
            on<WM_KEYDOWN>(&Tabs::pressKey),
            on<WM_GETDLGCODE>(&Tabs::wantedKeys),
        },
        commonMessages(),
    };
    return map;
}

// Tabs

int TabsControl::insertItem(int index, const TCITEM& item) {
    // Any negative index means the end, and one that is too large is cut to it: with 3 tabs, both
    // -1 and 9 give 3.
    const int place = index < 0 ? count() : std::min(index, count());
    tabs_.insert(tabs_.begin() + place, item);
    // Keeps the same tab selected. With 2 selected, a new tab at 1 pushes it to 3, while one at 3
    // leaves it alone. The first tab of all turns -1 into 0.
    if (selected_ < 0 || selected_ >= place) ++selected_;
    redraw();
    return place;
}

TCITEM TabsControl::item(int index) {
    // An index without a tab gives an empty item.
    return exists(index) ? tabs_[static_cast<std::size_t>(index)] : TCITEM();
}

void TabsControl::setItem(int index, const TCITEM& item) {
    if (!exists(index)) return;
    tabs_[static_cast<std::size_t>(index)] = item;
    redraw();
}

RECT TabsControl::itemRect(int index) {
    if (!exists(index)) return {};
    MemoryDC dc;
    dc.SelectFont(font());
    RECT rect{0, 0, 0, dc.GetTextMetrics().height + kAirAround};
    // Each tab begins where the one before ends, so all texts up to `index` are measured. Texts 40
    // and 30 wide give tabs from 0 to 68 and from 68 to 126.
    for (int i = 0; i <= index; ++i) {
        rect.left = rect.right;
        rect.right += dc.MeasureText(item(i).text, {}, DT_SINGLELINE).width() + kAirBeside;
    }
    return rect;
}

void TabsControl::select(int index) {
    if (!exists(index)) return;
    selected_ = index;
    redraw();
}

// Mouse and keyboard

void TabsControl::choose(int index) {
    // The owner is asked last, so it hears nothing of a tab that does not exist or is selected
    // already.
    if (!exists(index) || index == selected_ || notify(TCN_SELCHANGING)) return;
    // Comes before the notification, so that an owner who asks for the selection while handling it
    // gets the new one.
    select(index);
    notify(TCN_SELCHANGE);
}

int TabsControl::tabAt(POINT point) {
    for (int index = 0; index < count(); ++index) {
        if (itemRect(index).contains(point)) return index;
    }
    return -1;
}

void TabsControl::press(unsigned, POINT point) {
    // Without tabs, both this and the selection are -1, hence the test for `tab >= 0` below. A
    // click beside the tabs also gives -1, which choose turns away.
    const int tab = tabAt(point);
    // The first click changes the page and leaves the focus in it, the next one is for the tabs.
    if (tab == selected_ && tab >= 0) SetFocus(window());
    choose(tab);
}

Answer TabsControl::followMouse(unsigned, POINT point) {
    if (std::exchange(hotTab_, tabAt(point)) != hotTab_) redraw();
    return passOn();
}

Answer TabsControl::pressKey(int key, LPARAM) {
    switch (key) {
        case VK_LEFT:
        case VK_RIGHT:
            // Left on the first tab gives -1 and Right on the last gives count(). choose ignores
            // both, so the selection does not run round.
            choose(selected_ + (key == VK_LEFT ? -1 : 1));
            return 0;
        case VK_HOME:
        case VK_END:
            // Without tabs this is 0 or -1, and neither exists.
            choose(key == VK_HOME ? 0 : count() - 1);
            return 0;
        default:
            return passOn();
    }
}

// Painting

void TabsControl::paint(DC& dc) {
    paintGround(dc, client(), WM_CTLCOLORBTN);
    const RECT first = itemRect(0);
    // The line crosses the whole width at the lower edge of the tabs. It is drawn before them, so
    // that the mark of the selected one covers it.
    dc.DrawEdge({0, 0, client().right, first.bottom}, Edge::raised, BF_BOTTOM);
    for (int index = 0; index < count(); ++index) paintTab(dc, index);
}

void TabsControl::paintTab(DC& dc, int index) {
    const RECT rect = itemRect(index);
    const bool selected = index == selected_;
    // Kept because a paler colour may be set for this tab. It is put back after the text, for the
    // mark and for the next tab.
    const COLORREF text = dc.textColor();
    if (!selected && enabled() && !(hot() && index == hotTab_)) dc.SetTextColor(look::quietText());
    dc.DrawText(item(index).text, rect,
                DT_SINGLELINE | DT_CENTER | DT_VCENTER | (showsMnemonics() ? 0u : DT_HIDEPREFIX));
    dc.SetTextColor(text);
    if (selected) {
        const LONG mark = colorScheme() == ColorScheme::standard ? kMark : kStrongMark;
        // Leaves 8 free on either side: under a tab from 0 to 68 the mark runs from 8 to 60.
        dc.FillRect({rect.left + 8, rect.bottom - mark, rect.right - 8, rect.bottom}, text);
    }
    if (selected && showsFocus()) look::paintFocusRing(dc, rect.grownBy(-2, -3));
}

}  // namespace

}  // namespace tovan
