#pragma once

#include <functional>
#include <memory>

#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// Has the task's next message box or list of files go by itself once it no longer `matters`, or
/// not come up at all. Whoever asks goes on as if they had not asked yet.
class PassingQuestion {
  public:
    PassingQuestion(const TaskHost& host, std::function<bool()> matters);

    /// Nobody has answered it.
    bool hasPassed() const { return *hasPassed_; }

  private:
    const std::shared_ptr<bool> hasPassed_ = std::make_shared<bool>(false);
};

}  // namespace tovan::plugin
