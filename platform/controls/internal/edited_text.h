#pragma once

#include <string>
#include <vector>

#include "platform/base/text_boundaries.h"

namespace tovan {

/// A text in the hands of its writer: with a selection, and with all changes so that they can be
/// taken back.
class EditedText {
  public:
    const std::u16string& text() const { return text_; }
    /// Another text; the changes of the old one are forgotten.
    void reset(std::u16string_view text);

    /// The selection goes from here to the caret, in either direction.
    std::size_t anchor() const { return anchor_; }
    std::size_t caret() const { return caret_; }
    TextRange selection() const;
    std::u16string_view selectedText() const;
    void select(std::size_t anchor, std::size_t caret);

    /// Puts a text in the selection's place, with the caret behind it. What is written or deleted
    /// character by character is undone word by word.
    void replaceSelection(std::u16string_view text, bool single = false);

    bool canUndo() const { return done_ > 0; }
    /// False when there is nothing left to undo, or to do again.
    bool undo();
    bool redo();

  private:
    struct Change {
        std::size_t at = 0;
        std::u16string removed;
        std::u16string inserted;
        bool single = false;
        std::size_t anchorBefore = 0;
        std::size_t caretBefore = 0;

        /// Makes one change of this and what has followed directly; false when it is another.
        bool join(const Change& next);
    };

    std::u16string text_;
    std::size_t anchor_ = 0;
    std::size_t caret_ = 0;
    std::vector<Change> changes_;
    /// The changes that are in the text; the others were undone.
    std::size_t done_ = 0;
};

}  // namespace tovan
