/*
 * Supplies the script's mathematics, number conversions, rounding and random numbers. Two
 * templates wrap plain functions on doubles, so that Null, results that are not finite and whole
 * numbers are treated alike throughout. The random generator and the last number drawn live in the
 * session, where Randomize and Rnd share them.
 */
#include <cmath>

#include "platform/script/internal/functions/built_ins.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"

namespace tovan::script {
namespace {

/// Null gives Null.
template <double (*function)(double)>
Value real(Arguments given) {
    if (given[0].get<Null>()) return Null();
    const double result = function(realOf(given[0]));
    // The library reports a logarithm of 0 or a root of -1 as infinity or NaN, not as an
    // exception, so this check turns them into a script error.
    if (!std::isfinite(result)) fail(Fault::badArgument);
    return result;
}

/// The same, but a whole number stays one.
template <double (*function)(double)>
Value number(Arguments given) {
    const Value result = real<function>(given);
    // The type of the argument decides, not the result: Null and fractional arguments keep what
    // real gave. Going through double also lets Abs take the lowest LONG without overflow on the
    // way.
    return given[0].get<LONG>() ? numberFrom(realOf(result)) : result;
}

template <LONG lowest, LONG highest>
Value converted(Arguments given) {
    const LONG result = numberOf(given[0]);
    if (result < lowest || result > highest) fail(Fault::overflow);
    return result;
}

double signOf(double value) {
    // The difference of two truth values: -5 gives 0 - 1 = -1, and 0 gives 0.
    return (value > 0) - (value < 0);
}

/// Round(number [, decimals]); halves go to the even digit.
Value round(Arguments given) {
    const double factor = std::pow(10.0, given.has(1) ? within(given[1], 0, 15) : 0);
    // Going to the even digit comes from nearbyint in its default rounding mode: 2.5 gives 2 and
    // 3.5 gives 4.
    return std::nearbyint(realOf(given[0]) * factor) / factor;
}

void seed(DWORD seed) {
    session().randomNumbers.seed(seed);
}

Value randomize(Arguments given) {
    // Without an argument the seed comes from the system, so runs differ.
    seed(given.has(0) ? static_cast<DWORD>(numberOf(given[0])) : std::random_device()());
    return {};
}

/// Rnd([number]): 0 gives the last one again, and a negative number always the same one.
Value randomNumber(Arguments given) {
    // A missing argument acts like a positive one and draws a new number.
    const double wish = given.has(0) ? realOf(given[0]) : 1;
    // Equal negative numbers hash to the same seed, so the draw that follows repeats.
    if (wish < 0) seed(static_cast<DWORD>(std::hash<double>()(wish)));
    double& last = session().lastRandomNumber;
    // Nothing is drawn for 0, so the reference still holds the previous number.
    if (wish != 0) last = std::uniform_real_distribution<>()(session().randomNumbers);
    return last;
}

/// With the four decimals of money.
Value currency(Arguments given) {
    constexpr double kParts = 10'000;
    // 1.23456 becomes 12345.6, then 12346, and ends as 1.2346.
    return checkedReal(std::nearbyint(realOf(given[0]) * kParts) / kParts);
}

/// RGB(red, green, blue), where more than 255 is 255.
Value color(Arguments given) {
    LONG bits = 0;
    // Blue goes in first and red last, so red ends up in the lowest byte: RGB(1, 2, 3) is
    // 0x030201.
    for (const std::size_t part : {2, 1, 0})
        bits = bits << 8 | std::min(within(given[part], 0), LONG{UINT8_MAX});
    return bits;
}

constexpr BuiltIn kNumberFunctions[] = {
    {u"abs", 1, 1, number<std::fabs>},
    {u"atn", 1, 1, real<std::atan>},
    {u"cbool", 1, 1, [](Arguments given) { return Value(truthOf(given[0])); }},
    {u"cbyte", 1, 1, converted<0, UINT8_MAX>},
    {u"ccur", 1, 1, currency},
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
    {u"rgb", 3, 3, color},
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
