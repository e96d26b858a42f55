#pragma once

#include <span>
#include <variant>

#include "platform/base/types.h"
#include "platform/script/internal/budgeted.h"
#include "platform/script/internal/values/script_text.h"

/// What scripts reckon with. Everything here throws a ScriptError for values that it cannot take.
namespace tovan::script {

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
    List<Cell> elements_;
};

using AnyValue =
    std::variant<std::monostate, Null, bool, LONG, double, Date, Text, ObjectPtr, Array>;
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

Cell makeCell(Value value = {});

/// What a procedure or a member is called with. It may change what is a variable of the caller.
class Arguments {
  public:
    Arguments() = default;
    /// One that is left out, as in "Err.Raise 5, , text", is null.
    Arguments(std::span<const Cell> cells) : cells_(cells) {}
    Arguments(const List<Cell>& cells) : cells_(cells) {}

    std::size_t size() const { return cells_.size(); }
    bool empty() const { return cells_.empty(); }
    bool has(std::size_t place) const { return place < size() && cells_[place]; }
    /// Empty when it is left out.
    const Value& operator[](std::size_t place) const;
    std::span<const Cell> cells() const { return cells_; }

  private:
    std::span<const Cell> cells_;
};

/// An array with one dimension.
Value rowOf(List<Value> values);

/// Rounded; halves go to the even number.
LONG numberOf(const Value& value);
std::vector<LONG> numbersOf(Arguments values);
/// A number that must lie within these bounds.
LONG within(const Value& value, LONG lowest, LONG highest = INT32_MAX);
double realOf(const Value& value);
bool truthOf(const Value& value);
Text textOf(const Value& value);
/// A text is read as a date.
Date dateOf(const Value& value);
/// An integer while it fits 32 bits.
Value numberFrom(double number);
Value checkedReal(double number);
/// Negative, 0 or positive.
int compare(const Value& left, const Value& right);
/// Neither is a number: they are texts, or one is and the other is Empty.
bool areTexts(const Value& a, const Value& b);

}  // namespace tovan::script
