#include <algorithm>

#include "platform/controls/internal/custom_draw.h"
#include "platform/controls/internal/tree_view_control.h"
#include "platform/controls/look.h"
#include "platform/controls/row_look.h"

namespace tovan {

namespace {

constexpr unsigned kTextFormat = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX;

}  // namespace

COLORREF TreeViewControl::colorOf(TreeColor which, SysColor usual) const {
    return colors_[static_cast<std::size_t>(which)].value_or(GetSysColor(usual));
}

bool TreeViewControl::hasArrow(const TreeItem& item) const {
    return has(TVS_HASBUTTONS) && !item.children.empty() &&
           (item.depth() > 0 || has(TVS_LINESATROOT));
}

LONG TreeViewControl::imageAt(const TreeItem& item) const {
    const LONG beforeRoots = has(TVS_LINESATROOT) ? kArrowWidth : 0;
    return look::kCellPadding + beforeRoots + item.depth() * indent_;
}

LONG TreeViewControl::textAt(const TreeItem& item) const {
    return imageAt(item) + (images_ ? images_.imageSize().cx + kGap : 0);
}

RECT TreeViewControl::arrowRect(int row) const {
    const RECT rect = rowRect(row);
    const LONG right = rect.left + imageAt(*itemAt(row));
    return {right - kArrowWidth, rect.top, right, rect.bottom};
}

void TreeViewControl::paint(DC& dc) {
    const RECT page = this->page();
    const COLORREF ground = colorOf(TreeColor::ground, SysColor::window);
    dc.FillRect(page, ground);
    CustomDraw owner(dc, page, [this](auto& record) { return notify(NM_CUSTOMDRAW, record); });
    const auto [first, end] = rowsIn(dc.GetClipBox());
    for (int row = first; row < std::min(end, rowCount()); ++row) {
        const TreeItem& item = *itemAt(row);
        const look::RowState state{
            .selected = item.handle == selected_ && (focused() || has(TVS_SHOWSELALWAYS)),
            .hot = row == hotRow(),
            .dropTarget = item.handle == dropTarget_,
            .active = focused(),
            .focused = focused() && item.handle == selected_,
            .enabled = enabled()};
        const RECT rect = rowRect(row);
        look::paintRow(dc, rect, state, ground);
        if (!state.selected && !state.dropTarget && state.enabled)
            dc.SetTextColor(colorOf(TreeColor::text, SysColor::windowText));
        owner.paintItem({.rect = rect,
                         .number = item.handle.wparam(),
                         .state = look::drawState(state),
                         .param = item.param},
                        [&] { paintItem(dc, row); });
    }
}

void TreeViewControl::paintItem(DC& dc, int row) {
    // The owner may have changed the tree just now.
    if (row >= rowCount()) return;
    const TreeItem& item = *itemAt(row);
    const RECT rect = rowRect(row);
    if (has(TVS_HASLINES)) paintLines(dc, item, rect);
    if (hasArrow(item)) {
        const auto glyph = item.expanded ? look::Glyph::chevronDown : look::Glyph::chevronRight;
        look::paintGlyph(dc, arrowRect(row), glyph, dc.textColor());
    }
    const SIZE image = images_.imageSize();
    const bool selected = item.handle == selected_;
    images_.Draw(dc, selected ? item.selectedImage : item.image,
                 {rect.left + imageAt(item), (rect.top + rect.bottom - image.cy) / 2});
    const RECT text{rect.left + textAt(item), rect.top, rect.right, rect.bottom};
    dc.DrawText(item.text, text, kTextFormat);
    if (selected && marksRow(true)) look::paintRowFocus(dc, rect.intersected(page()));
}

void TreeViewControl::paintLines(DC& dc, const TreeItem& item, const RECT& rect) {
    const Pen before = dc.SelectPen({colorOf(TreeColor::lines, SysColor::buttonShadow)});
    const auto lineOf = [&](const TreeItem& each) {
        return rect.left + imageAt(each) - kArrowWidth / 2;
    };
    const auto joined = [&](const TreeItem& each) {
        return each.depth() > 0 || has(TVS_LINESATROOT);
    };
    if (joined(item)) {
        // Lines end where the arrow begins.
        const LONG gap = hasArrow(item) ? kArrowWidth / 2 : 0;
        const LONG middle = (rect.top + rect.bottom) / 2;
        const LONG x = lineOf(item);
        const bool first = itemAt(0) == &item;
        if (!first) dc.Line({x, rect.top}, {x, middle - gap});
        if (item.next()) dc.Line({x, middle + gap}, {x, rect.bottom});
        if (gap == 0) dc.Line({x, middle}, {rect.left + imageAt(item) - 2, middle});
    }
    for (const TreeItem* outer = item.parent; outer->parent; outer = outer->parent) {
        const LONG x = lineOf(*outer);
        if (joined(*outer) && outer->next()) dc.Line({x, rect.top}, {x, rect.bottom});
    }
    dc.SelectPen(before);
}

}  // namespace tovan
