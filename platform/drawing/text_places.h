#pragma once

#include <cstddef>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/drawing/font.h"

class QTextLayout;

/// Where the characters of a text stand, for carets and selections. Texts are those that
/// DC::DrawText draws with DT_NOPREFIX, without line ends in them.
namespace tovan {

/// One line. Distances count from its beginning, in units.
class LinePlaces {
  public:
    LinePlaces(std::u16string_view line, const Font& font);
    ~LinePlaces();

    /// Of the place before a character, or behind the last one.
    int xOf(std::size_t at) const;
    /// The nearest place between two characters.
    std::size_t placeAt(int x) const;
    int width() const;

  private:
    std::unique_ptr<QTextLayout> layout_;
};

/// Where the lines begin that DT_WORDBREAK makes of a text.
std::vector<std::size_t> lineBeginnings(std::u16string_view text, const Font& font, int width);

}  // namespace tovan
