#pragma once

#include <string>
#include <string_view>

namespace tovan {

/// The host's name of an entry, found by its nameKey(); of several the first by its bytes, empty
/// when there is none. Fast in large folders too: their names are read once, and the host tells
/// what has changed since.
std::string findHostName(const std::string& folder, std::u16string_view name);

}  // namespace tovan
