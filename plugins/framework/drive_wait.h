#pragma once

#include "platform/window/message_window.h"
#include "plugins/framework/disk_question.h"

namespace tovan::plugin {

/// That a task waits for a drive, or for the disk of the image in there.
ProgressText waitingForDrive(const PluginHost& host, IUnknown* drive);

/// While the engine looks at a drive, and at an image whose disk may sleep: has the user see what
/// the task waits for, and calls `cancel` when they give up. The run goes on in the same pane.
class DriveWait {
  public:
    DriveWait(const TaskHost& host, IUnknown* drive, std::function<void()> cancel);
    DriveWait(const DriveWait&) = delete;
    ~DriveWait();

    /// The drive has answered. What still takes its time is that file or folder.
    void goOnTo(std::u16string_view path) { text_ = waitingFor(host_, path); }

  private:
    void tellLater();

    const TaskHost& host_;
    ProgressText text_;
    const std::function<void()> cancel_;
    MessageWindow clock_;
};

/// Before a run: has the drive find out what is in there by now. When that takes its time, a pane
/// says so, and there the user can give up. Why nobody knows it; nothing where the answer is that
/// there is no disc.
std::optional<Failure> awaitDisc(const TaskHost& host, IUnknown* drive);

}  // namespace tovan::plugin
