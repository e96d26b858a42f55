#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "platform/base/geometry.h"

namespace tovan {

/// A picture in memory: in each pixel blue, green, red and alpha, the colours multiplied by alpha;
/// rows from top to bottom without gaps.
struct PngPicture {
    SIZE size;
    std::vector<DWORD> pixels;
};

/// The picture in PNG data, laid on its background colour if it names one. Nothing for other data,
/// a damaged picture or one of more than 64 million pixels.
std::optional<PngPicture> decodePng(std::span<const std::byte> data);

/// What the header of PNG data says; nothing for other data.
std::optional<SIZE> pngSize(std::span<const std::byte> data);

std::vector<std::byte> encodePng(const PngPicture& picture);

}  // namespace tovan
