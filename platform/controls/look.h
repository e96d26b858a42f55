#pragma once

#include "platform/drawing/dc.h"
#include "platform/drawing/icon.h"

/// Shapes that controls have in common. All colours come from the system's, so that they follow its
/// scheme.
namespace tovan::look {

/// The diameters of a corner, as DC::RoundRect takes them. Small shapes are less round.
SIZE cornerOf(const RECT& rect);

struct Box {
    COLORREF face;
    COLORREF line;
};
void paintBox(DC& dc, const RECT& rect, const Box& box);
void paintBox(DC& dc, const RECT& rect, const Box& box, SIZE corner);

/// Marks what the keyboard works on, along the inside of the rectangle.
void paintFocusRing(DC& dc, const RECT& rect, COLORREF color);
void paintFocusRing(DC& dc, const RECT& rect);

/// What is chosen or most important is as dark as text, with `onInk` written on it.
COLORREF ink();
COLORREF onInk();
/// A ground with the mouse over it or holding it: a little more like what stands on it.
COLORREF lifted(COLORREF ground, COLORREF on, bool hot, bool pressed);

/// The line along which something moves, and the part of it that is behind: round at both ends.
void paintTrack(DC& dc, const RECT& rect);
void paintPill(DC& dc, const RECT& rect, COLORREF color);
/// What is being recorded or worked on.
COLORREF runningColor();

/// A line drawing. Its path, as SVG writes it, lies on a square of `field` units.
Icon drawLines(std::u16string_view path, LONG field, LONG size, COLORREF color);

/// Small line drawings.
enum class Glyph { tick, chevronDown, chevronUp, chevronRight };
/// In the middle of the rectangle.
void paintGlyph(DC& dc, const RECT& rect, Glyph glyph, COLORREF color);

}  // namespace tovan::look
