#pragma once

#include "platform/script/internal/values.h"

/// The functions and constants of the language.
namespace tovan::script {

struct BuiltIn {
    std::u16string_view name;
    std::size_t fewestArguments;
    std::size_t mostArguments;
    Value (*call)(std::span<const Value> arguments);
};

std::span<const BuiltIn> textFunctions();
std::span<const BuiltIn> numberFunctions();
std::span<const BuiltIn> arrayFunctions();
std::span<const BuiltIn> dateFunctions();

/// By its name in lower case; null when there is none. A constant is a function without arguments.
const BuiltIn* findBuiltIn(std::u16string_view name);

/// A number that must lie within these bounds.
LONG within(const Value& value, LONG lowest, LONG highest = INT32_MAX);

}  // namespace tovan::script
