/*
 * Finds the function or constant that a script means by a name, and checks numeric arguments
 * against bounds for the functions. The groups are searched one after the other, so the first
 * entry with a name wins.
 */
#include "platform/script/internal/built_ins.h"

#include <algorithm>
#include <array>

#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

// One instance for each number, so that a constant fits the same function pointer as a real
// function.
template <LONG number>
Value constant(std::span<const Value>) {
    return number;
}

constexpr BuiltIn kNumberConstants[] = {
    {u"vbbinarycompare", 0, 0, constant<0>},
    {u"vbtextcompare", 0, 0, constant<1>},
    {u"vbsunday", 0, 0, constant<1>},
    {u"vbmonday", 0, 0, constant<2>},
    {u"vbtuesday", 0, 0, constant<3>},
    {u"vbwednesday", 0, 0, constant<4>},
    {u"vbthursday", 0, 0, constant<5>},
    {u"vbfriday", 0, 0, constant<6>},
    {u"vbsaturday", 0, 0, constant<7>},
    {u"vbobjecterror", 0, 0, constant<INT32_MIN + 0x40000>},
};

}  // namespace

const BuiltIn* findBuiltIn(std::u16string_view name) {
    for (const std::span<const BuiltIn> group :
         {textFunctions(), numberFunctions(), arrayFunctions(), dateFunctions(),
          std::span<const BuiltIn>(kNumberConstants)}) {
        const auto found = std::ranges::find(group, name, &BuiltIn::name);
        if (found != group.end()) return &*found;
    }
    return nullptr;
}

// Both bounds are allowed values. The number is converted first, so a caller may cast or subtract
// without checking again.
LONG within(const Value& value, LONG lowest, LONG highest) {
    const LONG number = numberOf(value);
    if (number < lowest || number > highest) fail(Fault::badArgument, u"Invalid argument");
    return number;
}

}  // namespace tovan::script
