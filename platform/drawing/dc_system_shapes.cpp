#include <cmath>

#include "platform/drawing/canvas.h"
#include "platform/drawing/dc.h"

/// What the system's own controls are made of.
namespace tovan {
namespace {

/// As round as a button of the usual height; smaller ones in proportion.
int cornerRadius(const RECT& rect) {
    return std::clamp(std::min(rect.width(), rect.height()) / 4, 0, 7);
}

struct ButtonColors {
    COLORREF face;
    COLORREF line;
};

ButtonColors buttonColors(unsigned state) {
    const COLORREF face = GetSysColor(SysColor::buttonHighlight);
    const COLORREF line = GetSysColor(SysColor::buttonShadow);
    if (state & DFCS_INACTIVE)
        return {GetSysColor(SysColor::buttonFace), GetSysColor(SysColor::light3d)};
    if (state & DFCS_PUSHED) return {mixed(face, line, 0.4), line};
    if (state & DFCS_HOT) return {mixed(face, line, 0.15), line};
    return {face, line};
}

/// Exchanges light greys with the colour that marks the focus, and dark greys with a deeper shade
/// of it; both ways, so that the second time restores.
DWORD marked(DWORD pixel) {
    constexpr DWORD kOnLight = 0xFAFBFC ^ 0x3E8BFF;
    constexpr DWORD kOnDark = 0x22262F ^ 0x4E78FF;
    constexpr DWORD kStrongest = 0xFFFFFF;
    if (colorScheme() != ColorScheme::standard) return pixel ^ kStrongest;
    // The highest bit of green is the same in a colour and in its partner.
    return pixel ^ (pixel & 0x8000 ? kOnLight : kOnDark);
}

/// How far a rounded corner moves the sides inwards in a row of the rectangle.
LONG cornerInset(const RECT& rect, double radius, LONG y) {
    const LONG row = std::min(y - rect.top, rect.bottom - 1 - y);
    const double above = radius - row - 0.5;
    if (above <= 0) return 0;
    return static_cast<LONG>(std::lround(radius - std::sqrt(radius * radius - above * above)));
}

}  // namespace

RECT DC::DrawEdge(const RECT& rect, Edge edge, unsigned sides) {
    const auto [left, top, right, bottom] = toPixels(rect);
    const int width = lineWidth(1);
    const struct {
        unsigned side;
        RECT line;
    } lines[] = {
        {BF_LEFT, {left, top, left + width, bottom}},
        {BF_TOP, {left, top, right, top + width}},
        {BF_RIGHT, {right - width, top, right, bottom}},
        {BF_BOTTOM, {left, bottom - width, right, bottom}},
    };
    const SysColor color = edge == Edge::raised ? SysColor::light3d : SysColor::buttonShadow;
    for (const auto& [side, line] : lines) {
        if (sides & side) fill(line, GetSysColor(color));
    }
    const auto inset = [sides](unsigned side) { return sides & side ? 1 : 0; };
    return {rect.left + inset(BF_LEFT), rect.top + inset(BF_TOP), rect.right - inset(BF_RIGHT),
            rect.bottom - inset(BF_BOTTOM)};
}

RECT DC::DrawButtonFrame(const RECT& rect, unsigned state) {
    const int radius = cornerRadius(rect);
    const auto [face, line] = buttonColors(state);
    const Saved saved(*this);
    SelectPen({line, 1});
    SelectBrush(Brush(face));
    RoundRect(rect, {2 * radius, 2 * radius});
    // So far inside that a rectangle's corners do not touch the round ones.
    const int inset = 1 + static_cast<int>(std::lround(radius * 0.3));
    return rect.grownBy(-inset, -inset);
}

void DC::DrawFocusRect(const RECT& rect) {
    const RECT outer = toPixels(rect);
    const int width = lineWidth(2);
    const RECT inner = outer.grownBy(-width, -width);
    const double radius = std::min(4, cornerRadius(rect)) * canvas_->scale();
    canvas().eachRow(outer, [&](DWORD* pixels, LONG x, LONG y, LONG count) {
        const auto mark = [&](LONG from, LONG to) {
            for (LONG at = std::max(from, x); at < std::min(to, x + count); ++at)
                pixels[at - x] = marked(pixels[at - x]);
        };
        const LONG corner = cornerInset(outer, radius, y);
        if (y < inner.top || y >= inner.bottom || inner.empty())
            return mark(outer.left + corner, outer.right - corner);
        const LONG innerCorner = cornerInset(inner, std::max(0.0, radius - width), y);
        mark(outer.left + corner, inner.left + innerCorner);
        mark(inner.right - innerCorner, outer.right - corner);
    });
}

}  // namespace tovan
