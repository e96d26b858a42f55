#include "launcher/foundation/text_size.h"

#include <algorithm>

#include "launcher/foundation/texts.h"
#include "launcher/foundation/window_helpers.h"
#include "platform/window/paint.h"
#include "platform/window/window_font.h"

namespace tovan::launcher {
namespace {

Font fontOf(HWND window) {
    const Font own = GetWindowFont(window);
    return own ? own : Font::system();
}

SIZE measure(const Font& font, std::u16string_view text, const RECT& room, unsigned format) {
    MemoryDC dc;
    dc.SelectFont(font);
    return dc.MeasureText(text, room, format).size();
}

/// Lets one edge move by `growth`, or both by half of it.
void grow(LONG& start, LONG& end, LONG growth, Anchor anchor) {
    // Rounded towards the start, for negative numbers too.
    const LONG half = growth >> 1;
    if (anchor == Anchor::end) start -= growth;
    if (anchor == Anchor::center) start -= half;
    if (anchor == Anchor::center) end += growth - half;
    if (anchor == Anchor::start) end += growth;
}

}  // namespace

int MeasureTextWidth(HWND window, std::u16string_view text, const Font& font) {
    return measure(font ? font : fontOf(window), text, {}, DT_SINGLELINE | DT_CENTER).cx;
}

FileColumnWidths measureFileColumns(HWND list) {
    constexpr int kCellMargins = 28;
    constexpr std::int64_t kMostDigits = 1023 * 1024;
    constexpr SYSTEMTIME kLongest{.year = 2028, .month = 10, .day = 28, .hour = 22, .minute = 48};
    return {MeasureTextWidth(list, FormatByteSize(kMostDigits)) + kCellMargins,
            MeasureTextWidth(list, formatFileTime(*SystemTimeToFileTime(kLongest))) + kCellMargins};
}

void SizeControlToText(HWND control, const TextFit& fit) {
    RECT place = GetWindowRectInParent(control);
    const SIZE needed = measure(fontOf(control), GetWindowText(control), RECT::at({}, place.size()),
                                DT_CENTER | (fit.singleLine ? DT_SINGLELINE : DT_WORDBREAK));
    LONG wider = needed.cx + 2 * fit.padding.cx - place.width();
    LONG higher = needed.cy + 2 * fit.padding.cy - place.height();
    if (!fit.mayBecomeNarrower) wider = std::max<LONG>(wider, 0);
    if (!fit.mayBecomeLower) higher = std::max<LONG>(higher, 0);
    grow(place.left, place.right, wider, fit.horizontal);
    grow(place.top, place.bottom, higher, fit.vertical);
    MoveWindow(control, place);
}

}  // namespace tovan::launcher
