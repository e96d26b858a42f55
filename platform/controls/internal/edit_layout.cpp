/*
 * Splits a text into lines and translates between places in it and points. update() must run first
 * and stores the lines as ranges; the other methods look them up and measure a single line afresh
 * when they need its widths.
 */
#include "platform/controls/internal/edit_layout.h"

#include <algorithm>

#include "platform/drawing/dc.h"
#include "platform/drawing/text_places.h"

namespace tovan {

void EditLayout::update(const std::u16string& text, const Font& font, LONG room, bool wraps,
                        Alignment alignment) {
    // Only the address is kept, so a text that is changed or destroyed makes lineText() and
    // endOf() wrong until the next update().
    text_ = &text;
    font_ = font;
    room_ = room;
    alignment_ = alignment;
    MemoryDC measuring;
    measuring.SelectFont(font);
    lineHeight_ = measuring.GetTextMetrics().height;

    lines_.clear();
    const std::u16string_view whole = text;
    // The comparison includes the size, so an empty text has one line, and "a\r\n" has a second,
    // empty one: 0 to 1 and 3 to 3.
    for (std::size_t begin = 0; begin <= whole.size();) {
        const std::size_t end = std::min(whole.find_first_of(u"\r\n", begin), whole.size());
        lines_.push_back({begin, end});
        if (wraps) {
            const auto paragraph = whole.substr(begin, end - begin);
            for (const std::size_t at : lineBeginnings(paragraph, font, std::max(room, 1))) {
                if (at == 0) continue;
                // Shortens the line so far and opens the next at the same place. Wrapped lines
                // therefore touch, while those parted by a line end have a gap.
                lines_.back().end = begin + at;
                lines_.push_back({begin + at, end});
            }
        }
        // At the end of the text this passes the size, which ends the loop.
        begin = end + (whole.substr(end, 2) == u"\r\n" ? 2 : 1);
    }
}

std::u16string_view EditLayout::lineText(int number) const {
    return std::u16string_view(*text_).substr(line(number).begin, line(number).length());
}

int EditLayout::lineOf(std::size_t place) const {
    const auto next = std::ranges::upper_bound(lines_, place, {}, &TextRange::begin);
    return static_cast<int>(next - lines_.begin()) - 1;
}

std::size_t EditLayout::endOf(int number) const {
    const std::size_t end = line(number).end;
    // Where lines touch, the shared place belongs to the next one. If 0 to 4 is wrapped before 4,
    // its last own place is 3.
    const bool goesOn = number + 1 < lineCount() && line(number + 1).begin == end;
    return goesOn ? previousCharacter(*text_, end) : end;
}

LONG EditLayout::leftOf(int width) const {
    // A line of 60 in a room of 100 begins at 40 on the right and 20 in the centre; one that is
    // too wide begins at 0.
    const LONG free = std::max(room_ - width, 0);
    return alignment_ == left ? 0 : alignment_ == right ? free : free / 2;
}

POINT EditLayout::lineOrigin(int number) const {
    const LONG top = number * lineHeight_;
    // Only other alignments need the width, which takes its time.
    if (alignment_ == left) return {0, top};
    return {leftOf(LinePlaces(lineText(number), font_).width()), top};
}

POINT EditLayout::pointOf(std::size_t place) const {
    const int number = lineOf(place);
    return rectOf(number, {place, place}).origin();
}

std::size_t EditLayout::placeAt(POINT point) const {
    // Points above or below the text fall to the first or last line, as a drag beyond the edge
    // needs.
    const int number = std::clamp(point.y / lineHeight_, 0, lineCount() - 1);
    const LinePlaces places(lineText(number), font_);
    const std::size_t found = line(number).begin + places.placeAt(point.x - leftOf(places.width()));
    return std::min(found, endOf(number));
}

RECT EditLayout::rectOf(int number, const TextRange& part) const {
    const LinePlaces places(lineText(number), font_);
    const std::size_t begin = line(number).begin;
    const LONG from = leftOf(places.width());
    const LONG top = number * lineHeight_;
    return {from + places.xOf(part.begin - begin), top, from + places.xOf(part.end - begin),
            top + lineHeight_};
}

}  // namespace tovan
