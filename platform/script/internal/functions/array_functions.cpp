/*
 * Implements the script functions that make arrays, ask for their bounds and classify values.
 * Classification uses the alternative that AnyValue holds, except that IsNumeric and IsDate also
 * try to read a text as what they ask for. IsDate therefore depends on the locale of the running
 * session.
 */
#include "platform/base/real_number.h"
#include "platform/script/internal/functions/built_ins.h"
#include "platform/script/internal/objects/object.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"
#include "platform/script/internal/values/dates.h"

/// Arrays, and what kind of value one is.
namespace tovan::script {
namespace {

/// UBound(array [, dimension])
LONG lastIndex(Arguments given) {
    const auto* const array = given[0].get<Array>();
    if (!array) fail(Fault::typeMismatch);
    // A dimension left out is the first. The lower bound of 1 must hold before the index is made
    // unsigned, or a 0 would turn into a huge place.
    const LONG dimension = given.has(1) ? within(given[1], 1) : 1;
    if (dimension > std::ssize(array->lasts())) fail(Fault::badIndex);
    return array->lasts()[static_cast<std::size_t>(dimension) - 1];
}

// TypeName and VarType both look up a row by the value's index(). The number for arrays is vbArray
// plus vbVariant, 8192 + 12 = 8204.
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
// Compares only the counts; the order of the rows must be kept by hand when AnyValue changes.
static_assert(std::size(kKinds) == std::variant_size_v<AnyValue>);

Value typeName(Arguments given) {
    const auto* const object = given[0].get<ObjectPtr>();
    if (!object) return Text(kKinds[given[0].index()].name);
    // The pointer can be null even though the value is an object, so it is tested before the call.
    return *object ? (*object)->typeName() : Text(u"Nothing");
}

bool isNumeric(const Value& value) {
    const auto* const text = value.get<Text>();
    return text ? parseReal(*text).has_value()
                : value.empty() || value.get<bool>() || value.get<LONG>() || value.get<double>();
}

Value isDate(Arguments given) {
    const auto* const text = given[0].get<Text>();
    // A value that is already a Date counts by its type alone. Numbers do not count, though a date
    // is stored as one: IsDate(5) is False.
    return text ? readDate(*text, session().locale).has_value() : given[0].get<Date>() != nullptr;
}

Value array(Arguments given) {
    List<Value> values;
    // The elements are copied into a List, whose memory comes from the script's budget, so a large
    // array can end the script here.
    for (std::size_t i = 0; i < given.size(); ++i) values.push_back(given[i]);
    return rowOf(std::move(values));
}

template <class Type>
Value holds(Arguments given) {
    return given[0].get<Type>() != nullptr;
}

// The closing true lets a function see an object itself. Without it, the object's default value
// would arrive instead, and IsObject, TypeName and VarType would answer for that, while Array
// would store it.
constexpr BuiltIn kArrayFunctions[] = {
    {u"array", 0, kMostElements, array, true},
    {u"isarray", 1, 1, holds<Array>},
    {u"isdate", 1, 1, isDate},
    {u"isempty", 1, 1, holds<std::monostate>},
    {u"isnull", 1, 1, holds<Null>},
    {u"isnumeric", 1, 1, [](Arguments given) { return Value(isNumeric(given[0])); }},
    {u"isobject", 1, 1, holds<ObjectPtr>, true},
    {u"lbound", 1, 2, [](Arguments given) { return lastIndex(given), Value(0); }},
    {u"typename", 1, 1, typeName, true},
    {u"ubound", 1, 2, [](Arguments given) { return Value(lastIndex(given)); }},
    {u"vartype", 1, 1, [](Arguments given) { return Value(kKinds[given[0].index()].number); },
     true},
};

}  // namespace

std::span<const BuiltIn> arrayFunctions() {
    return kArrayFunctions;
}

}  // namespace tovan::script
