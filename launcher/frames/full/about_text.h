#pragma once

#include <string>

namespace tovan::launcher {

/// A line for the product, for each library and for each plug-in.
std::u16string aboutText();

}  // namespace tovan::launcher
