#pragma once

namespace tovan::launcher {

class FullTaskElement;
class TaskMgr;

/// Starts the program that the task stands for, or has its plug-in do what it means. A program that
/// doesn't start is reported.
void runCommandTask(TaskMgr& tasks, const FullTaskElement& task);

}  // namespace tovan::launcher
