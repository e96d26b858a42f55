#pragma once

#include <string>
#include <vector>

#include "platform/window/window.h"

namespace tovan::launcher {

/// Sorts a list view by the texts of a column, in any case. The rows have their own data again once
/// the object is gone: `CSortClass(list, column).Sort(ascending)`.
class CSortClass {
  public:
    CSortClass(HWND listView, int column);
    CSortClass(const CSortClass&) = delete;
    CSortClass& operator=(const CSortClass&) = delete;
    ~CSortClass();

    void Sort(bool ascending);

  private:
    struct Row {
        LPARAM data;
        std::u16string text;
    };

    HWND list_;
    std::vector<Row> rows_;
};

}  // namespace tovan::launcher
