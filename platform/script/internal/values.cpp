#include "platform/script/internal/values.h"

#include <functional>

#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

using Value = const VARIANT&;

template <class Type>
Type converted(Value value) {
    Type result{};
    const HRESULT outcome = convert(value, &result);
    if (outcome == DISP_E_OVERFLOW) fail(Fault::overflow, u"Overflow");
    if (FAILED(outcome)) fail(Fault::typeMismatch, u"Type mismatch");
    return result;
}

std::int64_t wide(Value value) {
    return numberOf(value);
}

std::int64_t divisor(Value value) {
    if (wide(value) == 0) fail(Fault::divisionByZero, u"Division by zero");
    return wide(value);
}

bool areTexts(Value a, Value b) {
    return (a.get<BSTR>() && (b.get<BSTR>() || b.empty())) || (a.empty() && b.get<BSTR>());
}

template <class Operation>
VARIANT arithmetic(Value a, Value b) {
    return checkedNumber(Operation()(wide(a), wide(b)));
}
template <class Operation>
VARIANT division(Value a, Value b) {
    return checkedNumber(Operation()(wide(a), divisor(b)));
}
template <class Relation>
VARIANT comparison(Value a, Value b) {
    return Relation()(compare(a, b), 0);
}
/// Numbers are combined bit by bit.
template <class Operation>
VARIANT logic(Value a, Value b) {
    const LONG bits = Operation()(numberOf(a), numberOf(b));
    return a.get<VARIANT_BOOL>() && b.get<VARIANT_BOOL>() ? VARIANT(bits != 0) : VARIANT(bits);
}

VARIANT negation(Value, Value b) {
    return b.get<VARIANT_BOOL>() ? VARIANT(!truthOf(b)) : VARIANT(~numberOf(b));
}
VARIANT concatenation(Value a, Value b) {
    return checkedText(textOf(a) + textOf(b));
}
VARIANT sum(Value a, Value b) {
    return areTexts(a, b) ? concatenation(a, b) : arithmetic<std::plus<>>(a, b);
}
/// There are no fractions, and a rounded result would be a wrong one.
VARIANT quotient(Value a, Value b) {
    if (wide(a) % divisor(b) != 0) fail(Fault::typeMismatch, u"The result is no whole number");
    return division<std::divides<>>(a, b);
}
VARIANT power(Value a, Value b) {
    if (wide(b) < 0) fail(Fault::typeMismatch, u"The result is no whole number");
    VARIANT result = 1, factor = a;
    for (LONG exponent = numberOf(b); exponent > 0; exponent /= 2) {
        if (exponent % 2) result = arithmetic<std::multiplies<>>(result, factor);
        if (exponent > 1) factor = arithmetic<std::multiplies<>>(factor, factor);
    }
    return result;
}

constexpr Operator kOperators[] = {
    {u"xor", Precedence::exclusiveOr, logic<std::bit_xor<>>},
    {u"or", Precedence::inclusiveOr, logic<std::bit_or<>>},
    {u"and", Precedence::conjunction, logic<std::bit_and<>>},
    {u"not", Precedence::negation, negation},
    {u"=", Precedence::comparison, comparison<std::equal_to<>>},
    {u"<>", Precedence::comparison, comparison<std::not_equal_to<>>},
    {u"<", Precedence::comparison, comparison<std::less<>>},
    {u"<=", Precedence::comparison, comparison<std::less_equal<>>},
    {u">", Precedence::comparison, comparison<std::greater<>>},
    {u">=", Precedence::comparison, comparison<std::greater_equal<>>},
    {u"&", Precedence::concatenation, concatenation},
    {u"+", Precedence::sum, sum},
    {u"-", Precedence::sum, arithmetic<std::minus<>>},
    {u"mod", Precedence::remainder, division<std::modulus<>>},
    {u"\\", Precedence::wholeQuotient, division<std::divides<>>},
    {u"*", Precedence::product, arithmetic<std::multiplies<>>},
    {u"/", Precedence::product, quotient},
    {u"+", Precedence::sign, arithmetic<std::plus<>>},
    {u"-", Precedence::sign, arithmetic<std::minus<>>},
    {u"^", Precedence::power, power},
};

}  // namespace

LONG numberOf(Value value) {
    return value.empty() ? 0 : converted<LONG>(value);
}

bool truthOf(Value value) {
    return !value.empty() && converted<VARIANT_BOOL>(value);
}

std::u16string textOf(Value value) {
    if (value.get<VARIANT_BOOL>()) return truthOf(value) ? u"True" : u"False";
    return converted<BSTR>(value).str();
}

VARIANT checkedNumber(std::int64_t number) {
    if (!std::in_range<LONG>(number)) fail(Fault::overflow, u"Overflow");
    return static_cast<LONG>(number);
}

VARIANT checkedText(std::u16string_view text) {
    if (text.size() > kLongestText) fail(Fault::textTooLong, u"Out of string space");
    return text;
}

int compare(Value left, Value right) {
    if (areTexts(left, right)) return textOf(left).compare(textOf(right));
    // A text that reads as no number comes after all numbers.
    const auto rank = [](Value value) {
        LONG number = 0;
        return value.get<BSTR>() && FAILED(convert(value, &number)) ? INT64_MAX : wide(value);
    };
    return (rank(left) > rank(right)) - (rank(left) < rank(right));
}

const Operator* findOperator(std::u16string_view symbol, bool prefix) {
    for (const Operator& each : kOperators) {
        if (each.symbol == symbol && each.isPrefix() == prefix) return &each;
    }
    return nullptr;
}

}  // namespace tovan::script
