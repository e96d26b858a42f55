#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/controls/list_view.h"

namespace tovan::launcher {

/// The user's own folders, the computer and its mounted disks, as rows of a list.
class PlacesList {
  public:
    explicit PlacesList(HWND list);

    /// Selects the place that is this folder, or none.
    void mark(std::u16string_view folder);
    /// The folder of the selected row.
    std::optional<std::u16string> selected() const;

  private:
    void add(std::u16string_view name, std::u16string folder);

    ListView list_;
    std::vector<std::u16string> folders_;
};

}  // namespace tovan::launcher
