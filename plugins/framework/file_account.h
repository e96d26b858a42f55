#pragma once

#include <map>
#include <vector>

#include "plugins/framework/plugin_host.h"

namespace tovan::plugin {

/// What a run owes its user, who has chosen more files than they got. All tasks that record or copy
/// files tell it in the same words.
class FileAccount {
  public:
    /// Reasons by path.
    using Files = std::map<std::u16string, std::u16string, std::less<>>;

    // The first reason counts.

    /// Nothing of it is there.
    void leaveOut(const std::u16string& path, std::u16string reason) {
        leftOut_.try_emplace(path, std::move(reason));
    }
    /// There is no good copy: a part or a mixture, which most discs no longer name in the end.
    void distrust(const std::u16string& path, std::u16string reason) {
        changed_.try_emplace(path, std::move(reason));
    }

    const Files& leftOut() const { return leftOut_; }
    /// What there is of a file in the end.
    enum class Copy { none, doubtful, good };
    /// What became of a folder became of all that is in it.
    Copy copyOf(std::u16string_view path) const;
    /// The best that there is of any of them. All that is said of the others depends on it.
    Copy bestOf(const std::vector<std::u16string>& files) const;
    std::size_t count() const { return leftOut_.size() + changed_.size(); }
    /// How many of each there are, or the name of a single one, every one on a line with its
    /// reason, and then `rest`, which says that the others are saved; empty for none.
    std::u16string text(const PluginHost& host, const std::u16string& rest) const;

  private:
    Files leftOut_;
    Files changed_;
};

/// As lines with their reasons, if they have any.
std::u16string listed(const PluginHost& host, const FileAccount::Files& files);

}  // namespace tovan::plugin
