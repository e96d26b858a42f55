#pragma once

namespace tovan::launcher {

class FullTaskElement;
class TaskMgr;
struct TaskLaunch;

/// One that doesn't start is reported.
void launchProgram(const TaskLaunch& launch);

/// Starts the program that the task stands for, or has its plug-in do what it means. A program that
/// doesn't start is reported.
void runCommandTask(TaskMgr& tasks, const FullTaskElement& task);

}  // namespace tovan::launcher
