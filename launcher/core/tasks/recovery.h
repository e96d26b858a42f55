#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "launcher/projects/project.h"
#include "platform/base/guid.h"

/// Unsaved projects outlive a session that ends without a question: by SIGTERM, a lost display, a
/// log-off that insists, or a crash. Copies of them wait beside the settings, and are reopened,
/// still unsaved, at every start until the user has saved them or given them up. Room for them is
/// kept on the disk. A ChangeKeeper makes them while the session goes on.
namespace tovan::launcher {

class TaskMgr;

/// What a plug-in has written of its project, on the way into the copy.
struct ProjectDraft {
    GUID task;
    Project project;
    /// Less than that when some of it cannot be saved.
    bool isWhole;
    /// The plug-in's file, which does not outlive the draft's way.
    std::u16string data;
    std::u16string copy;
};
/// Nothing when the plug-in could not write it into that file. The next start tells of that, unless
/// a copy is made or given up before.
std::optional<ProjectDraft> draftProject(TaskMgr& tasks, const GUID& task,
                                         const std::u16string& data);
/// Where the task has a second copy while something is being typed, which the user may still take
/// back. After a crash it counts.
std::u16string typedCopyOf(const GUID& task);
/// For any thread. An earlier copy stays if this one cannot be made, and the next start tells what
/// it lacks.
[[nodiscard]] bool makeKeptCopy(const ProjectDraft& draft);
/// It has been taken over or back.
void deleteTypedCopy(const GUID& task);
/// The task has no unsaved project any more.
void forgetLack(const GUID& task);
/// So that there will be some on a full disk. False if there is none as it is.
bool keepRoomForCopies();
/// Where the copies are.
std::u16string folderOfKeptCopies();

/// Asks and tells nothing. What is lost, the next start tells.
void keepUnsavedProjects(TaskMgr& tasks);
/// The same for those that have outlived a session before, and for saved ones whose file has been
/// lost: their user has not decided about them. The others are given up.
void keepRecoveredProjects(TaskMgr& tasks);
/// The same for what has changed since the user was asked about it. The others are saved or, like
/// those of the tasks in `givenUp`, given up.
void keepUndecidedProjects(TaskMgr& tasks, const std::set<GUID>& givenUp);
/// The answer is one of the tasks that have got theirs back. The user hears what is lost.
std::optional<GUID> recoverProjects(TaskMgr& tasks);
/// They have done no harm. Without this, the next start tries once more, and the one after it
/// leaves them to the user.
void endRecovery();

/// Whether the next start reopens the task's project as it is now.
bool isKeptForNextStart(const GUID& task, const Project& project);
/// Whether this file is such a copy. People would not find what they save beside it.
bool isKeptCopy(std::u16string_view project);
/// What was in its task when the copy was made.
Project projectInKeptCopy(std::u16string_view copy);
/// The task could not open this copy in the end. The user can open it later, and hears where it is.
void leaveKeptCopy(TaskMgr& tasks, const GUID& task, std::u16string_view copy);
/// Nothing for an empty path.
void deleteKeptCopy(std::u16string_view copy);

}  // namespace tovan::launcher
