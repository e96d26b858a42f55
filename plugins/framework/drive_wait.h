#pragma once

#include "platform/window/message_window.h"
#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// While the engine looks at a drive, and at an image whose disk may sleep: has the user see what
/// the task waits for, and calls `cancel` when they give up.
class DriveWait {
  public:
    DriveWait(const TaskHost& host, IUnknown* drive, std::function<void()> cancel);

  private:
    void tellLater();

    const TaskHost& host_;
    const ProgressText text_;
    const std::function<void()> cancel_;
    MessageWindow clock_;
};

}  // namespace tovan::plugin
