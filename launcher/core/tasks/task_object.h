#pragma once

namespace tovan::launcher {

class TaskElement;

/// Something that serves one task. The element belongs to the task manager.
class TaskObject {
  public:
    virtual ~TaskObject() = default;

    virtual void Attach(TaskElement* task) { task_ = task; }
    /// Null until it is attached.
    virtual TaskElement* Get() const { return task_; }

  private:
    TaskElement* task_ = nullptr;
};

}  // namespace tovan::launcher
