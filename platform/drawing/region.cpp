/*
 * Does set arithmetic on areas of pixels. A region is kept as bands from top to bottom: rectangles
 * of one band share top and bottom and stand from left to right with gaps between them, and
 * touching bands with the same edges are joined. Shapes and set operations produce sorted rows,
 * and fromRows turns these into that form and finds the bounds. Rectangles in any other order are
 * split into halves that are united again. Searches and the walks through two regions rely on the
 * order, so whatever changes the rectangles must keep it.
 */
#include "platform/drawing/region.h"

#include <algorithm>
#include <cmath>

namespace tovan {
namespace {

using Rects = std::vector<RECT>;

/// How many rectangles at the beginning share their height.
std::size_t endOfBand(std::span<const RECT> rects) {
    // Bands do not overlap, so an equal top is enough to tell that rectangles belong together.
    // Nothing gives 0.
    std::size_t end = 0;
    while (end < rects.size() && rects[end].top == rects.front().top) ++end;
    return end;
}

/// Puts a band under the ones that are there; if it continues the last one, that just grows.
void appendBand(Rects& rects, std::size_t& lastBand, std::span<const RECT> band) {
    // The last band reaches from its index to the end of the list. An index is kept because
    // inserting may move the rectangles in memory.
    const std::span last(rects.begin() + static_cast<std::ptrdiff_t>(lastBand), rects.end());
    // Both must touch and have the same edges: 0 to 4 in rows 0 to 2, followed by 0 to 4 in rows 2
    // to 5, becomes one rectangle of rows 0 to 5.
    const bool continues = !last.empty() && last.front().bottom == band.front().top &&
                           std::ranges::equal(last, band, [](const RECT& a, const RECT& b) {
                               return a.left == b.left && a.right == b.right;
                           });
    if (continues) {
        for (RECT& rect : last) rect.bottom = band.front().bottom;
    } else {
        lastBand = rects.size();
        rects.insert(rects.end(), band.begin(), band.end());
    }
}

/// Whether the rectangles stand in bands already, so that only equal neighbours need joining.
bool standsInRows(std::span<const RECT> rects) {
    if (std::ranges::any_of(rects, &RECT::empty)) return false;
    // Looks for a neighbour that breaks the order. The next rectangle must either stand in the
    // same band behind a gap or begin at or below the bottom of this one. Touching ones in a band
    // do not pass, since they would have to be one.
    return std::ranges::adjacent_find(rects, [](const RECT& a, const RECT& b) {
               const bool beside = a.top == b.top && a.bottom == b.bottom && a.right < b.left;
               return !beside && a.bottom > b.top;
           }) == rects.end();
}

/// Walks through the edges of two rows from left to right and keeps what `keep` wants.
template <class Keep>
void combineRow(std::span<const RECT> a, std::span<const RECT> b, LONG top, LONG bottom, Keep keep,
                Rects& row) {
    // The caller uses the same list for each band, which saves memory requests.
    row.clear();
    std::size_t nextA = 0;
    std::size_t nextB = 0;
    // Edges are counted through the row: even numbers are left sides, odd ones right sides. Behind
    // the last one stands the largest number, so the other row's edges come first.
    const auto edge = [](std::span<const RECT> rects, std::size_t next) {
        if (next == rects.size() * 2) return INT32_MAX;
        return next % 2 ? rects[next / 2].right : rects[next / 2].left;
    };
    bool inside = false;
    while (nextA < a.size() * 2 || nextB < b.size() * 2) {
        const LONG x = std::min(edge(a, nextA), edge(b, nextB));
        while (nextA < a.size() * 2 && edge(a, nextA) == x) ++nextA;
        while (nextB < b.size() * 2 && edge(b, nextB) == x) ++nextB;
        // After an odd number of edges the position lies inside a rectangle. Edges of both rows at
        // the same place are passed together before asking, so no rectangle without width arises.
        const bool now = keep(nextA % 2 != 0, nextB % 2 != 0);
        if (now == inside) continue;
        inside = now;
        // A rectangle is opened without width and gets its right side at the next change. For 0 to
        // 4 and 2 to 6, "in just one" opens at 0, closes at 2, opens at 4 and closes at 6. `keep`
        // must refuse what is in neither, or the last one would stay open.
        if (now)
            row.push_back({x, top, x, bottom});
        else
            row.back().right = x;
    }
}

/// Walks through both from top to bottom; `keep` says whether a pixel stays that is in the one, in
/// the other, or in both.
template <class Keep>
Rects combine(std::span<const RECT> a, std::span<const RECT> b, Keep keep) {
    Rects result;
    Rects row;
    // How far down the walk has come. What is left of a band that was used in part begins here.
    LONG y = INT32_MIN;
    while (!a.empty() || !b.empty()) {
        const LONG topA = a.empty() ? INT32_MAX : std::max(a.front().top, y);
        const LONG topB = b.empty() ? INT32_MAX : std::max(b.front().top, y);
        const LONG top = std::min(topA, topB);
        // A band takes part only if it, or its rest, begins at this height; the other one waits.
        const auto bandA = a.first(topA == top ? endOfBand(a) : 0);
        const auto bandB = b.first(topB == top ? endOfBand(b) : 0);
        // The strip ends where a band that takes part ends, or where the waiting one begins. Rows
        // 0 to 10 and 4 to 6 are handled as 0 to 4, 4 to 6 and 6 to 10.
        const LONG bottom = std::min(bandA.empty() ? topA : bandA.front().bottom,
                                     bandB.empty() ? topB : bandB.front().bottom);
        combineRow(bandA, bandB, top, bottom, keep, row);
        result.insert(result.end(), row.begin(), row.end());

        y = bottom;
        // A band is dropped only when it is used up; otherwise its rest comes in the next round.
        if (!bandA.empty() && bandA.front().bottom == y) a = a.subspan(bandA.size());
        if (!bandB.empty() && bandB.front().bottom == y) b = b.subspan(bandB.size());
    }
    return result;
}

/// The first pixel whose centre lies at or behind the position.
LONG firstPixelAt(double position) {
    // The centre of pixel 2 is at 2.5, so 2.5 gives 2 and 2.6 gives 3. Used for left and right
    // sides alike, it lets shapes that meet at an edge neither overlap nor leave a gap.
    return static_cast<LONG>(std::ceil(position - 0.5));
}

}  // namespace

Region::Region(const RECT& rect) {
    if (rect.empty()) return;
    bounds_ = rect;
    rects_.push_back(rect);
}

Region::Region(std::span<const RECT> rects) {
    // An empty list passes too and gives the empty region. A single rectangle fails here only when
    // it is empty itself.
    if (standsInRows(rects)) {
        *this = fromRows(rects);
    } else if (rects.size() == 1) {
        *this = Region(rects.front());
    } else {
        // At least two are left here, so both halves hold something and the splitting ends.
        const std::size_t half = rects.size() / 2;
        *this = Region(rects.first(half)) | Region(rects.subspan(half));
    }
}

// The rows must be sorted and free of empty rectangles; this is not checked here.
Region Region::fromRows(std::span<const RECT> rows) {
    Region region;
    std::size_t lastBand = 0;
    for (std::span<const RECT> rest = rows; !rest.empty();) {
        const auto band = rest.first(endOfBand(rest));
        appendBand(region.rects_, lastBand, band);
        rest = rest.subspan(band.size());
    }
    for (const RECT& rect : region.rects_) region.bounds_ = region.bounds_.united(rect);
    return region;
}

Region Region::ellipse(const RECT& bounds) {
    const double radiusX = bounds.width() / 2.0;
    const double radiusY = bounds.height() / 2.0;
    std::vector<RECT> rows;
    for (LONG y = bounds.top; y < bounds.bottom; ++y) {
        // The height of the row's centre, from -1 at the top to 1 at the bottom. It stays between
        // these, so the root below is of a positive number. A circle in 4 by 4 pixels gets 1 to 3
        // in its first row and 0 to 4 in the second.
        const double above = (y + 0.5 - bounds.top - radiusY) / radiusY;
        const double half = radiusX * std::sqrt(1 - above * above);
        const RECT row{firstPixelAt(bounds.left + radiusX - half), y,
                       firstPixelAt(bounds.left + radiusX + half), y + 1};
        // Near the tips a narrow ellipse may not reach the centre of any pixel.
        if (!row.empty()) rows.push_back(row);
    }
    return fromRows(rows);
}

Region Region::roundRect(const RECT& rect, SIZE corner) {
    // Two rectangles make a cross that leaves out the four corners, and an ellipse of the corner's
    // size then rounds off each of them.
    Region region =
        Region(rect.grownBy(-corner.cx / 2, 0)) | Region(rect.grownBy(0, -corner.cy / 2));
    for (const LONG x : {rect.left, rect.right - corner.cx}) {
        for (const LONG y : {rect.top, rect.bottom - corner.cy}) {
            region |= ellipse(RECT::at({x, y}, corner));
        }
    }
    return region;
}

Region Region::polygon(std::span<const POINT> corners) {
    if (corners.empty()) return {};
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &POINT::y);
    std::vector<RECT> rows;
    std::vector<double> crossings;
    for (LONG y = top.y; y < bottom.y; ++y) {
        crossings.clear();
        // Starting from the last corner closes the outline.
        POINT from = corners.back();
        for (const POINT to : corners) {
            // A corner at this height counts as above the row's centre, so two edges that meet
            // there are not both counted by mistake. Level edges never pass, which keeps the
            // division below from having a zero under it.
            if ((from.y <= y) != (to.y <= y)) {
                // Where the edge crosses the middle of the row: from 0, 0 to 4, 4 in row 1 it is
                // 1.5 / 4 of the way, at x = 1.5.
                const double down = (y + 0.5 - from.y) / (to.y - from.y);
                crossings.push_back(from.x + down * (to.x - from.x));
            }
            from = to;
        }
        std::ranges::sort(crossings);
        // A closed outline crosses a row an even number of times, and the inside lies between the
        // first and second crossing, the third and fourth, and so on.
        for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) {
            const RECT row{firstPixelAt(crossings[i]), y, firstPixelAt(crossings[i + 1]), y + 1};
            if (row.empty()) continue;
            // Spans that meet after rounding become one, because rectangles of a band need a gap
            // between them.
            const bool touches =
                !rows.empty() && rows.back().top == y && rows.back().right == row.left;
            if (touches)
                rows.back().right = row.right;
            else
                rows.push_back(row);
        }
    }
    return fromRows(rows);
}

