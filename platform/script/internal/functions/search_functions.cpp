/*
 * Searches, replaces, compares, splits and joins texts for scripts, and filters lists of them.
 * When case must not matter, Comparison makes lower-case copies to search in, and the places found
 * there are applied to the original text. That relies on toLower keeping the length of a text.
 * Scripts count places from 1 and take 0 for "not found", while the code counts from 0 and has
 * npos. The searching goes through findIn, so an interrupt can end it.
 */
#include <algorithm>

#include "platform/base/text.h"
#include "platform/script/internal/functions/built_ins.h"
#include "platform/script/internal/functions/search.h"
#include "platform/script/internal/script_error.h"

/// Texts in texts, and lists of them.
namespace tovan::script {
namespace {

using View = std::u16string_view;

/// Texts as one comparison has them. The functions take vbTextCompare or vbBinaryCompare last.
class Comparison {
  public:
    // A missing argument leaves case significant.
    Comparison(Arguments given, std::size_t place)
        : ignoresCase_(given.has(place) && within(given[place], 0, 1)) {}

    /// So that the case of letters makes no difference if it must not.
    Text searchable(const Text& text) const { return ignoresCase_ ? Text(toLower(text)) : text; }
    Text searchable(const Value& value) const { return searchable(textOf(value)); }

