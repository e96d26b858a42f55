#pragma once

#include "platform/window/messages.h"
#include "plugins/framework/task_panes.h"

/// What the backup task sends to its schedule panel. All take their argument in lParam.
namespace tovan::ferrow {

/// Into a LONG*: a ScheduleType.
inline constexpr UINT SchedMsgGetType = WM_USER + 500;
inline constexpr UINT SchedMsgSetType = WM_USER + 501;
/// Into a LONG*: minutes.
inline constexpr UINT SchedMsgGetInterval = WM_USER + 502;
inline constexpr UINT SchedMsgSetInterval = WM_USER + 503;
/// The schedule with that id has been stored.
inline constexpr UINT SchedMsgAdded = WM_USER + 504;
inline constexpr UINT SchedMsgUpdated = WM_USER + 505;
inline constexpr UINT SchedMsgReset = WM_USER + 506;
/// Selects and shows the schedule with that id, without a question. Answers S_OK or E_FAIL.
inline constexpr UINT SchedMsgSelect = WM_USER + 507;
/// What the backups at work do has changed. With a `const std::vector<BackupAtWork>*`: all of them.
inline constexpr UINT SchedMsgRefresh = WM_USER + 508;
struct BackupAtWork {
    LONG id;
    plugin::TaskPanes::Step step;
};
inline constexpr UINT SchedMsgExpand = WM_USER + 509;
/// The backup that is shown may be another than the schedule that is selected.
inline constexpr UINT SchedMsgFormChanged = WM_USER + 510;
/// Answers whether its user has the panel open.
inline constexpr UINT SchedMsgIsOpen = WM_USER + 511;

}  // namespace tovan::ferrow
