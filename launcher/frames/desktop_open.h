#pragma once

#include <string_view>

namespace tovan::launcher {

/// Hands a file, a program or an address to the desktop, and tells the user if nothing takes it.
void openOnDesktop(std::u16string_view target);
/// The same, in a product that has web links.
void openWebLink(std::u16string_view address);

}  // namespace tovan::launcher
