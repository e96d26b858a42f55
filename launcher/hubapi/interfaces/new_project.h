#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan {

/// Before a project is opened, CT_New comes with a truth value. A task that answers this keeps what
/// it has until CT_LoadProject succeeds, and its project keeps its file for as long.
inline constexpr LONG kKeepsProjectUntilLoaded = 2;

}  // namespace tovan
