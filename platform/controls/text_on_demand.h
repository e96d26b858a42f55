#pragma once

#include <string_view>

namespace tovan {

/// Stands in place of a text: the owner is asked for it whenever it is needed.
/// It is known by its address, so all modules must share it.
[[gnu::visibility("default")]] inline constexpr char16_t kTextOnDemand[] = u"";
inline constexpr std::u16string_view LPSTR_TEXTCALLBACK{kTextOnDemand, 0};

constexpr bool isOnDemand(std::u16string_view text) {
    return text.data() == kTextOnDemand;
}

}  // namespace tovan
