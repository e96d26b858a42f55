#include "platform/script/internal/script_error.h"

#include <algorithm>

namespace tovan::script {
namespace {

constexpr std::pair<Fault, std::u16string_view> kDescriptions[] = {
    {Fault::badArgument, u"Invalid argument"},
    {Fault::overflow, u"Overflow"},
    {Fault::outOfMemory, u"Out of memory"},
    {Fault::badIndex, u"Subscript out of range"},
    {Fault::divisionByZero, u"Division by zero"},
    {Fault::typeMismatch, u"Type mismatch"},
    {Fault::textTooLong, u"Out of string space"},
    {Fault::tooDeep, u"Out of stack space"},
    {Fault::noSuchProcedure, u"Sub or Function not defined"},
    {Fault::noObjectYet, u"Object variable not set"},
    {Fault::nullNotAllowed, u"Invalid use of Null"},
    {Fault::objectRequired, u"Object required"},
    {Fault::noSuchMember, u"No such member"},
    {Fault::unknownLocale, u"Unknown locale"},
    {Fault::argumentCount, u"Wrong number of arguments"},
    {Fault::noCollection, u"Object not a collection"},
    {Fault::undefinedVariable, u"Variable is undefined"},
    {Fault::illegalAssignment, u"Illegal assignment"},
    {Fault::noSuchClass, u"Class not defined"},
    {Fault::syntax, u"Syntax error"},
    {Fault::patternSyntax, u"Syntax error in regular expression"},
    {Fault::patternQuantifier, u"Unexpected quantifier in regular expression"},
    {Fault::patternBracket, u"Expected ']' in regular expression"},
    {Fault::patternParenthesis, u"Expected ')' in regular expression"},
    {Fault::patternRange, u"Invalid range in regular expression"},
};

}  // namespace

std::u16string_view descriptionOf(Fault fault) {
    const auto* const found =
        std::ranges::find(kDescriptions, fault, &std::pair<Fault, std::u16string_view>::first);
    return found == std::end(kDescriptions) ? kUnknownError : found->second;
}

void fail(Fault fault, std::u16string_view about, int line) {
    std::u16string description(descriptionOf(fault));
    if (!about.empty()) description.append(u": ").append(about);
    throw ScriptError{codeOf(fault), std::move(description), line};
}

}  // namespace tovan::script
