#pragma once

#include "platform/script/internal/values/values.h"

namespace tovan::script {

/// From loose to tight.
enum class Precedence {
    implication,
    equivalence,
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
    Value (*apply)(const Value& left, const Value& right);
    /// Others get the default values of objects.
    bool takesObjects = false;

    bool isPrefix() const {
        return precedence == Precedence::negation || precedence == Precedence::sign;
    }
};

/// Null when there is none.
const Operator* findOperator(std::u16string_view symbol, bool prefix);

}  // namespace tovan::script
