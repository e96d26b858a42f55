/*
 * Works out a frame's least size, its place and the border under a point. placeFrame first settles
 * the corner through placeCorner, judged by the least size and not the stored one, then fits the
 * size to the monitor found there, and last shifts the corner so that the result fits.
 */
#include "launcher/frames/frame_placement.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/desktop.h"

namespace tovan::launcher {

namespace {

/// The bounds of the monitor on which a frame with that corner ends; it may begin outside.
std::optional<RECT> monitorFor(POINT corner, SIZE frame, SIZE mainScreen) {
    // The least size may be none.
    const LONG dx = 1 - std::max(frame.cx, 1);
    // Moving the bounds instead of the corner tests the frame's last pixel without overflow for a
    // huge corner. For 900 by 650 on 1280 by 1024, corners up to {380, 374} pass.
    const LONG dy = 1 - std::max(frame.cy, 1);
    std::vector<Monitor> monitors = desktop().monitors();
    // The main screen is tried first, and even if the desktop lists no monitor.
    monitors.insert(monitors.begin(), {.bounds = RECT::at({}, mainScreen)});
    for (const Monitor& monitor : monitors) {
        if (monitor.bounds.movedBy(dx, dy).contains(corner)) return monitor.bounds;
    }
    return std::nullopt;
}

}  // namespace

SizeLimits adaptLimits(SizeLimits skin, double dpiScale, std::u16string_view language,
                       SIZE screen) {
    constexpr LONG kMargin = 10;
    constexpr LONG kLinesOfText = 6;
    constexpr double kPointsPerLine = 8;
    constexpr LONG kJapaneseExtra = 30;

    SIZE& least = skin.least;
    if (dpiScale > 1) {
        // At a scale of 1.25, 650 grows by 10 + 6 * 10 to 720, and a width of 900 becomes 1125 +
        // 10 = 1135.
        least.cy += kMargin + kLinesOfText * static_cast<LONG>(dpiScale * kPointsPerLine);
        least.cx = static_cast<LONG>(dpiScale * least.cx) + kMargin;
    }
    if (equalIgnoringCase(language, u"JPN")) least.cx += kJapaneseExtra;
    // This comes last, so that no addition above can push the least size past the screen.
    least = {std::min(least.cx, screen.cx), std::min(least.cy, screen.cy)};
    return skin;
}

POINT placeCorner(std::optional<POINT> stored, SIZE frame, SIZE screen) {
    if (stored && monitorFor(*stored, frame, screen)) return *stored;
    return {screen.cx / 2 - frame.cx / 2, screen.cy / 2 - frame.cy / 2};
}

RECT placeFrame(std::optional<POINT> corner, SIZE stored, SIZE least, SIZE screen) {
    const POINT wanted = placeCorner(corner, least, screen);
    // It may have become smaller, or its scale larger.
    const RECT bounds = monitorFor(wanted, least, screen).value_or(RECT::at({}, screen));
    // The least size wins even over a smaller monitor.
    const SIZE size{std::max(std::min(stored.cx, bounds.width()), least.cx),
                    std::max(std::min(stored.cy, bounds.height()), least.cy)};
    // Moves left or up only as far as needed, and not past the monitor's origin: 700 high at y 374
    // on 1024 goes to 324.
    return RECT::at({std::min(wanted.x, std::max(bounds.right - size.cx, bounds.left)),
                     std::min(wanted.y, std::max(bounds.bottom - size.cy, bounds.top))},
                    size);
}

std::optional<HitCode> sizingBorderAt(const RECT& frame, SIZE border, POINT point) {
    constexpr LONG kGrip = 15;
    constexpr std::optional<HitCode> kBorders[3][3] = {{HTTOPLEFT, HTTOP, HTTOPRIGHT},
                                                       {HTLEFT, std::nullopt, HTRIGHT},
                                                       {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
    const RECT inner = frame.grownBy(-border.cx, -border.cy);
    const RECT grip{inner.right - kGrip, inner.bottom - kGrip, inner.right, inner.bottom};
    // The grip lies within the inner rectangle, where the table has no border, so it must be
    // tested first.
    if (grip.contains(point)) return HTBOTTOMRIGHT;
    // Gives 0 before the inner part, 1 in it and 2 from its end on, as an index into the table.
    const auto third = [](LONG at, LONG first, LONG end) { return (at >= first) + (at >= end); };
    return kBorders[third(point.y, inner.top, inner.bottom)]
                   [third(point.x, inner.left, inner.right)];
}

}  // namespace tovan::launcher
