#pragma once

#include <functional>
#include <mutex>
#include <set>
#include <string>

namespace tovan::engine {

/// Files that could not be read while a disc was recorded. It can still be possible to open them,
/// so only reading them to their end tells whether the next disc would fail as well. For all
/// threads.
class FailedFiles {
  public:
    static FailedFiles& ofProcess();

    void note(const std::u16string& path);
    bool isEmpty() const;
    /// Reads the file if it is one of them, and forgets one that can be read by now.
    bool stillFails(const std::u16string& path, const std::function<bool()>& isGivenUp);

  private:
    mutable std::mutex changing_;
    std::set<std::u16string> paths_;
};

}  // namespace tovan::engine
