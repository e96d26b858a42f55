#include "platform/script/internal/script_error.h"

#include <algorithm>
#include <span>

#include "platform/base/format.h"
#include "platform/base/system_text.h"

namespace tovan::script {
namespace {

constexpr std::pair<Fault, SystemText> kFaults[] = {
    {Fault::unknown, {u"Unknown error", u"Unbekannter Fehler"}},
    {Fault::badArgument, {u"Invalid argument", u"Ungültiges Argument"}},
    {Fault::overflow, {u"Overflow", u"Überlauf"}},
    {Fault::outOfMemory, {u"Out of memory", u"Nicht genug Speicher"}},
    {Fault::badIndex, {u"Subscript out of range", u"Index außerhalb des gültigen Bereichs"}},
    {Fault::divisionByZero, {u"Division by zero", u"Division durch null"}},
    {Fault::typeMismatch, {u"Type mismatch", u"Typen unverträglich"}},
    {Fault::textTooLong, {u"Out of string space", u"Zu langer Text"}},
    {Fault::tooDeep, {u"Out of stack space", u"Zu tiefe Verschachtelung"}},
    {Fault::noSuchProcedure,
     {u"Sub or Function not defined", u"Sub oder Function nicht definiert"}},
    {Fault::noObjectYet, {u"Object variable not set", u"Objektvariable nicht festgelegt"}},
    {Fault::nullNotAllowed, {u"Invalid use of Null", u"Unzulässige Verwendung von Null"}},
    {Fault::objectRequired, {u"Object required", u"Objekt erforderlich"}},
    {Fault::noSuchMember, {u"No such member", u"Element nicht vorhanden"}},
    {Fault::unknownLocale, {u"Unknown locale", u"Unbekanntes Gebietsschema"}},
    {Fault::argumentCount, {u"Wrong number of arguments", u"Falsche Zahl von Argumenten"}},
    {Fault::noCollection, {u"Object not a collection", u"Objekt ist keine Auflistung"}},
    {Fault::undefinedVariable, {u"Variable is undefined", u"Variable nicht definiert"}},
    {Fault::illegalAssignment, {u"Illegal assignment", u"Unzulässige Zuweisung"}},
    {Fault::noSuchClass, {u"Class not defined", u"Klasse nicht definiert"}},
    {Fault::syntax, {u"Syntax error", u"Syntaxfehler"}},
    {Fault::patternSyntax,
     {u"Syntax error in regular expression", u"Syntaxfehler im regulären Ausdruck"}},
    {Fault::patternQuantifier,
     {u"Unexpected quantifier in regular expression",
      u"Unerwarteter Quantifizierer im regulären Ausdruck"}},
    {Fault::patternBracket,
     {u"Expected ']' in regular expression", u"']' fehlt im regulären Ausdruck"}},
    {Fault::patternParenthesis,
     {u"Expected ')' in regular expression", u"')' fehlt im regulären Ausdruck"}},
    {Fault::patternRange,
     {u"Invalid range in regular expression", u"Ungültiger Bereich im regulären Ausdruck"}},
};

constexpr std::pair<Detail, SystemText> kDetails[] = {
    {Detail::missingText, {u"Expected '%s'", u"'%s' fehlt"}},
    {Detail::missingName, {u"Expected a name", u"Ein Name fehlt"}},
    {Detail::missingDeclaration, {u"Expected a declaration", u"Eine Deklaration fehlt"}},
    {Detail::missingWholeNumber, {u"Expected a whole number", u"Eine ganze Zahl fehlt"}},
    {Detail::missingLiteral, {u"Expected a literal", u"Ein fester Wert fehlt"}},
    {Detail::missingStatementEnd,
     {u"Expected the end of the statement", u"Die Anweisung müsste hier enden"}},
    {Detail::missingExpressionEnd,
     {u"Expected the end of the expression", u"Der Ausdruck müsste hier enden"}},
    {Detail::missingLineEnd, {u"Expected a new line after '_'", u"Nach '_' fehlt eine neue Zeile"}},
    {Detail::missingQuote, {u"Unterminated string", u"Der Text hat kein Ende"}},
    {Detail::unexpectedWord, {u"Unexpected '%s'", u"'%s' ist hier nicht möglich"}},
    {Detail::misplacedExit, {u"Invalid 'exit' statement", u"'exit' ist hier nicht möglich"}},
    {Detail::nameTwice, {u"Name redefined: %s", u"Name doppelt vergeben: %s"}},
    {Detail::nameTooLong, {u"The name is too long", u"Der Name ist zu lang"}},
    {Detail::badNumber, {u"Invalid number", u"Ungültige Zahl"}},
    {Detail::badDate, {u"Invalid date", u"Ungültiges Datum"}},
    {Detail::badCharacter, {u"Invalid character", u"Ungültiges Zeichen"}},
    {Detail::eventWithArguments,
     {u"Class_Initialize and Class_Terminate have no arguments",
      u"Class_Initialize und Class_Terminate haben keine Argumente"}},
    {Detail::nestedTooDeeply, {u"Nested too deeply", u"Zu tief verschachtelt"}},
    {Detail::patternTooLong, {u"it is too long", u"er ist zu lang"}},
    {Detail::memoryLimit, {u"a script may use 256 MB", u"ein Skript darf 256 MB belegen"}},
    {Detail::wrongUse, {u"Cannot be used this way: %s", u"So nicht verwendbar: %s"}},
};

/// The first stands for all that have none.
template <class Id>
std::u16string_view find(std::span<const std::pair<Id, SystemText>> texts, Id id) {
    const auto found = std::ranges::find(texts, id, &std::pair<Id, SystemText>::first);
    return (found == texts.end() ? texts.front() : *found).second.get();
}

}  // namespace

std::u16string descriptionOf(Fault fault) {
    return std::u16string(find<Fault>(kFaults, fault));
}

std::u16string descriptionOf(Detail detail, std::u16string_view insert) {
    return format(find<Detail>(kDetails, detail), insert);
}

void fail(Fault fault, std::u16string_view about, int line) {
    std::u16string description = descriptionOf(fault);
    if (!about.empty()) description.append(u": ").append(about);
    throw ScriptError{codeOf(fault), std::move(description), line};
}

}  // namespace tovan::script
