/*
 * Paints an edit control's lines, cue and selection and tells where its caret stands. Places come
 * from the layout, so the DC's origin must already be at the text's corner, except for the cue.
 */
#include "platform/controls/internal/edit_painter.h"

#include <algorithm>

namespace tovan {

namespace {

// DT_NOCLIP is needed because paintLine() passes a rectangle without width.
constexpr unsigned kFormat = DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP;
/// A selected line end is as wide as this.
constexpr LONG kLineEnd = 4;

void paintLine(DC& dc, const EditLayout& layout, int line, const TextRange& selection) {
    const TextRange& range = layout.line(line);
    const RECT text = RECT::at(layout.lineOrigin(line), {0, layout.lineHeight()});
    dc.DrawText(layout.lineText(line), text, kFormat);
    // A selection that begins at the line's end still counts, as it may include the line end. An
    // empty line inside a selection thus shows a mark 4 wide.
    if (selection.empty() || selection.begin > range.end || selection.end <= range.begin) return;

    RECT selected = layout.rectOf(
        line, {std::max(selection.begin, range.begin), std::min(selection.end, range.end)});
    // In text that runs from right to left, a later place may lie further left.
    if (selected.left > selected.right) std::swap(selected.left, selected.right);
    if (selection.end > range.end) selected.right += kLineEnd;
    const auto saved = dc.save();
    // The whole line is drawn again, so letters keep their places, and the clipping limits the new
    // colours to the selected part.
    dc.IntersectClipRect(selected);
    dc.FillRect(selected, GetSysColor(SysColor::highlight));
    dc.SetTextColor(GetSysColor(SysColor::highlightText));
    dc.DrawText(layout.lineText(line), text, kFormat);
}

}  // namespace

void paintText(DC& dc, const EditLayout& layout, const TextRange& selection) {
    const RECT seen = dc.GetClipBox();
    // Only lines that touch the clip box are drawn, which keeps long texts quick.
    const int last = std::min(seen.bottom / layout.lineHeight(), layout.lineCount() - 1);
    for (int line = std::max(seen.top / layout.lineHeight(), 0); line <= last; ++line) {
        paintLine(dc, layout, line, selection);
    }
}

void paintCue(DC& dc, const RECT& area, std::u16string_view cue) {
    const auto saved = dc.save();
    dc.SetTextColor(GetSysColor(SysColor::grayText));
    dc.DrawText(cue, area, DT_SINGLELINE | DT_NOPREFIX | DT_VCENTER | DT_END_ELLIPSIS);
}

RECT caretAt(const EditLayout& layout, std::size_t place) {
    return RECT::at(layout.pointOf(place), {1, layout.lineHeight()});
}

}  // namespace tovan
