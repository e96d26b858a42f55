#pragma once

#include <vector>

#include "platform/drawing/bitmap.h"
#include "platform/window/internal/window_data.h"

namespace tovan {

/// What a top-level window shows. All windows inside paint in it.
struct Picture {
    Bitmap bitmap;
    /// Not handed over to the desktop yet.
    std::vector<RECT> changed;
};

/// In the window's present size; what was painted before is kept.
const Bitmap& pictureOf(WindowData& topLevel);
void pictureChanged(WindowData& topLevel, const RECT& area);
/// Shows what has been painted.
void handOverPictures(WindowThread& thread);

}  // namespace tovan
