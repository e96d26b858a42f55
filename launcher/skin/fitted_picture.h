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

/// The nine pieces, put together in another size. A side without borders is one piece. One that has
/// only the first border ends there, and the result is no longer than that.
Bitmap cutAndFilled(const Bitmap& picture, SIZE size, const StretchBorders& borders,
                    Filling filling);
Bitmap repeated(const Bitmap& picture, SIZE size);

/// The picture with the pixels of the screen. Each is the average of what it covers, so that lines
/// stay sharper than a smooth picture's.
Bitmap forScreen(const Bitmap& picture);

}  // namespace tovan::launcher
