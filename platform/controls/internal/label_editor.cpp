/*
 * Puts an edit field into a view and reports once what became of it: the text after Enter or loss
 * of focus, nothing after Escape. All ways out lead through finish(), which takes the callback
 * away before calling it, so later events find none.
 */
#include "platform/controls/internal/label_editor.h"

#include <utility>

#include "platform/controls/control_styles.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan {

LabelEditor::LabelEditor(HWND view, std::u16string_view text, const Font& font, Done done)
    : done_(std::move(done)) {
    const HWND field = CreateWindowEx({.className = u"EDIT",
                                       .text = text,
                                       .style = WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL,
                                       .parent = view});
    SetWindowPos(field, HWND_TOP, {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    // Before the focus is set, so that this object already handles the field's keys and its loss
    // of focus.
    subclass(field);
    SendMessage(field, WM_SETFONT, font.handle().wparam(), true);
    focusDialogControl(field);
}

LabelEditor::~LabelEditor() {
    // Destroying a focused field sends WM_KILLFOCUS, which would call the owner from inside the
    // destructor. Without the callback finish() does nothing.
    done_ = nullptr;
    DestroyWindow(hwnd());
}

const MessageMap& LabelEditor::messages() const {
    static const MessageMap map{
        on<WM_KEYDOWN>(&LabelEditor::pressKey),
        on<WM_GETDLGCODE>(&LabelEditor::wantedKeys),
        on<WM_KILLFOCUS>(&LabelEditor::focusLeft),
    };
    return map;
}

Answer LabelEditor::pressKey(int key, LPARAM) {
    if (key != VK_RETURN && key != VK_ESCAPE) return passOn();
    finish(key == VK_RETURN);
    return 0;
}

LRESULT LabelEditor::wantedKeys() {
    // In a dialog, Enter and Escape would otherwise go to its default and cancel buttons and never
    // reach pressKey().
    return callReplaced() | DLGC_WANTALLKEYS;
}

Answer LabelEditor::focusLeft() {
    finish(true);
    return passOn();
}

void LabelEditor::finish(bool accept) {
    // The callback may close the editor, and the lost focus calls finish() again; that second call
    // finds null. Held in a local, the function also outlives the editor.
    const Done done = std::exchange(done_, nullptr);
    if (!done) return;
    // A copy: the editor may be gone afterwards.
    const auto text = accept ? std::optional(GetWindowText(hwnd())) : std::nullopt;
    done(text);
}

}  // namespace tovan
