/*
 * Makes bitmaps from a size, a picture file or PNG pixels, and gives them back as spans, regions
 * or PNG data. Both create() and toBitmap() wrap a QImage in a BitmapData that copies of a Bitmap
 * share, so what is written through one copy shows in the others. Where no picture comes about the
 * Bitmap stays empty, and its accessors answer with zero sizes and empty spans.
 */
#include "platform/drawing/bitmap.h"

#include <QBuffer>
#include <QColorSpace>
#include <QImageReader>
#include <cmath>

#include "platform/base/last_error.h"
#include "platform/drawing/bitmap_data.h"
#include "platform/drawing/picture_memory.h"
#include "platform/drawing/qt_application.h"
#include "platform/drawing/scale.h"
#include "platform/drawing/svg_picture.h"
#include "platform/formats/png_picture.h"
#include "platform/system/files.h"

namespace tovan {

// The header only declares BitmapData and this instantiation; here the class is complete, so the
// code for it can be generated.
template class Counted<BitmapData>;

namespace {

/// Painters count no further; and a picture has at most half a gigabyte.
constexpr double kLongestSide = 32767;
constexpr double kMostPixels = 1 << 27;

// Takes doubles so that a huge size is refused before it is cast to int or multiplied. Both limits
// count: 32767 by 4096 passes, 32767 by 32767 has too many pixels.
bool canBeHeld(double width, double height) {
    return width >= 1 && height >= 1 && width <= kLongestSide && height <= kLongestSide &&
           width * height <= kMostPixels;
}

/// All pixels that `wanted` picks.
template <class Wanted>
Region regionOf(const Bitmap& bitmap, Wanted wanted) {
    std::vector<RECT> runs;
    for (LONG y = 0; y < bitmap.pixelSize().cy; ++y) {
        const auto row = bitmap.row(y);
        const auto unwanted = [&](DWORD pixel) { return !wanted(pixel); };
        // Each turn finds one run, its end excluded: wanted pixels 2, 3, 4 and 7 give 2 to 5 and 7
        // to 8. After the last run both searches stop at the row's end, and nothing is added.
        for (auto from = row.begin(); from != row.end();) {
            from = std::find_if(from, row.end(), wanted);
            const auto to = std::find_if(from, row.end(), unwanted);
            if (from != to) {
                runs.push_back({static_cast<LONG>(from - row.begin()), y,
                                static_cast<LONG>(to - row.begin()), y + 1});
            }
            from = to;
        }
    }
    const Region region(runs);
    const double scale = bitmap.scale();
    return scale == 1 ? region : region.scaledBy(1 / scale, 1 / scale);
}

}  // namespace

// The pointer is taken from image_, not from the moved-from parameter, so image_ has to stay
// declared before pixels_. Calling bits() also detaches the image from other copies, which keeps
// later writes out of them.
BitmapData::BitmapData(QImage picture, SIZE units, double scale)
    : image_(std::move(picture)),
      pixels_(reinterpret_cast<DWORD*>(image_.bits())),
      units_(units),
      scale_(scale) {}

// Wraps the same memory without copying: painting on the view changes the bitmap, and the view
// must not outlive this object.
QImage BitmapData::view(QImage::Format format) const {
    return {reinterpret_cast<uchar*>(pixels_), image_.width(), image_.height(),
            image_.bytesPerLine(), format};
}

Bitmap toBitmap(QImage picture, double scale) {
    picture.convertTo(QImage::Format_ARGB32_Premultiplied);
    if (picture.isNull()) return {};
    // At a scale of 1.5, 300 pixels make 200 units.
    const SIZE units{static_cast<LONG>(std::lround(picture.width() / scale)),
                     static_cast<LONG>(std::lround(picture.height() / scale))};
    return Bitmap(std::make_shared<BitmapData>(std::move(picture), units, scale));
}

Bitmap Bitmap::create(SIZE size, double scale) {
    const double width = std::round(size.cx * scale);
    const double height = std::round(size.cy * scale);
    if (!canBeHeld(width, height)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return {};
    }
    QImage picture = newImage(static_cast<int>(width), static_cast<int>(height));
    if (picture.isNull()) {
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        return {};
    }
    picture.fill(0);
    // Keeps the units that were asked for instead of deriving them from the rounded pixels: 101
    // units at 1.5 get 152 pixels, and size() still says 101.
    return Bitmap(std::make_shared<BitmapData>(std::move(picture), size, scale));
}

Bitmap Bitmap::createForScreen(SIZE size) {
    return create(size, screenScale());
}

Bitmap Bitmap::decode(std::span<const std::byte> file) {
    ensureQtApplication();
    auto content = QByteArray::fromRawData(reinterpret_cast<const char*>(file.data()),
                                           static_cast<qsizetype>(file.size()));
    if (isSvg(content)) return paintSvg(content);
    QBuffer buffer(&content);
    QImageReader reader(&buffer);
    if (readsSvg(reader)) {
        SetLastError(ERROR_INVALID_DATA);
        return {};
    }
    // Some formats tell their size only by being read; Qt has a limit of its own for those.
    const QSize size = reader.size();
    // Checked before reading, so that a picture with too large a size in its header is not decoded
    // first.
    const bool fits = !size.isValid() || canBeHeld(size.width(), size.height());
    QImage picture = fits ? reader.read() : QImage();
    // Photos may count their colours in another way than the screen.
    if (picture.colorSpace().isValid()) picture.convertToColorSpace(QColorSpace::SRgb);
    if (picture.isNull()) SetLastError(ERROR_INVALID_DATA);
    return toBitmap(std::move(picture));
}

Bitmap::Bitmap(PngPicture picture) {
    const auto [width, height] = picture.size;
    if (!canBeHeld(width, height)) return;
    using Pixels = std::vector<DWORD>;
    // The image owns them from here on.
    auto* const pixels = new Pixels(std::move(picture.pixels));
    // QImage calls this when its last copy goes, which frees the vector together with the pixels.
    const auto release = [](void* content) { delete static_cast<Pixels*>(content); };
    *this = toBitmap(QImage(reinterpret_cast<uchar*>(pixels->data()), width, height,
                            QImage::Format_ARGB32_Premultiplied, release, pixels));
}

SIZE Bitmap::size() const {
    return data_ ? data_->units() : SIZE();
}

double Bitmap::scale() const {
    return data_ ? data_->scale() : 1;
}

SIZE Bitmap::pixelSize() const {
    return data_ ? SIZE{data_->image().width(), data_->image().height()} : SIZE();
}

std::span<DWORD> Bitmap::pixels() const {
    const auto [width, height] = pixelSize();
    if (!data_) return {};
    return {data_->pixels(), static_cast<std::size_t>(width) * static_cast<std::size_t>(height)};
}

std::span<DWORD> Bitmap::row(int y) const {
    const auto [width, height] = pixelSize();
    if (y < 0 || y >= height) return {};
    const auto length = static_cast<std::size_t>(width);
    return pixels().subspan(static_cast<std::size_t>(y) * length, length);
}

Region Bitmap::opaqueRegion() const {
    return regionOf(*this, [](DWORD pixel) { return pixel >> 24 != 0; });
}

// One channel out of its range is enough to put a pixel into the region. The tolerance reaches
// upwards only: a key channel of 0x20 with 0x10 matches 0x20 to 0x30, but not 0x1F. The sums are
// ints, so 0xF8 and 0x10 do not wrap around.
Region Bitmap::regionWithout(COLORREF key, COLORREF tolerance) const {
    const auto matches = [](int channel, int from, int more) {
        return channel >= from && channel <= from + more;
    };
    return regionOf(*this, [=](DWORD pixel) {
        return !matches(pixel >> 16 & 0xFF, GetRValue(key), GetRValue(tolerance)) ||
               !matches(pixel >> 8 & 0xFF, GetGValue(key), GetGValue(tolerance)) ||
               !matches(pixel & 0xFF, GetBValue(key), GetBValue(tolerance));
    });
}

std::vector<std::byte> Bitmap::encodePng() const {
    const auto content = pixels();
    if (content.empty()) return {};
    return tovan::encodePng({pixelSize(), {content.begin(), content.end()}});
}

bool Bitmap::save(std::u16string_view path) const {
    const std::vector<std::byte> content = encodePng();
    // An empty encoding ends here, before the file at the path is touched.
    return !content.empty() && replaceFile(path, content);
}

}  // namespace tovan
