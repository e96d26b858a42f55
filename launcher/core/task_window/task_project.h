#pragma once

#include "launcher/core/task_window/plugin_task_object.h"
#include "launcher/projects/project.h"

namespace tovan::launcher {

class TaskMgr;

/// Opens and saves the project of a plug-in's task, and keeps track of where it is.
class TaskProject {
  public:
    TaskProject(const PluginTaskObject& plugin, TaskMgr& tasks, const GUID& task)
        : plugin_(plugin), tasks_(tasks), task_(task) {}

    /// `dataFile` is the plug-in's part of the project; without one it reads the file itself.
    bool open(const std::u16string& path, const std::u16string& dataFile) const;
    /// After a failure the user knows why, and whether an earlier file is as it was.
    SaveResult save(const std::u16string& path) const;

  private:
    struct Failure {
        std::u16string reason;
        /// Its disk has fallen silent at the very moment at which the file takes its place.
        bool mayBeSaved = false;
    };
    /// The plug-in writes into `data` what then goes into the project.
    std::optional<Failure> write(const std::u16string& data, const std::u16string& path) const;
    /// The task has this project now, which is in that file.
    void remember(const std::u16string& path, Project project) const;
    /// No other task may go on saving into this one's file.
    void takeFileFromOthers() const;

    const PluginTaskObject& plugin_;
    TaskMgr& tasks_;
    const GUID task_;
};

}  // namespace tovan::launcher
