#include "platform/display/soft_edge.h"

#include <algorithm>

namespace tovan::display {

namespace {

/// Which pixels the outline covers. Beyond the window nothing is, except around a corner that
/// is square: it is to stay so.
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
        if (RECT::at({}, size_).contains({x, y})) return covered_[index(x, y)];
        const auto corner = [](LONG at, LONG length) { return at < length / 2 ? 0 : length - 1; };
        return covered_[index(corner(x, size_.cx), corner(y, size_.cy))];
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
    const LONG reach = std::max(step, 2);
    const LONG side = 2 * reach + 1;
    const auto look = [&](LONG from, LONG to, LONG y) {
        for (LONG x = from; x < to; ++x) {
            // What is covered around a pixel tells how far inside the edge it lies, without the
            // steps. Where the edge bends that is too little, and would take a border away.
            constexpr double kBend = 0.4;
            const double inside =
                static_cast<double>(coverage.around(x, y, reach)) / side - side / 2.0;
            const double seen = std::max(0.0, inside + 0.5 + kBend);
            if (seen < 1) edge.push_back({{x, y}, static_cast<int>(seen * 255)});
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
