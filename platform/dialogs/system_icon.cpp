/*
 * Draws the message pictures from line paths that are kept here as text. LoadIcon() gets path and
 * colour from drawingOf() and has them scaled from the field of 24 units to kSize.
 */
#include "platform/dialogs/system_icon.h"

#include "platform/controls/look.h"

namespace tovan {

namespace {

constexpr LONG kSize = 32;

struct Drawing {
    /// On a field of 24 x 24 units.
    std::u16string_view path;
    COLORREF color;
};

Drawing drawingOf(SystemIcon which) {
    switch (which) {
        case SystemIcon::error:
            // The arc ends at 11.99, just beside its start at 12, and Z closes the circle; an arc
            // between two equal points would draw nothing.
            return {u"M12 2.8 A9.2 9.2 0 1 1 11.99 2.8 Z M9 9 L15 15 M15 9 L9 15",
                    RGB(0xE5, 0x48, 0x4D)};
        case SystemIcon::question:
            return {
                u"M12 2.8 A9.2 9.2 0 1 1 11.99 2.8 Z M9.4 9.6 A2.7 2.7 0 1 1 13.2 11.9 "
                u"C12.4 12.4 12 12.9 12 13.8 M12 16.9 L12 17",
                RGB(0x3E, 0x8B, 0xFF)};
        case SystemIcon::warning:
            return {
                u"M10.4 4.2 L2.9 17.4 A1.85 1.85 0 0 0 4.5 20.2 L19.5 20.2 A1.85 1.85 0 0 0 "
                u"21.1 17.4 L13.6 4.2 A1.85 1.85 0 0 0 10.4 4.2 Z M12 9.2 L12 13.4 "
                u"M12 16.7 L12 16.8",
                look::ink()};
        case SystemIcon::information:
            return {u"M12 2.8 A9.2 9.2 0 1 1 11.99 2.8 Z M12 11.4 L12 16.6 M12 7.7 L12 7.8",
                    RGB(0x3E, 0x8B, 0xFF)};
    }
    // Reached only by a value outside the enumeration, which gets an empty path.
    return {};
}

}  // namespace

Icon LoadIcon(SystemIcon which) {
    const auto [path, color] = drawingOf(which);
    // In the high contrast schemes the ink replaces each picture's own colour.
    const bool colored = colorScheme() == ColorScheme::standard;
    return look::drawLines(path, 24, kSize, colored ? color : look::ink());
}

}  // namespace tovan
