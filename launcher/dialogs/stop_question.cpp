#include "launcher/dialogs/stop_question.h"

#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/skin/skin_app.h"
#include "platform/dialogs/message_box_buttons.h"

namespace tovan::launcher {
namespace {

constexpr int kAskStop = 41642;

}  // namespace

bool askWhetherToStop(const std::function<bool()>& isRunning) {
    // A stray Enter must not spoil the disc, so the default is to go on.
    return askWhile(isRunning, GetSkinApp().GetMainWindow(), LoadResString(kAskStop),
                    GetSkinApp().GetAppName(), MB_ICONQUESTION | MB_YESNO | MB_DEFBUTTON2,
                    {LoadResString(hub_text::kVerbStop), LoadResString(hub_text::kVerbGoOn)}) ==
           IDYES;
}

}  // namespace tovan::launcher
