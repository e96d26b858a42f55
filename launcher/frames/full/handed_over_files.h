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

    /// False while something is in every file's way: a dialog, or another file that is just being
    /// opened. Whether its own task is at work, only the file tells.
    bool isFree() const { return waiting_.empty() && !isBlocked(); }
    /// As soon as nothing is. True when a task has got it at once.
    bool open(std::u16string_view path);

  private:
    bool isBlocked() const;
    bool openWaiting();

    ProjectFiles& projects_;
    std::u16string waiting_;
    MessageWindow later_;
};

}  // namespace tovan::launcher
