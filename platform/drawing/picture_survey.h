#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

#include "platform/base/geometry.h"

namespace tovan {

/// What a picture file is going to ask for when it is decoded.
struct PictureSurvey {
    /// In units.
    SIZE size;
    /// How many shapes a drawing (SVG) may paint, each as large as itself; 0 for other pictures.
    std::int64_t shapes = 0;
    /// The letters of its outlines and texts, each counted as often as it is painted.
    std::int64_t letters = 0;
    /// Any of its edges may then fall into thousands of pieces.
    bool hasDashes = false;
    /// How often a progressive JPEG goes over its pixels.
    std::int64_t scans = 1;
};

/// Takes no memory for pixels. Nothing for what is no picture or does not tell its size, nor for a
/// drawing whose work cannot be foreseen: one with a style sheet or hundreds of gradient stops.
std::optional<PictureSurvey> surveyPicture(std::span<const std::byte> file);

}  // namespace tovan