bool Region::contains(POINT point) const {
    return intersects({point.x, point.y, point.x + 1, point.y + 1});
}

bool Region::intersects(const RECT& rect) const {
    if (rect.empty() || bounds_.intersected(rect).empty()) return false;
    // Bottoms do not decrease along the list, so the bands above the rectangle can be skipped by
    // halving.
    const auto first = std::ranges::partition_point(
        rects_, [&](const RECT& own) { return own.bottom <= rect.top; });
    return std::any_of(first, rects_.end(),
                       [&](const RECT& own) { return !own.intersected(rect).empty(); });
}

Region Region::movedBy(POINT offset) const {
    Region moved = *this;
    moved.bounds_ = bounds_.movedBy(offset);
    // Moving all by the same way keeps order and gaps, so the bands need no rebuilding.
    for (RECT& rect : moved.rects_) rect = rect.movedBy(offset);
    return moved;
}

Region Region::scaledBy(double horizontally, double vertically) const {
    const auto scaled = [](LONG position, double factor) {
        return static_cast<LONG>(std::lround(position * factor));
    };
    std::vector<RECT> rects;
    rects.reserve(rects_.size());
    for (const RECT& rect : rects_) {
        rects.push_back({scaled(rect.left, horizontally), scaled(rect.top, vertically),
                         scaled(rect.right, horizontally), scaled(rect.bottom, vertically)});
    }
    // Rounding may make rectangles empty or close their gaps, so they cannot go to fromRows
    // directly: at half the size, 0 to 1 and 2 to 3 become 0 to 1 and 1 to 2.
    return Region(rects);
}

