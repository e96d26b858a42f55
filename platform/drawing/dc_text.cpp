/*
 * Draws and measures text for DC. DrawText and its relatives take integer rectangles and format
 * flags; DrawString and MeasureString take fractional ones and a StringFormat, which toTextFormat
 * turns into the same flags. FontFace, picked by the current font and the canvas scale, lays the
 * text out and keeps the result. The measuring methods read sizes from that layout, and the
 * drawing ones hand it to drawLines, which aligns, clips and paints it. Layout widths are in
 * units, and drawLines turns them into pixels by adding the origin and multiplying by the scale.
 */
#include <QLinearGradient>
#include <cmath>

#include "platform/drawing/canvas.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/font_face.h"

namespace tovan {
namespace {

constexpr int kUnlimited = FontFace::kUnlimited;

/// As many lines as the height has room for. The last one may lack the air below its letters.
int linesIn(double height, const FontFace& face) {
    // With lines of 20, a height of 38 gives 1.9 + 0.2 and so two lines, while 35 gives 1.95 and
    // so one. A height of zero still gives one line.
    return std::max(1, static_cast<int>(height / face.lineHeight() + 0.2));
}

/// Where a line or a text of that length begins.
double placed(double length, double room, bool centre, bool end) {
    // Centring wins when both flags are set. A text longer than its room starts before it: 15 in a
    // room of 10 begins at -3 when centred and at -5 when it goes to the end.
    if (centre) return std::floor((room - length) / 2);
    return end ? room - length : 0;
}

unsigned toTextFormat(const StringFormat& format) {
    unsigned flags = DT_NOPREFIX;
    if (format.wrap) flags |= DT_WORDBREAK;
    if (format.trim) flags |= DT_END_ELLIPSIS;
    if (format.alignment == StringAlignment::centre) flags |= DT_CENTER;
    if (format.alignment == StringAlignment::far) flags |= DT_RIGHT;
    return flags;
}

QPen penOf(const TextBrush& brush, double left, double right) {
    if (const auto* color = std::get_if<ARGB>(&brush)) return QColor::fromRgba(*color);
    const auto& gradient = std::get<HorizontalGradient>(brush);
    const QColor from = QColor::fromRgba(gradient.from);
    const QColor to = QColor::fromRgba(gradient.to);
    const auto between = [&](float factor) {
        const auto mix = [factor](float a, float b) { return a + (b - a) * factor; };
        return QColor::fromRgbF(mix(from.redF(), to.redF()), mix(from.greenF(), to.greenF()),
                                mix(from.blueF(), to.blueF()), mix(from.alphaF(), to.alphaF()));
    };
    QLinearGradient colors(left, 0, right, 0);
    colors.setColorAt(0, from);
    colors.setColorAt(1, to);
    // An entry at 0 or 1 replaces the end colour set above, so these calls must come last. A
    // factor of 0.25 lies a quarter of the way between the two colours.
    for (const auto& [position, factor] : gradient.blend) {
        if (position >= 0 && position <= 1) colors.setColorAt(position, between(factor));
    }
    return QPen(QBrush(colors), 1);
}

}  // namespace

FontFace& DC::face() const {
    return FontFace::of(state_.font, canvas_->scale());
}

int DC::DrawText(std::u16string_view text, const RECT& rect, unsigned format,
                 std::u16string* shown) {
    FontFace& font = face();
    const bool draws = !(format & DT_CALCRECT);
    // The height limits only formats with an ellipsis; layout ignores it for others. The reference
    // points into the face's cache, so nothing may ask this face for another layout before
    // drawLines is done.
    const TextLayout& layout =
        font.layout(text, format, rect.width(), draws ? linesIn(rect.height(), font) : kUnlimited);
    if (shown) *shown = layout.shortened.value_or(std::u16string(text));
    if (draws) drawLines(layout, toRectF(rect), format, withAlpha(state_.textColor));
    return static_cast<int>(layout.lines.size()) * font.lineHeight();
}

RECT DC::MeasureText(std::u16string_view text, const RECT& rect, unsigned format) const {
    FontFace& font = face();
    const TextLayout& layout = font.layout(text, format, rect.width());
    const SIZE size{static_cast<LONG>(std::ceil(layout.width)),
                    static_cast<LONG>(layout.lines.size()) * font.lineHeight()};
    return RECT::at(rect.origin(), size);
}

void DC::TextOut(POINT at, std::u16string_view text) {
    const RECT rect = RECT::at(at, GetTextExtent(text));
    DrawText(text, rect, DT_SINGLELINE | DT_NOPREFIX);
}

SIZE DC::GetTextExtent(std::u16string_view text) const {
    return MeasureText(text, {}, DT_SINGLELINE | DT_NOPREFIX).size();
}

TEXTMETRIC DC::GetTextMetrics() const {
    const FontFace& font = face();
    return {.height = font.lineHeight(),
            .ascent = font.ascent(),
            .descent = font.lineHeight() - font.ascent(),
            .averageCharWidth = static_cast<LONG>(std::lround(font.averageWidth()))};
}

std::u16string DC::PathCompactPath(std::u16string_view path, int width) const {
    constexpr unsigned kFormat = DT_SINGLELINE | DT_NOPREFIX | DT_PATH_ELLIPSIS;
    return face().layout(path, kFormat, width).shortened.value_or(std::u16string(path));
}

void DC::DrawString(std::u16string_view text, const RectF& layout, const StringFormat& format,
                    const TextBrush& brush) {
    FontFace& font = face();
    const unsigned flags = toTextFormat(format);
    // The result is taken as the former setting, which is put back below. With an opaque
    // background, drawLines would fill a box behind each line.
    const bool opaque = !SetBkTransparent(true);
    drawLines(font.layout(text, flags, static_cast<int>(std::ceil(layout.width)),
                          linesIn(layout.height, font)),
              layout, flags, brush);
    SetBkTransparent(!opaque);
}

RectF DC::MeasureString(std::u16string_view text, const RectF& layout,
                        const StringFormat& format) const {
    FontFace& font = face();
    const unsigned flags = toTextFormat(format);
    const TextLayout& lines = font.layout(text, flags, static_cast<int>(std::ceil(layout.width)),
                                          linesIn(layout.height, font));
    // The widest line decides: 40 wide in a room of 100, it begins at 30 when centred and at 60
    // when far. toTextFormat sets no vertical flag, so the top stays layout.y.
    const double left = placed(lines.width, layout.width, flags & DT_CENTER, flags & DT_RIGHT);
    return {static_cast<float>(layout.x + left), layout.y, static_cast<float>(lines.width),
            static_cast<float>(lines.lines.size()) * static_cast<float>(font.lineHeight())};
}

void DC::drawLines(const TextLayout& layout, const RectF& area, unsigned format,
                   const TextBrush& brush) {
    const FontFace& font = face();
    const double scale = canvas_->scale();
    const auto toPixel = [scale](double units, LONG origin) {
        return std::round((units + origin) * scale);
    };
    // Rounded outward, so that the clip does not shave a fraction of a unit off the area.
    const RECT bounds{static_cast<LONG>(std::floor(area.x)), static_cast<LONG>(std::floor(area.y)),
                      static_cast<LONG>(std::ceil(area.x + area.width)),
                      static_cast<LONG>(std::ceil(area.y + area.height))};
    const double height = static_cast<double>(layout.lines.size()) * font.lineHeight();
    const bool overflows = layout.width > area.width || height > area.height;

    std::optional<Saved> unclipped;
    if (overflows && !(format & DT_NOCLIP)) {
        // Saved must be made before the clip is narrowed, and it lives until the end of the
        // method.
        unclipped.emplace(*this);
        IntersectClipRect(bounds);
    }
    const double right = area.x + area.width;
    // One pen serves all lines, so a gradient runs across the whole area and not across each line
    // anew.
    const QPen pen =
        penOf(brush, toPixel(area.x, state_.origin.x), toPixel(right, state_.origin.x));

    double top = area.y + placed(height, area.height, format & DT_VCENTER, format & DT_BOTTOM);
    for (const TextLine& line : layout.lines) {
        const double left =
            area.x + placed(line.width, area.width, format & DT_CENTER, format & DT_RIGHT);
        // Each edge is rounded from its absolute place. With lines of 15 at a scale of 1.25, the
        // edges fall at 0, 19 and 38, so a box ends on the pixel where the next one begins,
        // without gaps or overlaps.
        const RECT box{static_cast<LONG>(toPixel(left, state_.origin.x)),
                       static_cast<LONG>(toPixel(top, state_.origin.y)),
                       static_cast<LONG>(toPixel(left + line.width, state_.origin.x)),
                       static_cast<LONG>(toPixel(top + font.lineHeight(), state_.origin.y))};
        top += font.lineHeight();
        // Slanted letters and accents reach beyond the box.
        const LONG beyond = box.height() / 2;
        if (!canvas().reaches(box.grownBy(beyond, beyond))) continue;
        if (!state_.bkTransparent) fill(box, state_.bkColor);

        const double baseLine = box.top + std::round(font.ascent() * scale);
        QPainter& painter = canvas().painter();
        painter.setPen(pen);
        for (const QGlyphRun& run : line.glyphs)
            painter.drawGlyphRun(QPointF(box.left, baseLine), run);
        if (line.markTo > line.markFrom && !(format & DT_HIDEPREFIX)) {
            const double markTop = baseLine + std::round(font.underlineAt() * scale);
            // The pen's brush makes the mark continue the gradient of the letters.
            painter.fillRect(
                QRectF(box.left + std::round(line.markFrom * scale), markTop,
                       std::round((line.markTo - line.markFrom) * scale), lineWidth(1)),
                pen.brush());
        }
    }
}

}  // namespace tovan
