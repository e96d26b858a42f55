#pragma once

#include <string>
#include <string_view>

#include "platform/window/message_window.h"

namespace tovan::launcher {

class ProjectFiles;

/// What the user opens from outside, by this start of the program or a later one. A later one waits
/// until it finds this free.
class HandedOverFiles {
  public:
    explicit HandedOverFiles(ProjectFiles& projects) : projects_(projects) {}

    /// For a later start, which asks again and again: false while something is in every file's way,
    /// a dialog or another file that is just being opened. Whether its own task is at work, only
    /// the file tells.
    bool mayCome();
    /// Asked once it has come. A dialog may have kept it back, and its user have chosen something
    /// else there.
    bool isStillWanted(std::u16string_view path);
    /// As soon as nothing is. True when a task has got it at once.
    bool open(std::u16string_view path);

  private:
    bool isBlocked() const;
    bool openWaiting();

    ProjectFiles& projects_;
    std::u16string waiting_;
    /// By a dialog. Later starts come one after the other, so it is about the next one.
    bool isKeptBack_ = false;
    MessageWindow later_;
};

}  // namespace tovan::launcher
