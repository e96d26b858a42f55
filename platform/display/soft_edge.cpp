#include "platform/display/soft_edge.h"

#include <algorithm>

namespace tovan::display {

namespace {

/// Which pixels the outline covers. Beyond the window it goes on as at the window's edge.
class Coverage {
  public:
    Coverage(const Region& outline, SIZE size)
        : size_(size), covered_(static_cast<std::size_t>(size.cx) * size.cy) {
        for (const RECT& rect : outline.rects()) {
            const RECT part = rect.intersected(RECT::at({}, size));
            for (LONG y = part.top; y < part.bottom; ++y) {
                std::fill_n(&covered_[index(part.left, y)], part.width(), std::uint8_t{1});
            }
        }
    }

    int at(LONG x, LONG y) const {
        return covered_[index(std::clamp(x, 0, size_.cx - 1), std::clamp(y, 0, size_.cy - 1))];
    }

    /// How many of the pixels are covered that lie no further away.
    int around(LONG x, LONG y, LONG distance) const {
        int count = 0;
        for (LONG row = y - distance; row <= y + distance; ++row) {
            for (LONG column = x - distance; column <= x + distance; ++column)
                count += at(column, row);
        }
        return count;
    }

  private:
    std::size_t index(LONG x, LONG y) const { return static_cast<std::size_t>(y) * size_.cx + x; }

    SIZE size_;
    std::vector<std::uint8_t> covered_;
};

}  // namespace

std::vector<EdgePixel> softEdge(const Region& outline, SIZE window, int step) {
    std::vector<EdgePixel> edge;
    const Coverage coverage(outline, window);
    const LONG reach = 2 * step;
    const LONG all = (2 * reach + 1) * (2 * reach + 1);
    const auto look = [&](LONG from, LONG to, LONG y) {
        for (LONG x = from; x < to; ++x) {
            // An outline takes in every pixel that it touches, so half covered is hardly touched.
            const LONG covered = 2 * coverage.around(x, y, reach) - all;
            if (covered < all) edge.push_back({{x, y}, std::max(0, covered * 255 / all)});
        }
    };
    for (const RECT& rect : outline.rects()) {
        const RECT part = rect.intersected(RECT::at({}, window));
        for (LONG y = part.top; y < part.bottom; ++y) {
            // In the middle of a block all neighbours are covered.
            const bool middle = y >= part.top + reach && y < part.bottom - reach;
            const LONG left = middle ? std::min(part.left + reach, part.right) : part.right;
            look(part.left, left, y);
            look(std::max(left, part.right - reach), part.right, y);
        }
    }
    return edge;
}

}  // namespace tovan::display
