#pragma once

#include "launcher/hubapi/interfaces/task_types.h"
#include "platform/base/types.h"

namespace tovan {

/// For IHubCommonDlg::ShowMsgBox: the text tells how the task's work has ended. The task may stay
/// running behind it, but nothing can be cut off any more.
inline constexpr LONG kLastWord = 0x20000;

}  // namespace tovan
