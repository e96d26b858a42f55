/*
 * Works out the place in a text that a caret key leads to, and leaves it to the caller to move the
 * caret. Left, Right, Home and End depend on the arguments alone, while Up, Down and the page keys
 * go through otherLine, which remembers a column from one call to the next.
 */
#include "platform/controls/internal/caret_keys.h"

#include <algorithm>

#include "platform/window/keys.h"

namespace tovan {

std::optional<std::size_t> CaretKeys::target(int key, bool control, const std::u16string& text,
                                             const EditLayout& layout, std::size_t caret,
                                             int page) {
    const int line = layout.lineOf(caret);
    switch (key) {
        case VK_LEFT:
            return control ? previousWord(text, caret) : previousCharacter(text, caret);
        case VK_RIGHT:
            return control ? nextWord(text, caret) : nextCharacter(text, caret);
        case VK_HOME:
            return control ? 0 : layout.line(line).begin;
        case VK_END:
            return control ? text.size() : layout.endOf(line);
        case VK_UP:
            return otherLine(-1, layout, caret);
        case VK_DOWN:
            return otherLine(1, layout, caret);
        case VK_PRIOR:
            return otherLine(-page, layout, caret);
        case VK_NEXT:
            return otherLine(page, layout, caret);
        default:
            return std::nullopt;
    }
}

std::size_t CaretKeys::otherLine(int lines, const EditLayout& layout, std::size_t caret) {
    // A caret that is not where the last vertical step left it was moved some other way, so its
    // present column counts from now on.
    if (caret != lastCaret_ || column_ < 0) column_ = layout.pointOf(caret).x;
    // Beyond the first or last line the step stops there: a page down near the end leads to the
    // last line.
    const int line = std::clamp(layout.lineOf(caret) + lines, 0, layout.lineCount() - 1);
    lastCaret_ = layout.placeAt({column_, line * layout.lineHeight()});
    return lastCaret_;
}

}  // namespace tovan
