#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan {

/// Before a project is opened, CT_New comes with a truth value. A task that answers this keeps what
/// it has until CT_LoadProject succeeds, and its project keeps its file for as long.
inline constexpr LONG kKeepsProjectUntilLoaded = 2;

/// What CT_LoadProject has begun to open was not opened in the end, and the task has begun a new
/// project. The file stays as it is, and belongs to the task no longer.
inline constexpr TaskCmdType kProjectNotOpened{2};

/// The user has removed all that the task's project held, and the task has begun a new one. The
/// file keeps what was saved.
inline constexpr TaskCmdType kProjectEmptied{3};

}  // namespace tovan
