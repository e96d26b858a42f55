#pragma once

#include <QByteArray>
#include <optional>

#include "platform/drawing/bitmap.h"
#include "platform/drawing/picture_survey.h"

class QImageReader;

namespace tovan {

/// Whether a picture file holds a drawing (SVG), which can be painted in any size.
bool isSvg(const QByteArray& file);
/// Whether Qt would take for a drawing what isSvg() has not, such as a compressed one. That would
/// go past the checks here.
bool readsSvg(const QImageReader& reader);

std::optional<PictureSurvey> surveySvg(const QByteArray& file);

/// Paints a drawing as sharp as the screen can show it, in its own size unless there is another.
/// None when it is damaged or too large, or names other files.
Bitmap paintSvg(const QByteArray& file, std::optional<SIZE> size = std::nullopt);

}  // namespace tovan
