#pragma once

#include <optional>
#include <set>

#include "launcher/core/tasks/recovery.h"
#include "platform/window/background_work.h"
#include "platform/window/message_window.h"
#include "platform/window/text_entry.h"

namespace tovan::launcher {

/// The autosave: keeps each unsaved project soon after it has changed, so that a crash or a power
/// cut costs next to nothing, and what is being typed as well. Plug-ins write into memory, and the
/// disk is left to the background.
class ChangeKeeper {
  public:
    explicit ChangeKeeper(TaskMgr& tasks) : tasks_(tasks) {}

    /// Once the projects of the last session are back, whose copies would be replaced.
    void begin();
    /// The task's project has changed.
    void follow(const GUID& task);
    /// Leaves the copies to the caller, up to the next change.
    void stop();
    /// What is being typed has changed.
    void followTyping();

  private:
    void wait();
    void look();
    std::optional<ProjectDraft> draft(const GUID& task);
    void finish(const ProjectDraft& draft, bool isMade);
    /// While there is time to save elsewhere.
    void warnOnce();

    TaskMgr& tasks_;
    std::set<GUID> changed_;
    bool hasBegun_ = false;
    bool isWaiting_ = false;
    bool isDrafting_ = false;
    bool hasWarned_ = false;
    std::optional<MessageWindow> later_;
    std::optional<TextEntry::Listener> typing_;
    std::optional<BackgroundWork> writing_;
};

}  // namespace tovan::launcher
