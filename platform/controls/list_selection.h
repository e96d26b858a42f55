#pragma once

#include <vector>

#include "platform/controls/list_view.h"

namespace tovan {

/// From the top; none when the list is gone.
inline std::vector<int> selectedItems(const ListView& list) {
    std::vector<int> rows;
    if (!IsWindow(list)) return rows;
    for (int row = -1; (row = list.nextItem(row, LVNI_SELECTED)) >= 0;) rows.push_back(row);
    return rows;
}

}  // namespace tovan
