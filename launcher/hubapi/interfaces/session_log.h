#pragma once

#include <string_view>

namespace tovan {

/// The launcher writes to it at any time. It lies in the user's documents.
inline constexpr std::u16string_view kSessionLogName = u"Mavelin33.log";

}  // namespace tovan
