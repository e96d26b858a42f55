#pragma once

#include <span>
#include <vector>

#include "platform/base/geometry.h"

namespace tovan {

/// A set of pixels, made of rectangles. Regions are plain values: giving one to a window gives it a
/// copy.
class Region {
  public:
    Region() = default;
    explicit Region(const RECT& rect);
    explicit Region(std::span<const RECT> rects);
    static Region ellipse(const RECT& bounds);

    bool empty() const { return rects_.empty(); }
    bool contains(POINT point) const;
    bool intersects(const RECT& rect) const;
    RECT bounds() const { return bounds_; }
    /// Rectangles that do not overlap, ordered from top to bottom and left to right.
    std::span<const RECT> rects() const { return rects_; }

    Region movedBy(POINT offset) const;
    Region scaledBy(double factor) const;

    Region& operator|=(const Region& other);
    Region& operator&=(const Region& other);
    Region& operator-=(const Region& other);
    Region& operator^=(const Region& other);
    friend Region operator|(Region a, const Region& b) { return a |= b; }
    friend Region operator&(Region a, const Region& b) { return a &= b; }
    friend Region operator-(Region a, const Region& b) { return a -= b; }
    friend Region operator^(Region a, const Region& b) { return a ^= b; }
    friend bool operator==(const Region&, const Region&) = default;

  private:
    RECT bounds_;
    std::vector<RECT> rects_;
};

}  // namespace tovan
