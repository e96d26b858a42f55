#pragma once

#include "launcher/core/task_objects/hub_panes.h"

namespace tovan::launcher {

/// Asks whether a run is to be stopped, unless its plug-in does without the question. It goes away,
/// with the answer no, when the run ends behind it.
bool askWhetherToStop(const HubProgressPane& run);

}  // namespace tovan::launcher
