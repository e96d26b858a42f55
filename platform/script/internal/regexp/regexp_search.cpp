/*
 * Compiles a script's pattern with ICU and steps through its matches in one text. The constructor
 * translates the pattern, opens the expression and sets its limits and callbacks. Then next()
 * moves to a match, and the groups have a meaning only after it has returned true. The text is
 * kept as a member because ICU reads it in place.
 */
#include "platform/script/internal/regexp/regexp_search.h"

#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"

namespace tovan::script {
namespace {

/// Compiling takes longer with the depth of groups.
constexpr std::size_t kLongestPattern = 1 << 14;
/// For the ways that it has yet to try.
constexpr std::int32_t kMostBytesOfSearch = 64 << 20;

// A template, since ICU gives its two callbacks a last parameter of different width.
template <class Progress>
UBool goesOn(const void*, Progress) {
    return !session().interrupted;
}

void checkSearch(UErrorCode error) {
    if (error == U_REGEX_STOPPED_BY_CALLER) noticeInterrupt();
    if (error == U_REGEX_STACK_OVERFLOW) fail(Fault::tooDeep);
    if (U_FAILURE(error)) fail(Fault::patternSyntax);
}

}  // namespace

RegExpSearch::RegExpSearch(std::u16string_view pattern, const RegExpOptions& options,
                           const Text& text)
    : text_(text) {
    if (pattern.size() > kLongestPattern)
        fail(Fault::patternSyntax, descriptionOf(Detail::patternTooLong));
    const std::u16string translated = toIcuPattern(pattern, options);
    // An empty text may have no data pointer, and ICU refuses null even with a length of 0.
    const std::u16string_view characters = text_.empty() ? u"" : text_.view();
    UErrorCode error = U_ZERO_ERROR;
    auto* const made =
        uregex_open(translated.data(), static_cast<std::int32_t>(translated.size()),
                    options.ignoreCase ? UREGEX_CASE_INSENSITIVE : 0, nullptr, &error);
    expression_.adoptInstead(made);
    uregex_setStackLimit(made, kMostBytesOfSearch, &error);
    uregex_setMatchCallback(made, goesOn, nullptr, &error);
    uregex_setFindProgressCallback(made, goesOn, nullptr, &error);
    uregex_setText(made, characters.data(), static_cast<std::int32_t>(characters.size()), &error);
    // ICU functions do nothing once the code holds a failure, so one check covers all the calls
    // above, even when made is null.
    checkSearch(error);
}

bool RegExpSearch::next() {
    noticeInterrupt();
    UErrorCode error = U_ZERO_ERROR;
    const bool isFound = uregex_findNext(expression_.getAlias(), &error);
    checkSearch(error);
    return isFound;
}

int RegExpSearch::groupCount() const {
    UErrorCode error = U_ZERO_ERROR;
    return uregex_groupCount(expression_.getAlias(), &error);
}

std::u16string_view RegExpSearch::group(int number) const {
    UErrorCode error = U_ZERO_ERROR;
    const std::int32_t from = beginOf(number);
    const std::int32_t to = uregex_end(expression_.getAlias(), number, &error);
    // ICU gives -1 for a group that took no part, which as a size_t would lie far beyond the text.
    // A group from 2 to 5 has 3 characters.
    if (from < 0) return {};
    return text_.view().substr(static_cast<std::size_t>(from), static_cast<std::size_t>(to - from));
}

std::int32_t RegExpSearch::beginOf(int group) const {
    UErrorCode error = U_ZERO_ERROR;
    return uregex_start(expression_.getAlias(), group, &error);
}

}  // namespace tovan::script
