/*
 * Holds a text with its selection and the changes that can be undone. The first done_ changes are
 * in effect and those behind them can be redone. Each one stores what it removed and inserted, so
 * undo() and redo() only swap the two.
 */
#include "platform/controls/internal/edited_text.h"

#include <algorithm>

#include "platform/base/text.h"

namespace tovan {

void EditedText::reset(std::u16string_view text) {
    text_ = text;
    anchor_ = caret_ = 0;
    changes_.clear();
    done_ = 0;
}

TextRange EditedText::selection() const {
    return {std::min(anchor_, caret_), std::max(anchor_, caret_)};
}

std::u16string_view EditedText::selectedText() const {
    const TextRange selected = selection();
    return std::u16string_view(text_).substr(selected.begin, selected.length());
}

void EditedText::select(std::size_t anchor, std::size_t caret) {
    // Clamped, so the other methods can rely on both places lying within the text.
    anchor_ = std::min(anchor, text_.size());
    caret_ = std::min(caret, text_.size());
}

void EditedText::replaceSelection(std::u16string_view text, bool single) {
    const TextRange place = selection();
    // Must be recorded before the text changes, since selectedText() is a view into it.
    Change change{.at = place.begin,
                  .removed = std::u16string(selectedText()),
                  .inserted = std::u16string(text),
                  .single = single,
                  .anchorBefore = anchor_,
                  .caretBefore = caret_};
    text_.replace(place.begin, place.length(), text);
    anchor_ = caret_ = place.begin + text.size();
    // Writing anew gives up whatever could have been redone.
    changes_.resize(done_);
    if (!changes_.empty() && changes_.back().join(change)) return;
    changes_.push_back(std::move(change));
    ++done_;
}

bool EditedText::Change::join(const Change& next) {
    if (!single || !next.single) return false;
    const bool bothWrite = removed.empty() && next.removed.empty();
    if (bothWrite && next.at == at + inserted.size()) {
        // A new word begins a new step: after "one two", undo first takes back "two", then "one ".
        if (isSpace(inserted.back()) && !isSpace(next.inserted.front())) return false;
        inserted += next.inserted;
        return true;
    }
    const bool bothDelete = inserted.empty() && next.inserted.empty();
    // Backspace goes to the left: in "abc", "c" at 2 and then "b" at 1 join to "bc" at 1.
    if (bothDelete && next.at + next.removed.size() == at) {
        removed.insert(0, next.removed);
        at = next.at;
        return true;
    }
    // The Delete key stays in place, so what it removes next is added behind.
    if (bothDelete && next.at == at) {
        removed += next.removed;
        return true;
    }
    return false;
}

bool EditedText::undo() {
    if (done_ == 0) return false;
    const Change& change = changes_[--done_];
    text_.replace(change.at, change.inserted.size(), change.removed);
    // Only after the text is back, or select() would clamp to the shorter one.
    select(change.anchorBefore, change.caretBefore);
    return true;
}

bool EditedText::redo() {
    if (done_ == changes_.size()) return false;
    const Change& change = changes_[done_++];
    text_.replace(change.at, change.removed.size(), change.inserted);
    anchor_ = caret_ = change.at + change.inserted.size();
    return true;
}

}  // namespace tovan
