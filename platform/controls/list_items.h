#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

namespace tovan {

/// The items of a list or combo box, and which of them is chosen. Places count from 0; -1 is none.
class ListItems {
  public:
    struct Item {
        std::u16string text;
        LPARAM data = 0;
        // Where items have images
        int image = -1;
        int selectedImage = -1;
        int indent = 0;
    };

    int count() const { return static_cast<int>(items_.size()); }
    bool has(int index) const { return index >= 0 && index < count(); }
    const Item& operator[](int index) const { return items_[static_cast<std::size_t>(index)]; }
    Item& operator[](int index) { return items_[static_cast<std::size_t>(index)]; }

    /// At the end, or in its place by the user's alphabet; returns the place.
    int add(std::u16string_view text, bool sorted);
    /// Before an item, or at the end for -1; returns the place, or -1.
    int insert(int index, std::u16string_view text);
    bool remove(int index);
    void clear();

    /// The next item after `after`, going round, that begins with the text, whatever its case.
    int find(int after, std::u16string_view beginning) const;

    int selected() const { return selected_; }
    /// Returns whether there is such an item; none is chosen for any other number.
    bool select(int index);

  private:
    std::vector<Item> items_;
    int selected_ = -1;
};

}  // namespace tovan
