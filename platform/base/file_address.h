#pragma once

#include <optional>
#include <string>
#include <string_view>

/// The "file" URI scheme (RFC 8089).
namespace tovan {

bool hasDriveLetter(std::string_view path);
/// The path in a "file:" address, as bytes; nothing for one of another machine.
std::optional<std::string> pathOfAddress(std::string_view address);
/// Of a path of the host.
std::string addressOfPath(std::string_view path);

}  // namespace tovan
