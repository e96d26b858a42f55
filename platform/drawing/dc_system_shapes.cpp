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

}  // namespace

RECT DC::DrawEdge(const RECT& rect, Edge edge, unsigned sides) {
    const RECT outer = toPixels(rect);
    const int width = lineWidth(1);
    const COLORREF color =
        GetSysColor(edge == Edge::raised ? SysColor::light3d : SysColor::buttonShadow);
    RECT inside = rect;
    if (sides & BF_LEFT) {
        fill({outer.left, outer.top, outer.left + width, outer.bottom}, color);
        ++inside.left;
    }
    if (sides & BF_TOP) {
        fill({outer.left, outer.top, outer.right, outer.top + width}, color);
        ++inside.top;
    }
    if (sides & BF_RIGHT) {
        fill({outer.right - width, outer.top, outer.right, outer.bottom}, color);
        --inside.right;
    }
    if (sides & BF_BOTTOM) {
        fill({outer.left, outer.bottom - width, outer.right, outer.bottom}, color);
        --inside.bottom;
    }
    return inside;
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
    const double radius = std::min(4, cornerRadius(rect)) * canvas_->scale();
    /// How far a rounded corner moves the edge inwards, `down` pixels away from top or bottom.
    const auto inset = [](double radius, LONG down) {
        const double rest = radius - down - 0.5;
        return rest <= 0 ? 0L : std::lround(radius - std::sqrt(radius * radius - rest * rest));
    };
    const RECT inner = outer.grownBy(-width, -width);
    canvas().eachRow(outer, [&](DWORD* pixels, LONG x, LONG y, LONG count) {
        const auto edge = [&](const RECT& shape, double round) {
            return inset(round, std::min(y - shape.top, shape.bottom - 1 - y));
        };
        const LONG from = outer.left + edge(outer, radius);
        const LONG to = outer.right - edge(outer, radius);
        LONG holeFrom = to;
        LONG holeTo = to;
        if (y >= inner.top && y < inner.bottom) {
            const LONG round = edge(inner, std::max(0.0, radius - width));
            holeFrom = inner.left + round;
            holeTo = inner.right - round;
        }
        for (LONG i = 0; i < count; ++i) {
            const LONG at = x + i;
            if (at >= from && at < to && (at < holeFrom || at >= holeTo))
                pixels[i] = marked(pixels[i]);
        }
    });
}

}  // namespace tovan
