#pragma once

#include <optional>
#include <string_view>

#include "platform/base/geometry.h"
#include "platform/window/message_values.h"

/// Where a frame stands, how large it may be, and where it is sized.
namespace tovan::launcher {

struct SizeLimits {
    SIZE least{800, 600};
    SIZE most{2048, 1800};

    friend bool operator==(const SizeLimits&, const SizeLimits&) = default;
};

/// A skin's limits with room for large fonts and for the language ("JPN"). All edges of the least
/// frame stay on the screen, whose scale may leave few of its pixels.
SizeLimits adaptLimits(SizeLimits skin, double dpiScale, std::u16string_view language, SIZE screen);

/// The stored corner if a frame of that size ends on a monitor there, else the one that centres it
/// on the main screen.
POINT placeCorner(std::optional<POINT> stored, SIZE frame, SIZE screen);
/// The stored size, made up to the least one, but within its monitor.
RECT placeFrame(std::optional<POINT> corner, SIZE stored, SIZE least, SIZE screen);

/// The border of that width under a point; nothing inside. The bottom right corner has a larger
/// grip.
std::optional<HitCode> sizingBorderAt(const RECT& frame, SIZE border, POINT point);

}  // namespace tovan::launcher
