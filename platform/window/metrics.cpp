/*
 * Answers with the desktop's present values for the screen and the work area, and with fixed pixel
 * sizes for everything else.
 */
#include "platform/window/metrics.h"

#include "platform/window/desktop.h"

namespace tovan {

int GetSystemMetrics(SystemMetric which) {
    switch (which) {
        case SM_CXSCREEN:
            // Read anew at each call, so callers that keep the value miss a change of the screen.
            return desktop().screen().size.cx;
        case SM_CYSCREEN:
            return desktop().screen().size.cy;
        case SM_CXICON:
        case SM_CYICON:
            return 32;
        case SM_CXSMICON:
        case SM_CYSMICON:
            return 16;
        case SM_CXVSCROLL:
        case SM_CYHSCROLL:
        case SM_CXHTHUMB:
            return 12;
        case SM_CXFRAME:
        case SM_CYFRAME:
        case SM_CXDRAG:
        case SM_CYDRAG:
            return 4;
        case SM_CXEDGE:
        case SM_CYEDGE:
            return 2;
    }
    // Every enumerator has returned by now; this is for a number that was cast to the type.
    return 0;
}

RECT GetWorkArea() {
    return desktop().screen().workArea;
}

}  // namespace tovan
