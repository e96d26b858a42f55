#pragma once

#include <string>
#include <string_view>

#include "platform/base/code_page.h"
#include "platform/base/text.h"

/// Narrow text is what code_page.h makes of it.
namespace tovan::launcher {

inline std::u16string NarrowToWide(std::string_view text) {
    return fromAnsi(text);
}
inline std::string WideToNarrow(std::u16string_view text) {
    return toAnsi(text);
}
inline std::string WideToUTF8(std::u16string_view text) {
    return toUtf8(text);
}

}  // namespace tovan::launcher
