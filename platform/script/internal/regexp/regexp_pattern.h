#pragma once

#include <string>
#include <string_view>

namespace tovan::script {

struct RegExpOptions {
    bool global = false;
    bool ignoreCase = false;
    bool multiline = false;
};

/// A pattern of VBScript as ICU writes the same: there letters and digits are those of English, and
/// only "\n" ends a line. Throws a ScriptError for one that is not well-formed.
std::u16string toIcuPattern(std::u16string_view pattern, const RegExpOptions& options);

}  // namespace tovan::script
