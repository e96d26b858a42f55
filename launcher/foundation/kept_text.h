#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Small texts that the launcher keeps for itself from one start to the next, in UTF-16.
namespace tovan::launcher {

/// Nothing when there is none, or it cannot be read.
std::optional<std::u16string> readKeptText(std::u16string_view path);
[[nodiscard]] bool keepText(std::u16string_view path, std::u16string_view text);

}  // namespace tovan::launcher
