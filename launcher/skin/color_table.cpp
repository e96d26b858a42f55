/*
 * Builds the standard palette and finds the entry for a colour in any palette.
 */
#include "launcher/skin/color_table.h"

#include <algorithm>

namespace tovan::launcher {
namespace {

constexpr COLORREF kVgaColors[] = {
    RGB(0, 0, 0),     RGB(255, 255, 255), RGB(255, 0, 0),     RGB(0, 255, 0),
    RGB(255, 255, 0), RGB(0, 0, 255),     RGB(255, 0, 255),   RGB(0, 255, 255),
    RGB(128, 0, 0),   RGB(0, 128, 0),     RGB(128, 128, 0),   RGB(0, 0, 128),
    RGB(128, 0, 128), RGB(0, 128, 128),   RGB(128, 128, 128), RGB(192, 192, 192),
};
constexpr BYTE kCubeSteps[] = {0, 51, 102, 153, 204, 255};
constexpr int kGreys = 24;

}  // namespace

std::vector<COLORREF> defaultColorTable(std::size_t size) {
    // The parts make 16 + 216 + 24 = 256 entries. In the cube red runs fastest, so an entry is at
    // 16 + 36 * blue + 6 * green + red, counted in steps.
    std::vector<COLORREF> table(std::begin(kVgaColors), std::end(kVgaColors));
    for (const BYTE blue : kCubeSteps) {
        for (const BYTE green : kCubeSteps) {
            for (const BYTE red : kCubeSteps) table.push_back(RGB(red, green, blue));
        }
    }
    for (int step = 0; step < kGreys; ++step) {
        // Dividing by 23 makes the last step exactly 255; the second is 11.
        const auto grey = static_cast<BYTE>(255 * step / (kGreys - 1));
        table.push_back(RGB(grey, grey, grey));
    }
    // A size of 2 leaves black and white; beyond 256 the rest is black.
    table.resize(size);
    return table;
}

std::size_t nearestIndex(std::span<const COLORREF> table, COLORREF color) {
    const auto distance = [color](COLORREF entry) {
        const int red = GetRValue(entry) - GetRValue(color);
        const int green = GetGValue(entry) - GetGValue(color);
        const int blue = GetBValue(entry) - GetBValue(color);
        return red * red + green * green + blue * blue;
    };
    // The first of equals wins: pure red is 2, not 21 in the cube. An empty table gives 0, which
    // is no valid index there.
    return static_cast<std::size_t>(std::ranges::min_element(table, {}, distance) - table.begin());
}

}  // namespace tovan::launcher
