#pragma once

#include "engine/interfaces/engine_types.h"
#include "launcher/hubapi/interfaces/dialog_types.h"

namespace tovan {

/// What a dialog's answer means to the engine that has asked whether to replace a file.
constexpr ReplaceResultType replaceResultOf(ReturnType answer) {
    switch (answer) {
        case RT_Yes:
            return RRT_Yes;
        case RT_YesToAll:
            return RRT_YesToAll;
        case RT_No:
            return RRT_No;
        default:
            return RRT_Cancel;
    }
}

}  // namespace tovan
