#pragma once

#include <optional>
#include <string>
#include <string_view>

/// The addresses of pages: paths of the suite, and URLs (RFC 3986).
namespace tovan {

/// Where a reference in the page leads: a path for all that lies on this machine, else the URL as
/// it stands. Fragments are dropped.
std::u16string resolveAddress(std::u16string_view page, std::u16string_view reference);
bool isLocalAddress(std::u16string_view address);
/// One that is safe to hand to the desktop: no page can have a program started by a link.
bool isWebAddress(std::u16string_view address);
/// Nothing unless it is an ordinary file of this machine, of a size that a page may have.
std::optional<std::string> readLocalFile(std::u16string_view address);

}  // namespace tovan
