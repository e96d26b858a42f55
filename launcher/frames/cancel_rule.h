#pragma once

#include "launcher/hubapi/hub_panes.h"

namespace tovan::launcher {

/// Whether the user may stop the run: the same for the buttons of both modes and for Escape.
inline bool mayCancel(const HubProgressPane& run) {
    return !run.hasFlag(PSFT_DisableCancel) && !run.GetBool(progress_prop::kAborted);
}

}  // namespace tovan::launcher
