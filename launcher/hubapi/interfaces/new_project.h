#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan {

/// Before a project is opened, CT_New comes with a truth value. A task that answers this keeps what
/// it has until CT_LoadProject succeeds, and its project keeps its file for as long.
inline constexpr LONG kKeepsProjectUntilLoaded = 2;

/// What CT_LoadProject has begun to open was not opened in the end, and the task has begun a new
/// project. The file stays as it is, and belongs to the task no longer.
inline constexpr TaskCmdType kProjectNotOpened{2};

/// A task sets this when its project's file holds more than it could open, as songs on a drive that
/// was not plugged in. Saving the project ends it.
inline constexpr TaskUIPropertyBoolType kProjectFileHasMore{2010};

}  // namespace tovan
