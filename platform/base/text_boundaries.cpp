/*
 * Finds where a text may be parted without cutting a character or word, for moving through it and
 * for shortening it. Boundaries puts the text into an ICU iterator that is shared within the
 * thread, and the functions ask it for the nearest place before or after a position. The next
 * object of the same kind gives that iterator another text, so one must be done with before the
 * next is made.
 */
#include "platform/base/text_boundaries.h"

#include <unicode/brkiter.h>
#include <unicode/utext.h>

#include <algorithm>
#include <memory>

#include "platform/base/text.h"

namespace tovan {

namespace {

/// The places where a text may be parted.
class Boundaries {
  public:
    enum Kind { characters, words };

    Boundaries(Kind kind, std::u16string_view text) : iterator_(iteratorFor(kind)) {
        UErrorCode error = U_ZERO_ERROR;
        UText* units =
            utext_openUChars(nullptr, text.data(), static_cast<std::int64_t>(text.size()), &error);
        iterator_.setText(units, error);
        // The iterator keeps its own clone of the UText but not of the characters, which must
        // outlive this object.
        utext_close(units);
    }

    std::size_t before(std::size_t at) const {
        const std::int32_t found = iterator_.preceding(static_cast<std::int32_t>(at));
        // DONE means that no boundary is left on that side; the start of the text stands in for
        // it.
        return found == icu::BreakIterator::DONE ? 0 : static_cast<std::size_t>(found);
    }
    std::size_t after(std::size_t at) const {
        const std::int32_t found = iterator_.following(static_cast<std::int32_t>(at));
        return found == icu::BreakIterator::DONE ? at : static_cast<std::size_t>(found);
    }

  private:
    /// They are costly to make and easily used again.
    static icu::BreakIterator& iteratorFor(Kind kind) {
        using Iterator = std::unique_ptr<icu::BreakIterator>;
        thread_local UErrorCode error = U_ZERO_ERROR;
        // One per thread, since an iterator carries its text and position. It is made with ICU's
        // default locale at the thread's first use.
        thread_local const Iterator byCharacter(
            icu::BreakIterator::createCharacterInstance(icu::Locale::getDefault(), error));
        thread_local const Iterator byWord(
            icu::BreakIterator::createWordInstance(icu::Locale::getDefault(), error));
        return kind == characters ? *byCharacter : *byWord;
    }

    icu::BreakIterator& iterator_;
};

}  // namespace

std::size_t previousCharacter(std::u16string_view text, std::size_t at) {
    return at == 0 ? 0 : Boundaries(Boundaries::characters, text).before(at);
}

std::size_t nextCharacter(std::u16string_view text, std::size_t at) {
    return at >= text.size() ? text.size() : Boundaries(Boundaries::characters, text).after(at);
}

std::u16string_view beginningOf(std::u16string_view text, std::size_t units) {
    // Asks from one unit further, so that a boundary exactly at the limit counts: "abc" with 2
    // gives "ab". An "e" with a separate accent and a limit of 1 gives nothing rather than a bare
    // "e".
    return text.size() <= units ? text : text.substr(0, previousCharacter(text, units + 1));
}

std::u16string_view beginningInUtf8(std::u16string_view text, std::size_t bytes) {
    std::size_t units = 0;
    for (std::size_t needed = 0; units < text.size(); ++units) {
        const char16_t unit = text[units];
        const bool isHalf = unit >= 0xD800 && unit < 0xE000;
        // Each half of a pair counts as 2, together the 4 bytes of the character. For "aé€" and 5
        // bytes the sum runs 1, 3, 6, so two units remain.
        needed += unit < 0x80 ? 1 : unit < 0x800 || isHalf ? 2 : 3;
        if (needed > bytes) break;
    }
    return beginningOf(text, units);
}

std::size_t previousWord(std::u16string_view text, std::size_t at) {
    const Boundaries words(Boundaries::words, text);
    // White space has boundaries of its own, which are passed over. In "one two" the way from 4
    // leads over 3 to 0.
    do {
        at = at == 0 ? 0 : words.before(at);
    } while (at > 0 && isSpace(text[at]));
    return at;
}

std::size_t nextWord(std::u16string_view text, std::size_t at) {
    const Boundaries words(Boundaries::words, text);
    // Stops where the next word begins, not where this one ends: in "one two" from 0 over 3 to 4.
    do {
        at = at >= text.size() ? text.size() : words.after(at);
    } while (at < text.size() && isSpace(text[at]));
    return at;
}

TextRange wordAt(std::u16string_view text, std::size_t at) {
    if (text.empty()) return {};
    const Boundaries words(Boundaries::words, text);
    // A position at the end counts as the last character. The end is found first because before()
    // skips a boundary at the position itself: at 4 in "one two" it would give 3, but from the
    // end, 7, it gives 4.
    const std::size_t end = words.after(std::min(at, text.size() - 1));
    return {words.before(end), end};
}

}  // namespace tovan
