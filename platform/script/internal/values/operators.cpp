/*
 * Holds the table of script operators, with the function that computes each, and the lookup by
 * symbol. The functions share one signature, so an evaluator can call any entry the same way, with
 * a prefix operator's operand on the right. Wrappers in the table decide what Null does before the
 * actual operation sees its operands.
 */
#include "platform/script/internal/values/operators.h"

#include <cmath>
#include <functional>

#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

using Operand = const Value&;

bool isNull(Operand value) {
    return value.get<Null>();
}
bool isWhole(Operand value) {
    return value.empty() || value.get<bool>() || value.get<LONG>();
}

/// What is done with Null gives Null.
template <Value (*apply)(Operand, Operand)>
Value unlessNull(Operand a, Operand b) {
    // Taking the function as a template argument leaves a plain function, so a wrapped operation
    // still fits the pointer in Operator.
    return isNull(a) || isNull(b) ? Value(Null()) : apply(a, b);
}

template <class Operation>
Value arithmetic(Operand a, Operand b) {
    const double result = Operation()(realOf(a), realOf(b));
    // The sum is formed as a double and becomes whole again only if both operands were; a real
    // operand keeps the result real.
    return isWhole(a) && isWhole(b) ? numberFrom(result) : checkedReal(result);
}
template <class Relation>
Value comparison(Operand a, Operand b) {
    // compare gives the sign of the order, so one template serves six operators by setting that
    // sign against 0.
    return Relation()(compare(a, b), 0);
}
/// Numbers are combined bit by bit.
template <class Operation>
Value logic(Operand a, Operand b) {
    const LONG bits = Operation()(numberOf(a), numberOf(b));
    return a.get<bool>() && b.get<bool>() ? Value(bits != 0) : Value(bits);
}
/// Null stands for what is not known, which may make no difference.
template <class Operation, bool decisive>
Value logicWithNull(Operand a, Operand b) {
    if (!isNull(a) && !isNull(b)) return logic<Operation>(a, b);
    Operand known = isNull(a) ? b : a;
    // "or" is decided by a true operand and "and" by a false one, whatever the other is. The known
    // operand itself is returned then, not a bool.
    return !isNull(known) && truthOf(known) == decisive ? known : Value(Null());
}

Value negation(Operand, Operand b) {
    // A bool stays a bool; a number has its bits flipped, so 5 gives -6.
    return b.get<bool>() ? Value(!truthOf(b)) : Value(~numberOf(b));
}
Value concatenation(Operand a, Operand b) {
    const auto text = [](Operand value) { return isNull(value) ? Text() : textOf(value); };
    return Text::joined(text(a), text(b));
}
Value sum(Operand a, Operand b) {
    // The order of the tests matters: texts are joined before anything reads them as numbers, and
    // a date on either side makes the sum a date.
    if (areTexts(a, b)) return concatenation(a, b);
    if (a.get<Date>() || b.get<Date>()) return Date{realOf(a) + realOf(b)};
    return arithmetic<std::plus<>>(a, b);
}
Value difference(Operand a, Operand b) {
    if (a.get<Date>() && !b.get<Date>()) return Date{realOf(a) - realOf(b)};
    return arithmetic<std::minus<>>(a, b);
}

template <class Number>
Number divisor(Number number) {
    // Also needed for the whole divisions, where dividing by 0 is undefined rather than infinite.
    if (number == 0) fail(Fault::divisionByZero);
    return number;
}
Value quotient(Operand a, Operand b) {
    return checkedReal(realOf(a) / divisor(realOf(b)));
}
template <class Operation>
Value wholeDivision(Operand a, Operand b) {
    return numberFrom(static_cast<double>(
        Operation()(std::int64_t{numberOf(a)}, std::int64_t{divisor(numberOf(b))})));
}
Value power(Operand a, Operand b) {
    const double result = std::pow(realOf(a), realOf(b));
    // NaN, as from a negative base with a fractional exponent, is a bad argument; an infinite
    // result is left to checkedReal.
    if (std::isnan(result)) fail(Fault::badArgument);
    return checkedReal(result);
}

Value isSameObject(Operand a, Operand b) {
    if (!a.get<ObjectPtr>() || !b.get<ObjectPtr>()) fail(Fault::objectRequired);
    return *a.get<ObjectPtr>() == *b.get<ObjectPtr>();
}

struct Implies {
    // Bit by bit, a result bit is 0 only where `a` has 1 and `b` has 0.
    LONG operator()(LONG a, LONG b) const { return ~a | b; }
};
struct Agrees {
    LONG operator()(LONG a, LONG b) const { return ~(a ^ b); }
};

// "or", "and", "&" and "is" do without unlessNull, as they treat Null in their own way. A prefix
// operator is known by its precedence alone, so a new one needs a level that isPrefix accepts.
constexpr Operator kOperators[] = {
    {u"imp", Precedence::implication, unlessNull<logic<Implies>>},
    {u"eqv", Precedence::equivalence, unlessNull<logic<Agrees>>},
    {u"xor", Precedence::exclusiveOr, unlessNull<logic<std::bit_xor<>>>},
    {u"or", Precedence::inclusiveOr, logicWithNull<std::bit_or<>, true>},
    {u"and", Precedence::conjunction, logicWithNull<std::bit_and<>, false>},
    {u"not", Precedence::negation, unlessNull<negation>},
    {u"is", Precedence::comparison, isSameObject, true},
    {u"=", Precedence::comparison, unlessNull<comparison<std::equal_to<>>>},
    {u"<>", Precedence::comparison, unlessNull<comparison<std::not_equal_to<>>>},
    {u"<", Precedence::comparison, unlessNull<comparison<std::less<>>>},
    {u"<=", Precedence::comparison, unlessNull<comparison<std::less_equal<>>>},
    {u">", Precedence::comparison, unlessNull<comparison<std::greater<>>>},
    {u">=", Precedence::comparison, unlessNull<comparison<std::greater_equal<>>>},
    {u"&", Precedence::concatenation, concatenation},
    {u"+", Precedence::sum, unlessNull<sum>},
    {u"-", Precedence::sum, unlessNull<difference>},
    {u"mod", Precedence::remainder, unlessNull<wholeDivision<std::modulus<>>>},
    {u"\\", Precedence::wholeQuotient, unlessNull<wholeDivision<std::divides<>>>},
    {u"*", Precedence::product, unlessNull<arithmetic<std::multiplies<>>>},
    {u"/", Precedence::product, unlessNull<quotient>},
    {u"+", Precedence::sign, unlessNull<arithmetic<std::plus<>>>},
    {u"-", Precedence::sign, unlessNull<arithmetic<std::minus<>>>},
    {u"^", Precedence::power, unlessNull<power>},
};

}  // namespace

const Operator* findOperator(std::u16string_view symbol, bool prefix) {
    for (const Operator& each : kOperators) {
        // The prefix test separates the sign "-" from the difference "-". The result points into
        // the static table and stays valid.
        if (each.symbol == symbol && each.isPrefix() == prefix) return &each;
    }
    return nullptr;
}

}  // namespace tovan::script
