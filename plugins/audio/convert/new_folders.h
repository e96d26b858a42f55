#pragma once

#include <string>
#include <vector>

namespace tovan::brantor {

/// A folder that a run makes for its files, with those above it. Once nobody needs them any more,
/// whether the run has ended or was stopped while their disk woke up, the empty ones go again.
class NewFolders {
  public:
    /// Looks at the disk. A folder that cannot be made is refused by the engine.
    explicit NewFolders(const std::u16string& folder) { make(folder); }
    NewFolders(const NewFolders&) = delete;
    ~NewFolders();

  private:
    void make(const std::u16string& folder);

    /// The innermost first.
    std::vector<std::u16string> made_;
};

}  // namespace tovan::brantor
