#include "launcher/core/tasks/stop_question.h"

#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/skin/skin_app.h"
#include "platform/dialogs/message_box_buttons.h"

namespace tovan::launcher {
namespace {

constexpr int kAskStop = 41643;
constexpr int kAskSpoilDisc = 41642;
constexpr int kAskDropImage = 41891;
constexpr int kAskStopBetweenFiles = 41892;

}  // namespace

int stopQuestionOf(const HubProgressPane& run) {
    if (run.hasFlag(PSFT_DontShowCancelPrompt)) return 0;
    if (run.hasFlag(PSFT_WritesDisc)) return kAskSpoilDisc;
    if (run.hasFlag(PSFT_MakesImage)) return kAskDropImage;
    return run.hasFlag(PSFT_KeepsFinished) ? kAskStopBetweenFiles : kAskStop;
}

bool askWhetherToStop(const HubProgressPane& run) {
    const int question = stopQuestionOf(run);
    if (!question) return true;
    const auto isTrue = [&] { return run.isShown() && stopQuestionOf(run) == question; };
    const int answer =
        askWhile(isTrue, GetSkinApp().GetMainWindow(), LoadResString(question),
                 GetSkinApp().GetAppName(), MB_ICONQUESTION | MB_YESNO,
                 {LoadResString(hub_text::kVerbStop), LoadResString(hub_text::kVerbGoOn)});
    // Behind a question that promised to spoil nothing, say, the recording has begun.
    if (answer == IDCANCEL && run.isShown() && !isTrue()) return askWhetherToStop(run);
    return answer == IDYES;
}

}  // namespace tovan::launcher
