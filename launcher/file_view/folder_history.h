#pragma once

#include <vector>

#include "launcher/file_view/entry.h"

namespace tovan::launcher::file_view {

/// The folder that is shown, and those before it.
class FolderHistory {
  public:
    const std::u16string& current() const { return current_; }
    bool isAtRoot() const { return current_ == kRoot; }
    /// In any case, with or without a backslash at the end.
    bool isCurrent(std::u16string_view folder) const;
    std::u16string parent() const;
    bool canGoBack() const { return !earlier_.empty(); }

    /// Both are false when the folder stays the same.
    bool goTo(std::u16string_view folder);
    bool goBack();

    /// A folder is gone, with all in it.
    void PurgeHistory(std::u16string_view folder);

  private:
    std::u16string current_{kRoot};
    /// The latest last.
    std::vector<std::u16string> earlier_;
};

}  // namespace tovan::launcher::file_view
