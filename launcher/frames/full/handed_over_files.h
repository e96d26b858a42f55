#pragma once

#include <deque>
#include <string>
#include <string_view>

#include "platform/window/message_window.h"

namespace tovan::launcher {

class ProjectFiles;
class TaskMgr;

/// What the user opens from outside, by this start of the program or a later one. A file waits as
/// long as something is in its way: a dialog, another project, a task that is still loading one.
class HandedOverFiles {
  public:
    HandedOverFiles(TaskMgr& tasks, ProjectFiles& projects) : tasks_(tasks), projects_(projects) {}

    /// True when a task has got it at once.
    bool open(std::u16string_view path);

  private:
    bool mustWait() const;
    bool openWaiting();

    TaskMgr& tasks_;
    ProjectFiles& projects_;
    std::deque<std::u16string> waiting_;
    MessageWindow later_;
    bool looksLater_ = false;
};

}  // namespace tovan::launcher
