#pragma once

#include <string_view>

#include "launcher/core/tasks/task_properties.h"
#include "platform/base/guid.h"
#include "platform/base/types.h"

namespace tovan::launcher {
class TaskMgr;
class XMLWindow;
}  // namespace tovan::launcher

namespace tovan::launcher::file_view {

/// What the view tells the task in whose window it stands; nothing where it stands in none.
class TaskLink {
  public:
    enum class Work : LONG { adding = 1, deleting = 2, listing = 4 };

    /// The task hears of its beginning and its end, and the launcher does not close meanwhile.
    class Activity {
      public:
        Activity(const TaskLink& link, Work work);
        Activity(const Activity&) = delete;
        ~Activity();

      private:
        void tell(LONG change, Property<void> event) const;

        const TaskLink& link_;
        const LONG work_;
    };

    explicit TaskLink(XMLWindow& view);

    void containerChanged() const;
    void addingFailed() const;
    void folderShown(std::u16string_view folder) const;
    /// Before a question. False when the program ends first.
    bool WaitForCurrentTask() const;

  private:
    /// Null without a task. The manager outlives the windows of its tasks.
    TaskMgr* tasks_ = nullptr;
    GUID task_;
};

}  // namespace tovan::launcher::file_view
