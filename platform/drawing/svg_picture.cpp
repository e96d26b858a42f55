#include "platform/drawing/svg_picture.h"

#include <QPainter>
#include <QSvgRenderer>

#include "platform/base/last_error.h"
#include "platform/drawing/bitmap_data.h"

namespace tovan {

bool isSvg(const QByteArray& file) {
    const QByteArray begin = file.left(256);
    return begin.contains('<') && !begin.contains('\0');
}

Bitmap paintSvg(const QByteArray& file, std::optional<SIZE> size) {
    QSvgRenderer drawing;
    if (!drawing.load(file)) {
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
