/*
 * Draws the types of buttons from a ButtonLook and a rectangle, without knowing the window. Check
 * boxes and radio buttons share the place of the box, its colours and the text beside it, and
 * differ in corners and mark. Sizes are measured with the font selected in the DC, so that has to
 * be set before any call. groupTitle serves both the caller, who paints the ground there, and
 * paintGroupBox, which leaves a gap in the frame at the same place.
 */
#include "platform/controls/internal/button_painter.h"

#include "platform/controls/look.h"

namespace tovan {

namespace {

constexpr LONG kBoxSize = 16;
/// From the left edge to the text beside a box.
constexpr LONG kCaptionAt = 24;
/// From a text to the mark of the focus around it.
constexpr LONG kRing = 5;
constexpr LONG kGroupTitleAt = 12;

/// Texts that do not fit into one line take as many as there is room for.
unsigned textFormat(const DC& dc, const RECT& rect, const ButtonLook& look) {
    // With a line height of 16, a height of 32 or more wraps the text; at 31 it stays in one line
    // and ends in an ellipsis.
    const bool severalLines = rect.height() >= 2 * dc.GetTextMetrics().height;
    return DT_END_ELLIPSIS | (severalLines ? DT_WORDBREAK : DT_SINGLELINE) |
           (look.mnemonics ? 0U : DT_HIDEPREFIX);
}

look::Box boxColors(const ButtonLook& state) {
    // Comes before the question of the mark, so a disabled box has the same face checked or not;
    // markColor then draws its mark in gray.
    if (!state.enabled) {
        return {GetSysColor(SysColor::buttonFace), GetSysColor(SysColor::buttonShadow)};
    }
    if (state.checked) {
        const COLORREF ink = look::lifted(look::ink(), look::onInk(), state.hot, state.pressed);
        return {ink, ink};
    }
    return {look::lifted(look::onInk(), look::ink(), state.hot, state.pressed),
            GetSysColor(SysColor::darkShadow3d)};
}

COLORREF markColor(const ButtonLook& look) {
    return look.enabled ? look::onInk() : GetSysColor(SysColor::grayText);
}

/// The square at the left, in the middle of the text's first line.
RECT boxIn(const DC& dc, const RECT& rect) {
    const LONG line = dc.GetTextMetrics().height;
    // With a line height of 16 and a rectangle 20 high, the middle is at 10 and the box reaches
    // from 2 to 18. At a height of 40 the text wraps, so the middle is that of the first line, 8,
    // and the box reaches from 0 to 16.
    const LONG top = rect.height() >= 2 * line ? line / 2 : rect.height() / 2;
    return RECT::at({rect.left, rect.top + top - kBoxSize / 2}, {kBoxSize, kBoxSize});
}

void paintBoxText(DC& dc, const RECT& rect, const ButtonLook& look) {
    const RECT room{rect.left + kCaptionAt, rect.top, rect.right - kRing, rect.bottom};
    const unsigned format = textFormat(dc, rect, look);
    // The text is measured before it is drawn, because the focus ring goes around the text and not
    // around all the room.
    RECT text = dc.MeasureText(look.text, room, format);
    if (format & DT_SINGLELINE) text = text.movedBy(0, (room.height() - text.height()) / 2);
    // A text that is too long gets cut back to the room, where DT_END_ELLIPSIS shortens it.
    text = text.intersected(room);
    dc.DrawText(look.text, text, format);
    if (!look.focusMark) return;
    look::paintFocusRing(dc, text.grownBy(kRing, 3).intersected(rect));
}

}  // namespace

void paintPushButton(DC& dc, const RECT& rect, const ButtonLook& look, bool isDefault) {
    COLORREF text = GetSysColor(look.enabled ? SysColor::buttonText : SysColor::grayText);
    // A disabled default button is drawn like any other disabled one.
    if (isDefault && look.enabled) {
        const COLORREF face = look::lifted(look::ink(), look::onInk(), look.hot, look.pressed);
        look::paintBox(dc, rect, {face, face});
        text = look::onInk();
    } else {
        unsigned state = 0;
        if (!look.enabled) state |= DFCS_INACTIVE;
        if (look.pressed) state |= DFCS_PUSHED;
        if (look.hot) state |= DFCS_HOT;
        dc.DrawButtonFrame(rect, state);
    }
    dc.SetTextColor(text);
    const RECT room = rect.grownBy(-8, -2);
    dc.DrawText(look.text, room, DT_CENTER | DT_VCENTER | textFormat(dc, room, look));
    if (look.focusMark) look::paintFocusRing(dc, rect);
}

void paintCheckBox(DC& dc, const RECT& rect, const ButtonLook& look) {
    const RECT box = boxIn(dc, rect);
    look::paintBox(dc, box, boxColors(look));
    if (look.checked) look::paintGlyph(dc, box, look::Glyph::tick, markColor(look));
    paintBoxText(dc, rect, look);
}

void paintRadioButton(DC& dc, const RECT& rect, const ButtonLook& look) {
    const RECT box = boxIn(dc, rect);
    // Corners as large as the box itself make it a circle. The dot is done the same way, 16 - 2 *
    // 5 = 6 wide.
    look::paintBox(dc, box, boxColors(look), box.size());
    if (look.checked) {
        const COLORREF dot = markColor(look);
        const RECT middle = box.grownBy(-5, -5);
        look::paintBox(dc, middle, {dot, dot}, middle.size());
    }
    paintBoxText(dc, rect, look);
}

RECT groupTitle(const DC& dc, const RECT& rect, const ButtonLook& look) {
    // An empty rectangle, so that the frame has no gap when there is no title.
    if (look.text.empty()) return {};
    const RECT text = dc.MeasureText(look.text, {}, DT_SINGLELINE);
    return RECT::at({rect.left + kGroupTitleAt, rect.top}, text.size())
        .grownBy(4, 0)
        .intersected(rect);
}

void paintGroupBox(DC& dc, const RECT& rect, const ButtonLook& look) {
    const RECT title = groupTitle(dc, rect, look);
    const RECT text = title.grownBy(-4, 0);
    // Drawn before the title's place is taken out of the clip region, where it would not appear.
    dc.DrawText(look.text, text, textFormat(dc, text, look));
    const auto saved = dc.save();
    dc.ExcludeClipRect(title);
    dc.SelectPen({GetSysColor(SysColor::buttonShadow), 1});
    dc.SelectBrush(Brush::null());
    // Starts half a line down, so that the upper edge runs through the middle of the title.
    const RECT frame{rect.left, rect.top + dc.GetTextMetrics().height / 2, rect.right, rect.bottom};
    dc.RoundRect(frame, look::cornerOf(frame));
}

}  // namespace tovan
