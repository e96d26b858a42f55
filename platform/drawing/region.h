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
    /// All that the rectangles cover. Rows of a picture, from top to bottom, take linear time.
    explicit Region(std::span<const RECT> rects);
    static Region ellipse(const RECT& bounds);
    /// `corner` is the size of the ellipse that the corners are cut from.
    static Region roundRect(const RECT& rect, SIZE corner);
    /// What a closed path of straight lines surrounds.
    static Region polygon(std::span<const POINT> corners);

    bool empty() const { return rects_.empty(); }
    bool contains(POINT point) const;
    bool intersects(const RECT& rect) const;
    RECT bounds() const { return bounds_; }
    /// Rectangles that do not overlap, ordered from top to bottom and left to right. Those that
    /// begin at the same height also end at the same.
    std::span<const RECT> rects() const { return rects_; }

    Region movedBy(POINT offset) const;
    Region scaledBy(double horizontally, double vertically) const;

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
    static Region fromRows(std::span<const RECT> rows);

    RECT bounds_;
    std::vector<RECT> rects_;
};

}  // namespace tovan
