#pragma once

#include <string>
#include <string_view>

namespace tovan {

/// Bytes that compare as lstrcmpi() compares the texts: far quicker where many are sorted.
std::string sortKey(std::u16string_view text);

}  // namespace tovan
