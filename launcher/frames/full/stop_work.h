#pragma once

namespace tovan::launcher {

class TaskMgr;

/// Before the program closes: does for each task at work what its Cancel button does, and waits for
/// its end. False when one goes on, which its user has decided or been told.
bool stopWork(TaskMgr& tasks);

}  // namespace tovan::launcher
