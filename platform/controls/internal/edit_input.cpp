/*
 * Turns keys, mouse, focus, timers and selection messages into changes of the edited text and its
 * selection. Caret moves by key or mouse end in moveTo(), which scrolls to the caret and shows it.
 * Typed and pasted text goes to write() and deletions to deleteTo(), and what they change is
 * followed up in textChanged(). A drag lasts from press() to release(): meanwhile dragged_ holds
 * what it began with, and a timer repeats selectTo() even if the mouse rests.
 */
#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/controls/internal/edit_control.h"
#include "platform/controls/internal/edit_painter.h"
#include "platform/menus/menu.h"
#include "platform/resources/standard_texts.h"
#include "platform/window/desktop.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

/// What the user does in an edit control.
namespace tovan {

namespace {

/// Timers of the control; others may have some at the same window.
constexpr WPARAM kBlink = 0xED170001;
constexpr WPARAM kScroll = 0xED170002;
// In milliseconds, so a drag beyond the edge scrolls up to 20 times a second.
constexpr DWORD kScrollPeriod = 50;

/// The same text with each of its line ends replaced, however it was written.
std::u16string withLineEnds(std::u16string_view text, std::u16string_view lineEnd) {
    std::u16string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A pair counts as one line end and its second half is skipped: with a blank as the line
        // end, "a\r\nb\nc" becomes "a b c".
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

// Keyboard

LRESULT EditControl::dialogCode(const MSG& question) const {
    const LRESULT usual = DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASSETSEL;
    // A dialog passes the message it is about to handle, or null when it asks in general.
    const auto* key = reinterpret_cast<const MSG*>(question.lparam);
    if (!key || key->message != WM_KEYDOWN || key->wparam != VK_RETURN) return usual;
    // Only Return is ever claimed, and only where it breaks a line. Otherwise the dialog keeps it
    // for its default button, and Tab and Escape stay with the dialog too.
    const bool breaksLine = has(ES_WANTRETURN) || (hasSeveralLines() && isKeyDown(VK_CONTROL));
    return breaksLine ? usual | DLGC_WANTALLKEYS : usual;
}

Answer EditControl::pressKey(int key, LPARAM) {
    return moveByKey(key) || runCommand(key) ? Answer(0) : passOn();
}

bool EditControl::moveByKey(int key) {
    const bool upOrDown = key == VK_UP || key == VK_DOWN;
    // One line has nothing above or below, so these keys are passed on.
    if (upOrDown && !hasSeveralLines()) return false;
    // A page is one line less than can be seen, so that one stays in view: 100 high with lines of
    // 16 gives 6 - 1 = 5. Very low controls still move by 1.
    const int page = std::max(textArea().height() / layout().lineHeight() - 1, 1);
    const auto place = caretKeys_.target(key, isKeyDown(VK_CONTROL), edited_.text(), layout(),
                                         edited_.caret(), page);
    if (!place) return false;
    const TextRange selected = edited_.selection();
    if (isKeyDown(VK_SHIFT)) {
        moveTo(edited_.anchor(), *place);
    } else if (!selected.empty() && (key == VK_LEFT || key == VK_RIGHT)) {
        // Left and Right only give up the selection and go to its edge. With 2 to 5 selected, Left
        // leads to 2, wherever the caret was.
        const std::size_t end = key == VK_LEFT ? selected.begin : selected.end;
        moveTo(end, end);
    } else {
        moveTo(*place, *place);
    }
    return true;
}

bool EditControl::runCommand(int key) {
    struct Command {
        int key;
        int with;
        void (EditControl::*run)();
    };
    // The first match wins, and an entry with 0 matches whatever else is held down. Cut must
    // therefore stand before deleteForward, or Shift+Delete would never reach it. Ctrl+Delete also
    // ends at deleteForward, which then takes a whole word.
    static constexpr Command kCommands[] = {
        {VK_DELETE, VK_SHIFT, &EditControl::cut},   {VK_DELETE, 0, &EditControl::deleteForward},
        {VK_INSERT, VK_SHIFT, &EditControl::paste}, {VK_INSERT, VK_CONTROL, &EditControl::copy},
        {'A', VK_CONTROL, &EditControl::selectAll}, {'C', VK_CONTROL, &EditControl::copy},
        {'V', VK_CONTROL, &EditControl::paste},     {'X', VK_CONTROL, &EditControl::cut},
        {'Y', VK_CONTROL, &EditControl::redo},      {'Z', VK_CONTROL, &EditControl::undo},
    };
    // Ctrl and Alt together write characters on many keyboards.
    if (isKeyDown(VK_MENU)) return false;
    const auto command = std::ranges::find_if(kCommands, [&](const Command& known) {
        return known.key == key && (known.with == 0 || isKeyDown(known.with));
    });
    if (command == std::end(kCommands)) return false;
    (this->*command->run)();
    return true;
}

void EditControl::type(char16_t unit) {
    constexpr char16_t kFirstPrinted = u' ';
    constexpr char16_t kDelete = 0x7F;
    const bool isHigh = (unit & 0xFC00) == 0xD800;
    // Any unit replaces or clears the half that was kept, so a stray first half cannot join a
    // later second one.
    const char16_t high = std::exchange(highSurrogate_, isHigh ? unit : u'\0');
    if (isHigh) return;
    const bool isLow = (unit & 0xFC00) == 0xDC00;
    if (isLow) {
        // Both halves are written together, so that the limit and undo see one character. For
        // example, D83D is kept, and DE00 then completes U+1F600. A second half alone is dropped.
        if (high) write(std::u16string{high, unit}, true);
    } else if (unit == VK_BACK) {
        deleteBack();
    } else if (unit == u'\r' && hasSeveralLines()) {
        // Not marked as single, so a line end, like a tab, is an undo step of its own.
        write(u"\r\n");
    } else if (unit == u'\t' && hasSeveralLines()) {
        // Other control codes fall through all branches: Ctrl+A also arrives here as 1, after
        // runCommand() has dealt with it.
        write(u"\t");
    } else if (unit >= kFirstPrinted && unit != kDelete) {
        write({&unit, 1}, true);
    }
}

void EditControl::deleteTo(std::size_t place) {
    if (readOnly()) return MessageBeep();
    isInDecimals_ = false;
    // Must be asked before the selection is made below. Only deletions without a selection may
    // join into one undo step.
    const bool single = edited_.selection().empty();
    if (single) edited_.select(edited_.caret(), place);
    // Still empty if the place is the caret itself, as at the end of the text; then there is
    // nothing to report.
    if (edited_.selection().empty()) return;
    edited_.replaceSelection({}, single);
    textChanged();
}

void EditControl::deleteBack() {
    // The step only matters without a selection; deleteTo() ignores the place otherwise.
    const auto step = isKeyDown(VK_CONTROL) ? previousWord : previousCharacter;
    deleteTo(step(edited_.text(), edited_.caret()));
}

void EditControl::deleteForward() {
    const auto step = isKeyDown(VK_CONTROL) ? nextWord : nextCharacter;
    deleteTo(step(edited_.text(), edited_.caret()));
}

void EditControl::selectAll() {
    moveTo(0, edited_.text().size());
}

void EditControl::copy() {
    // Without a selection the clipboard keeps what it has.
    if (!edited_.selection().empty()) desktop().setClipboardText(edited_.selectedText());
}

void EditControl::cut() {
    // Copying comes first, as deleting empties the selection. In a text that is only read, it
    // still copies, and deleteTo() then beeps.
    copy();
    if (!edited_.selection().empty()) deleteTo(edited_.caret());
}

void EditControl::paste() {
    writePasted(desktop().clipboardText());
}

void EditControl::writePasted(std::u16string text) {
    // Blanks around a copied number would make refusesAsNumber() refuse all of it.
    if (has(ES_NUMBER)) text = trim(text);
    // In a single line, line ends become blanks, so the words on both sides stay apart.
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
    // With Shift the old anchor stays and the selection reaches from there to the mouse.
    const std::size_t anchor = keys & MK_SHIFT ? edited_.anchor() : place;
    dragged_ = {anchor, anchor};
    moveTo(anchor, place);
    dragging_ = true;
    // Moves and the button's release now arrive even from outside the window.
    SetCapture(window());
    SetTimer(window(), kScroll, kScrollPeriod);
}

void EditControl::chooseWord(unsigned keys, POINT mouse) {
    // Starts the drag and puts the caret at the mouse, which is where the word is then looked up.
    // Since dragged_ is no longer empty, selectTo() goes on by words.
    press(keys, mouse);
    dragged_ = wordAt(edited_.text(), edited_.caret());
    moveTo(dragged_.begin, dragged_.end);
}

Answer EditControl::followMouse(unsigned, POINT mouse) {
    if (dragging_) selectTo(mouse);
    return passOn();
}

void EditControl::selectTo(POINT mouse) {
    const std::size_t place = layout().placeAt(mouse - textOrigin());
    const bool byWord = !dragged_.empty();
    const TextRange reached = byWord ? wordAt(edited_.text(), place) : TextRange{place, place};
    // What the drag began with stays selected in both directions. From the word 4 to 7, a place in
    // a word 0 to 3 gives anchor 7 and caret 0; one in a word 8 to 12 gives anchor 4 and caret 12.
    if (place < dragged_.begin) {
        moveTo(dragged_.end, reached.begin);
    } else {
        moveTo(dragged_.begin, std::max(reached.end, dragged_.end));
    }
}

void EditControl::release() {
    // ReleaseCapture() below sends WM_CAPTURECHANGED, which leads here again; the flag, cleared
    // beforehand, ends that second call.
    if (!std::exchange(dragging_, false)) return;
    KillTimer(window(), kScroll);
    ReleaseCapture();
    if (!edited_.selection().empty()) desktop().setPrimarySelection(edited_.selectedText());
}

void EditControl::pasteSelection(unsigned, POINT mouse) {
    if (readOnly()) return;
    SetFocus(window());
    const std::size_t place = layout().placeAt(mouse - textOrigin());
    // The caret goes to the mouse first, so the text is inserted there and does not replace what
    // was selected.
    moveTo(place, place);
    writePasted(desktop().primarySelection());
}

void EditControl::openMenu(HWND, POINT screen) {
    struct Command {
        StandardText name;
        void (EditControl::*run)();
        bool enabled;
        bool endsGroup = false;
    };
    const bool selected = !edited_.selection().empty();
    const Command commands[] = {
        {StandardText::undo, &EditControl::undo, !readOnly() && edited_.canUndo(), true},
        {StandardText::cut, &EditControl::cut, !readOnly() && selected},
        {StandardText::copy, &EditControl::copy, selected},
        // To ask whether there is something would mean waiting for the program that has it.
        {StandardText::paste, &EditControl::paste, !readOnly(), true},
        {StandardText::selectAll, &EditControl::selectAll, !edited_.text().empty()},
    };
    const Menu menu = Menu::create();
    // Numbers begin at 1 because 0 means that nothing was chosen. Separators get none, so number n
    // belongs to commands[n - 1].
    UINT id = 0;
    for (const Command& command : commands) {
        menu.append({.id = ++id, .text = standardText(command.name), .enabled = command.enabled});
        if (command.endsGroup) menu.append({.separator = true});
    }
    const HWND edit = window();
    SetFocus(edit);
    constexpr POINT kByKeyboard{-1, -1};
    const RECT caret = caretPlace();
    // A menu key has no mouse position; the menu then opens below the caret.
    if (screen == kByKeyboard) screen = ClientToScreen(edit, {caret.left, caret.bottom});
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, screen, edit);
    // Messages are handled while the menu is open, and the control may be destroyed by one of
    // them. The handle was kept in a local so that this can be asked without touching the object.
    if (chosen && IsWindow(edit)) (this->*commands[chosen - 1].run)();
}

Answer EditControl::focusCame() {
    restartCaret();
    command(EN_SETFOCUS);
    return passOn();
}

Answer EditControl::focusLeft() {
    // Without the focus no caret may blink; restartCaret() sets the timer again when it returns.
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
        // Only the caret's small rectangle is repainted, whether it appears or vanishes.
        InvalidateRect(window(), &caret);
    } else if (timer == kScroll) {
        // A mouse at rest sends no moves, so its present position is asked for. Outside the text
        // area, each call moves the caret and thereby scrolls.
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
    // The result has 16 bits for each end, so 70000 comes out as 4464. The pointers, either of
    // which may be null, receive 32 bits.
    return MAKELONG(static_cast<WORD>(selected.begin), static_cast<WORD>(selected.end));
}

void EditControl::select(WPARAM from, LPARAM to) {
    // Cut to 32 bits with a sign, so that -1 is recognised even if it came as 0xFFFFFFFF. From 0
    // to -1 selects everything; a negative beginning only drops the selection at the caret. Places
    // behind the end are clamped by EditedText::select().
    const auto begin = static_cast<std::int32_t>(from);
    const auto end = static_cast<std::int32_t>(to);
    const std::size_t all = edited_.text().size();
    const std::size_t caret = end < 0 ? all : static_cast<std::size_t>(end);
    edited_.select(begin < 0 ? edited_.caret() : static_cast<std::size_t>(begin),
                   begin < 0 ? edited_.caret() : caret);
    // Does not scroll; owners send EM_SCROLLCARET for that.
    redraw();
}

void EditControl::moveTo(std::size_t anchor, std::size_t caret) {
    edited_.select(anchor, caret);
    isInDecimals_ = false;
    // Scrolling must come before restartCaret(), which reports the caret's place on the screen.
    showCaret();
    restartCaret();
    redraw();
}

void EditControl::restartCaret() {
    if (!focused()) return;
    caretShown_ = true;
    // Setting a running timer again starts its period anew, so the caret stays visible for a full
    // one while the user types.
    SetTimer(window(), kBlink, GetCaretBlinkTime());
    desktop().setCaret(MapWindowRect(window(), {}, caretPlace()));
}

RECT EditControl::caretPlace() {
    return caretAt(layout(), edited_.caret()).movedBy(textOrigin());
}

LRESULT EditControl::setReadOnly(bool readOnly) {
    // No field keeps this: readOnly() looks at the style.
    ModifyStyle(window(), ES_READONLY, readOnly ? ES_READONLY : 0);
    return true;
}

void EditControl::setCue(std::u16string_view cue) {
    cue_ = cue;
    redraw();
}

}  // namespace tovan
