#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "platform/base/types.h"

/// What scripts reckon with. Everything here throws a ScriptError for values that it cannot take.
namespace tovan::script {

inline constexpr std::size_t kLongestText = 16 << 20;
inline constexpr std::size_t kMostElements = 1 << 20;

class Object;
struct Value;
/// A variable or an element. A caller shares it with the procedure that gets it by reference.
using Cell = std::shared_ptr<Value>;
/// Null is Nothing.
using ObjectPtr = std::shared_ptr<Object>;

struct Null {};

/// In local time.
struct Date {
    /// Since 30 December 1899, with the time of day as a fraction.
    double days = 0;
};

/// A copy has elements of its own.
class Array {
  public:
    /// Each dimension goes from 0 to its last index. One without dimensions has yet to get them.
    explicit Array(std::vector<LONG> lasts = {});
    Array(const Array& other);
    Array(Array&& other) = default;
    Array& operator=(Array other) noexcept;
    ~Array() = default;

    const std::vector<LONG>& lasts() const { return lasts_; }
    std::span<const Cell> elements() const { return elements_; }
    const Cell& at(std::span<const LONG> indexes) const;
    /// Keeps the elements. Only the last dimension may change.
    void resize(std::vector<LONG> lasts);

  private:
    std::vector<LONG> lasts_;
    /// The first index runs fastest.
    std::vector<Cell> elements_;
};

using AnyValue =
    std::variant<std::monostate, Null, bool, LONG, double, Date, std::u16string, ObjectPtr, Array>;
struct Value : AnyValue {
    using AnyValue::AnyValue;

    bool empty() const { return index() == 0; }
    /// Null when the value has another type.
    template <class Type>
    const Type* get() const {
        return std::get_if<Type>(this);
    }
    template <class Type>
    Type* get() {
        return std::get_if<Type>(this);
    }
};

/// An array with one dimension.
Value rowOf(std::vector<Value> values);

/// Rounded; halves go to the even number.
LONG numberOf(const Value& value);
double realOf(const Value& value);
bool truthOf(const Value& value);
std::u16string textOf(const Value& value);
/// A whole number while it fits 32 bits.
Value numberFrom(double number);
Value checkedText(std::u16string text);
/// Negative, 0 or positive.
int compare(const Value& left, const Value& right);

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
