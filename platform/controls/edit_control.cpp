/*
 * Runs an edit field: edited_ holds text and selection, layout_ the text broken into lines, and
 * scrolled_ the part that shows. Typing, pasting and deleting end in write or deleteTo and then in
 * textChanged, which lays out anew, follows the caret, redraws and tells the parent; caret keys
 * and the mouse end in moveTo. The layout is rebuilt on demand, once relayOut has cleared
 * laidOut_, so a change of text or size has to go through relayOut before the layout is used.
 * Places are counted in UTF-16 units, and textOrigin turns layout coordinates into client ones.
 */
#include "platform/controls/edit_control.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/controls/edit_painter.h"
#include "platform/window/desktop.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"
#include "platform/window/scroll_bar.h"

namespace tovan {

namespace {

// Without CS_DBLCLKS no double click would arrive for chooseWord. The redraw styles repaint the
// whole field on a new size, as centred and right-aligned text moves with it.
const ControlClass<EditControl> kClass({
    .className = u"EDIT",
    .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
    .cursor = Cursor(SystemCursor::ibeam),
});

/// Timers of the control; others may have some at the same window.
constexpr WPARAM kBlink = 0xED170001;
// Runs while the button is held, since a mouse that rests outside the field sends no moves.
constexpr WPARAM kScroll = 0xED170002;
constexpr DWORD kScrollPeriod = 50;

// Windows counts one notch of the wheel as 120; finer wheels send less at a time.
constexpr int kWheelNotch = 120;
constexpr int kWheelLines = 3;

bool isDown(int key) {
    // The high bit means pressed and makes the value negative; the low bit only tells a toggle.
    return GetKeyState(key) < 0;
}

bool isDigit(char16_t c) {
    return c >= u'0' && c <= u'9';
}

/// The same text with each of its line ends replaced, however it was written.
std::u16string withLineEnds(std::u16string_view text, std::u16string_view lineEnd) {
    std::u16string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A pair counts as one line end, so its second unit is skipped below. With a space as the
        // line end, "a\r\nb\nc" becomes "a b c".
        const bool isPair = text.substr(i, 2) == u"\r\n";
        if (text[i] == u'\r' || text[i] == u'\n') {
            result += lineEnd;
            i += isPair;
        } else {
            result += text[i];
        }
    }
    return result;
}

}  // namespace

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
            on<WM_KEYDOWN>(&EditControl::keyDown),
            on<WM_CHAR>(&EditControl::character),
            on<WM_LBUTTONDOWN>(&EditControl::press),
            on<WM_LBUTTONDBLCLK>(&EditControl::chooseWord),
            on<WM_MOUSEMOVE>(&EditControl::drag),
            on<WM_LBUTTONUP>(&EditControl::letGo),
            on<WM_CAPTURECHANGED>(&EditControl::letGo),
            on<WM_SETFOCUS>(&EditControl::focusCame),
            on<WM_KILLFOCUS>(&EditControl::focusLeft),
            on<WM_TIMER>(&EditControl::tick),
            on<EM_GETSEL>(&EditControl::selection),
            on<EM_SETSEL>(&EditControl::select),
            on<EM_SCROLLCARET>(&EditControl::showCaret),
            on<EM_LIMITTEXT>(&EditControl::limit),
            on<EM_UNDO>(&EditControl::undo),
            on<EM_SETREADONLY>(&EditControl::setReadOnly),
        },
        commonMessages());
    return map;
}

