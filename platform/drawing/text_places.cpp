/*
 * Finds caret places in a laid-out line and the beginnings of wrapped lines; neither reads the
 * screen's scale, so distances stay in units.
 */
#include "platform/drawing/text_places.h"

#include <QTextLayout>
#include <algorithm>
#include <cmath>

#include "platform/drawing/font_face.h"
#include "platform/drawing/text_format.h"

namespace tovan {

LinePlaces::LinePlaces(std::u16string_view line, const Font& font)
    : layout_(FontFace::of(font, 1).layoutLine(line)) {}

LinePlaces::~LinePlaces() = default;

int LinePlaces::xOf(std::size_t at) const {
    return static_cast<int>(std::lround(layout_->lineAt(0).cursorToX(static_cast<int>(at))));
}

std::size_t LinePlaces::placeAt(int x) const {
    // A negative cursor would turn into a huge index, so it becomes 0.
    return static_cast<std::size_t>(std::max(layout_->lineAt(0).xToCursor(x), 0));
}

int LinePlaces::width() const {
    // Rounded up so that the whole line fits: 41.2 gives 42.
    return static_cast<int>(std::ceil(layout_->lineAt(0).naturalTextWidth()));
}

std::vector<std::size_t> lineBeginnings(std::u16string_view text, const Font& font, int width) {
    const TextLayout& layout =
        FontFace::of(font, 1).layout(text, DT_WORDBREAK | DT_NOPREFIX, width);
    std::vector<std::size_t> beginnings;
    for (const TextLine& line : layout.lines) beginnings.push_back(line.begin);
    return beginnings;
}

}  // namespace tovan
