/*
 * Carries out the arithmetic, comparisons and conversions of scripts on values whose type is known
 * only at run time, and keeps their arrays. A caller looks up an operator in a table and calls it
 * through its function pointer. Most entries settle Null first; then realOf, numberOf, truthOf or
 * textOf bring the operands to one C++ type, and the result is checked and wrapped as a Value
 * again. What cannot be converted or leaves its range ends in fail. Arrays hold shared cells, so a
 * resize leaves the remaining cells in place, while a copy gets new ones.
 */
#include "platform/script/internal/values.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <functional>

#include "platform/base/real_number.h"
#include "platform/base/text.h"
#include "platform/script/internal/dates.h"
#include "platform/script/internal/override.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

[[noreturn]] void failType() {
    fail(Fault::typeMismatch, u"Type mismatch");
}

// Multiplies the sizes of the dimensions, each one more than its last index: (2, 3) gives 3 * 4 =
// 12. A last index of -1 is a dimension without elements, and an empty list gives 0.
std::size_t elementCount(const std::vector<LONG>& lasts) {
    std::size_t count = lasts.empty() ? 0 : 1;
    for (const LONG last : lasts) {
        if (last < -1) fail(Fault::badIndex, u"Subscript out of range");
        count *= static_cast<std::size_t>(last) + 1;
        // Tested after every factor, so that the count is at most 2^20 before the next one and a
        // 64-bit product cannot overflow.
        if (count > kMostElements) fail(Fault::outOfMemory, u"Out of memory");
    }
    return count;
}

std::vector<Cell> emptyCells(std::size_t count) {
    std::vector<Cell> cells(count);
    // The vector starts with null pointers, but the code here dereferences cells without a test.
    for (Cell& cell : cells) cell = std::make_shared<Value>();
    return cells;
}

double realIn(std::u16string_view text) {
    if (const auto number = parseReal(text)) return *number;
    // Hexadecimal comes second, for texts that parseReal does not take: "&H1F" gives 31.
    if (const auto digits = trim(text); startsWithIgnoringCase(digits, u"&H")) {
        if (const auto number = parseNumber(digits.substr(2), 16)) return *number;
    }
    failType();
}

/// With 15 digits, as in English.
std::u16string textOfReal(double number) {
    std::array<char, 32> digits;
    // Rounding to 15 digits hides the noise of binary fractions: 0.1 + 0.2 is written as 0.3. An
    // exponent is upper-cased below, so 1e20 becomes 1E+20.
    const auto end =
        std::to_chars(digits.begin(), digits.end(), number, std::chars_format::general, 15).ptr;
    return toUpper(fromUtf8({digits.begin(), end}));
}

// Operators

using Operand = const Value&;

bool isNull(Operand value) {
    return value.get<Null>();
}
bool isWhole(Operand value) {
    return value.empty() || value.get<bool>() || value.get<LONG>();
}
// An empty value counts as a text beside a text, but two empty ones do not, so they are added and
// compared as numbers.
bool areTexts(Operand a, Operand b) {
    const auto isText = [](Operand value) { return value.get<std::u16string>(); };
    return (isText(a) && (isText(b) || b.empty())) || (a.empty() && isText(b));
}

/// What is done with Null gives Null.
template <Value (*apply)(Operand, Operand)>
Value unlessNull(Operand a, Operand b) {
    return isNull(a) || isNull(b) ? Value(Null()) : apply(a, b);
}

Value checkedReal(double number) {
    if (!std::isfinite(number)) fail(Fault::overflow, u"Overflow");
    return number;
}

template <class Operation>
Value arithmetic(Operand a, Operand b) {
    const double result = Operation()(realOf(a), realOf(b));
    // Whole operands give a LONG while the result fits: 2147483647 + 1 goes on as a double instead
    // of wrapping. If either operand is something else, the result stays a double, even 1.5 + 1.5.
    return isWhole(a) && isWhole(b) ? numberFrom(result) : checkedReal(result);
}
template <class Relation>
Value comparison(Operand a, Operand b) {
    return Relation()(compare(a, b), 0);
}
/// Numbers are combined bit by bit.
template <class Operation>
Value logic(Operand a, Operand b) {
    // True is -1, all bits set, so the bitwise operations also serve for truths. Two truths give a
    // truth; True and 6 give the number 6.
    const LONG bits = Operation()(numberOf(a), numberOf(b));
    return a.get<bool>() && b.get<bool>() ? Value(bits != 0) : Value(bits);
}
/// Null stands for what is not known, which may make no difference.
template <class Operation, bool decisive>
Value logicWithNull(Operand a, Operand b) {
    if (!isNull(a) && !isNull(b)) return logic<Operation>(a, b);
    Operand known = isNull(a) ? b : a;
    // The value that decides is true for "or" and false for "and". Null or 5 is 5, Null or False
    // is Null, and Null and False is False. Two Nulls leave `known` Null as well.
    return !isNull(known) && truthOf(known) == decisive ? known : Value(Null());
}

