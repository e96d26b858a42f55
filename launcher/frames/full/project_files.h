#pragma once

#include <optional>
#include <set>
#include <string>

#include "launcher/core/tasks/task_properties.h"
#include "launcher/projects/project.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

class HubTaskUI;
class TaskElement;
class TaskListView;
class TaskMgr;

/// Opening and saving projects, and the questions about work that would be lost. What a project
/// holds is its plug-in's affair.
class ProjectFiles {
  public:
    ProjectFiles(TaskMgr& tasks, TaskListView& list) : tasks_(tasks), list_(list) {}

    void OnFileOpen();
    void openRecent(std::u16string_view path);
    /// What a start of the program has named; it may be nothing.
    bool openArgument(std::u16string_view path);
    /// True when a task has got it. With `mayUseShell`, a file that no plug-in knows goes to the
    /// program that the desktop has for it.
    bool OpenFile(std::u16string_view path, bool mayUseShell);
    bool isOpening() const { return opening_; }
    /// Selects the task; true when it has an empty project then.
    bool SwitchToTask(const TaskElement& task);

    void OnFileSave();
    void OnFileSaveAs();
    SaveResult SaveProject(const GUID& task);
    SaveResult SaveProjectAs(const GUID& task);
    /// Before the program ends: the tasks whose work is given up. Nothing when it must not end.
    std::optional<std::set<GUID>> offerToSaveAll();

  private:
    bool openTaskFile(const std::u16string& path);
    bool openRegisteredFile(const std::u16string& path, bool mayUseShell);
    /// `isOwn`: the file is a project, and not one that the task imports.
    bool OpenTaskProject(GUID task, const std::u16string& path, bool isOwn);

    bool makeRoomForProject(const TaskElement& task);

    // True stops what was about to lose the work.
    /// `next` is the file that is to take its place, if there is one.
    bool keepsItsProject(const TaskElement& task, std::u16string_view next = {});
    bool AskToSaveTask(const TaskElement& task, std::u16string_view next = {});
    bool ConfirmDiscard(const GUID& task);
    /// Nobody decides about work that they do not see, and what the task says about its save would
    /// wait until they have come to it. Only the small window has no place for it.
    void showWhatIsAsked(const GUID& task);

    enum class Destination;
    /// For a file that was just looked at. Its disk is asked again.
    static Destination destinationOf(const Project::FileNews& file);
    /// What is known of it without waiting. `next` is as for keepsItsProject().
    Destination knownDestination(const GUID& task, std::u16string_view next);
    /// From now on the project is where its file is. Nothing when the user did not want to wait.
    std::optional<Destination> awaitDestination(const GUID& task);
    /// `agreed` is what the user has said yes to by now, and is not asked about again.
    SaveResult save(const GUID& task, std::optional<Destination> agreed);
    bool consentsToSave(const GUID& task);
    /// The user hears why, if that is not their own wish.
    SaveResult saveUnderNewName(const GUID& task, const HubTaskUI& ui, Destination why);
    /// Nothing when the user wants to choose another path.
    std::optional<SaveResult> CommitSavePath(const GUID& task, const std::u16string& path,
                                             bool overwriteApproved);

    TaskMgr& tasks_;
    TaskListView& list_;
    bool opening_ = false;
};

}  // namespace tovan::launcher
