#pragma once

#include <span>
#include <string>

#include "platform/com/variant.h"

/// What scripts reckon with: Empty, truth values, whole numbers of 32 bits and texts. Everything
/// here throws a ScriptError for values that it cannot take.
namespace tovan::script {

inline constexpr std::size_t kLongestText = 16 << 20;

LONG numberOf(const VARIANT& value);
bool truthOf(const VARIANT& value);
std::u16string textOf(const VARIANT& value);
VARIANT checkedNumber(std::int64_t number);
VARIANT checkedText(std::u16string_view text);
/// Negative, 0 or positive.
int compare(const VARIANT& left, const VARIANT& right);

/// From loose to tight.
enum class Precedence {
    exclusiveOr,
    inclusiveOr,
    conjunction,
    negation,
    comparison,
    concatenation,
    sum,
    remainder,
    wholeQuotient,
    product,
    sign,
    power,
    operand
};

struct Operator {
    std::u16string_view symbol;
    Precedence precedence;
    /// One that stands before its only operand gets that as `right`.
    VARIANT (*apply)(const VARIANT& left, const VARIANT& right);

    bool isPrefix() const {
        return precedence == Precedence::negation || precedence == Precedence::sign;
    }
};

/// Null when there is none.
const Operator* findOperator(std::u16string_view symbol, bool prefix);

struct BuiltIn {
    std::u16string_view name;
    std::size_t fewestArguments;
    std::size_t mostArguments;
    VARIANT (*call)(std::span<const VARIANT> arguments);
};

/// By its name in lower case; null when there is none.
const BuiltIn* findBuiltIn(std::u16string_view name);

}  // namespace tovan::script
