/*
 * Draws the toolbar from the places that the layout computes. The ground comes first, then each
 * button from back to front: face, arrow, image and text, focus ring. hot_ and pressed_ choose the
 * look of a face, while a disabled button shows by its text color and its image. The colors are
 * asked for once and held in the DC, so each step has to leave them as it found them.
 */
#include "platform/controls/internal/toolbar_control.h"
#include "platform/controls/look.h"

namespace tovan {

bool ToolbarControl::erase(DC& dc) {
    paintGround(dc, client(), WM_CTLCOLORBTN);
    return true;
}

void ToolbarControl::paint(DC& dc) {
    askColors(dc, WM_CTLCOLORBTN);
    const std::vector<RECT> places = this->places();
    for (int index = 0; index < count(); ++index)
        paintButton(dc, index, places[static_cast<std::size_t>(index)]);
}

void ToolbarControl::paintButton(DC& dc, int index, const RECT& rect) {
    const TBBUTTON& button = *find(index);
    // This leaves out hidden buttons, whose places have no width.
    if (rect.empty()) return;
    if (button.style & TBSTYLE_SEP) {
        const LONG middle = (rect.left + rect.right) / 2;
        const Pen before = dc.SelectPen({mixed(dc.bkColor(), dc.textColor(), 0.2)});
        dc.Line({middle, rect.top + 6}, {middle, rect.bottom - 6});
        dc.SelectPen(before);
        return;
    }
    const bool hot = index == hot_;
    // A held button looks pressed only while it is also the hot one; TBSTATE_PRESSED keeps it down
    // regardless of the mouse.
    const bool held = index == pressed_ && hot;
    paintFace(dc, rect.grownBy(-1, -1), hot, held || button.state & TBSTATE_PRESSED,
              button.state & TBSTATE_CHECKED);

    // Kept for the buttons that follow, which would turn gray too. The face is already painted by
    // now, as it mixes its colors from the normal text color.
    const COLORREF text = dc.textColor();
    if (!canPress(index)) dc.SetTextColor(GetSysColor(SysColor::grayText));
    RECT room = rect;
    if (opens(button)) {
        // The face spans the whole button, but image and text are centered in what the arrow
        // leaves over.
        room.right -= kArrowWidth;
        look::paintGlyph(dc, {room.right - 2, rect.top, rect.right - 2, rect.bottom},
                         look::Glyph::chevronDown, dc.textColor());
    }
    paintContent(dc, button, room, hot);
    dc.SetTextColor(text);
    if (hot && showsFocus()) look::paintFocusRing(dc, rect);
}

void ToolbarControl::paintFace(DC& dc, const RECT& rect, bool hot, bool down, bool checked) {
    const bool flat = has(TBSTYLE_FLAT);
    const bool standard = colorScheme() == ColorScheme::standard;
    const COLORREF ground = flat ? dc.bkColor() : GetSysColor(SysColor::buttonHighlight);
    const COLORREF text = dc.textColor();
    // A flat button at rest has no face, and the ground painted by erase stays visible.
    if (flat && !hot && !down && !checked) return;
    // A checked button under the mouse is drawn as if down, so that it still answers to the mouse
    // although it is lifted already.
    const COLORREF face = look::lifted(ground, text, hot || checked, down || (hot && checked));
    // What stays down shows it by a line too, so that it differs from what the mouse is over.
    const bool lined = checked || !flat || !standard;
    // Outside the standard scheme a checked button gets a line in the full text color, others one
    // of half strength.
    const double strength = standard ? 0.25 : checked ? 1 : 0.5;
    look::paintBox(dc, rect, {face, lined ? mixed(ground, text, strength) : face});
}

void ToolbarControl::paintContent(DC& dc, const TBBUTTON& button, RECT room, bool hot) {
    const SIZE image = button.image >= 0 ? imageSize() : SIZE();
    const bool texted = showsText(button);
    const unsigned format =
        DT_SINGLELINE | DT_END_ELLIPSIS | (showsMnemonics() ? 0u : DT_HIDEPREFIX);
    const SIZE text = texted ? dc.MeasureText(button.text, {}, DT_SINGLELINE).size() : SIZE();
    // The text takes the bottom first and the image is centered above it. In a room from 0 to 50 a
    // text 16 high stands from 30 to 46, and an image 24 high then starts at (0 + 30 - 24) / 2 =
    // 3.
    if (texted && !has(TBSTYLE_LIST)) {
        const RECT line{room.left + 2, room.bottom - text.cy - 4, room.right - 2, room.bottom - 4};
        dc.DrawText(button.text, line, format | DT_CENTER);
        room.bottom = line.top;
    }
    const bool beside = texted && has(TBSTYLE_LIST);
    const LONG gap = beside && image.cx > 0 ? kTextGap : 0;
    const LONG width = image.cx + gap + (beside ? text.cx : 0);
    // Image and text are centered as one block. If it is too wide, it starts 2 pixels from the
    // left and the text ends in an ellipsis.
    const LONG left = std::max(room.left + 2, (room.left + room.right - width) / 2);
    paintImage(dc, button, {left, (room.top + room.bottom - image.cy) / 2}, hot);
    if (beside)
        dc.DrawText(button.text, {left + image.cx + gap, room.top, room.right - 2, room.bottom},
                    format | DT_VCENTER);
}

void ToolbarControl::paintImage(DC& dc, const TBBUTTON& button, POINT at, bool hot) {
    constexpr BYTE kFaded = 90;
    const auto list = [this](ToolImages which) -> const ImageList& {
        return images_[static_cast<std::size_t>(which)];
    };
    const bool enabled = button.state & TBSTATE_ENABLED && this->enabled();
    const ImageList& special = list(enabled ? ToolImages::hot : ToolImages::disabled);
    // Disabled goes before hot, as the special list is chosen by enabled alone. Without such a
    // list the normal image serves, faded when disabled.
    if ((hot || !enabled) && special) {
        special.Draw(dc, button.image, at);
    } else {
        list(ToolImages::normal).Draw(dc, button.image, at, enabled ? 255 : kFaded);
    }
}

}  // namespace tovan
