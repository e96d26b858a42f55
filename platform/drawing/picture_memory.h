#pragma once

#include <QImage>

namespace tovan {

/// An image whose pixels are yet to be filled; null when there is no memory for it.
///
/// Sizing a window takes a large picture at every step, and getting its memory from the system
/// costs more than painting in it. So that of the last few is kept for the next.
QImage newImage(int width, int height);

}  // namespace tovan
