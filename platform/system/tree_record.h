#pragma once

#include <functional>
#include <vector>

#include "platform/system/tree_walk.h"

namespace tovan {

/// What a walk has met, to be followed where nobody may wait for the disk.
class TreeRecord final : private TreeVisitor {
  public:
    /// Takes as long as the disk does. One that was cancelled holds only a part.
    TreeRecord(const std::string& top, TopLink link, std::function<bool()> isCancelled);

    /// The folder in which the top stands, and its device.
    const std::string& above() const { return above_; }
    std::uint64_t diskAbove() const { return diskAbove_; }
    /// Not of one that was cancelled.
    const TreeEntry& top() const { return steps_.front().second; }
    /// Like walkTree(), from memory.
    void follow(TreeVisitor& visitor) const;

  private:
    enum class Step { enter, leave, meet };

    bool enter(const TreeEntry& folder) override;
    void leave() override { steps_.push_back({Step::leave, {}}); }
    void meet(const TreeEntry& entry) override { steps_.push_back({Step::meet, entry}); }
    bool isCancelled() const override { return isCancelled_(); }
    /// Files that only their content tells from each other.
    void tellTwinsApart();

    std::function<bool()> isCancelled_;
    std::string above_;
    std::uint64_t diskAbove_ = 0;
    std::vector<std::pair<Step, TreeEntry>> steps_;
};

}  // namespace tovan
