#pragma once

#include <sys/types.h>

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/shell/copy_tree.h"
#include "platform/system/target_folder.h"

namespace tovan::engine {

/// Finds the one cause behind many files that cannot be copied: their folder, or its disk, has gone
/// since the copy began.
class VanishedFolders {
  public:
    VanishedFolders(const std::u16string& target, const std::vector<CopyPlace>& files);

    bool isTargetGone() const { return !target_.findGone().empty(); }
    /// The topmost folder above a source that is gone; nothing when all are there.
    std::optional<std::u16string> find(const std::u16string& source);
    /// Whether a source lies in one that was found.
    bool isBelowKnown(const std::u16string& source) const;

  private:
    /// The disk on which each was at the start.
    std::map<std::u16string, dev_t> folders_;
    std::vector<std::u16string> gone_;
    const TargetFolder target_;
};

}  // namespace tovan::engine
