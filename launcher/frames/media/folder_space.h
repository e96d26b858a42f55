#pragma once

#include "platform/system/volumes.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {

/// How much room a task's destination has on its disk, which may sleep or be out of reach.
class FolderSpace {
  public:
    /// `found` hears when there is an answer.
    explicit FolderSpace(std::function<void()> found) : found_(std::move(found)) {}

    /// What is known by now, while it asks again. The path may be a file, or yet to be made.
    std::optional<DiskSpace> at(std::u16string_view path);
    /// Another disk may be there now.
    void askAgain();

  private:
    const std::function<void()> found_;
    std::u16string path_;
    std::optional<DiskSpace> space_;
    bool tells_ = false;
    BackgroundQuestion disk_;
};

}  // namespace tovan::launcher
