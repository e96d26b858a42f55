#pragma once

#include "plugins/framework/disk_question.h"

namespace tovan::plugin {

/// That a task waits for a drive, or for the disk of the image in there.
ProgressText waitingForDrive(const PluginHost& host, IUnknown* drive);

/// Before a run: has the drive find out what is in there by now. When that takes its time, a pane
/// says so, and there the user can give up. Why nobody knows it; nothing where the answer is that
/// there is no disc.
std::optional<Failure> awaitDisc(const TaskHost& host, IUnknown* drive);

}  // namespace tovan::plugin
