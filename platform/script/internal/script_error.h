#pragma once

#include <string>

#include "platform/base/hresult.h"

namespace tovan::script {

/// The error numbers of VBScript.
enum class Fault : WORD {
    unknown = 0,
    badArgument = 5,
    overflow = 6,
    outOfMemory = 7,
    badIndex = 9,
    divisionByZero = 11,
    typeMismatch = 13,
    textTooLong = 14,
    tooDeep = 28,
    noSuchProcedure = 35,
    noObjectYet = 91,
    nullNotAllowed = 94,
    objectRequired = 424,
    noSuchMember = 438,
    unknownLocale = 447,
    argumentCount = 450,
    noCollection = 451,
    undefinedVariable = 500,
    illegalAssignment = 501,
    noSuchClass = 506,
    syntax = 1002,
    patternSyntax = 5017,
    patternQuantifier = 5018,
    patternBracket = 5019,
    patternParenthesis = 5020,
    patternRange = 5021,
};

constexpr HRESULT codeOf(Fault fault) {
    return makeResult(0x800A0000u | static_cast<WORD>(fault));
}

/// What more there is to say than the number does.
enum class Detail {
    missingText,
    missingName,
    missingDeclaration,
    missingWholeNumber,
    missingLiteral,
    missingStatementEnd,
    missingExpressionEnd,
    missingLineEnd,
    missingQuote,
    unexpectedWord,
    misplacedExit,
    nameTwice,
    nameTooLong,
    badNumber,
    badDate,
    badCharacter,
    eventWithArguments,
    nestedTooDeeply,
    patternTooLong,
    memoryLimit,
    wrongUse,
};

// In the language of the program's texts. A number that is none of the above has the description of
// `unknown`.
std::u16string descriptionOf(Fault fault);
std::u16string descriptionOf(Detail detail, std::u16string_view insert = {});

struct ScriptError {
    HRESULT code;
    std::u16string description;
    /// From 1; 0 until the statement is known.
    int line = 0;
    std::u16string source = u"VBScript";
};

/// The host has ended the script. Unlike an error, On Error Resume Next does not catch it.
struct Interruption {
    int line = 0;
};

/// `about` may tell the name or what else there is to say.
[[noreturn]] void fail(Fault fault, std::u16string_view about = {}, int line = 0);

}  // namespace tovan::script
