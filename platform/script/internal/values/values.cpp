/*
 * Stores script arrays as one flat list of cells and converts script values from one type to
 * another. Conversions meet in realOf, which gives a double or fails; truthOf, textOf and dateOf
 * treat their own types first and then fall back on it. Reading a text as a date takes the locale
 * from the current session. Copying nested arrays keeps a depth for each thread, and ending them
 * keeps a list, which bounds how deep these calls go.
 */
#include "platform/script/internal/values/values.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include "platform/base/real_number.h"
#include "platform/base/text.h"
#include "platform/script/internal/override.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"
#include "platform/script/internal/values/dates.h"

namespace tovan::script {
namespace {

using Operand = const Value&;

// Last indexes 2 and 1 give 3 * 2 = 6 elements, no dimensions give 0, and a last index of -1 makes
// the whole array empty.
std::size_t elementCount(const std::vector<LONG>& lasts) {
    std::size_t count = lasts.empty() ? 0 : 1;
    for (const LONG last : lasts) {
        if (last < -1) fail(Fault::badIndex);
        count *= static_cast<std::size_t>(last) + 1;
        // Checked after each factor, so the count is at most 2^20 before the next one and the
        // product fits 64 bits.
        if (count > kMostElements) fail(Fault::outOfMemory);
    }
    return count;
}

List<Cell> emptyCells(std::size_t count) {
    List<Cell> cells(count);
    for (Cell& cell : cells) cell = makeCell();
    return cells;
}

double realIn(std::u16string_view text) {
    if (const auto number = parseReal(text)) return *number;
    // A text such as "&HFF" gives 255.
    if (const auto digits = trim(text); startsWithIgnoringCase(digits, u"&H")) {
        if (const auto number = parseNumber(digits.substr(2), 16)) return *number;
    }
    fail(Fault::typeMismatch);
}

/// With 15 digits, as in English.
std::u16string textOfReal(double number) {
    std::array<char, 32> digits;
    const auto end =
        std::to_chars(digits.begin(), digits.end(), number, std::chars_format::general, 15).ptr;
    return toUpper(fromUtf8({digits.begin(), end}));
}

/// Arrays can lie deeper in each other than the stack goes, so they end one by one.
struct CellValue : Value {
    explicit CellValue(Value value) : Value(std::move(value)) {}
    CellValue(const CellValue&) = delete;
    ~CellValue() {
        // Points to the list of the outermost destructor at work on this thread. Those that run
        // inside it move their arrays there and return, so the calls do not nest with the arrays.
        thread_local std::vector<Array>* waiting = nullptr;
        Array* const array = get<Array>();
        if (!array) return;
        if (waiting) {
            waiting->push_back(std::move(*array));
            return;
        }
        std::vector<Array> inner;
        const Override collecting(waiting, &inner);
        *array = Array();
        while (!inner.empty()) {
            // Taken off the list first, because its end at the close of each round adds the arrays
            // of its own elements to the same list.
            const Array last = std::move(inner.back());
            inner.pop_back();
        }
    }
};

}  // namespace

Cell makeCell(Value value) {
    return makeShared<CellValue>(std::move(value));
}

const Value& Arguments::operator[](std::size_t place) const {
    static const Value nothing;
    return has(place) ? *cells_[place] : nothing;
}

// Arrays

Array::Array(std::vector<LONG> lasts)
    : lasts_(std::move(lasts)), elements_(emptyCells(elementCount(lasts_))) {}

// Copying an element that is an array comes back here, so the depth counts the levels. The 101st
// level fails instead of using up the stack.
Array::Array(const Array& other) : lasts_(other.lasts_) {
    constexpr int kDeepestNesting = 100;
    thread_local int depth = 0;
    if (depth >= kDeepestNesting) fail(Fault::tooDeep);
    const Override deeper(depth, depth + 1);
    elements_.reserve(other.elements_.size());
    for (const Cell& element : other.elements_) elements_.push_back(makeCell(*element));
}

// The copy is made before the call, so a failure there leaves this array as it was.
Array& Array::operator=(Array other) noexcept {
    lasts_.swap(other.lasts_);
    elements_.swap(other.elements_);
    return *this;
}

const Cell& Array::at(std::span<const LONG> indexes) const {
    std::size_t place = 0;
    bool exists = !lasts_.empty() && indexes.size() == lasts_.size();
    // Goes from the last dimension to the first. With last indexes 2 and 1, element (1, 1) is at 1
    // * 3 + 1 = 4.
    for (std::size_t i = lasts_.size(); exists && i-- > 0;) {
        exists = indexes[i] >= 0 && indexes[i] <= lasts_[i];
        place = place * (static_cast<std::size_t>(lasts_[i]) + 1) +
                static_cast<std::size_t>(indexes[i]);
    }
    if (!exists) fail(Fault::badIndex);
    return elements_[place];
}

void Array::resize(std::vector<LONG> lasts) {
    const std::size_t count = elementCount(lasts);
    // As the first index runs fastest, a change of the last dimension leaves every kept element at
    // its place.
    const bool keepsOthers =
        lasts_.empty() || (lasts.size() == lasts_.size() &&
                           std::equal(lasts.begin(), lasts.end() - 1, lasts_.begin()));
    if (!keepsOthers) fail(Fault::badIndex);
    const std::size_t kept = std::min(count, elements_.size());
    List<Cell> added = emptyCells(count - kept);
    elements_.resize(kept);
    std::ranges::move(added, std::back_inserter(elements_));
    lasts_ = std::move(lasts);
}

Value rowOf(List<Value> values) {
    // An empty list gives the last index -1. A list that is too long is cut to one above the
    // limit, which fits a LONG and still makes the constructor fail.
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
    if (const auto* text = value.get<Text>()) return realIn(*text);
    if (value.get<Null>()) fail(Fault::nullNotAllowed);
    fail(Fault::typeMismatch);
}

LONG numberOf(Operand value) {
    const double whole = std::nearbyint(realOf(value));
    // Checked after rounding, so 2147483647.4 still fits.
    if (whole < INT32_MIN || whole > INT32_MAX) fail(Fault::overflow);
    return static_cast<LONG>(whole);
}

std::vector<LONG> numbersOf(Arguments values) {
    std::vector<LONG> numbers;
    // An argument that is left out reads as Empty and gives 0.
    for (std::size_t i = 0; i < values.size(); ++i) numbers.push_back(numberOf(values[i]));
    return numbers;
}

LONG within(Operand value, LONG lowest, LONG highest) {
    const LONG number = numberOf(value);
    if (number < lowest || number > highest) fail(Fault::badArgument);
    return number;
}

bool truthOf(Operand value) {
    // Null counts as false here, while realOf would fail for it.
    if (value.get<Null>()) return false;
    if (const auto* text = value.get<Text>()) {
        for (const bool truth : {true, false}) {
            if (equalIgnoringCase(*text, truth ? u"True" : u"False")) return truth;
        }
    }
    return realOf(value) != 0;
}

Text textOf(Operand value) {
    if (const auto* text = value.get<Text>()) return *text;
    if (const auto* truth = value.get<bool>()) return *truth ? u"True" : u"False";
    if (const auto* date = value.get<Date>()) return writeDate(*date);
    // Null gets as far as realOf and fails there.
    return value.empty() ? Text() : textOfReal(realOf(value));
}

Date dateOf(Operand value) {
    const auto* const text = value.get<Text>();
    if (!text) return {realOf(value)};
    const auto date = readDate(*text, session().locale);
    if (!date) fail(Fault::typeMismatch);
    return *date;
}

Value numberFrom(double number) {
    // 4.0 becomes the integer 4, while 2147483648 stays real. Infinity is outside the range and
    // NaN differs from itself, so both reach checkedReal and fail.
    if (number == std::trunc(number) && number >= INT32_MIN && number <= INT32_MAX)
        return static_cast<LONG>(number);
    return checkedReal(number);
}

Value checkedReal(double number) {
    if (!std::isfinite(number)) fail(Fault::overflow);
    return number;
}

bool areTexts(Operand a, Operand b) {
    const auto isText = [](Operand value) { return value.get<Text>(); };
    // Two Empty values are no texts; compare takes both as 0.
    return (isText(a) && (isText(b) || b.empty())) || (a.empty() && isText(b));
}

int compare(Operand left, Operand right) {
    if (areTexts(left, right)) {
        const Text a = textOf(left), b = textOf(right);
        const int order = a.view().compare(b);
        // The views leave out an odd last byte, so texts of 2 and 3 bytes can have equal views.
        // The bytes then decide, and the longer text comes after.
        return order ? order : a.bytes().compare(b.bytes());
    }
    // A text that reads as no number comes after all numbers.
    const auto rank = [](Operand value) {
        const auto* const text = value.get<Text>();
        return text && !parseReal(*text) ? HUGE_VAL : realOf(value);
    };
    return (rank(left) > rank(right)) - (rank(left) < rank(right));
}

}  // namespace tovan::script
