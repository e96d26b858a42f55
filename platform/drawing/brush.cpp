/*
 * Builds the brushes that Canvas fills areas with, each a BrushData holding one kind of fill; an
 * empty brush and the null brush both count as filling nothing.
 */
#include "platform/drawing/brush.h"

#include "platform/drawing/brush_data.h"

namespace tovan {

template class Counted<BrushData>;

Brush::Brush(COLORREF color) : Counted(std::make_shared<BrushData>(color)) {}

Brush::Brush(SysColor color) : Counted(std::make_shared<BrushData>(color)) {}

Brush Brush::pattern(const Bitmap& tile) {
    return tile ? Brush(std::make_shared<BrushData>(tile)) : Brush();
}

const Brush& Brush::halftone() {
    // Built on the first call and shared from then on. The four pixels go in row by row,
    // white-black above black-white, which repeats as a chequerboard.
    static const Brush brush = [] {
        const Bitmap tile = Bitmap::create({2, 2});
        constexpr DWORD kBlack = 0xFF000000;
        constexpr DWORD kWhite = 0xFFFFFFFF;
        std::ranges::copy(std::initializer_list<DWORD>{kWhite, kBlack, kBlack, kWhite},
                          tile.pixels().begin());
        return pattern(tile);
    }();
    return brush;
}

const Brush& Brush::null() {
    static const Brush brush(std::make_shared<BrushData>(std::monostate()));
    return brush;
}

bool Brush::fillsNothing() const {
    return !data_ || std::holds_alternative<std::monostate>(data_->fill);
}

}  // namespace tovan
