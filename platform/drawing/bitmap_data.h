#pragma once

#include <QImage>

#include "platform/drawing/bitmap.h"

namespace tovan {

class BitmapData : public Numbered<BitmapData> {
  public:
    BitmapData(QImage picture, SIZE units, double scale);

    /// For reading. Who paints does so through a view of its own, because Qt lets only one painter
    /// at a time work on an image.
    const QImage& image() const { return image_; }
    QImage view(QImage::Format format = QImage::Format_ARGB32_Premultiplied) const;
    DWORD* pixels() const { return pixels_; }
    /// A row that is there.
    DWORD* row(int y) const { return pixels_ + std::ptrdiff_t{y} * image_.width(); }
    SIZE units() const { return units_; }
    double scale() const { return scale_; }

  private:
    QImage image_;
    DWORD* pixels_;
    SIZE units_;
    double scale_;
};

/// None for an image without pixels.
Bitmap toBitmap(QImage picture, double scale = 1);

}  // namespace tovan
