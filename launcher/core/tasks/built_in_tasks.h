#pragma once

#include <memory>
#include <vector>

#include "launcher/core/tasks/task_catalog.h"

namespace tovan::launcher {

/// The tasks that the launcher has by itself. Their windows stand in the main skin.
class BuiltInTasks {
  public:
    static constexpr GUID kMiniAudioTask = "{D64F00D5-38CE-4289-A60C-898938CB0AD2}"_guid;

    explicit BuiltInTasks(TaskCatalog& catalog) : catalog_(catalog) {}

    void addMiniAudio();
    /// The welcome page, and those that are asked for below it.
    void addHome(bool resources, bool applications);
    /// A first page for every category whose tasks can introduce themselves.
    void addGuides();

  private:
    /// It gets a new id at every start.
    void AddBuiltInTask(FullTaskElement task, ref_ptr<CategoryElement> category);

    TaskCatalog& catalog_;
    std::vector<std::unique_ptr<TaskElement>> tasks_;
};

}  // namespace tovan::launcher
