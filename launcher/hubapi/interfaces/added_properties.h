#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

/// A task's properties that came after those of task_types.h. They stand side by side, so that no
/// number is given twice.
namespace tovan {

/// Whether the program is about to end, which would cut off what begins by itself now. That stays
/// due, for the next start or until the user has decided to stay.
inline constexpr TaskUIPropertyBoolType kProgramEnds{2010};
/// For the task to read: whether its gauge says that the project is too large.
inline constexpr TaskUIPropertyBoolType kIsOverfull{2011};
/// The project has nothing in it that could be saved.
inline constexpr TaskUIPropertyBoolType kIsEmptyProject{2012};
/// CT_LoadProject has begun to open a project, and the task does not have all of it yet. Until then
/// its user can neither change nor save it.
inline constexpr TaskUIPropertyBoolType kIsOpeningProject{2013};
/// For the task to read: whether its big button is refused, since as many others run as may at
/// once. Each change of that comes as kDriveUseChanged.
inline constexpr TaskUIPropertyBoolType kIsStartRefused{2015};

/// For the task to read: its project's own file, by which that is called, and by which files that
/// have moved with it are found. Empty for one that was never saved. During CT_LoadProject and
/// CT_SaveProject, whose own file is only a part, it is that of the project which these are about.
inline constexpr TaskUIPropertyStringType kProjectFile{1010};
/// Stands beside the button as long as the task is overfull, in place of TPST_ActionStatus. The
/// launcher has words for a task without its own.
inline constexpr TaskUIPropertyStringType kOverfullStatus{1011};

// Should the session end before a task has done what somebody has asked it for, the next start says
// so. A task with one piece of work at a time need not tell more than its progress pane does.

/// Which of several pieces of work that pane is about, such as a folder.
inline constexpr TaskUIPropertyStringType kWorkName{1012};
/// The names of those that wait behind it, for their turn or an answer, one a line.
inline constexpr TaskUIPropertyStringType kStillToDo{1013};
/// The names of all that it does, also behind its window, and that the next start does again by
/// itself, whatever has ended it, one a line.
inline constexpr TaskUIPropertyStringType kDoneAgain{1014};
/// The names of those that the task takes up again once somebody comes there, one a line, whether
/// or not they have begun. So nobody has to ask for them a second time.
inline constexpr TaskUIPropertyStringType kComesAgain{1016};

}  // namespace tovan
