#pragma once

#include <memory>

namespace tovan::launcher {

/// Shared ownership of skin elements, bitmaps and windows.
template <class T>
using ref_ptr = std::shared_ptr<T>;

}  // namespace tovan::launcher
