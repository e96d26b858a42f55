#include <cmath>
#include <random>

#include "platform/script/internal/built_ins.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

using Arguments = std::span<const Value>;

/// Null gives Null.
template <double (*function)(double)>
Value real(Arguments given) {
    if (given[0].get<Null>()) return Null();
    const double result = function(realOf(given[0]));
    if (!std::isfinite(result)) fail(Fault::badArgument, u"Invalid argument");
    return result;
}

/// The same, but a whole number stays one.
template <double (*function)(double)>
Value number(Arguments given) {
    const Value result = real<function>(given);
    return given[0].get<LONG>() ? numberFrom(realOf(result)) : result;
}

template <LONG lowest, LONG highest>
Value converted(Arguments given) {
    const LONG result = numberOf(given[0]);
    if (result < lowest || result > highest) fail(Fault::overflow, u"Overflow");
    return result;
}

double signOf(double value) {
    return (value > 0) - (value < 0);
}

/// Round(number [, decimals]); halves go to the even digit.
Value round(Arguments given) {
    const double factor = std::pow(10.0, given.size() > 1 ? within(given[1], 0, 15) : 0);
    return std::nearbyint(realOf(given[0]) * factor) / factor;
}

thread_local std::minstd_rand randomNumbers;

Value randomize(Arguments given) {
    randomNumbers.seed(given.empty() ? std::random_device()()
                                     : static_cast<DWORD>(numberOf(given[0])));
    return {};
}

Value randomNumber(Arguments) {
    return std::uniform_real_distribution<>()(randomNumbers);
}

constexpr BuiltIn kNumberFunctions[] = {
    {u"abs", 1, 1, number<std::fabs>},
    {u"atn", 1, 1, real<std::atan>},
    {u"cbool", 1, 1, [](Arguments given) { return Value(truthOf(given[0])); }},
    {u"cbyte", 1, 1, converted<0, UINT8_MAX>},
    {u"cdbl", 1, 1, [](Arguments given) { return Value(realOf(given[0])); }},
    {u"cint", 1, 1, converted<INT16_MIN, INT16_MAX>},
    {u"clng", 1, 1, converted<INT32_MIN, INT32_MAX>},
    {u"cos", 1, 1, real<std::cos>},
    {u"csng", 1, 1,
     [](Arguments given) { return Value(double{static_cast<float>(realOf(given[0]))}); }},
    {u"exp", 1, 1, real<std::exp>},
    {u"fix", 1, 1, number<std::trunc>},
    {u"int", 1, 1, number<std::floor>},
    {u"log", 1, 1, real<std::log>},
    {u"randomize", 0, 1, randomize},
    {u"rnd", 0, 1, randomNumber},
    {u"round", 1, 2, round},
    {u"sgn", 1, 1, number<signOf>},
    {u"sin", 1, 1, real<std::sin>},
    {u"sqr", 1, 1, real<std::sqrt>},
    {u"tan", 1, 1, real<std::tan>},
};

}  // namespace

std::span<const BuiltIn> numberFunctions() {
    return kNumberFunctions;
}

}  // namespace tovan::script
