#pragma once

#include <string>

namespace tovan::launcher {

/// A paragraph for the product, for each library and for each plug-in, with lines ended by CR LF.
std::u16string aboutText();

}  // namespace tovan::launcher
