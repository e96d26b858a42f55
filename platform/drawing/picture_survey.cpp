/*
 * Tells what decoding a picture would cost without unpacking its pixels. PNG files are measured by
 * the program's own reader, drawings by the SVG survey, and the rest by what Qt's reader says of
 * them.
 */
#include "platform/drawing/picture_survey.h"

#include <QBuffer>
#include <QImageReader>

#include "platform/drawing/qt_application.h"
#include "platform/drawing/svg_picture.h"
#include "platform/formats/png_picture.h"

namespace tovan {
namespace {

constexpr char kJpegStartOfScan[] = "\xFF\xDA";

}  // namespace

std::optional<PictureSurvey> surveyPicture(std::span<const std::byte> file) {
    // Qt would unpack all its texts first.
    if (const auto size = pngSize(file)) return PictureSurvey{*size};
    ensureQtApplication();
    auto content = QByteArray::fromRawData(reinterpret_cast<const char*>(file.data()),
                                           static_cast<qsizetype>(file.size()));
    if (isSvg(content)) return surveySvg(content);
    QBuffer buffer(&content);
    const QImageReader reader(&buffer);
    // Content that Qt would take for a drawing although the check above did not is refused,
    // through an invalid size.
    const QSize size = readsSvg(reader) ? QSize() : reader.size();
    if (!size.isValid()) return std::nullopt;
    const qsizetype scans = reader.format() == "jpeg" ? content.count(kJpegStartOfScan) : 1;
    return PictureSurvey{.size = {size.width(), size.height()}, .scans = scans};
}

}  // namespace tovan
