#pragma once

#include <functional>
#include <string>

#include "platform/window/message_window.h"

namespace tovan::launcher {

/// Hears of disks that are unplugged or come back. Nobody tells of them.
class DiskWatch {
  public:
    explicit DiskWatch(std::function<void()> changed) : changed_(std::move(changed)) {}

    /// Whether anybody shows what lies on disks. Without, it rests.
    void follow(bool isWanted);

  private:
    void lookLater();
    void look();

    const std::function<void()> changed_;
    bool isWanted_ = false;
    bool isLooking_ = false;
    std::string mounts_;
    MessageWindow clock_;
};

}  // namespace tovan::launcher
