#include "platform/drawing/picture_survey.h"

#include <QBuffer>
#include <QImageReader>

#include "platform/drawing/qt_application.h"
#include "platform/drawing/svg_picture.h"

namespace tovan {

std::optional<PictureSurvey> surveyPicture(std::span<const std::byte> file) {
    ensureQtApplication();
    auto content = QByteArray::fromRawData(reinterpret_cast<const char*>(file.data()),
                                           static_cast<qsizetype>(file.size()));
    if (isSvg(content)) return surveySvg(content);
    QBuffer buffer(&content);
    const QImageReader reader(&buffer);
    const QSize size = readsSvg(reader) ? QSize() : reader.size();
    if (!size.isValid()) return std::nullopt;
    return PictureSurvey{{size.width(), size.height()}};
}

}  // namespace tovan
