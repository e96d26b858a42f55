#pragma once

#include "platform/script/internal/values.h"

namespace tovan::script {

struct Token {
    enum class Kind { word, symbol, literal, lineEnd, end };
    Kind kind;
    /// Of a word, in lower case, or of a symbol.
    std::u16string text;
    Value value;
    int line = 0;
    bool isAfterBlank = false;
};

/// Without comments and line continuations; the last one is the end. Throws a ScriptError.
std::vector<Token> tokenize(std::u16string_view text);

}  // namespace tovan::script
