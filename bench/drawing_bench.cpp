/*
 * Times the repainting of one surface with translucent pictures and short texts, through MemoryDC
 * on one side and QPainter on the other. Both works use the same sizes, places, colours and text,
 * and make their surface and picture before the first lap.
 */
#include <QImage>
#include <QPainter>

#include "bench/comparison.h"
#include "platform/drawing/dc.h"

namespace tovan::bench {
namespace {

constexpr SIZE kSurface{1280, 1024};
constexpr SIZE kPicture{64, 48};
constexpr int kPieces = 200;

// Sixteen to a row, 78 pixels apart: piece 17 stands at (78, 78). The last row begins at 936, so
// all 200 pieces fit on the surface.
POINT placeOf(int piece) {
    return {piece % 16 * 78, piece / 16 * 78};
}

void repaint(Laps& laps) {
    MemoryDC surface(Bitmap::create(kSurface));
    const Bitmap picture = Bitmap::create(kPicture);
    for (DWORD& pixel : picture.pixels()) pixel = 0x80402010;
    surface.SetBkTransparent(true);
    while (laps.next()) {
        // Covers the lap before; otherwise the translucent pictures would pile up on each other.
        surface.FillRect(RECT::at({}, kSurface), RGB(250, 251, 252));
        for (int i = 0; i < kPieces; ++i) {
            surface.DrawBitmap(placeOf(i), picture);
            surface.DrawText(u"Harbour Lights", RECT::at(placeOf(i), {78, 20}), DT_SINGLELINE);
        }
    }
}

void repaintWithPainter(Laps& laps) {
    QImage surface(kSurface.cx, kSurface.cy, QImage::Format_ARGB32_Premultiplied);
    QImage picture(kPicture.cx, kPicture.cy, QImage::Format_ARGB32_Premultiplied);
    // QColor takes plain values: 128, 64, 32 at alpha 128 are stored premultiplied as 64, 32, 16,
    // the same pixel as 0x80402010 above.
    picture.fill(QColor(128, 64, 32, 128));
    QPainter painter(&surface);
    QFont font("Inter");
    font.setPixelSize(13);
    painter.setFont(font);
    const QString text = "Harbour Lights";
    while (laps.next()) {
        painter.fillRect(surface.rect(), QColor(250, 251, 252));
        for (int i = 0; i < kPieces; ++i) {
            const POINT at = placeOf(i);
            painter.drawImage(at.x, at.y, picture);
            painter.drawText(QRect(at.x, at.y, 78, 20), Qt::TextSingleLine, text);
        }
    }
}

const Row row{"repaint 1280 x 1024 through 200 alpha pictures and 200 texts",
              Contest{repaint, repaintWithPainter, "QPainter", 1.3}};

}  // namespace
}  // namespace tovan::bench
