#pragma once

#include <memory>
#include <string_view>

#include "engine/interfaces/stop_question.h"
#include "launcher/core/tasks/task_news.h"

namespace tovan::launcher {

class HubProgressPane;

/// Asks whether a run is to be stopped, unless that costs nothing or its plug-in does without the
/// question at Cancel. It goes away, with the answer no, when the run ends behind it. A run that
/// comes to its disc meanwhile says that it waits for the answer.
bool askWhetherToStop(HubProgressPane& run, StoppedBy by, std::u16string_view taskName);

/// Asks whether the program may end, which puts that work off until the next start. It goes away,
/// with the answer yes, when nothing of it is under way any more.
bool askWhetherToPutOff(const TaskNews::Work& work, std::u16string_view taskName);

/// As long as somebody keeps the answer, the user is deciding whether to stop that run. It goes on
/// meanwhile, but does not begin to change a disc.
std::shared_ptr<const void> openStopQuestion(HubProgressPane& run);
/// For the plug-in of that run.
ComPtr<IStopQuestion> stopQuestionOf(HubProgressPane& run);

}  // namespace tovan::launcher
