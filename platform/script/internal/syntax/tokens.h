#pragma once

#include <optional>

#include "platform/script/internal/values/values.h"

namespace tovan::script {

struct Token {
    enum class Kind { word, symbol, literal, lineEnd, end };
    Kind kind;
    /// Of a word, in lower case, or of a symbol.
    Text text;
    Value value;
    int line = 0;
    bool isAfterBlank = false;
    /// A name in brackets, which may be a reserved word.
    bool isBracketed = false;
};

/// Without comments and line continuations; the last one is the end. A text that a script makes
/// counts as part of the line that runs it. Throws a ScriptError.
List<Token> tokenize(std::u16string_view text, std::optional<int> onlyLine);

}  // namespace tovan::script
