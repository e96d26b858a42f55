#pragma once

#include <map>

#include "platform/window/notifications.h"

namespace tovan::launcher {

/// What a list that draws its items keeps for each of them. An item finds its record by its data,
/// so the two stay together however the list is sorted.
template <class Record>
class ItemRecords {
  public:
    /// Returns the item's place.
    template <class List>
    int add(const List& list, std::u16string_view text, Record record) {
        const int index = list.addString(text);
        if (list.setItemData(index, ++lastKey_)) records_.emplace(lastKey_, std::move(record));
        return index;
    }

    /// Null for an item without one.
    template <class List>
    const Record* find(const List& list, int index) const {
        const auto found = records_.find(list.itemData(index).value_or(0));
        return found == records_.end() ? nullptr : &found->second;
    }

    void remove(const DELETEITEMSTRUCT& item) { records_.erase(item.data); }

  private:
    std::map<LPARAM, Record> records_;
    LPARAM lastKey_ = 0;
};

}  // namespace tovan::launcher
