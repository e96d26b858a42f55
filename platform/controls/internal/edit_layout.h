#pragma once

#include <string>
#include <vector>

#include "platform/base/geometry.h"
#include "platform/base/text_boundaries.h"
#include "platform/drawing/font.h"

namespace tovan {

/// Where the text of an edit control stands: which lines it falls into, and which point a place in
/// it has. Points count from the top left corner of the text, however far it is scrolled.
class EditLayout {
  public:
    enum Alignment { left, center, right };

    /// Breaks the text at its line ends and, if it wraps, where it becomes wider than the room.
    /// The text is to stay as it is until the next call.
    void update(const std::u16string& text, const Font& font, LONG room, bool wraps,
                Alignment alignment);

    int lineCount() const { return static_cast<int>(lines_.size()); }
    LONG lineHeight() const { return lineHeight_; }
    /// Without the line end.
    const TextRange& line(int number) const { return lines_[static_cast<std::size_t>(number)]; }
    std::u16string_view lineText(int number) const;
    int lineOf(std::size_t place) const;
    /// The last place that belongs to the line.
    std::size_t endOf(int line) const;

    /// The corner of a line.
    POINT lineOrigin(int number) const;
    POINT pointOf(std::size_t place) const;
    /// The nearest place between two characters.
    std::size_t placeAt(POINT point) const;
    /// The line's text from one place to another.
    RECT rectOf(int line, const TextRange& part) const;

  private:
    /// Where a line begins that is so wide.
    LONG leftOf(int width) const;

    const std::u16string* text_ = nullptr;
    Font font_;
    LONG room_ = 0;
    Alignment alignment_ = left;
    LONG lineHeight_ = 1;
    std::vector<TextRange> lines_ = {{}};
};

}  // namespace tovan
