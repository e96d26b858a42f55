#pragma once

#include "platform/window/background_question.h"
#include "plugins/copy/common/engine_objects.h"

namespace tovan::caddeck {

/// Has a task go on when a disk has answered, which may sleep or be out of reach. Meanwhile the
/// window lives, and the user may do something else instead.
class AwakeDisk {
  public:
    explicit AwakeDisk(const TaskHost& host) : host_(host) {}

    /// The question is asked in the background, and only its end counts. A disk that is awake lets
    /// the task go on at once.
    void ask(const std::function<bool()>& question, std::function<void()> goOn) {
        question_.drop();
        if (askAwakeDisk(question).has_value()) return goOn();
        host_.set(TPST_ActionStatus, host_.hubText(hub_text::kPleaseWait));
        question_.ask(question, [goOn = std::move(goOn)](bool) { goOn(); });
    }

  private:
    const TaskHost& host_;
    BackgroundQuestion question_;
};

}  // namespace tovan::caddeck
