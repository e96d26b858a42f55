/*
 * Turns the bytes of a picture file into an icon of the wanted size. A drawing goes to the SVG
 * painter; other content is read by Qt, and the picture in it that suits best is scaled and
 * centred in a bitmap made for the screen. An icon holds its bitmap in counted data, and one
 * without data stands for "none", which is what a failure gives.
 */
#include "platform/drawing/icon.h"

#include <QBuffer>
#include <QImageReader>
#include <QPainter>
#include <optional>

#include "platform/base/last_error.h"
#include "platform/drawing/bitmap_data.h"
#include "platform/drawing/qt_application.h"
#include "platform/drawing/svg_picture.h"
#include "platform/system/files.h"

namespace tovan {

class IconData : public Numbered<IconData> {
  public:
    explicit IconData(const Bitmap& bitmap) : picture(bitmap) {}

    const Bitmap picture;
};

template class Counted<IconData>;

namespace {

/// Pictures that are large enough are better than smaller ones, and then the nearest size wins.
bool suitsBetter(const QImage& a, const QImage& b, QSize wanted) {
    // Only widths are compared. With 20 wanted out of 16, 24 and 48, both 24 and 48 are enough and
    // 24 is nearer; with 64 wanted none is enough, so 48 wins.
    const auto enough = [&](const QImage& image) { return image.width() >= wanted.width(); };
    if (enough(a) != enough(b)) return enough(a);
    return enough(a) ? a.width() < b.width() : a.width() > b.width();
}

QImage readPicture(QByteArray content, QSize pixels) {
    QBuffer buffer(&content);
    QImageReader reader(&buffer);
    QImage best = reader.read();
    // Damaged files may claim thousands of pictures.
    constexpr int kMostPictures = 64;
    const int count = std::min(reader.imageCount(), kMostPictures);
    // The first picture was read above, so the search goes on from the second. A failed jump ends
    // it, while a picture that cannot be read is passed over.
    for (int i = 1; i < count && reader.jumpToImage(i); ++i) {
        const QImage next = reader.read();
        if (!next.isNull() && (best.isNull() || suitsBetter(next, best, pixels))) best = next;
    }
    if (best.isNull() || best.size() == pixels) return best;
    // Smooth scaling mixes neighbouring pixels; with premultiplied colours the transparent ones
    // add no tint to the edges.
    best.convertTo(QImage::Format_ARGB32_Premultiplied);
    return best.scaled(pixels, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

}  // namespace

Icon::Icon(const Bitmap& picture)
    : Counted(picture ? std::make_shared<IconData>(picture) : nullptr) {}

Icon Icon::decode(std::span<const std::byte> file, SIZE size) {
    ensureQtApplication();
    // The array only points at the caller's bytes, which must stay until decoding is over.
    const auto content = QByteArray::fromRawData(reinterpret_cast<const char*>(file.data()),
                                                 static_cast<qsizetype>(file.size()));
    if (isSvg(content)) return Icon(paintSvg(content, size));
    const Bitmap frame = Bitmap::createForScreen(size);
    if (!frame) return {};
    // Pixels, not units: at a screen scale of 1.5 an icon of 16 units needs 24 pixels.
    const QSize pixels(frame.pixelSize().cx, frame.pixelSize().cy);
    const QImage picture = readPicture(content, pixels);
    if (picture.isNull()) {
        SetLastError(ERROR_INVALID_DATA);
        return {};
    }
    QImage target = frame.data()->view();
    // A picture of another shape keeps its proportions: 48 by 24 becomes 16 by 8 in a square of 16
    // and is painted 4 pixels down.
    QPainter(&target).drawImage((pixels.width() - picture.width()) / 2,
                                (pixels.height() - picture.height()) / 2, picture);
    return Icon(frame);
}

Icon Icon::load(std::u16string_view path, SIZE size) {
    const auto content = readFile(path);
    return content ? decode(*content, size) : Icon();
}

const Bitmap& Icon::picture() const {
    // Outlives the call, so that an icon without data can return a reference too.
    static const Bitmap none;
    return data_ ? data_->picture : none;
}

}  // namespace tovan
