#pragma once

#include <vector>

#include "platform/drawing/region.h"

namespace tovan::display {

/// A pixel at the edge of an outline, and how much of it is seen: 0 to 255.
struct EdgePixel {
    POINT at;
    int opacity = 0;
};

/// What makes an outline look round whose steps are `step` pixels wide. Where it runs along the
/// window's own rectangle it stays sharp.
std::vector<EdgePixel> softEdge(const Region& outline, SIZE window, int step);

}  // namespace tovan::display
