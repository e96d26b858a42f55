#pragma once

#include "engine/interfaces/engine_types.h"
#include "plugins/framework/file_account.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// What the Explain buttons bring back with CT_Explain.
enum ExplainCode : LONG { kExplainRecording = 1, kExplainFiles = 2, kExplainSpace = 3 };

/// Keeps account of every file that a run does not save, or not as it is.
class ProblemFiles {
  public:
    explicit ProblemFiles(const plugin::TaskHost& host) : host_(host) {}

    /// For a new run.
    void clear();
    /// The user will be asked about it, unless they have agreed to do without it.
    void add(const std::u16string& path, std::u16string reason);
    void forgetUnasked() { unasked_.clear(); }
    /// From here on nobody is asked: what is left out is told in the end.
    void stopAsking() { mayAsk_ = false; }
    /// Whether the run shall go on without those that were added; true when there are none.
    bool ask();
    /// Whether the user would not go on without some.
    bool isDeclined() const { return isDeclined_; }
    /// Those that were added are in the backup all the same, but have changed meanwhile.
    void distrust();
    void leaveOut(const std::u16string& path, std::u16string reason);

    /// Those that were added and not asked about, as lines with their reasons.
    std::u16string unasked() const { return plugin::listed(host_, unasked_); }
    bool isAny() const { return count() > 0; }
    LONG count() const { return static_cast<LONG>(account_.count()); }
    /// Empty for none.
    std::u16string account() const;

  private:
    bool mayLeaveOut(const plugin::FileAccount::Files& files) const;

    const plugin::TaskHost& host_;
    plugin::FileAccount::Files unasked_;
    plugin::FileAccount account_;
    bool mayAsk_ = true;
    bool isDeclined_ = false;
};

enum class FileTarget {
    folder,
    disc,
    /// Without Joliet names.
    strictIsoDisc,
};
/// Every reason has one.
std::u16string FileErrorText(const plugin::PluginHost& host, FileErrorType reason,
                             FileTarget target);

}  // namespace tovan::ferrow
