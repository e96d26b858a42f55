#include "platform/display/soft_edge.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace tovan::display {

namespace {

/// How far around a unit its neighbours count.
constexpr LONG kReach = 2;

/// Which units the outline covers. Beyond the window nothing is, except around a corner that is
/// square: it is to stay so.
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

    /// How far the middle of a unit lies inside the edge, without the steps. The share of covered
    /// neighbours tells that as long as the edge is near.
    double inside(LONG x, LONG y) const {
        constexpr LONG kSide = 2 * kReach + 1;
        int count = 0;
        for (LONG row = y - kReach; row <= y + kReach; ++row) {
            for (LONG column = x - kReach; column <= x + kReach; ++column) count += at(column, row);
        }
        return static_cast<double>(count) / kSide - kSide / 2.0;
    }

  private:
    int at(LONG x, LONG y) const {
        if (RECT::at({}, size_).contains({x, y})) return covered_[index(x, y)];
        const auto corner = [](LONG at, LONG length) { return at < length / 2 ? 0 : length - 1; };
        return covered_[index(corner(x, size_.cx), corner(y, size_.cy))];
    }
    std::size_t index(LONG x, LONG y) const { return static_cast<std::size_t>(y) * size_.cx + x; }

    SIZE size_;
    std::vector<std::uint8_t> covered_;
};

/// The same for any point, by the four units around it.
class Inside {
  public:
    Inside(const Coverage& coverage, LONG width) : coverage_(coverage), width_(width) {}

    double at(double x, double y) {
        const auto column = static_cast<LONG>(std::floor(x));
        const auto line = static_cast<LONG>(std::floor(y));
        const auto between = [&](const std::vector<double>& row) {
            return std::lerp(row[column + 1], row[column + 2], x - column);
        };
        return std::lerp(between(row(line)), between(row(line + 1)), y - line);
    }

  private:
    /// From the unit before the first to the one behind the last.
    const std::vector<double>& row(LONG y) {
        const auto [place, isNew] = rows_.try_emplace(y);
        if (isNew) {
            for (LONG x = -1; x <= width_; ++x) place->second.push_back(coverage_.inside(x, y));
        }
        return place->second;
    }

    const Coverage& coverage_;
    const LONG width_;
    std::map<LONG, std::vector<double>> rows_;
};

/// The lines where the outline changes its width, or ends.
std::vector<bool> linesWithSteps(const Region& outline, SIZE window) {
    std::vector<bool> lines(window.cy);
    const auto mark = [&](LONG around) {
        const LONG first = std::clamp(around - kReach, LONG{0}, window.cy);
        const LONG end = std::clamp(around + kReach, LONG{0}, window.cy);
        std::fill(lines.begin() + first, lines.begin() + end, true);
    };
    for (const RECT& rect : outline.rects()) {
        mark(rect.top);
        mark(rect.bottom);
    }
    return lines;
}

}  // namespace

std::vector<EdgePixel> softEdge(const Region& outline, SIZE window, double scale) {
    // Where the edge bends, its neighbours make it seem too far inside.
    constexpr double kBend = 0.1;
    const Coverage coverage(outline, window);
    const std::vector<bool> lines = linesWithSteps(outline, window);
    Inside inside(coverage, window.cx);
    std::vector<EdgePixel> edge;
    for (LONG y = 0; y < window.cy * scale; ++y) {
        const double unitY = (y + 0.5) / scale;
        if (unitY >= window.cy || !lines[static_cast<std::size_t>(unitY)]) continue;
        for (LONG x = 0; x + 0.5 < window.cx * scale; ++x) {
            const double depth = inside.at((x + 0.5) / scale - 0.5, unitY - 0.5) + kBend;
            const double seen = std::max(0.0, depth * scale + 0.5);
            if (seen < 1) edge.push_back({{x, y}, static_cast<int>(seen * 255)});
        }
    }
    return edge;
}

}  // namespace tovan::display
