#include "launcher/frames/frame_placement.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/desktop.h"

namespace tovan::launcher {

SizeLimits adaptLimits(SizeLimits skin, double dpiScale, std::u16string_view language,
                       SIZE screen) {
    constexpr LONG kMargin = 10;
    constexpr LONG kLinesOfText = 6;
    constexpr double kPointsPerLine = 8;
    constexpr LONG kJapaneseExtra = 30;

    SIZE& least = skin.least;
    if (dpiScale > 1) {
        least.cy += kMargin + kLinesOfText * static_cast<LONG>(dpiScale * kPointsPerLine);
        least.cx = static_cast<LONG>(dpiScale * least.cx) + kMargin;
    }
    if (equalIgnoringCase(language, u"JPN")) least.cx += kJapaneseExtra;
    least = {std::min(least.cx, screen.cx), std::min(least.cy, screen.cy)};
    return skin;
}

POINT placeCorner(std::optional<POINT> stored, SIZE frame, SIZE screen) {
    const auto endsBefore = [&](LONG right, LONG bottom) {
        return stored->x <= right - frame.cx && stored->y <= bottom - frame.cy;
    };
    const auto holdsIt = [&](const Monitor& monitor) {
        const RECT& bounds = monitor.bounds;
        return bounds.contains(*stored) && endsBefore(bounds.right, bounds.bottom);
    };
    if (stored &&
        (endsBefore(screen.cx, screen.cy) || std::ranges::any_of(desktop().monitors(), holdsIt))) {
        return *stored;
    }
    return {screen.cx / 2 - frame.cx / 2, screen.cy / 2 - frame.cy / 2};
}

RECT placeFrame(std::optional<POINT> corner, SIZE stored, SIZE least, SIZE screen) {
    // The screen may have become smaller, or its scale larger.
    const SIZE size{std::max(std::min(stored.cx, screen.cx), least.cx),
                    std::max(std::min(stored.cy, screen.cy), least.cy)};
    const POINT wanted = placeCorner(corner, least, screen);
    return RECT::at({std::min(wanted.x, std::max(screen.cx - size.cx, 0)),
                     std::min(wanted.y, std::max(screen.cy - size.cy, 0))},
                    size);
}

std::optional<HitCode> sizingBorderAt(const RECT& frame, SIZE border, POINT point) {
    constexpr LONG kGrip = 15;
    constexpr std::optional<HitCode> kBorders[3][3] = {{HTTOPLEFT, HTTOP, HTTOPRIGHT},
                                                       {HTLEFT, std::nullopt, HTRIGHT},
                                                       {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
    const RECT inner = frame.grownBy(-border.cx, -border.cy);
    const RECT grip{inner.right - kGrip, inner.bottom - kGrip, inner.right, inner.bottom};
    if (grip.contains(point)) return HTBOTTOMRIGHT;
    const auto third = [](LONG at, LONG first, LONG end) { return (at >= first) + (at >= end); };
    return kBorders[third(point.y, inner.top, inner.bottom)]
                   [third(point.x, inner.left, inner.right)];
}

}  // namespace tovan::launcher
