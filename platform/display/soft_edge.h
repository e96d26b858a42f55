#pragma once

#include <vector>

#include "platform/drawing/region.h"

namespace tovan::display {

/// A pixel at the edge of an outline, and how much of it is seen: 0 to 254.
struct EdgePixel {
    POINT at;
    int opacity = 0;
};

/// What makes an outline look round although it has steps of one unit each, with `scale` pixels to
/// the unit. The edge also runs through pixels beyond the outline. Where it runs along the window's
/// own rectangle it stays sharp.
std::vector<EdgePixel> softEdge(const Region& outline, SIZE window, double scale);

}  // namespace tovan::display
