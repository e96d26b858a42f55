#pragma once

#include "platform/script/internal/values/values.h"

/// The functions and constants of the language. Those that need the interpreter, such as Eval, are
/// in its own folder.
namespace tovan::script {

struct BuiltIn {
    /// In lower case.
    std::u16string_view name;
    std::size_t fewestArguments;
    std::size_t mostArguments;
    Value (*call)(Arguments given);
    /// Others get the default values of objects.
    bool takesObjects = false;
};

std::span<const BuiltIn> arrayFunctions();
std::span<const BuiltIn> byteFunctions();
std::span<const BuiltIn> dateFunctions();
std::span<const BuiltIn> localeFunctions();
std::span<const BuiltIn> numberFunctions();
std::span<const BuiltIn> searchFunctions();
std::span<const BuiltIn> textFunctions();

/// By their names in lower case; null when there is none.
const BuiltIn* findBuiltIn(std::u16string_view name);
const Value* findConstant(std::u16string_view name);

}  // namespace tovan::script
