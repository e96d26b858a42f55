#pragma once

#include <sys/types.h>

#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>

namespace tovan::engine {

/// Files that could be opened, but not read to their end. The disk of one is likely to have more of
/// them, and each costs the disc that finds it. For all threads.
class FailedFiles {
  public:
    static FailedFiles& ofProcess();

    /// One that has stopped a recording.
    void note(const std::u16string& path);
    /// Those that failed files lie on now.
    std::set<dev_t> disks() const;
    /// Whether the file must be read before it is recorded: it lies on one of these disks, and
    /// nobody has read it to its end yet.
    bool isInDoubt(const std::u16string& path, const std::set<dev_t>& disks) const;
    /// Reads it to its end, and remembers what came of that. `goesOn` hears of all bytes, and a
    /// false one leaves the question open.
    bool isReadable(const std::u16string& path,
                    const std::function<bool(std::size_t bytes)>& goesOn);

  private:
    bool wasRead(const std::u16string& path) const;

    mutable std::mutex changing_;
    std::map<std::u16string, bool> readable_;
};

}  // namespace tovan::engine
