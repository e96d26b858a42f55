#pragma once

#include <functional>
#include <optional>
#include <set>

#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// What a run has to do without as long as it is away: its disk sleeps or is unplugged, or it was
/// moved. Any of it may come back before its user has answered whether to go on without it, and an
/// answer holds only for what was so when it was asked. So that question looks on, goes by itself
/// as soon as anything is back, and has whoever agrees wait for one more look. Then the run looks
/// at its files anew.
class AwaitedFiles {
  public:
    explicit AwaitedFiles(const TaskHost& host) : host_(host) {}

    /// For a new run.
    void clear();
    /// The same run looks anew.
    void beginLook();

    enum class Place {
        empty,
        /// Something else may lie there, which the run has refused.
        mayBeTaken,
    };
    /// A file or folder, or the mount point of a disk that keeps silent.
    void add(const std::u16string& path, Place place);

    /// Whether any of it has come since the last look. Nothing when its user has given up.
    std::optional<bool> isAnyBack();
    /// The same of all looks since the run has looked itself. Asks no disk.
    bool wasAnyBack() const { return wasAnyBack_; }
    /// `agrees` shows a message box or a list of files, and tells whether its user goes on without
    /// them. Nothing when the run is to look anew.
    std::optional<bool> ask(const std::function<bool()>& agrees);

  private:
    class Watch;
    using Paths = std::set<std::u16string>;

    /// For the background.
    static Paths present(const Paths& paths);
    /// True when that is more than at the last look.
    bool note(const Paths& present);
    /// For ask(): true if nothing is back.
    std::optional<bool> lookOnceMore();
    std::optional<bool> askWhileAway(const std::function<bool()>& agrees);

    const TaskHost& host_;
    Paths awaited_;
    /// Where something lay at the last look.
    Paths taken_;
    bool wasAnyBack_ = false;
};

}  // namespace tovan::plugin
