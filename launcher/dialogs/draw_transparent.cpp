/*
 * The wanted part is first stretched into a 24-bit bitmap of the target's size, and only that copy
 * is drawn with the key colour left out.
 */
#include "launcher/dialogs/draw_transparent.h"

#include "launcher/skin/dib_section.h"

namespace tovan::launcher {

void DrawTransparent(DC& destination, const RECT& to, const DC& source, const RECT& from,
                     COLORREF transparent) {
    DIBSection stretched;
    stretched.Create(to.size(), 24);
    if (!stretched) return;
    stretched.GetMemoryDC().StretchBlt({0, 0, to.width(), to.height()}, source, from);
    stretched.TransparentDraw(destination, to.origin(), transparent);
}

void DrawBitmapTransparent(DC& destination, const RECT& to, const Bitmap& bitmap,
                           COLORREF transparent) {
    // Both rectangles have the same size, so nothing is scaled.
    DrawTransparent(destination, to, MemoryDC(bitmap), {0, 0, to.width(), to.height()},
                    transparent);
}

}  // namespace tovan::launcher
