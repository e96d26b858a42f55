#pragma once

#include <string>
#include <string_view>

#include "platform/window/message_window.h"

namespace tovan::launcher {

class ProjectFiles;
class TaskMgr;

/// What the user opens from outside, by this start of the program or a later one. A later one waits
/// until it finds this free.
class HandedOverFiles {
  public:
    HandedOverFiles(TaskMgr& tasks, ProjectFiles& projects) : tasks_(tasks), projects_(projects) {}

    /// False while something is in a file's way: a dialog, another project, a task that is still
    /// loading one.
    bool isFree() const { return waiting_.empty() && !isBlocked(); }
    /// As soon as nothing is. True when a task has got it at once.
    bool open(std::u16string_view path);

  private:
    bool isBlocked() const;
    bool openWaiting();

    TaskMgr& tasks_;
    ProjectFiles& projects_;
    std::u16string waiting_;
    MessageWindow later_;
};

}  // namespace tovan::launcher
