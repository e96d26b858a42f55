/*
 * Derives what is shown of a run from its pane on each call: whether it can be cancelled, and
 * short texts for its step, status and remaining time.
 */
#include "launcher/frames/run_status.h"

#include "launcher/core/task_objects/hub_panes.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"

namespace tovan::launcher {

bool mayCancel(const HubProgressPane& run) {
    return !run.hasFlag(PSFT_DisableCancel) && !run.GetBool(progress_prop::kAborted);
}

std::u16string activityText(const HubProgressPane& run) {
    // Tested before the step, so an aborted run reads as cancelling even if it still reports one.
    if (run.GetBool(progress_prop::kAborted)) return LoadResString(text::kCancelling) + u"...";
    const std::u16string step = run.step();
    return (step.empty() ? LoadResString(text::kWorking) : step) + u"...";
}

std::u16string remark(const HubProgressPane& run) {
    if (run.awaitsAnswer()) return {};
    const std::u16string status = run.GetString(progress_prop::kStatus);
    // A status that equals the title adds nothing and is dropped.
    return status == run.GetString(progress_prop::kTitle) ? u"" : status;
}

std::u16string timeLeftText(int seconds) {
    if (seconds <= 0) return {};
    return FormatMessage(LoadResString(text::kTimeLeft), {FormatDuration(seconds)});
}

}  // namespace tovan::launcher
