#include "platform/drawing/svg_picture.h"

#include <QImageReader>
#include <QPainter>
#include <QSvgRenderer>
#include <QXmlStreamReader>

#include "platform/base/last_error.h"
#include "platform/drawing/bitmap_data.h"

namespace tovan {
namespace {

/// The renderer recurses.
constexpr int kDeepestNesting = 64;

/// The most shapes that a drawing paints. Nothing when it isn't complete in itself: the renderer
/// would open any file that an image or a style sheet names, and expand any entity.
std::optional<std::int64_t> countShapes(const QByteArray& file) {
    std::int64_t elements = 0;
    std::int64_t uses = 0;
    int depth = 0;
    QXmlStreamReader xml(file);
    while (!xml.atEnd()) {
        xml.readNext();
        if (xml.isDTD() && !xml.entityDeclarations().isEmpty()) return std::nullopt;
        if (xml.processingInstructionTarget() == u"xml-stylesheet") return std::nullopt;
        if (xml.isEndElement()) --depth;
        if (!xml.isStartElement()) continue;
        if (xml.name() == u"image" || ++depth > kDeepestNesting) return std::nullopt;
        ++elements;
        if (xml.name() == u"use") ++uses;
    }
    if (xml.hasError()) return std::nullopt;
    return elements * (1 + uses);
}

}  // namespace

bool isSvg(const QByteArray& file) {
    const QByteArray begin = file.left(256);
    return begin.contains('<') && !begin.contains('\0');
}

bool readsSvg(const QImageReader& reader) {
    return reader.format().startsWith("svg");
}

std::optional<PictureSurvey> surveySvg(const QByteArray& file) {
    const auto shapes = countShapes(file);
    QSvgRenderer drawing;
    if (!shapes || !drawing.load(file)) return std::nullopt;
    const QSize own = drawing.defaultSize();
    return PictureSurvey{{own.width(), own.height()}, *shapes};
}

Bitmap paintSvg(const QByteArray& file, std::optional<SIZE> size) {
    QSvgRenderer drawing;
    if (!countShapes(file) || !drawing.load(file)) {
        SetLastError(ERROR_INVALID_DATA);
        return {};
    }
    drawing.setAspectRatioMode(Qt::KeepAspectRatio);
    const QSize own = drawing.defaultSize();
    const Bitmap picture = Bitmap::createForScreen(size.value_or(SIZE{own.width(), own.height()}));
    if (!picture) return {};
    QImage target = picture.data()->view();
    QPainter painter(&target);
    drawing.render(&painter);
    return picture;
}

}  // namespace tovan
