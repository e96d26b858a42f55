#pragma once

#include <memory>
#include <string_view>

#include "engine/interfaces/stop_question.h"
#include "launcher/core/tasks/stop_cost.h"

namespace tovan::launcher {

class HubProgressPane;

/// Asks whether a run is to be stopped, unless that costs nothing or its plug-in does without the
/// question at Cancel. It goes away, with the answer no, when the run ends behind it.
bool askWhetherToStop(const HubProgressPane& run, StoppedBy by, std::u16string_view taskName);

/// As long as somebody keeps the answer, the user is deciding whether to stop that run. It goes on
/// meanwhile, but does not begin to change a disc.
std::shared_ptr<const void> openStopQuestion(HubProgressPane& run);
/// For the plug-in of that run.
ComPtr<IStopQuestion> stopQuestionOf(HubProgressPane& run);

}  // namespace tovan::launcher
