#pragma once

#include <set>

#include "platform/system/volumes.h"
#include "platform/window/background_question.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

/// How much room a task's destination has on its disk, which may sleep or be out of reach.
class FolderSpace {
  public:
    /// `found` hears when there is an answer, and `disksChanged` when one was unplugged or has
    /// come.
    FolderSpace(std::function<void()> found, std::function<void()> disksChanged)
        : found_(std::move(found)), disksChanged_(std::move(disksChanged)) {}

    /// What is known by now, while it asks again. The path may be a file, or yet to be made. From
    /// then on it also follows disks that come and go.
    std::optional<DiskSpace> at(std::u16string_view path);
    /// Nobody shows it any more.
    void rest() { isShown_ = false; }

  private:
    void ask();
    void followMounts();
    void lookAtMounts();

    const std::function<void()> found_;
    const std::function<void()> disksChanged_;
    std::u16string path_;
    std::set<std::string> mounts_;
    std::optional<DiskSpace> space_;
    bool tells_ = false;
    bool isShown_ = false;
    bool follows_ = false;
    BackgroundQuestion disk_;
    MessageWindow clock_;
};

}  // namespace tovan::launcher
