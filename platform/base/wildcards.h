#pragma once

#include <string_view>

namespace tovan {

/// Whether a name fits a pattern with "*" and "?". Case counts, so callers lower both.
bool fitsWildcards(std::u16string_view name, std::u16string_view pattern);

}  // namespace tovan
