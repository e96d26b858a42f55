/*
 * Shows the text of an edit control, scrolls it, and writes what is typed or pasted as far as the
 * style and the limit allow. The message map leads to these methods and to those for keys, mouse
 * and focus. The layout is worked out late: relayOut() marks it as outdated, and layout() renews
 * it when it is next asked for. New text passes through write(), which checks it, replaces the
 * selection and ends in textChanged(), where the layout, the scrolling and the owner follow.
 */
#include "platform/controls/internal/edit_control.h"

#include <algorithm>
#include <utility>

#include "platform/controls/internal/edit_painter.h"
#include "platform/window/input.h"
#include "platform/window/scroll_bar.h"
#include "platform/window/text_entry.h"

namespace tovan {

namespace {

// Without CS_DBLCLKS no WM_LBUTTONDBLCLK would come and no word could be chosen. The redraw styles
// repaint the whole control at a new size, since centred or wrapped text then moves everywhere.
const ControlClass<EditControl> kEditClass({
    .className = u"EDIT",
    .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
    .cursor = Cursor(SystemCursor::ibeam),
});

// For one full notch of the wheel, which is WHEEL_DELTA.
constexpr int kWheelLines = 3;

// Digits of other scripts are not taken.
bool isDigit(char16_t c) {
    return c >= u'0' && c <= u'9';
}

}  // namespace

// Built once and shared by all edit controls. A lost capture leads to release() just as the button
// does, so a drag also ends when another window takes the mouse.
const MessageMap& EditControl::messages() const {
    static const MessageMap map(
        {
            on<WM_SIZE>(&EditControl::resized),
            on<WM_VSCROLL>(&EditControl::scroll),
            on<WM_MOUSEWHEEL>(&EditControl::turnWheel),
            on<WM_NCCREATE>(&EditControl::takeText),
            on<WM_SETTEXT>(&EditControl::setText),
            on<WM_GETTEXT>(&EditControl::getText),
            on<WM_GETTEXTLENGTH>(&EditControl::textLength),
            onMessage(WM_GETDLGCODE, &EditControl::dialogCode),
            on<WM_KEYDOWN>(&EditControl::pressKey),
            on<WM_CHAR>(&EditControl::type),
            on<WM_LBUTTONDOWN>(&EditControl::press),
            on<WM_LBUTTONDBLCLK>(&EditControl::chooseWord),
            on<WM_MOUSEMOVE>(&EditControl::followMouse),
            on<WM_LBUTTONUP>(&EditControl::release),
            on<WM_CAPTURECHANGED>(&EditControl::release),
            on<WM_MBUTTONDOWN>(&EditControl::pasteSelection),
            on<WM_CONTEXTMENU>(&EditControl::openMenu),
            on<WM_SETFOCUS>(&EditControl::focusCame),
            on<WM_KILLFOCUS>(&EditControl::focusLeft),
            on<WM_TIMER>(&EditControl::tick),
            on<EM_GETSEL>(&EditControl::selection),
            on<EM_SETSEL>(&EditControl::select),
            on<EM_SCROLLCARET>(&EditControl::showCaret),
            on<EM_LIMITTEXT>(&EditControl::limit),
            on<EM_UNDO>(&EditControl::undo),
            on<EM_SETREADONLY>(&EditControl::setReadOnly),
            onRequest(EM_SETCUEBANNER, &EditControl::setCue),
        },
        commonMessages());
    return map;
}

void EditControl::paint(DC& dc) {
    const bool open = enabled() && !readOnly();
    // Owners are asked for colours as for a static text when nothing can be typed here.
    paintGround(dc, client(), open ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
    // The caret may stand behind the last character.
    dc.IntersectClipRect(textArea().grownBy(1, 0));
    // The cue and the clipping are given in client coordinates, so both must come before the
    // origin moves to the text's corner.
    if (edited_.text().empty()) paintCue(dc, textArea(), cue_);
    dc.OffsetOrigin(textOrigin());
    paintText(dc, layout(), focused() ? edited_.selection() : TextRange());
    // In a text that is only read, it would promise that something can be typed.
    if (caretShown_ && !readOnly()) dc.FillRect(caretAt(layout(), edited_.caret()), dc.textColor());
}

// Layout and scrolling

const EditLayout& EditControl::layout() {
    // The flag is set and its old value tested in one go: the first call after relayOut()
    // measures, later ones return at once.
    if (std::exchange(laidOut_, true)) return layout_;
    const bool wraps = hasSeveralLines() && !has(ES_AUTOHSCROLL);
    const auto alignment = has(ES_CENTER)  ? EditLayout::center
                           : has(ES_RIGHT) ? EditLayout::right
                                           : EditLayout::left;
    layout_.update(edited_.text(), font(), textArea().width(), wraps, alignment);
    return layout_;
}

RECT EditControl::textArea() const {
    // Together with the border's line.
    constexpr SIZE kPadding{12, 8};
    // For example, a framed control 26 high gives up 12 - 1 = 11 at the sides, one 25 high only 5
    // - 1 = 4. The 1 is the border, which lies outside the client area.
    constexpr LONG kNarrow = 5;
    const RECT area = client();
    const bool framed = has(WS_BORDER) || GetWindowExStyle(window()) & WS_EX_CLIENTEDGE;
    if (!framed) return area;
    // An editor in a row of a list has less room.
    constexpr LONG kUsualHeight = 26;
    const LONG across = area.height() < kUsualHeight ? kNarrow : kPadding.cx;
    return area.grownBy(1 - across, hasSeveralLines() ? 1 - kPadding.cy : 0);
}

POINT EditControl::textOrigin() {
    const RECT area = textArea();
    // A single line stands in the middle: in an area 26 high, a line of 16 begins at 5. Several
    // lines begin at the top.
    const LONG above = hasSeveralLines() ? 0 : (area.height() - layout().lineHeight()) / 2;
    return area.origin() + POINT{-scrolled_.x, above - scrolled_.y};
}

void EditControl::relayOut() {
    // Must come first, as scrollTo() asks for the layout and would otherwise clamp to the old
    // text's size.
    laidOut_ = false;
    // Most texts stand at their beginning and need no layout until they are painted.
    if (scrolled_ != POINT() || has(WS_VSCROLL)) scrollTo(scrolled_);
}

Answer EditControl::resized() {
    relayOut();
    return passOn();
}

void EditControl::scrollTo(POINT pos) {
    const SIZE room = textArea().size();
    const int line = layout().lineOf(edited_.caret());
    // Only the caret's line is measured, so how far the text can go sideways depends on where the
    // caret is. The 1 more leaves room for the caret behind the last character.
    const LONG width = layout().rectOf(line, layout().line(line)).right + 1;
    const LONG height = layout().lineCount() * layout().lineHeight();
    // The inner max keeps the upper bound from falling below 0 when the text is smaller than the
    // room; std::clamp needs its bounds in order.
    pos = {std::clamp(pos.x, 0, std::max(width - room.cx, 0)),
           hasSeveralLines() ? std::clamp(pos.y, 0, std::max(height - room.cy, 0)) : 0};
    if (has(WS_VSCROLL)) {
        // A scroll range includes its last position, hence the 1 less. The bar can then go as far
        // as height - page, the same end as above.
        SetScrollInfo(window(), {.max = height - 1, .page = room.cy, .pos = pos.y});
    }
    if (std::exchange(scrolled_, pos) != pos) redraw();
}

void EditControl::showCaret() {
    const SIZE room = textArea().size();
    const RECT caret = caretAt(layout(), edited_.caret());
    // Moves no further than needed. With a room of 100 and a caret from 130 to 131, position 0
    // becomes 31; a caret at 20 then brings it back to 20. The outer min lets the beginning win
    // where the room is too small for both ends.
    const auto follow = [](LONG pos, LONG begin, LONG end, LONG room) {
        return std::min(std::max(pos, end - room), begin);
    };
    scrollTo({follow(scrolled_.x, caret.left, caret.right, room.cx),
              follow(scrolled_.y, caret.top, caret.bottom, room.cy)});
}

void EditControl::scroll(int code, int, HWND) {
    const int wanted = GetScrollInfo(window()).wantedPos(code, layout().lineHeight());
    scrollTo({scrolled_.x, wanted});
}

Answer EditControl::turnWheel(int turned, POINT) {
    if (!hasSeveralLines()) return passOn();
    const LONG before = scrolled_.y;
    scrollTo({scrolled_.x, before - turned * kWheelLines * layout().lineHeight() / WHEEL_DELTA});
    // At its end the text leaves the wheel to what is around it.
    return scrolled_.y == before ? passOn() : Answer(0);
}

// The text

Answer EditControl::takeText(const CREATESTRUCT& create) {
    // The first text goes in without EN_CHANGE, unlike a later WM_SETTEXT.
    edited_.reset(create.text);
    return passOn();
}

LRESULT EditControl::setText(std::u16string_view text) {
    edited_.reset(text);
    isInDecimals_ = false;
    // Back to the beginning before relayOut(), which then needs no layout unless there is a scroll
    // bar.
    scrolled_ = {};
    relayOut();
    redraw();
    // As in Windows, several lines do not report a text that was set by a message.
    if (!hasSeveralLines()) command(EN_CHANGE);
    TextEntry::noteChange();
    return true;
}

LRESULT EditControl::getText(std::u16string& text) const {
    text = edited_.text();
    return textLength();
}

void EditControl::write(std::u16string_view text, bool single) {
    // The order matters: refusesAsNumber() remembers a decimal sign, and a text that is only read
    // must not get that far.
    if (readOnly() || (has(ES_NUMBER) && refusesAsNumber(text))) return MessageBeep();
    const std::u16string_view allowed = withinLimit(text);
    if (allowed.size() < text.size()) MessageBeep();
    // Nothing fits, so the selection stays. An empty text, in contrast, goes on and deletes the
    // selection.
    if (allowed.empty() && !text.empty()) return;
    edited_.replaceSelection(allowed, single);
    textChanged();
}

bool EditControl::refusesAsNumber(std::u16string_view text) {
    // Typing "1.5" leaves 1: the sign is refused and remembered, then the 5 is refused too, until
    // the caret is moved, something is deleted or a new text is set. A pasted "1.5" is refused as
    // a whole and leaves no mark.
    isInDecimals_ = isInDecimals_ || text == u"." || text == u",";
    return isInDecimals_ || !std::ranges::all_of(text, isDigit);
}

std::u16string_view EditControl::withinLimit(std::u16string_view text) const {
    // The selection is about to go, so its length does not count. With a limit of 10, 9 characters
    // and 3 of them selected, there is room for 4.
    const std::size_t kept = edited_.text().size() - edited_.selection().length();
    if (limit_ == 0 || kept + text.size() <= limit_) return text;
    // A text that was set may already be longer than the limit; the min keeps the unsigned
    // difference from wrapping around.
    const std::size_t room = limit_ - std::min(kept, limit_);
    // Never half a character.
    return text.substr(0, previousCharacter(text, room + 1));
}

void EditControl::textChanged() {
    // The caret can only be found in the new layout, and its place on the screen only after
    // scrolling. The owner hears last, when text and caret agree.
    relayOut();
    showCaret();
    restartCaret();
    redraw();
    command(EN_CHANGE);
    TextEntry::noteChange();
}

}  // namespace tovan
