#pragma once

#include "platform/controls/control.h"
#include "platform/controls/edit.h"
#include "platform/controls/internal/caret_keys.h"
#include "platform/controls/internal/edited_text.h"

namespace tovan {

class EditControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    bool hasSeveralLines() const { return has(ES_MULTILINE); }
    bool readOnly() const { return has(ES_READONLY); }

    // Layout and scrolling
    const EditLayout& layout();
    /// Where the text may stand.
    RECT textArea() const;
    /// Of the text's corner, in the client area.
    POINT textOrigin();
    void relayOut();
    void fontChanged() override { relayOut(); }
    Answer resized();
    void scrollTo(POINT pos);
    void showCaret();
    void scroll(int code, int pos, HWND bar);
    Answer turnWheel(int turned, POINT mouse);

    // The text
    Answer takeText(const CREATESTRUCT& create);
    LRESULT setText(std::u16string_view text);
    LRESULT getText(std::u16string& text) const;
    LRESULT textLength() const { return static_cast<LRESULT>(edited_.text().size()); }
    /// What the user puts in the selection's place, as far as that is allowed.
    void write(std::u16string_view text, bool single = false);
    /// Where only whole numbers are wanted: what is no digit, and the decimals behind it.
    bool refusesAsNumber(std::u16string_view text);
    std::u16string_view withinLimit(std::u16string_view text) const;
    void textChanged();

    // Keyboard
    LRESULT dialogCode(const MSG& question) const;
    Answer pressKey(int key, LPARAM details);
    // False for keys that mean nothing of the kind
    bool moveByKey(int key);
    bool runCommand(int key);
    void type(char16_t unit);
    /// Deletes the selection or, without one, what lies between the caret and the place.
    void deleteTo(std::size_t place);
    void deleteBack();
    void deleteForward();
    void selectAll();
    void cut();
    void copy();
    void paste();
    void writePasted(std::u16string text);
    void undo();
    void redo();

    // Mouse and focus
    void press(unsigned keys, POINT mouse);
    void chooseWord(unsigned keys, POINT mouse);
    Answer followMouse(unsigned keys, POINT mouse);
    void selectTo(POINT mouse);
    void release();
    void pasteSelection(unsigned keys, POINT mouse);
    void openMenu(HWND clicked, POINT screen);
    Answer focusCame();
    Answer focusLeft();
    Answer tick(WPARAM timer);

    // Selection and caret
    LRESULT selection(WPARAM begin, LPARAM end) const;
    void select(WPARAM from, LPARAM to);
    void moveTo(std::size_t anchor, std::size_t caret);
    /// The caret is seen at once, wherever it was in its blinking.
    void restartCaret();
    /// In the client area.
    RECT caretPlace();

    // What owners ask for
    void limit(WPARAM length, LPARAM) { limit_ = length; }
    LRESULT setReadOnly(bool readOnly);
    void setCue(std::u16string_view cue);

    EditedText edited_;
    std::u16string cue_;
    /// As of the last change; see layout().
    EditLayout layout_;
    bool laidOut_ = false;
    CaretKeys caretKeys_;
    /// How far the text has gone to the left and up.
    POINT scrolled_;
    /// 0 for none.
    std::size_t limit_ = 0;
    /// A decimal sign was refused, so the digits that follow it are decimals: without it, "1.5"
    /// would become 15.
    bool isInDecimals_ = false;
    /// The first half of a character that comes in two messages.
    char16_t highSurrogate_ = 0;
    bool dragging_ = false;
    /// What a drag has begun with: a place, or the word of a double click.
    TextRange dragged_;
    bool caretShown_ = false;
};

}  // namespace tovan