void EditControl::paint(DC& dc) {
    // A disabled or read-only field asks for its colours as a static does, so the parent can give
    // it another ground.
    const bool open = enabled() && !readOnly();
    paintGround(dc, client(), open ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
    // The caret may stand behind the last character.
    dc.IntersectClipRect(textArea().grownBy(1, 0));
    // The clip above is in client coordinates and has to be set before this shift; text and caret
    // below are in layout coordinates.
    dc.OffsetOrigin(textOrigin());
    paintText(dc, layout(), focused() ? edited_.selection() : TextRange());
    if (caretShown_) dc.FillRect(caretAt(layout(), edited_.caret()), dc.textColor());
}

// Layout and scrolling

const EditLayout& EditControl::layout() {
    // Marks the layout as current and returns the old one if it was so already, so repeated calls
    // cost little.
    if (std::exchange(laidOut_, true)) return layout_;
    const bool wraps = hasSeveralLines() && !has(ES_AUTOHSCROLL);
    const auto alignment = has(ES_CENTER)  ? EditLayout::center
                           : has(ES_RIGHT) ? EditLayout::right
                                           : EditLayout::left;
    layout_.update(edited_.text(), font(), textArea().width(), wraps, alignment);
    return layout_;
}

RECT EditControl::textArea() const {
    constexpr LONG kAcross = 8;
    constexpr LONG kDown = 6;
    const RECT area = client();
    const bool framed = has(WS_BORDER) || GetWindowExStyle(window()) & WS_EX_CLIENTEDGE;
    if (!framed) return area;
    // An editor in a row of a list has less room.
    constexpr LONG kUsualHeight = 26;
    // Negative amounts shrink the area: a framed field gives up 8 across, or 4 if it is lower than
    // 26. Only several lines need room above and below.
    return area.grownBy(area.height() < kUsualHeight ? -kAcross / 2 : -kAcross,
                        hasSeveralLines() ? -kDown : 0);
}

POINT EditControl::textOrigin() {
    const RECT area = textArea();
    // A single line is centred: an area 22 high with lines of 16 leaves 3 above. Several lines
    // begin at the top.
    const LONG above = hasSeveralLines() ? 0 : (area.height() - layout().lineHeight()) / 2;
    return area.origin() + POINT{-scrolled_.x, above - scrolled_.y};
}

void EditControl::relayOut() {
    laidOut_ = false;
    // The position stays, but goes through the limits again, as the text may have become shorter,
    // and the scroll bar learns the new height.
    scrollTo(scrolled_);
}

Answer EditControl::resized() {
    relayOut();
    return passOn();
}

void EditControl::scrollTo(POINT pos) {
    const SIZE room = textArea().size();
    const int line = layout().lineOf(edited_.caret());
    // Only the caret's line limits sideways scrolling; one more pixel leaves room for the caret
    // behind its last character.
    const LONG width = layout().rectOf(line, layout().line(line)).right + 1;
    const LONG height = layout().lineCount() * layout().lineHeight();
    // Ten lines of 16 in a room of 100 can scroll from 0 to 60. The inner max keeps the upper
    // limit from falling below 0 when the text is smaller than its room, which std::clamp does not
    // allow.
    pos = {std::clamp(pos.x, 0, std::max(width - room.cx, 0)),
           hasSeveralLines() ? std::clamp(pos.y, 0, std::max(height - room.cy, 0)) : 0};
    if (has(WS_VSCROLL)) {
        // The range of a scroll bar includes its last value, hence one less than the height.
        SetScrollInfo(window(), {.max = height - 1, .page = room.cy, .pos = pos.y});
    }
    if (std::exchange(scrolled_, pos) != pos) redraw();
}

void EditControl::showCaret() {
    const SIZE room = textArea().size();
    const RECT caret = caretAt(layout(), edited_.caret());
    const auto follow = [](LONG pos, LONG begin, LONG end, LONG room) {
        // Moves no further than needed. With a room of 100 and a caret at 150 to 151, position 0
        // becomes 51 and position 200 becomes 150. If the caret is larger than the room, its
        // beginning wins.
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
    // Multiplied before dividing, so part of a notch counts too: with lines of 16, a turn of 120
    // scrolls by 48 and one of 30 by 12. Turning forward is positive and moves towards the top.
    scrollTo({scrolled_.x, before - turned * kWheelLines * layout().lineHeight() / kWheelNotch});
    // At its end the text leaves the wheel to what is around it.
    return scrolled_.y == before ? passOn() : Answer(0);
}

// The text

Answer EditControl::takeText(const CREATESTRUCT& create) {
    edited_.reset(create.text);
    // The usual handling must still follow, as a zero answer to WM_NCCREATE would stop the
    // window's creation.
    return passOn();
}

LRESULT EditControl::setText(std::u16string_view text) {
    // Neither the limit nor ES_NUMBER is applied here; they bind what the user writes.
    edited_.reset(text);
    scrolled_ = {};
    relayOut();
    redraw();
    // With several lines, text set by message is not reported. The user's changes are reported for
    // both kinds, by textChanged.
    if (!hasSeveralLines()) command(EN_CHANGE);
    return true;
}

LRESULT EditControl::getText(std::u16string& text) const {
    text = edited_.text();
    return textLength();
}

void EditControl::write(std::u16string_view text, bool single) {
    // One wrong character refuses the whole text: pasting "12a" into a number field writes
    // nothing.
    const bool fits = !has(ES_NUMBER) || std::ranges::all_of(text, isDigit);
    if (readOnly() || !fits) return MessageBeep();
    const std::u16string_view allowed = withinLimit(text);
    if (allowed.size() < text.size()) MessageBeep();
    // When nothing fits, the selection stays as it is instead of being replaced by nothing.
    if (allowed.empty() && !text.empty()) return;
    edited_.replaceSelection(allowed, single);
    textChanged();
}

std::u16string_view EditControl::withinLimit(std::u16string_view text) const {
    // The selection will be replaced, so it does not count: with limit 10, ten units and three of
    // them selected, kept is 7 and room is 3.
    const std::size_t kept = edited_.text().size() - edited_.selection().length();
    if (limit_ == 0 || kept + text.size() <= limit_) return text;
    // Text set by message may exceed the limit; the min then gives a room of 0 instead of an
    // underflow.
    const std::size_t room = limit_ - std::min(kept, limit_);
    // Never half a character.
    return text.substr(0, previousCharacter(text, room + 1));
}

void EditControl::textChanged() {
    relayOut();
    showCaret();
    restartCaret();
    redraw();
    // Told last, so that the parent finds text, layout and caret in agreement when it asks back.
    command(EN_CHANGE);
}

// Keyboard

LRESULT EditControl::dialogCode(const MSG& question) const {
    const LRESULT usual = DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASSETSEL;
    // The parameter is null when the dialog asks in general and not about a certain key.
    const auto* key = reinterpret_cast<const MSG*>(question.lparam);
    if (!key || key->message != WM_KEYDOWN || key->wparam != VK_RETURN) return usual;
    // Otherwise Enter is left to the dialog and its default button.
    const bool breaksLine = has(ES_WANTRETURN) || (hasSeveralLines() && isDown(VK_CONTROL));
    return breaksLine ? usual | DLGC_WANTALLKEYS : usual;
}

Answer EditControl::keyDown(int key, LPARAM) {
    struct Command {
        int key;
        int with;
        void (EditControl::*run)();
    };
    // The first match counts, so Shift+Delete has to stand before plain Delete. A 0 asks for no
    // other key but does not forbid one: Ctrl+Delete reaches deleteForward, which looks at Ctrl
    // itself.
    static constexpr Command kCommands[] = {
        {VK_DELETE, VK_SHIFT, &EditControl::cut},   {VK_DELETE, 0, &EditControl::deleteForward},
        {VK_INSERT, VK_SHIFT, &EditControl::paste}, {VK_INSERT, VK_CONTROL, &EditControl::copy},
        {'A', VK_CONTROL, &EditControl::selectAll}, {'C', VK_CONTROL, &EditControl::copy},
        {'V', VK_CONTROL, &EditControl::paste},     {'X', VK_CONTROL, &EditControl::cut},
        {'Y', VK_CONTROL, &EditControl::redo},      {'Z', VK_CONTROL, &EditControl::undo},
    };
    const bool upOrDown = key == VK_UP || key == VK_DOWN;
    if (upOrDown && !hasSeveralLines()) return passOn();

    const TextRange selected = edited_.selection();
    // One line less than fits, so a line of the old page stays in view, but at least 1 in a low
    // field: 100 / 16 - 1 gives 5.
    const int page = std::max(textArea().height() / layout().lineHeight() - 1, 1);
    if (const auto place = caretKeys_.target(key, isDown(VK_CONTROL), edited_.text(), layout(),
                                             edited_.caret(), page)) {
        if (isDown(VK_SHIFT)) {
            moveTo(edited_.anchor(), *place);
        } else if (!selected.empty() && (key == VK_LEFT || key == VK_RIGHT)) {
            // Without Shift, Left and Right only drop the selection, at the edge on their side:
            // from 3 to 7, Left goes to 3 and Right to 7.
            const std::size_t end = key == VK_LEFT ? selected.begin : selected.end;
            moveTo(end, end);
        } else {
            moveTo(*place, *place);
        }
        return 0;
    }
    const auto command = std::ranges::find_if(kCommands, [&](const Command& known) {
        return known.key == key && (known.with == 0 || isDown(known.with));
    });
    if (command == std::end(kCommands)) return passOn();
    (this->*command->run)();
    return 0;
}

void EditControl::character(char16_t unit) {
    constexpr char16_t kFirstPrinted = u' ';
    constexpr char16_t kDelete = 0x7F;
    const bool isHigh = (unit & 0xFC00) == 0xD800;
    // Characters beyond 16 bits come as two messages, such as D83D and then DE00. The first half
    // waits here; whatever comes next takes it out, so a half left alone is dropped.
    const char16_t high = std::exchange(highSurrogate_, isHigh ? unit : u'\0');
    if (isHigh) return;
    const bool isLow = (unit & 0xFC00) == 0xDC00;
    if (isLow) {
        if (high) write(std::u16string{high, unit}, true);
    } else if (unit == VK_BACK) {
        deleteBack();
    } else if (unit == u'\r' && hasSeveralLines()) {
        write(u"\r\n");
    } else if (unit == u'\t' && hasSeveralLines()) {
        write(u"\t");
    } else if (unit >= kFirstPrinted && unit != kDelete) {
        // Control characters write nothing: Ctrl+C also arrives here as 0x03, after keyDown has
        // done the copying. Enter and Tab in a single line are left out the same way.
        write({&unit, 1}, true);
    }
}

void EditControl::deleteTo(std::size_t place) {
    if (readOnly()) return MessageBeep();
    const bool single = edited_.selection().empty();
    // The place matters only without a selection; otherwise the selection is what goes.
    if (single) edited_.select(edited_.caret(), place);
    // Backspace at the very start ends here, without a report to the parent.
    if (edited_.selection().empty()) return;
    edited_.replaceSelection({}, single);
    textChanged();
}

void EditControl::deleteBack() {
    const auto step = isDown(VK_CONTROL) ? previousWord : previousCharacter;
    deleteTo(step(edited_.text(), edited_.caret()));
}

void EditControl::deleteForward() {
    const auto step = isDown(VK_CONTROL) ? nextWord : nextCharacter;
    deleteTo(step(edited_.text(), edited_.caret()));
}

void EditControl::selectAll() {
    moveTo(0, edited_.text().size());
}

void EditControl::copy() {
    if (!edited_.selection().empty()) desktop().setClipboardText(edited_.selectedText());
}

void EditControl::cut() {
    copy();
    // The caret is merely a filler, as deleteTo ignores the place when something is selected. In a
    // read-only field the text is still copied, and deleteTo then beeps.
    if (!edited_.selection().empty()) deleteTo(edited_.caret());
}

void EditControl::paste() {
    std::u16string text = desktop().clipboardText();
    // Blanks around a copied number would make write refuse all of it.
    if (has(ES_NUMBER)) text = trim(text);
    if (!text.empty()) write(withLineEnds(text, hasSeveralLines() ? u"\r\n" : u" "));
}

void EditControl::undo() {
    if (!readOnly() && edited_.undo()) textChanged();
}

void EditControl::redo() {
    if (!readOnly() && edited_.redo()) textChanged();
}

// Mouse and focus

void EditControl::press(unsigned keys, POINT mouse) {
    SetFocus(window());
    const std::size_t place = layout().placeAt(mouse - textOrigin());
    const std::size_t anchor = keys & MK_SHIFT ? edited_.anchor() : place;
    // An empty range makes the drag go by characters; chooseWord puts a word here afterwards, and
    // it goes by words.
    dragged_ = {anchor, anchor};
    moveTo(anchor, place);
    dragging_ = true;
    // Keeps moves and the button's release coming here when the mouse is outside the window.
    SetCapture(window());
    SetTimer(window(), kScroll, kScrollPeriod);
}

void EditControl::chooseWord(unsigned keys, POINT mouse) {
    press(keys, mouse);
    dragged_ = wordAt(edited_.text(), edited_.caret());
    moveTo(dragged_.begin, dragged_.end);
}

Answer EditControl::drag(unsigned, POINT mouse) {
    if (dragging_) selectTo(mouse);
    return passOn();
}

void EditControl::selectTo(POINT mouse) {
    const std::size_t place = layout().placeAt(mouse - textOrigin());
    const bool byWord = !dragged_.empty();
    const TextRange reached = byWord ? wordAt(edited_.text(), place) : TextRange{place, place};
    // What was first pressed stays selected on either side. With the word 4 to 9 chosen, dragging
    // into a word 0 to 3 selects from 9 back to 0, and into one from 10 to 15 selects from 4 to
    // 15.
    if (place < dragged_.begin) {
        moveTo(dragged_.end, reached.begin);
    } else {
        moveTo(dragged_.begin, std::max(reached.end, dragged_.end));
    }
}

void EditControl::letGo() {
    // The flag is cleared first, because ReleaseCapture sends WM_CAPTURECHANGED, which leads here
    // again and then has nothing to do.
    if (!std::exchange(dragging_, false)) return;
    KillTimer(window(), kScroll);
    ReleaseCapture();
}

Answer EditControl::focusCame() {
    restartCaret();
    command(EN_SETFOCUS);
    return passOn();
}

Answer EditControl::focusLeft() {
    KillTimer(window(), kBlink);
    caretShown_ = false;
    desktop().setCaret({});
    command(EN_KILLFOCUS);
    return passOn();
}

Answer EditControl::tick(WPARAM timer) {
    if (timer == kBlink) {
        caretShown_ = !caretShown_;
        const RECT caret = caretPlace();
        InvalidateRect(window(), &caret);
    } else if (timer == kScroll) {
        // Asks for the mouse's present place; moveTo scrolls to the caret, so the selection can
        // run on while the mouse rests outside.
        selectTo(ScreenToClient(window(), GetCursorPos()));
    } else {
        return passOn();
    }
    return 0;
}

// Selection and caret

LRESULT EditControl::selection(WPARAM begin, LPARAM end) const {
    const TextRange selected = edited_.selection();
    if (begin) *reinterpret_cast<DWORD*>(begin) = static_cast<DWORD>(selected.begin);
    if (end) *reinterpret_cast<DWORD*>(end) = static_cast<DWORD>(selected.end);
    // Each half holds 16 bits, so place 70000 comes back as 4464 here; the addresses receive it
    // whole.
    return MAKELONG(static_cast<WORD>(selected.begin), static_cast<WORD>(selected.end));
}

void EditControl::select(WPARAM from, LPARAM to) {
    // Narrowed to 32 signed bits, so that -1 is known whether or not it was widened with its sign.
    const auto begin = static_cast<std::int32_t>(from);
    const auto end = static_cast<std::int32_t>(to);
    const std::size_t all = edited_.text().size();
    const std::size_t caret = end < 0 ? all : static_cast<std::size_t>(end);
    edited_.select(begin < 0 ? edited_.caret() : static_cast<std::size_t>(begin),
                   begin < 0 ? edited_.caret() : caret);
    // Does not scroll, unlike moveTo; the sender asks for that with EM_SCROLLCARET.
    redraw();
}

void EditControl::moveTo(std::size_t anchor, std::size_t caret) {
    edited_.select(anchor, caret);
    showCaret();
    restartCaret();
    redraw();
}

void EditControl::restartCaret() {
    if (!focused()) return;
    caretShown_ = true;
    // Setting a timer that runs starts its period anew, so the caret stays visible while the user
    // types or moves it.
    SetTimer(window(), kBlink, GetCaretBlinkTime());
    // The desktop is told the place in screen coordinates.
    desktop().setCaret(MapWindowRect(window(), {}, caretPlace()));
}

RECT EditControl::caretPlace() {
    return caretAt(layout(), edited_.caret()).movedBy(textOrigin());
}

LRESULT EditControl::setReadOnly(bool readOnly) {
    ModifyStyle(window(), ES_READONLY, readOnly ? ES_READONLY : 0);
    return true;
}

}  // namespace tovan
