#pragma once

#include "platform/window/message_window.h"
#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// The progress pane of a run, from its begin to its result. Whatever takes its time in between is
/// said there, a question only covers it, and Cancel is heard at once, also while the engine waits
/// for a disk and tells nothing.
class RunPane {
  public:
    /// `cancel` is called once, and may end this object. `silentPlace` tells the file or folder
    /// whose disk keeps the run waiting now; empty when none does.
    RunPane(const TaskHost& host, std::function<void()> cancel,
            std::function<std::u16string()> silentPlace = {});
    RunPane(const RunPane&) = delete;

    /// What the run waits for from now on, which is seen when it takes its time, and may change
    /// meanwhile; nothing as long as the run says itself what it does. Answers what it was before.
    using Awaited = std::optional<std::function<ProgressText()>>;
    Awaited waitFor(Awaited awaited);
    Awaited waitFor(ProgressText text) {
        return waitFor([text = std::move(text)] { return text; });
    }
    /// What the run does. When that stands still, its disk may sleep or be gone: then it says
    /// that it waits for `place`, which is empty when no disk is to blame. Should nobody tell of a
    /// step any more, it asks for that place itself.
    void showStep(const ProgressText& text, LONG percent, LONG secondsLeft,
                  std::u16string_view place);
    /// Since when that has been the same.
    DWORD movedAt() const { return movedAt_; }

  private:
    void watch();
    void tell();
    void tellWhyItStands();
    bool standsStill() const;

    const TaskHost& host_;
    const std::function<void()> cancel_;
    const std::function<std::u16string()> silentPlace_;
    const std::shared_ptr<const void> kept_;
    Awaited awaited_;
    DWORD since_ = 0;
    std::optional<ProgressText> told_;
    /// What was shown last, with its percentage.
    std::u16string step_;
    LONG percent_ = 0;
    DWORD movedAt_ = 0;
    MessageWindow clock_;
};

}  // namespace tovan::plugin
