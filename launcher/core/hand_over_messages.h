#pragma once

#include <string_view>

#include "platform/window/messages.h"

/// How a second start of the program reaches the frames of the first.
namespace tovan::launcher {

inline constexpr std::u16string_view kFullFrameClass = u"MavelinFrame33";
inline constexpr std::u16string_view kMiniFrameClass = u"MavelinMiniFrame";

/// Sent: open Suite::takeHandedOverFile(). The answer is 1 when a task has got it.
inline constexpr UINT kOpenHandedOverFile = WM_USER + 500;
/// Sent, with a SessionDisplay: the answer is 1 when the frames are out of sight there.
inline constexpr UINT kAskWhetherElsewhere = WM_USER + 502;
/// Sent (it is WM_MDIACTIVATE): run the schedule whose id is wParam. The answer is 1 when its task
/// has got the run.
inline constexpr UINT kRunSchedule = 0x0222;
/// Sent: the answer is 1 unless the first start is about to end, which takes nothing over.
inline constexpr UINT kAskWhetherStaying = WM_USER + 503;

}  // namespace tovan::launcher
