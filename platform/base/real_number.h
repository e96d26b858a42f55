#pragma once

#include <optional>
#include <string_view>

namespace tovan {

/// The number that a text is, with an optional sign, decimals and exponent, and white space around
/// it; nothing for any other text.
std::optional<double> parseReal(std::u16string_view text);

}  // namespace tovan
