#pragma once

#include "launcher/hubapi/interfaces/task_types.h"
#include "platform/base/types.h"

namespace tovan {

/// For IHubCommonDlg::ShowMsgBox: the text tells how the task's work has ended. The task may stay
/// running behind it, but nothing can be cut off any more.
inline constexpr LONG kLastWord = 0x20000;

/// Of a task at work: should the end of the program cut it off, it tells of that itself at the next
/// start, and the launcher need not.
inline constexpr TaskUIPropertyBoolType kTellsWhenCutOff{2011};

}  // namespace tovan
