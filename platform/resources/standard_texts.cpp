/*
 * Finds a text by trying the string resources first, under the enumerator's own number, and the
 * English table second. An empty resource counts as a missing one.
 */
#include "platform/resources/standard_texts.h"

#include <algorithm>

#include "platform/resources/resources.h"

namespace tovan {

namespace {

struct EnglishText {
    StandardText which;
    std::u16string_view text;
};

// Each enumerator needs an entry here, in whatever order: standardText() dereferences what the
// search finds without comparing it with the end.
constexpr EnglishText kEnglishTexts[] = {
    {StandardText::applicationTitle, u""},
    {StandardText::ok, u"OK"},
    {StandardText::cancel, u"Cancel"},
    {StandardText::abort, u"&Stop"},
    {StandardText::retry, u"&Try again"},
    {StandardText::ignore, u"&Ignore"},
    {StandardText::help, u"&Help"},
    {StandardText::yes, u"&Yes"},
    {StandardText::no, u"&No"},
    {StandardText::restore, u"&Restore"},
    {StandardText::move, u"&Move"},
    {StandardText::size, u"&Size"},
    {StandardText::minimize, u"Mi&nimize"},
    {StandardText::maximize, u"Ma&ximize"},
    {StandardText::close, u"&Close"},
    {StandardText::file, u"File"},
    {StandardText::fileOfType, u"%1 file"},
    {StandardText::notDropped,
     u"Only files on this computer can be added, so this was left out. Copy it to a folder here, "
     u"then add it again."},
    {StandardText::andMore, u"and %1 more"},
    {StandardText::undo, u"&Undo"},
    {StandardText::cut, u"Cu&t"},
    {StandardText::copy, u"&Copy"},
    {StandardText::paste, u"&Paste"},
    {StandardText::selectAll, u"Select &all"},
};

}  // namespace

std::u16string standardText(StandardText which) {
    // The value of the enumerator is the resource number, `ok` asking for 57345, so renumbering
    // one would fetch another text or none.
    const std::u16string text = LoadString(static_cast<UINT>(which));
    if (!text.empty()) return text;
    return std::u16string(std::ranges::find(kEnglishTexts, which, &EnglishText::which)->text);
}

}  // namespace tovan