  private:
    const bool ignoresCase_;
};

// A place at or past the end gives 0, and npos is covered by that, so callers need no check of
// their own.
Value placeIn(View text, std::size_t at) {
    return static_cast<LONG>(at < text.size() ? at + 1 : 0);
}

/// InStr([start,] text, sought [, comparison])
Value inStr(Arguments given) {
    // The optional start comes first, so two arguments mean text and sought, and more shift both
    // by one. The flag itself serves as the index below: InStr("abc", "c") reads places 0 and 1
    // and gives 3.
    const bool hasStart = given.size() > 2;
    const Comparison comparison(given, 3);
    const Text text = comparison.searchable(given[hasStart]);
    const Text sought = comparison.searchable(given[hasStart + 1]);
    // The lower limit of 1 keeps start - 1 from wrapping round when it is made unsigned.
    const LONG start = hasStart ? within(given[0], 1) : 1;
    return placeIn(text, findIn(text.view(), sought.view(), static_cast<std::size_t>(start - 1)));
}

/// InStrRev(text, sought [, start [, comparison]])
Value inStrRev(Arguments given) {
    const Comparison comparison(given, 3);
    const Text text = comparison.searchable(given[0]), sought = comparison.searchable(given[1]);
    // -1 stands for the end of the text.
    const LONG start = given.has(2) ? within(given[2], -1) : -1;
    const std::size_t end = start < 0 ? text.size() : static_cast<std::size_t>(start);
    if (end > text.size()) return 0;
    const View searched = text.view().substr(0, end);
    // With both texts reversed, the first match is the last one of the original.
    const std::u16string backwards(searched.rbegin(), searched.rend());
    const std::u16string soughtBackwards(sought.view().rbegin(), sought.view().rend());
    const std::size_t found = findIn(View(backwards), View(soughtBackwards));
    // Turns the place back round. For "ab" in "abcab" the reversed search finds 0, and 5 - 0 - 2 =
    // 3 is place 4 for the script. npos must be sorted out before this subtraction.
    return found == View::npos ? Value(0) : placeIn(text, end - found - sought.size());
}

/// Replace(text, from, to [, start [, count [, comparison]]]); what stands before the start goes.
Value replace(Arguments given) {
    const Comparison comparison(given, 5);
    // The replacement keeps its case, since it is written out and not searched for.
    const Text whole = textOf(given[0]), from = comparison.searchable(given[1]),
               to = textOf(given[2]);
    const LONG start = given.has(3) ? within(given[3], 1) : 1;
    // The limit is needed because substr throws when it starts past the end; such a start leaves
    // an empty text.
    const View text =
        whole.view().substr(std::min(static_cast<std::size_t>(start - 1), whole.size()));
    const Text searched = comparison.searchable(Text(text));
    LONG left = given.has(4) ? within(given[4], -1) : -1;
    std::u16string result;
    std::size_t done = 0;
    // A count of -1 just falls further and sets no limit, while 0 ends the loop at once. An empty
    // sought text has to be excluded, because it would be found at the same place again and again.
    // The size check stops growth soon after the longest text is passed.
    for (std::size_t at; !from.empty() && left-- != 0 && result.size() <= kLongestText &&
                         (at = findIn(searched.view(), from.view(), done)) != View::npos;
         done = at + from.size()) {
        // Copies from the original, not from the lowered copy. In "aXbx", with "x" to become "-"
        // and case ignored, the matches at 1 and 3 give "a-b-".
        result.append(text, done, at - done).append(to);
    }
    return result.append(text, done);
}

Value strComp(Arguments given) {
    const Comparison comparison(given, 2);
    return compare(comparison.searchable(given[0]), comparison.searchable(given[1]));
}

// Lists

/// Split(text [, separator [, count [, comparison]]])
Value split(Arguments given) {
    const Comparison comparison(given, 3);
    const Text text = textOf(given[0]), searched = comparison.searchable(text);
    const Text separator = given.has(1) ? comparison.searchable(given[1]) : Text(u" ");
    const LONG most = given.has(2) ? within(given[2], -1) : -1;
    List<Value> pieces;
    // An empty text gives a row without elements, not a row with one empty text.
    if (text.empty() || most == 0) return rowOf(std::move(pieces));
    std::size_t done = 0;
    // Stops one piece short of the count, so that the rest becomes the last piece: "a,b,c" with a
    // count of 2 gives "a" and "b,c". With -1 the comparison can't become equal, so it sets no
    // limit.
    for (std::size_t at;
         !separator.empty() && std::ssize(pieces) + 1 != most && pieces.size() < kMostElements &&
         (at = findIn(searched.view(), separator.view(), done)) != View::npos;
         done = at + separator.size()) {
        pieces.push_back(Text(text.view().substr(done, at - done)));
    }
    // Added even when empty, so "a," gives "a" and an empty text.
    pieces.push_back(Text(text.view().substr(done)));
    return rowOf(std::move(pieces));
}

// Accepts arrays of one dimension and fails for all else. The result points into the value, which
// must outlive it.
const Array& rowIn(const Value& value) {
    const auto* const array = value.get<Array>();
    if (!array || array->lasts().size() != 1) fail(Fault::typeMismatch);
    return *array;
}

/// Join(texts [, separator])
Value join(Arguments given) {
    const Text separator = given.has(1) ? textOf(given[1]) : Text(u" ");
    std::u16string all;
    for (const Cell& element : rowIn(given[0]).elements()) {
        // Compares the cells themselves, not the texts in them, so a later element that equals the
        // first still gets its separator.
        if (element != rowIn(given[0]).elements().front()) all += separator;
        all += textOf(*element);
        if (all.size() > kLongestText) break;
    }
    return all;
}

/// Filter(texts, sought [, whether those with it stay [, comparison]])
Value filter(Arguments given) {
    const bool stays = !given.has(2) || truthOf(given[2]);
    const Comparison comparison(given, 3);
    const Text sought = comparison.searchable(given[1]);
    List<Value> found;
    for (const Cell& element : rowIn(given[0]).elements()) {
        const Text text = comparison.searchable(*element);
        // One comparison serves both wishes: it keeps the matches if stays is true and the others
        // if not. An empty sought text is found in every element. What goes into the result is the
        // original element, not the lowered copy.
        if ((findIn(text.view(), sought.view()) != View::npos) == stays) found.push_back(*element);
    }
    return rowOf(std::move(found));
}

constexpr BuiltIn kSearchFunctions[] = {
    {u"filter", 2, 4, filter},   {u"instr", 2, 4, inStr},     {u"instrrev", 2, 4, inStrRev},
    {u"join", 1, 2, join},       {u"replace", 3, 6, replace}, {u"split", 1, 4, split},
    {u"strcomp", 2, 3, strComp},
};

}  // namespace

std::span<const BuiltIn> searchFunctions() {
    return kSearchFunctions;
}

}  // namespace tovan::script