Value negation(Operand, Operand b) {
    return b.get<bool>() ? Value(!truthOf(b)) : Value(~numberOf(b));
}
Value concatenation(Operand a, Operand b) {
    // Null joins as an empty text, which is why the table does not wrap this function in
    // unlessNull.
    const auto text = [](Operand value) { return isNull(value) ? u"" : textOf(value); };
    return checkedText(text(a) + text(b));
}
Value sum(Operand a, Operand b) {
    // Texts are joined only when neither side is a number: "1" + "2" is "12", but "1" + 2 is 3.
    if (areTexts(a, b)) return concatenation(a, b);
    if (a.get<Date>() || b.get<Date>()) return Date{realOf(a) + realOf(b)};
    return arithmetic<std::plus<>>(a, b);
}
Value difference(Operand a, Operand b) {
    // A date less a number is a date; a date less a date falls through and gives the number of
    // days between them.
    if (a.get<Date>() && !b.get<Date>()) return Date{realOf(a) - realOf(b)};
    return arithmetic<std::minus<>>(a, b);
}

template <class Number>
Number divisor(Number number) {
    if (number == 0) fail(Fault::divisionByZero, u"Division by zero");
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
    // A negative base with a fractional exponent gives NaN, which has to be caught before
    // checkedReal reports it as an overflow.
    if (std::isnan(result)) fail(Fault::badArgument, u"Invalid argument");
    return checkedReal(result);
}

Value isSameObject(Operand a, Operand b) {
    if (!a.get<ObjectPtr>() || !b.get<ObjectPtr>()) fail(Fault::objectRequired, u"Object required");
    // Compares the pointers, not the contents; two that are both Nothing are the same.
    return *a.get<ObjectPtr>() == *b.get<ObjectPtr>();
}

struct Implies {
    LONG operator()(LONG a, LONG b) const { return ~a | b; }
};
struct Agrees {
    LONG operator()(LONG a, LONG b) const { return ~(a ^ b); }
};

// Symbols are in lower case and matched exactly. "+" and "-" stand here twice, told apart by their
// precedence. The sign entries reuse the arithmetic with two operands: with an empty left one,
// which counts as a whole 0, "-" gives 0 - right and keeps a LONG whole.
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
        if (each.symbol == symbol && each.isPrefix() == prefix) return &each;
    }
    return nullptr;
}

// Arrays

Array::Array(std::vector<LONG> lasts)
    : lasts_(std::move(lasts)), elements_(emptyCells(elementCount(lasts_))) {}

// Nested arrays come back here through the copy of each Value, so `depth` counts the copies in
// progress on this thread. The limit turns very deep nesting into a script error before the native
// stack runs out.
Array::Array(const Array& other) : lasts_(other.lasts_) {
    constexpr int kDeepestNesting = 100;
    thread_local int depth = 0;
    if (depth >= kDeepestNesting) fail(Fault::tooDeep, u"Out of stack space");
    const Override deeper(depth, depth + 1);
    for (const Cell& element : other.elements_)
        elements_.push_back(std::make_shared<Value>(*element));
}

// The parameter is already a copy, so a copy that fails leaves this array as it was. The old
// elements go with `other`.
Array& Array::operator=(Array other) noexcept {
    lasts_.swap(other.lasts_);
    elements_.swap(other.elements_);
    return *this;
}

