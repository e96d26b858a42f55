#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

namespace tovan {

/// Finds a row by the first letters of its text, as the user types them.
class TypedSearch {
  public:
    /// The row that a further letter leads to from the present one, or -1. The same letter again
    /// and again goes through all rows that begin with it.
    int find(char16_t letter, int from, int count, const std::function<std::u16string(int)>& text);
    /// Whether a blank belongs to the text that is being typed.
    bool typing() const;

  private:
    std::u16string typed_;
    DWORD lastTime_ = 0;
};

}  // namespace tovan
