#pragma once

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_catalog.h"

namespace tovan::launcher {

class TaskMgr;

/// Makes the window of one task, enters it in the task's record and hands it, hidden, to its view.
/// The record stays without a window when that fails.
class TaskWindowFactory {
  public:
    TaskWindowFactory(TaskMgr& tasks, PluginTaskInfo& task);

    void create();

  private:
    void createMiniPane();
    ref_ptr<XMLWindow> createFullWindow();
    ref_ptr<XMLWindow> createFromMainSkin(TaskArea& area, std::u16string_view name);
    ref_ptr<XMLWindow> createWebPane(IUnknown* object);
    ref_ptr<XMLWindow> createHost(const ComPtr<IUnknown>& object);

    TaskMgr& tasks_;
    const Shell& shell_;
    PluginTaskInfo& task_;
};

}  // namespace tovan::launcher
