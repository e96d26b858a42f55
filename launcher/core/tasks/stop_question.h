#pragma once

#include "launcher/core/task_objects/hub_panes.h"

namespace tovan::launcher {

/// The text that asks whether to stop the run as it is now; 0 when its plug-in does without the
/// question. Who has agreed to one has not agreed to another.
int stopQuestionOf(const HubProgressPane& run);
/// Asks whether a run is to be stopped, unless its plug-in does without the question. It goes away,
/// with the answer no, when the run ends behind it.
bool askWhetherToStop(const HubProgressPane& run);

}  // namespace tovan::launcher
