#pragma once

#include <string_view>

#include "launcher/core/tasks/stop_cost.h"

namespace tovan::launcher {

class HubProgressPane;

/// Asks whether a run is to be stopped, unless that costs nothing or its plug-in does without the
/// question at Cancel. It goes away, with the answer no, when the run ends behind it.
bool askWhetherToStop(const HubProgressPane& run, StoppedBy by, std::u16string_view taskName);

}  // namespace tovan::launcher
