#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "platform/drawing/color.h"

/// The palettes of pictures with 8 bits a pixel or fewer.
namespace tovan::launcher {

/// The first colours of: the 16 of VGA, a cube of 6 x 6 x 6, and 24 greys.
std::vector<COLORREF> defaultColorTable(std::size_t size);

/// The first of the entries that come closest to the colour.
std::size_t nearestIndex(std::span<const COLORREF> table, COLORREF color);

}  // namespace tovan::launcher
