#pragma once

#include "platform/drawing/dc.h"

namespace tovan::launcher {

/// Stretches a part of the source onto the destination, without the pixels of one colour.
void DrawTransparent(DC& destination, const RECT& to, const DC& source, const RECT& from,
                     COLORREF transparent);
/// As much of the bitmap, from its corner, as the rectangle holds.
void DrawBitmapTransparent(DC& destination, const RECT& to, const Bitmap& bitmap,
                           COLORREF transparent);

}  // namespace tovan::launcher
