/*
 * Shows one menu as a popup window: lays out its items, finds them by point, step or letter,
 * scrolls and paints them. The constructor copies the items and measures them, asking the owner
 * about those that it draws, so the size is known before open() places the window. rows_ holds
 * positions as if nothing were scrolled, and rowOf() takes scrolled_ off, so hit testing, painting
 * and scrolling into sight agree. Which item is selected is decided from outside through select().
 */
#include "platform/menus/menu_window.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/controls/look.h"
#include "platform/controls/row_look.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/notifications.h"
#include "platform/window/paint.h"
#include "platform/window/work_area.h"

namespace tovan {

namespace {

/// Around the items, with the line.
constexpr LONG kMargin = 5;
constexpr LONG kRowHeight = 30;
constexpr LONG kSeparatorHeight = 9;
constexpr LONG kPadding = 12;
// Room for ticks, added when at least one item is checked, so that the texts stay in line.
constexpr LONG kMarkWidth = 20;
constexpr LONG kArrowWidth = 20;
/// Between a text and the keys that do the same.
constexpr LONG kKeysGap = 32;
constexpr LONG kLeastWidth = 160;
// In milliseconds.
constexpr DWORD kFadingTime = 120;

// Both parts point into the item's text and are valid as long as that is unchanged.
struct ItemText {
    std::u16string_view name;
    std::u16string_view keys;
};

// "&Open\tCtrl+O" gives "&Open" and "Ctrl+O"; without a tab the keys are empty.
ItemText partsOf(std::u16string_view text) {
    const std::size_t tab = text.find(u'\t');
    if (tab == text.npos) return {text, {}};
    return {text.substr(0, tab), text.substr(tab + 1)};
}

/// What the menu is opened for stands out.
const Font& fontOf(const MenuItem& item) {
    // Made at the first use and kept, as the function returns a reference to it.
    static const Font strong = [] {
        LOGFONT look = Font::system().description();
        look.weight = 600;
        return Font(look);
    }();
    return item.isDefault ? strong : Font::system();
}

// Measures with a memory DC, because there is no window yet when the menu is laid out. Names leave
// out DT_NOPREFIX, so that "&" takes no room; keys pass it and count each character.
LONG widthOf(std::u16string_view text, const Font& font, unsigned format = 0) {
    MemoryDC dc;
    dc.SelectFont(font);
    return dc.MeasureText(text, {}, DT_SINGLELINE | format).width();
}

}  // namespace

// Works on a copy of the items, so that positions and rows stay true when the menu is changed
// while it is open. measure() reads items_ and owner_, so both are set before it.
MenuWindow::MenuWindow(const Menu& menu, int opener, HWND owner)
    : menu_(menu),
      opener_(opener),
      owner_(owner),
      items_(menu.items().begin(), menu.items().end()) {
    measure();
}

WNDCLASSEX& MenuWindow::windowClass() const {
    static WNDCLASSEX kind{
        .className = u"Menu", .style = CS_DROPSHADOW, .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

const MessageMap& MenuWindow::messages() const {
    static const MessageMap map{
        on<WM_PAINT>(&MenuWindow::paint),
        on<WM_CLOSE>(&MenuWindow::dismiss),
    };
    return map;
}

// Stacks the rows and finds the width. Two rows, a separator and two more rows lie at 5, 35, 65,
// 74 and 104, and end at 134, so the window is 139 high. The widest name and the widest keys are
// found apart, since they form columns and may come from different items.
void MenuWindow::measure() {
    const bool marked = std::ranges::any_of(items_, &MenuItem::checked);
    textAt_ = kMargin + kPadding + (marked ? kMarkWidth : 0);
    LONG names = 0;
    LONG keys = 0;
    LONG y = kMargin;
    for (const MenuItem& item : items_) {
        const SIZE owners = sizeByOwner(item);
        // An owner that gives no height leaves the item to be laid out and painted like the
        // others.
        const bool ownerDrawn = owners.cy > 0;
        const LONG usual = item.separator ? kSeparatorHeight : kRowHeight;
        rows_.push_back({y, y + (ownerDrawn ? owners.cy : usual), ownerDrawn});
        y = rows_.back().bottom;
        if (ownerDrawn) {
            names = std::max(names, owners.cx);
            continue;
        }
        const ItemText text = partsOf(item.text);
        names = std::max(names, widthOf(text.name, fontOf(item)));
        // The arrow takes the place of the keys, which paintItem() leaves out for such items too.
        const LONG right =
            item.popup ? kArrowWidth : widthOf(text.keys, Font::system(), DT_NOPREFIX);
        // The gap is counted only if something stands on the right, so a menu without keys or
        // arrows stays narrow.
        if (right > 0) keys = std::max(keys, kKeysGap + right);
    }
    size_ = {std::max(kLeastWidth, textAt_ + names + keys + kPadding + kMargin), y + kMargin};
}

// The owner answers by filling in the structure during SendMessage(), before the window exists.
SIZE MenuWindow::sizeByOwner(const MenuItem& item) const {
    if (!item.ownerDrawn) return {};
    MEASUREITEMSTRUCT asked{.type = ODT_MENU, .item = static_cast<int>(item.id), .data = item.data};
    SendMessage(owner_, WM_MEASUREITEM, 0, reinterpret_cast<LPARAM>(&asked));
    return {asked.width, asked.height};
}

void MenuWindow::open(const RECT& anchor, PopupSide side, UINT flags) {
    // A menu higher than the work area is cut to it, and scroll() reaches the rest.
    const SIZE shown{size_.cx, std::min(size_.cy, workAreaAround(anchor).height())};
    RECT place = placePopup(anchor, shown, side);
    if (flags & TPM_VCENTERALIGN) {
        const RECT screen = workAreaAround(anchor);
        // A menu 139 high at y 300 would start at 231. The cut above keeps the upper limit from
        // falling below the lower one, which std::clamp requires.
        const LONG top =
            std::clamp<LONG>(anchor.top - shown.cy / 2, screen.top, screen.bottom - shown.cy);
        place = RECT::at({place.left, top}, shown);
    }
    // Must not be activated: the tracker closes its menus as soon as the foreground window
    // changes.
    create({.exStyle = WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
            .x = place.left,
            .y = place.top,
            .cx = place.width(),
            .cy = place.height(),
            .parent = owner_});
    roundPopup(hwnd());
    const bool fades = flags & (TPM_HORNEGANIMATION | TPM_VERPOSANIMATION);
    // A time of 0 shows the menu at once.
    AnimateWindow(hwnd(), fades ? kFadingTime : 0, AW_BLEND);
}

// Items

bool MenuWindow::canChoose(int index) const {
    // kNone is ruled out first, as item() cannot be asked for it. itemAt() and next() both rely on
    // this, so neither gives a separator or a disabled item.
    return index != kNone && !item(index).separator && item(index).enabled;
}

// Where the row is now, in the window's own coordinates; scrolled away, it lies outside of the
// window.
RECT MenuWindow::rowOf(int index) const {
    const Row& row = rows_[static_cast<std::size_t>(index)];
    return {kMargin, row.top - scrolled_, size_.cx - kMargin, row.bottom - scrolled_};
}

// A row that starts at 74 gives a top of 69; the new menu's margin of 5 then brings its first row
// to 74 again.
RECT MenuWindow::anchorOf(int index) const {
    // So that the first item of what opens there stands beside this one.
    return MapWindowRect(hwnd(), {}, rowOf(index).grownBy(kMargin - 1, kMargin));
}

int MenuWindow::itemAt(POINT screen) const {
    const POINT point = ScreenToClient(hwnd(), screen);
    for (int index = 0; index < count(); ++index) {
        // A row that cannot be chosen ends the search, as rows do not overlap.
        if (rowOf(index).contains(point)) return canChoose(index) ? index : kNone;
    }
    return kNone;
}

int MenuWindow::next(int from, int step) const {
    // Backwards from nothing begins behind the end: with 5 items, 5 - 1 gives 4, the last. Adding
    // count() below keeps the sum from going negative, so that 0 - 1 wraps to 4.
    int at = from == kNone && step < 0 ? count() : from;
    // As many tries as items, so `from` itself comes last and is found when it is the only one to
    // choose. Without items the loop does not run, and nothing is divided by 0.
    for (int tried = 0; tried < count(); ++tried) {
        at = (at + step + count()) % count();
        if (canChoose(at)) return at;
    }
    return kNone;
}

// Begins after `from` and comes to it last, by which the tracker knows that no other item has the
// letter.
int MenuWindow::next(int from, char16_t letter) const {
    int at = from;
    for (int tried = 0; tried < count(); ++tried) {
        at = next(at, 1);
        // kNone here means that no item at all can be chosen.
        if (at == kNone || hasMnemonic(item(at).text, letter)) return at;
    }
    return kNone;
}

void MenuWindow::select(int index) {
    if (std::exchange(selected_, index) == index) return;
    InvalidateRect(hwnd());
    if (index == kNone) return;
    // Into sight, with the margin at the ends.
    const RECT row = rowOf(index);
    const LONG height = GetClientRect(hwnd()).bottom;
    // The first part is positive when the row ends below the window, the second negative when it
    // starts above. In a window 500 high, a row from 600 to 630 scrolls by 630 + 5 - 500 = 135.
    scroll(std::max<LONG>(0, row.bottom + kMargin - height) + std::min<LONG>(0, row.top - kMargin));
}

void MenuWindow::scroll(LONG by) {
    // 0 when the whole menu fits, so that it never moves.
    const LONG most = std::max<LONG>(0, size_.cy - GetClientRect(hwnd()).bottom);
    const LONG to = std::clamp<LONG>(scrolled_ + by, 0, most);
    if (std::exchange(scrolled_, to) != to) InvalidateRect(hwnd());
}

// Painting

void MenuWindow::paint(DC* given) {
    // Without a DC it makes its own for the window and starts over with that.
    if (!given) {
        PaintDC own(hwnd());
        return paint(&own);
    }
    DC& dc = *given;
    const auto saved = dc.save();
    const RECT all = GetClientRect(hwnd());
    paintPopup(dc, all, GetSysColor(SysColor::menu));
    // Keeps rows that are partly scrolled away from painting over the line around the menu.
    dc.IntersectClipRect(all.grownBy(-1, -1));
    dc.SetBkTransparent(true);
    for (int index = 0; index < count(); ++index) {
        const RECT row = rowOf(index);
        // Rows out of sight are skipped, so the owner is not asked to draw them.
        if (row.bottom <= all.top || row.top >= all.bottom) continue;
        if (rows_[static_cast<std::size_t>(index)].ownerDrawn) {
            letOwnerPaint(dc, item(index), row, index == selected_);
        } else {
            paintItem(dc, item(index), row, index == selected_);
        }
    }
}

void MenuWindow::letOwnerPaint(DC& dc, const MenuItem& item, const RECT& row, bool selected) const {
    DRAWITEMSTRUCT asked{.type = ODT_MENU,
                         .item = static_cast<int>(item.id),
                         .action = ODA_DRAWENTIRE,
                         .dc = &dc,
                         .rect = row,
                         .data = item.data};
    if (selected) asked.state |= ODS_SELECTED;
    if (item.checked) asked.state |= ODS_CHECKED;
    if (item.isDefault) asked.state |= ODS_DEFAULT;
    if (!item.enabled) asked.state |= ODS_GRAYED | ODS_DISABLED;
    // The owner may change the DC and paint as it likes: the clipping holds it to its row, and the
    // saved state comes back for the rows that follow.
    const auto saved = dc.save();
    dc.IntersectClipRect(row);
    SendMessage(owner_, WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&asked));
}

void MenuWindow::paintItem(DC& dc, const MenuItem& item, const RECT& row, bool selected) const {
    const bool standard = colorScheme() == ColorScheme::standard;
    const COLORREF ground = GetSysColor(SysColor::menu);
    COLORREF text = GetSysColor(item.enabled ? SysColor::menuText : SysColor::grayText);
    if (item.separator) {
        // A separator from 65 to 74 gets its line at 69, one pixel high.
        const LONG middle = (row.top + row.bottom) / 2;
        dc.FillRect({row.left + kPadding, middle, row.right - kPadding, middle + 1},
                    GetSysColor(SysColor::light3d));
        return;
    }
    if (selected) {
        const COLORREF chosen = paintPopupChoice(dc, row, ground);
        if (item.enabled || !standard) text = chosen;
    }
    if (item.checked) {
        look::paintGlyph(dc, {row.left, row.top, textAt_, row.bottom}, look::Glyph::tick, text);
    }
    const auto [name, keys] = partsOf(item.text);
    // Ends where the right column ends too: names start at its left, keys are set against its
    // right edge, and measure() has kept them apart.
    const RECT room{textAt_, row.top, row.right - kPadding, row.bottom};
    dc.SelectFont(fontOf(item));
    dc.SetTextColor(text);
    dc.DrawText(name, room, DT_SINGLELINE | DT_VCENTER);
    dc.SelectFont(Font::system());
    // Keys and arrows are fainter than names, except where the item is disabled or is selected in
    // a scheme other than the standard one; there they take the text's colour.
    const COLORREF quiet = item.enabled && (!selected || standard) ? look::quietText() : text;
    if (item.popup) {
        look::paintGlyph(dc, {room.right - kArrowWidth / 2, row.top, row.right, row.bottom},
                         look::Glyph::chevronRight, quiet);
        return;
    }
    dc.SetTextColor(quiet);
    // With DT_NOPREFIX as when measured, so an "&" among the keys is shown as it is.
    dc.DrawText(keys, room, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
}

}  // namespace tovan
