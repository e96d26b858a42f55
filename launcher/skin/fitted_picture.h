#pragma once

#include "platform/drawing/bitmap.h"

/// Pictures that take the place that windows have for them.
namespace tovan::launcher {

/// Where a picture is cut into nine pieces, counted from its top-left corner. The corners keep
/// their size, edges and centre fill what is between them.
struct StretchBorders {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    friend bool operator==(const StretchBorders&, const StretchBorders&) = default;
};

enum class Filling { stretch, repeat };

/// What of the target the nine pieces cover. A side that has only the first border ends there; one
/// without borders doesn't grow, and stands at the far end.
RECT filledPart(const RECT& target, SIZE picture, const StretchBorders& borders);
/// A part of the nine pieces, put together in another size. None for a size beyond all screens.
Bitmap cutAndFilled(const Bitmap& picture, SIZE size, const RECT& part,
                    const StretchBorders& borders, Filling filling);
/// A part of the plane that is tiled with the picture.
Bitmap repeated(const Bitmap& picture, const RECT& part);

/// The picture with the pixels of the screen. Each is the average of what it covers, so that lines
/// stay sharper than a smooth picture's.
Bitmap forScreen(const Bitmap& picture);

}  // namespace tovan::launcher
