#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

/// The launcher alone knows which disc a project will get, and so whether it fits.
namespace tovan {

/// Of a task, for it to read: whether its gauge says that the project is too large.
inline constexpr TaskUIPropertyBoolType kIsOverfull{2011};
/// Stands beside the button as long as that is so, in place of TPST_ActionStatus. The launcher has
/// words for a task without its own.
inline constexpr TaskUIPropertyStringType kOverfullStatus{1011};

}  // namespace tovan