Region& Region::operator|=(const Region& other) {
    if (other.empty()) return *this;
    if (empty()) return *this = other;
    return *this = fromRows(combine(rects_, other.rects_, [](bool a, bool b) { return a || b; }));
}

Region& Region::operator&=(const Region& other) {
    const RECT common = bounds_.intersected(other.bounds_);
    // A region of one rectangle is the same as its bounds, so the common part of the bounds is the
    // whole answer.
    const bool plain = rects_.size() <= 1 && other.rects_.size() <= 1;
    if (common.empty() || plain) return *this = Region(common);
    // The other one is a rectangle that covers all of this region, which therefore stays as it is;
    // the next line is the same the other way round.
    if (other.rects_.size() == 1 && common == bounds_) return *this;
    if (rects_.size() == 1 && common == other.bounds_) return *this = other;
    return *this = fromRows(combine(rects_, other.rects_, [](bool a, bool b) { return a && b; }));
}

Region& Region::operator-=(const Region& other) {
    // Where the bounds do not meet there is nothing to take away.
    if (bounds_.intersected(other.bounds_).empty()) return *this;
    return *this = fromRows(combine(rects_, other.rects_, [](bool a, bool b) { return a && !b; }));
}

Region& Region::operator^=(const Region& other) {
    return *this = fromRows(combine(rects_, other.rects_, [](bool a, bool b) { return a != b; }));
}

}  // namespace tovan
