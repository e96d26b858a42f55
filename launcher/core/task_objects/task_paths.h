#pragma once

#include <map>
#include <string>
#include <utility>

#include "launcher/core/task_objects/capacity.h"
#include "platform/com/com_ptr.h"

namespace tovan::launcher {

/// The drives and folders that one task has to do with, compared exactly.
class TaskPaths {
  public:
    struct PathEntry {
        Capacity capacity;
        /// By the task itself.
        bool used = false;
        bool usedByPlayer = false;
        /// What the task will read in that drive, as long as it waits for its turn there.
        ComPtr<IUnknown> awaitedDisc{};

        bool isTaken() const { return used || usedByPlayer; }
    };

    PathEntry& edit(std::u16string_view path) { return entries_[std::u16string(path)]; }
    /// An empty one for a path that was never named.
    PathEntry get(std::u16string_view path) const {
        const auto found = entries_.find(path);
        return found == entries_.end() ? PathEntry() : found->second;
    }
    /// Whether the task had any.
    bool unuseAll() {
        bool hadAny = false;
        for (auto& [path, entry] : entries_) hadAny |= std::exchange(entry.used, false);
        return hadAny;
    }

  private:
    std::map<std::u16string, PathEntry, std::less<>> entries_;
};

}  // namespace tovan::launcher
