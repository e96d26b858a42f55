#pragma once

#include <map>
#include <optional>

#include "launcher/projects/project.h"
#include "platform/base/guid.h"
#include "platform/window/background_question.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

class TaskMgr;

/// Whether what was saved still is, and where. Other programs replace projects, sticks damage them,
/// and people delete them: then the task has the only copy, and its project counts as unsaved. Or
/// their disk or their folder gets another name, and the project goes along. So the watch looks at
/// the files every few seconds, unnoticed.
class ProjectWatch {
  public:
    explicit ProjectWatch(TaskMgr& tasks) : tasks_(tasks) {}

    void begin();
    void stop();
    /// Whoever lets go of a project that can be saved asks this right before, and nothing else. No
    /// disk decides about that by its silence: a file on one that sleeps is as it was.
    bool wouldLoseWork(const GUID& task);
    /// The same for who also has to know the file: the task's hasUnsavedProject() is true of that
    /// now. Nothing when its disk keeps silent. `next` is a file that is about to be opened: it may
    /// be that very one, in a place that nobody could guess.
    std::optional<Project::FileNews> lookBriefly(const GUID& task, std::u16string_view next = {});
    /// That is what has become of the file that `seen` is in.
    void note(const GUID& task, const Project& seen, const Project::FileNews& news);

  private:
    struct File {
        BackgroundQuestion look;
        /// Its disk has not answered for a whole round, so nobody else has to ask it.
        bool isSilent = false;
    };

    void look();

    TaskMgr& tasks_;
    std::optional<MessageWindow> clock_;
    /// One dead disk keeps none of the others from being looked at.
    std::map<GUID, File> files_;
};

}  // namespace tovan::launcher
