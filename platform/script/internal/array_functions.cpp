/*
 * Implements the script functions that make arrays, ask for their bounds and tell what kind of
 * value something is. The questions about kind rest on which alternative of AnyValue the value
 * holds: either as an index into a table of names and numbers, or by asking for one type and
 * checking for null.
 */
#include "platform/base/real_number.h"
#include "platform/script/internal/built_ins.h"
#include "platform/script/internal/objects.h"
#include "platform/script/internal/script_error.h"

/// Arrays, and what kind of value one is.
namespace tovan::script {
namespace {

using Arguments = std::span<const Value>;

/// UBound(array [, dimension])
LONG lastIndex(Arguments given) {
    // get() gives a pointer, null when the value holds another type.
    const auto* const array = given[0].get<Array>();
    if (!array) fail(Fault::typeMismatch, u"Type mismatch");
    // Dimensions count from 1, and the lower bound keeps the subtraction below from going under 0.
    // With lasts of {4, 2}, UBound(a, 2) reads place 1 and gives 2.
    const LONG dimension = given.size() > 1 ? within(given[1], 1) : 1;
    if (dimension > std::ssize(array->lasts())) fail(Fault::badIndex, u"Subscript out of range");
    return array->lasts()[static_cast<std::size_t>(dimension) - 1];
}

struct ValueKind {
    std::u16string_view name;
    /// As VarType() gives it.
    LONG number;
};
/// In the order of AnyValue.
constexpr ValueKind kKinds[] = {
    {u"Empty", 0}, {u"Null", 1},   {u"Boolean", 11}, {u"Long", 3},         {u"Double", 5},
    {u"Date", 7},  {u"String", 8}, {u"Object", 9},   {u"Variant()", 8204},
};
// This catches a kind that was added or dropped, but not two in the wrong order.
static_assert(std::size(kKinds) == std::variant_size_v<AnyValue>);

// An object names its own type; one that is null is "Nothing".
Value typeName(Arguments given) {
    const auto* const object = given[0].get<ObjectPtr>();
    if (!object) return std::u16string(kKinds[given[0].index()].name);
    return *object ? (*object)->typeName() : u"Nothing";
}

// The pointers are tested, not the values, so False and 0 count as numeric too. Null, dates,
// objects and arrays do not; a text does when it parses as a number.
bool isNumeric(const Value& value) {
    const auto* const text = value.get<std::u16string>();
    return text ? parseReal(*text).has_value()
                : value.empty() || value.get<bool>() || value.get<LONG>() || value.get<double>();
}

template <class Type>
Value holds(Arguments given) {
    return given[0].get<Type>() != nullptr;
}

// LBound calls lastIndex() only for its checks, so a wrong array or dimension fails as in UBound;
// the answer is 0 for every dimension.
constexpr BuiltIn kArrayFunctions[] = {
    {u"array", 0, kMostElements,
     [](Arguments given) {
         return rowOf({given.begin(), given.end()});
     }},
    {u"isarray", 1, 1, holds<Array>},
    {u"isdate", 1, 1, holds<Date>},
    {u"isempty", 1, 1, holds<std::monostate>},
    {u"isnull", 1, 1, holds<Null>},
    {u"isnumeric", 1, 1, [](Arguments given) { return Value(isNumeric(given[0])); }},
    {u"isobject", 1, 1, holds<ObjectPtr>},
    {u"lbound", 1, 2, [](Arguments given) { return lastIndex(given), Value(0); }},
    {u"typename", 1, 1, typeName},
    {u"ubound", 1, 2, [](Arguments given) { return Value(lastIndex(given)); }},
    {u"vartype", 1, 1, [](Arguments given) { return Value(kKinds[given[0].index()].number); }},
};

}  // namespace

std::span<const BuiltIn> arrayFunctions() {
    return kArrayFunctions;
}

}  // namespace tovan::script
