#pragma once

#include <optional>

#include "platform/controls/internal/edit_layout.h"

namespace tovan {

/// Where the keys lead that move a caret through a text.
class CaretKeys {
  public:
    /// Nothing for keys that do not move it.
    std::optional<std::size_t> target(int key, bool control, const std::u16string& text,
                                      const EditLayout& layout, std::size_t caret, int page);

  private:
    std::size_t otherLine(int lines, const EditLayout& layout, std::size_t caret);

    /// Up and Down keep to a column, also through shorter lines: the last caret that they have
    /// set, and the distance from the left that it was meant to have.
    std::size_t lastCaret_ = 0;
    LONG column_ = -1;
};

}  // namespace tovan
