#pragma once

#include <QByteArray>
#include <optional>

#include "platform/drawing/bitmap.h"

namespace tovan {

/// Whether a picture file holds a drawing (SVG), which can be painted in any size.
bool isSvg(const QByteArray& file);

/// Paints a drawing as sharp as the screen can show it, in its own size unless there is another.
/// None when it is damaged or too large.
Bitmap paintSvg(const QByteArray& file, std::optional<SIZE> size = std::nullopt);

}  // namespace tovan
