#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/window/background_question.h"
#include "platform/window/message_window.h"
#include "plugins/archive/backup/agenda.h"
#include "plugins/archive/backup/destination.h"

namespace tovan::ferrow {

/// Schedules that have failed for want of a disk. Once that is back, each is due again, as far as
/// this session lasts.
class AwaitedDisks {
  public:
    explicit AwaitedDisks(std::function<void(LONG schedule)> isBack) : isBack_(std::move(isBack)) {}

    /// Its user knows that it has failed. If the disk of its folder is there, that was not why.
    void add(LONG schedule, std::u16string folder, FormerDisks disks);
    /// It was made after all.
    void forget(LONG schedule) { awaited_.erase(schedule); }

  private:
    struct Awaited {
        std::u16string folder;
        FormerDisks disks;
        bool isAway = false;
    };
    using States = std::map<LONG, FolderState>;

    void look();
    void follow(const States& states);

    const std::function<void(LONG)> isBack_;
    std::map<LONG, Awaited> awaited_;
    BackgroundQuestion question_;
    MessageWindow clock_;
};

}  // namespace tovan::ferrow
