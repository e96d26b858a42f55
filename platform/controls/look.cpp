/*
 * Draws the small shapes that controls share, on a DC that the caller hands in. Boxes, pills and
 * tracks all end in the paintBox that takes a corner, which selects a pen and a brush and rounds
 * the rectangle; the focus ring does the same with an empty brush. Glyphs go another way: a path
 * becomes SVG text, is decoded to an Icon and stays in a cache. Tracks and the running colour are
 * chosen differently when the colour scheme is not the standard one.
 */
#include "platform/controls/look.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/drawing/scale.h"

namespace tovan::look {

namespace {

constexpr LONG kRadius = 7;
constexpr LONG kGlyphSize = 16;

/// On a field of 16 x 16 units.
constexpr std::u16string_view pathOf(Glyph glyph) {
    switch (glyph) {
        case Glyph::tick:
            return u"M4.2 8.4 L7 11 L11.8 5.4";
        case Glyph::chevronDown:
            return u"M4.5 6.5 L8 10 L11.5 6.5";
        case Glyph::chevronUp:
            return u"M4.5 9.5 L8 6 L11.5 9.5";
        case Glyph::chevronRight:
            return u"M6.5 4.5 L10 8 L6.5 11.5";
    }
    return {};
}

}  // namespace

Icon drawLines(std::u16string_view path, LONG field, LONG size, COLORREF color) {
    // Each part of the colour is padded to two digits, so RGB(255, 107, 61) gives "#ff6b3d".
    // Without that, a part below 16 would make the number too short.
    const std::u16string drawing = format(
        u"<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 %d %d'><path fill='none' "
        u"stroke-width='1.6' stroke-linecap='round' stroke-linejoin='round' "
        u"stroke='#%02x%02x%02x' d='%s'/></svg>",
        field, field, GetRValue(color), GetGValue(color), GetBValue(color), path);
    const std::string file = toUtf8(drawing);
    return Icon::decode(std::as_bytes(std::span(file)), {size, size});
}

SIZE cornerOf(const RECT& rect) {
    // A quarter of the shorter side, but at most kRadius: 60 x 20 gives 5, and 100 x 40 stops at
    // 7. The lower bound of 0 catches a rectangle with a negative side.
    const LONG radius = std::clamp(std::min(rect.width(), rect.height()) / 4, 0, kRadius);
    return {2 * radius, 2 * radius};
}

void paintBox(DC& dc, const RECT& rect, const Box& box) {
    paintBox(dc, rect, box, cornerOf(rect));
}

void paintBox(DC& dc, const RECT& rect, const Box& box, SIZE corner) {
    const auto saved = dc.save();
    dc.SelectPen({box.line, 1});
    dc.SelectBrush(Brush(box.face));
    dc.RoundRect(rect, corner);
}

void paintFocusRing(DC& dc, const RECT& rect) {
    paintFocusRing(dc, rect, focusColor());
}

void paintFocusRing(DC& dc, const RECT& rect, COLORREF color) {
    const auto saved = dc.save();
    dc.SelectPen({color, 2});
    dc.SelectBrush(Brush::null());
    dc.RoundRect(rect, cornerOf(rect));
}

void paintPill(DC& dc, const RECT& rect, COLORREF color) {
    // With the shorter side as the diameter, the ends are half circles: a bar of 100 x 6 gets
    // corners of 6 x 6.
    const LONG thickness = std::min(rect.width(), rect.height());
    paintBox(dc, rect, {color, color}, {thickness, thickness});
}

void paintTrack(DC& dc, const RECT& rect) {
    const LONG thickness = std::min(rect.width(), rect.height());
    const SIZE round{thickness, thickness};
    if (colorScheme() != ColorScheme::standard) {
        return paintBox(dc, rect, {onInk(), GetSysColor(SysColor::buttonShadow)}, round);
    }
    // The ground may be light or dark, so it shows through.
    constexpr BYTE kStrength = 90;
    // The track is drawn in a bitmap of its own, which starts at 0, 0 wherever `rect` lies, and is
    // then blended in at 90 of 255, about 35 %.
    const RECT all = RECT::at({}, rect.size());
    const COLORREF color = GetSysColor(SysColor::darkShadow3d);
    MemoryDC track(rect.size());
    paintBox(track, all, {color, color}, round);
    dc.AlphaBlend(rect, track, all, kStrength);
}

COLORREF runningColor() {
    const bool standard = colorScheme() == ColorScheme::standard;
    return standard ? RGB(0xFF, 0x6B, 0x3D) : GetSysColor(SysColor::highlight);
}

COLORREF ink() {
    return GetSysColor(SysColor::buttonText);
}

COLORREF onInk() {
    return GetSysColor(SysColor::buttonHighlight);
}

COLORREF lifted(COLORREF ground, COLORREF on, bool hot, bool pressed) {
    // Pressed goes before hot, as a held button usually has the mouse over it too.
    return mixed(ground, on, pressed ? 0.16 : hot ? 0.07 : 0);
}

void paintGlyph(DC& dc, const RECT& rect, Glyph glyph, COLORREF color) {
    // The few that a program shows are drawn once for each colour.
    thread_local std::map<std::tuple<Glyph, COLORREF, double>, Icon> drawn;
    // A new key gets an empty Icon, which the next line fills. The scale belongs to the key, so a
    // change of scale draws the glyph anew. Each thread has its own map, so no lock is needed.
    Icon& icon = drawn[{glyph, color, screenScale()}];
    if (!icon) icon = drawLines(pathOf(glyph), kGlyphSize, kGlyphSize, color);
    // In a rectangle of 40 x 30 the glyph starts 12 to the right and 7 down. In one smaller than
    // the glyph it sticks out at the sides.
    const POINT at{rect.left + (rect.width() - kGlyphSize) / 2,
                   rect.top + (rect.height() - kGlyphSize) / 2};
    dc.DrawBitmap(at, icon.picture());
}

}  // namespace tovan::look