const Cell& Array::at(std::span<const LONG> indexes) const {
    std::size_t place = 0;
    bool exists = !lasts_.empty() && indexes.size() == lasts_.size();
    // Goes from the last dimension to the first, so that the first index has a step of 1. With
    // last indexes (2, 3), the element (1, 2) is at 2 * 3 + 1 = 7. The loop ends at the first bad
    // index, and `place` is then not used.
    for (std::size_t i = lasts_.size(); exists && i-- > 0;) {
        exists = indexes[i] >= 0 && indexes[i] <= lasts_[i];
        place = place * (static_cast<std::size_t>(lasts_[i]) + 1) +
                static_cast<std::size_t>(indexes[i]);
    }
    if (!exists) fail(Fault::badIndex, u"Subscript out of range");
    return elements_[place];
}

void Array::resize(std::vector<LONG> lasts) {
    // Comes first because it also validates the new bounds, before anything changes.
    const std::size_t count = elementCount(lasts);
    // The last dimension has the widest step, so changing it alone only adds or drops cells at the
    // end: (2, 3) to (2, 4) appends 3 to the 12. Equal sizes, tested first, ensure that end() - 1
    // exists.
    const bool keepsOthers =
        lasts_.empty() || (lasts.size() == lasts_.size() &&
                           std::equal(lasts.begin(), lasts.end() - 1, lasts_.begin()));
    if (!keepsOthers) fail(Fault::badIndex, u"Subscript out of range");
    const std::size_t kept = std::min(count, elements_.size());
    elements_.resize(kept);
    std::ranges::move(emptyCells(count - kept), std::back_inserter(elements_));
    lasts_ = std::move(lasts);
}

Value rowOf(std::vector<Value> values) {
    // The size is capped before the cast to LONG, at one above the limit so that the constructor
    // still refuses it. No values give a last index of -1, a dimension without elements.
    Array row({static_cast<LONG>(std::min(values.size(), kMostElements + 1)) - 1});
    std::size_t place = 0;
    for (Value& value : values) *row.elements()[place++] = std::move(value);
    return row;
}

// Conversions

double realOf(Operand value) {
    if (value.empty()) return 0;
    if (const auto* truth = value.get<bool>()) return *truth ? -1 : 0;
    if (const auto* number = value.get<LONG>()) return *number;
    if (const auto* number = value.get<double>()) return *number;
    if (const auto* date = value.get<Date>()) return date->days;
    if (const auto* text = value.get<std::u16string>()) return realIn(*text);
    if (isNull(value)) fail(Fault::nullNotAllowed, u"Invalid use of Null");
    failType();
}

LONG numberOf(Operand value) {
    // With the default rounding mode 2.5 gives 2 and 3.5 gives 4. The range is tested on the
    // double, since casting one that does not fit is undefined.
    const double whole = std::nearbyint(realOf(value));
    if (whole < INT32_MIN || whole > INT32_MAX) fail(Fault::overflow, u"Overflow");
    return static_cast<LONG>(whole);
}

bool truthOf(Operand value) {
    if (isNull(value)) return false;
    // The words are tried first because realOf would refuse them; any other text must read as a
    // number.
    if (const auto* text = value.get<std::u16string>()) {
        for (const bool truth : {true, false}) {
            if (equalIgnoringCase(*text, truth ? u"True" : u"False")) return truth;
        }
    }
    return realOf(value) != 0;
}

std::u16string textOf(Operand value) {
    if (const auto* text = value.get<std::u16string>()) return *text;
    if (const auto* truth = value.get<bool>()) return *truth ? u"True" : u"False";
    if (const auto* date = value.get<Date>()) return textOfDate(*date);
    return value.empty() ? u"" : textOfReal(realOf(value));
}

Value numberFrom(double number) {
    if (number == std::trunc(number) && number >= INT32_MIN && number <= INT32_MAX)
        return static_cast<LONG>(number);
    return checkedReal(number);
}

Value checkedText(std::u16string text) {
    if (text.size() > kLongestText) fail(Fault::textTooLong, u"Out of string space");
    return text;
}

int compare(Operand left, Operand right) {
    if (areTexts(left, right)) return textOf(left).compare(textOf(right));
    // A text that reads as no number comes after all numbers.
    const auto rank = [](Operand value) {
        const auto* const text = value.get<std::u16string>();
        // A text beside a number is compared by its numeric value, so "10" is above 9, while the
        // texts "10" and "9" compare by character and come out the other way round.
        return text && !parseReal(*text) ? HUGE_VAL : realOf(value);
    };
    return (rank(left) > rank(right)) - (rank(left) < rank(right));
}

}  // namespace tovan::script
