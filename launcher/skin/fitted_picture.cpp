/*
 * Resizes pictures in two ways. For nine-piece stretching and tiling, it first works out for each
 * column and row of the result which picture pixel belongs there, and assemble() then copies
 * pixels unmixed by these two lists. For the screen's scale, forScreen() blends neighbouring
 * pixels instead. Callers give sizes in units; the lists count in pixels of the picture's scale.
 */
#include "launcher/skin/fitted_picture.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/drawing/scale.h"

namespace tovan::launcher {
namespace {

/// For each pixel along one side of the result, the pixel of the picture that is seen there.
using Places = std::vector<LONG>;

/// No picture has more pixels in a row.
constexpr int kLongestSide = 1 << 16;

/// A part of a side, and how long it becomes.
struct Piece {
    LONG from;
    LONG size;
    LONG length;
};

// Takes the source pixel under the middle of each result pixel, in whole numbers: 2 pixels
// stretched to 4 give 0, 0, 1, 1. Repeating 4 pixels over 10 leaves 2 for the last round, which
// shows pixels 1 and 3. A length of 0 or less adds nothing, so empty borders never reach the
// division.
void append(Places& places, const Piece& piece, Filling filling) {
    for (LONG at = 0; at < piece.length; ++at) {
        // The last repetition is squeezed into what is left.
        const LONG start = filling == Filling::repeat ? at - at % piece.size : 0;
        const LONG length =
            filling == Filling::repeat ? std::min(piece.size, piece.length - start) : piece.length;
        const std::int64_t middle = 2 * std::int64_t{at - start} + 1;
        places.push_back(piece.from + static_cast<LONG>(middle * piece.size / (2 * length)));
    }
}

// Both borders count from the near end; a second one of 0 or less means there is none. With size
// 10, borders 4 and 7 and target 6, the ends need 4 + 3, one too many: the tail shrinks to 2 and
// the places are 0, 1, 2, 3, 7, 9.
Places cutAndFill(LONG size, LONG target, LONG first, LONG second, Filling filling) {
    first = std::clamp(first, 0, size);
    second = second > 0 ? std::clamp(second, first, size) : size;

    // Where both ends don't fit, the far one gives way.
    LONG head = first;
    LONG tail = size - second;
    LONG& shortened = tail > 0 ? tail : head;
    shortened -= std::clamp(head + tail - target, 0, shortened);

    // Two borders at the same place cut through a pixel, which then fills the middle.
    const LONG middle = std::min(first, size - 1);
    Places places;
    append(places, {0, first, head}, filling);
    append(places, {middle, std::max(second - first, 1), target - head - tail}, filling);
    append(places, {second, size - second, tail}, filling);
    // Only ever cuts: beside a tail, a head longer than the target was not shortened above.
    places.resize(static_cast<std::size_t>(target));
    return places;
}

Places repeat(LONG size, LONG start, LONG length) {
    Places places;
    for (LONG at = 0; at < length; ++at) places.push_back((start + at) % size);
    return places;
}

/// The places from `start` on; where rounding asks for more than there are, the last one goes on.
Places partOf(const Places& all, LONG start, LONG length) {
    // At scale 1.5, 6 units give 9 places. A part of 5 units from unit 1 starts at place 2 and,
    // when its width is rounded up to 8, asks for one place too many.
    Places places;
    for (LONG at = 0; at < length; ++at) {
        places.push_back(all[std::min(static_cast<std::size_t>(start + at), all.size() - 1)]);
    }
    return places;
}

// Limiting the units before scaling turns negative borders into 0 and keeps the product in range.
LONG toPixels(LONG units, const Bitmap& picture) {
    return static_cast<LONG>(std::lround(std::clamp(units, 0, kLongestSide) * picture.scale()));
}

void assemble(const Bitmap& result, const Bitmap& picture, const Places& columns,
              const Places& rows) {
    for (int y = 0; y < result.pixelSize().cy; ++y) {
        const LONG row = rows[static_cast<std::size_t>(y)];
        const std::span<DWORD> pixels = result.row(y);
        // Stretched rows often repeat, and the row above is already finished, so rows must be
        // filled from the top.
        if (y > 0 && row == rows[static_cast<std::size_t>(y) - 1]) {
            std::ranges::copy(result.row(y - 1), pixels.begin());
            continue;
        }
        const DWORD* const from = picture.row(row).data();
        std::ranges::transform(columns, pixels.begin(),
                               [from](LONG column) { return from[column]; });
    }
}

/// What a pixel of the screen covers along one side: a pixel of the picture, and a part of the
/// next.
struct Cover {
    LONG first;
    LONG next;
    /// From 0 to 256.
    DWORD weightOfNext;
};

std::vector<Cover> covers(LONG size, LONG target) {
    std::vector<Cover> result;
    const double step = static_cast<double>(size) / target;
    for (LONG at = 0; at < target; ++at) {
        const auto first = static_cast<LONG>(at * step);
        // How far the screen pixel reaches past the end of its first picture pixel. From 2 to 3
        // pixels the step is 0.667: the middle one covers 0.667 to 1.333, half of it in the next
        // pixel, so its weight is 128.
        const double beyond = std::clamp((at + 1) * step - (first + 1), 0.0, step);
        result.push_back({first, std::min(first + 1, size - 1),
                          static_cast<DWORD>(std::lround(beyond / step * 256))});
    }
    return result;
}

// Mixes two channels per multiplication. The mask leaves 8 free bits above each, and as the
// weights add up to 256, no product spills into its neighbour. Alpha and green are moved down
// first, so their products land in place without a shift back. Fractions are dropped: 0 and 255 at
// weight 128 give 127.
DWORD mixed(DWORD pixel, DWORD next, DWORD weightOfNext) {
    const auto mix = [=](DWORD a, DWORD b) {
        return (a & 0x00FF00FF) * (256 - weightOfNext) + (b & 0x00FF00FF) * weightOfNext;
    };
    return (mix(pixel, next) >> 8 & 0x00FF00FF) | (mix(pixel >> 8, next >> 8) & 0xFF00FF00);
}

}  // namespace

// For a side from 10 to 110 and a picture of 30: a first border of 20 alone gives 10 to 30, no
// borders give 80 to 110, and a second border keeps the whole side.
RECT filledPart(const RECT& target, SIZE picture, const StretchBorders& borders) {
    const auto fit = [](LONG& near, LONG& far, LONG size, int first, int second) {
        if (second > 0) return;
        if (first > 0) {
            far = near + std::min(far - near, first);
        } else {
            near = std::max(near, far - size);
        }
    };
    RECT part = target;
    fit(part.left, part.right, picture.cx, borders.left, borders.right);
    fit(part.top, part.bottom, picture.cy, borders.top, borders.bottom);
    return part;
}

Bitmap cutAndFilled(const Bitmap& picture, SIZE size, const RECT& part,
                    const StretchBorders& borders, Filling filling) {
    const Bitmap result = Bitmap::create(part.size(), picture.scale());
    if (!result || std::max(size.cx, size.cy) > kLongestSide) return {};
    const SIZE from = picture.pixelSize();
    const SIZE to = result.pixelSize();
    const auto pixels = [&](LONG units) { return toPixels(units, picture); };
    // The places are worked out for the whole size and the part is taken from them, so parts
    // painted separately fit together.
    const Places columns =
        cutAndFill(from.cx, pixels(size.cx), pixels(borders.left), pixels(borders.right), filling);
    const Places rows =
        cutAndFill(from.cy, pixels(size.cy), pixels(borders.top), pixels(borders.bottom), filling);
    assemble(result, picture, partOf(columns, pixels(part.left), to.cx),
             partOf(rows, pixels(part.top), to.cy));
    return result;
}

Bitmap repeated(const Bitmap& picture, const RECT& part) {
    const Bitmap result = Bitmap::create(part.size(), picture.scale());
    const SIZE from = picture.pixelSize();
    const SIZE to = result.pixelSize();
    assemble(result, picture, repeat(from.cx, toPixels(part.left, picture), to.cx),
             repeat(from.cy, toPixels(part.top, picture), to.cy));
    return result;
}

Bitmap forScreen(const Bitmap& picture) {
    if (picture.scale() == screenScale()) return picture;
    const Bitmap result = Bitmap::createForScreen(picture.size());
    const std::vector<Cover> columns = covers(picture.pixelSize().cx, result.pixelSize().cx);
    const std::vector<Cover> rows = covers(picture.pixelSize().cy, result.pixelSize().cy);
    // Holds one row already blended vertically but still as wide as the picture; the columns are
    // blended from it.
    std::vector<DWORD> row(static_cast<std::size_t>(picture.pixelSize().cx));
    for (int y = 0; y < result.pixelSize().cy; ++y) {
        const Cover& from = rows[static_cast<std::size_t>(y)];
        std::ranges::transform(
            picture.row(from.first), picture.row(from.next), row.begin(),
            [&](DWORD pixel, DWORD next) { return mixed(pixel, next, from.weightOfNext); });
        std::ranges::transform(columns, result.row(y).begin(), [&](const Cover& column) {
            const auto at = [&](LONG x) { return row[static_cast<std::size_t>(x)]; };
            return mixed(at(column.first), at(column.next), column.weightOfNext);
        });
    }
    return result;
}

}  // namespace tovan::launcher
