#pragma once

#include "platform/base/geometry.h"

/// Measures of the screen and of what the system draws.
namespace tovan {

enum SystemMetric : int {
    SM_CXSCREEN = 0,
    SM_CYSCREEN = 1,
    SM_CXVSCROLL = 2,
    SM_CYHSCROLL = 3,
    SM_CXHTHUMB = 10,
    SM_CXICON = 11,
    SM_CYICON = 12,
    SM_CXFRAME = 32,
    SM_CYFRAME = 33,
    SM_CXEDGE = 45,
    SM_CYEDGE = 46,
    SM_CXSMICON = 49,
    SM_CYSMICON = 50,
    /// How far the mouse moves with a button held before that is a drag.
    SM_CXDRAG = 68,
    SM_CYDRAG = 69,
};

int GetSystemMetrics(SystemMetric which);
/// What task bars and panels leave free.
RECT GetWorkArea();

}  // namespace tovan
