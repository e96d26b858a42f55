#pragma once

#include <functional>
#include <map>

#include "platform/window/background_question.h"
#include "platform/window/message_window.h"
#include "plugins/archive/backup/agenda.h"
#include "plugins/archive/backup/destination.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// Looks for the disks that schedules wait for. Which those are, the agenda says at any time.
class AwaitedDisks {
  public:
    AwaitedDisks(const plugin::TaskHost& host, const BackupAgenda& agenda,
                 std::function<void(LONG schedule)> isBack)
        : host_(host), agenda_(agenda), isBack_(std::move(isBack)) {}

    /// Now, and every few seconds as long as one is awaited.
    void look();

  private:
    using Awaited = BackupAgenda::AwaitedDisk;

    void lookFor(const Awaited& awaited);
    /// What is there today; nothing when the schedule has another folder by now, or runs again soon
    /// by itself.
    std::function<FolderFacts()> questionAbout(const Awaited& awaited) const;

    const plugin::TaskHost& host_;
    const BackupAgenda& agenda_;
    const std::function<void(LONG)> isBack_;
    /// Each by itself, since one that does not answer must hold up no other.
    std::map<Awaited, BackgroundQuestion> looks_;
    MessageWindow clock_;
};

}  // namespace tovan::ferrow
