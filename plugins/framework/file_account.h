#pragma once

#include <map>

#include "plugins/framework/plugin_host.h"

namespace tovan::plugin {

/// What a run owes its user, who has chosen more files than they got. All tasks that record or copy
/// files tell it in the same words.
class FileAccount {
  public:
    /// Reasons by path.
    using Files = std::map<std::u16string, std::u16string>;

    // The first reason counts.

    /// Nothing of it is there.
    void leaveOut(const std::u16string& path, std::u16string reason) {
        leftOut_.try_emplace(path, std::move(reason));
    }
    /// It has its place and its name there, but what it holds is incomplete or a mixture.
    void distrust(const std::u16string& path, std::u16string reason) {
        changed_.try_emplace(path, std::move(reason));
    }

    const Files& leftOut() const { return leftOut_; }
    std::size_t count() const { return leftOut_.size() + changed_.size(); }
    /// How many of each there are, every one on a line with its reason, and then `rest`, which says
    /// that the others are saved; empty for none.
    std::u16string text(const PluginHost& host, const std::u16string& rest) const;

  private:
    Files leftOut_;
    Files changed_;
};

/// As lines with their reasons.
std::u16string listed(const PluginHost& host, const FileAccount::Files& files);

}  // namespace tovan::plugin
