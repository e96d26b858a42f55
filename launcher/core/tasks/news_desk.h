#pragma once

#include <map>
#include <optional>

#include "launcher/core/tasks/task_listeners.h"
#include "launcher/core/tasks/task_news.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

class HubTaskUI;
class TaskMgr;

/// Enters in the news what plug-ins say of their tasks, and sees to it that somebody hears it. What
/// a task shows is read once it has been before them long enough for that (canBeRead()), in the
/// window that has the keyboard; then comes what was left over. Whoever leaves the program before,
/// for another one or by minimising it, is called back, as they are to what comes while they are
/// away.
class NewsDesk final : TaskNews::Listener {
  public:
    explicit NewsDesk(TaskMgr& tasks);

    void follow(NotifierType kind, const GUID& task, const PropBag& bag, PropertyId id);
    /// Shows what the current task has left over, also in the place of what has been read.
    void showLeftOver();
    /// The user closes the program, and so has read the page on which they do that, if they have
    /// had the time to notice it.
    void noteClosing();

  private:
    void OnNewsChange() override;
    void followOutcome(TaskNews::Kind kind, const GUID& task, bool isShown,
                       std::u16string_view text, bool isIncomplete = false);
    /// If there is anything that they cannot know yet.
    void callUser() const;
    void watch();
    void look();
    /// Notes what the user has before them, and since when.
    void noteSight();
    bool isInSight(const GUID& task) const;
    /// Whether they have had the time to notice what the page shows now.
    bool isPageNoticed(DWORD inSightSince) const;
    /// Neither in another program, nor have they put this one away.
    static bool isSomebodyHere();
    /// The small window has no room for the failure of the task that it shows. News of others is
    /// marked there like everywhere.
    bool hidesFailure() const;
    /// Shows the task in the full one, unless its user is busy in the small one or has put it away.
    void leaveSmallWindow();
    bool isCurrentUnread() const;

    TaskMgr& tasks_;
    /// Of runs that stand still until their user has answered whether to stop them.
    std::map<GUID, TaskNews::Asking> stopQuestions_;
    /// Made when it is first needed.
    std::optional<MessageWindow> later_;
    bool isWatching_ = false;
    struct Sight {
        bool isSomebodyHere = false;
        /// The task whose page nothing covers.
        std::optional<GUID> page;

        friend bool operator==(const Sight&, const Sight&) = default;
    };
    Sight sight_;
    DWORD since_ = 0;
    DWORD lastChange_ = 0;
    const Subscription listening_;
};

}  // namespace tovan::launcher
