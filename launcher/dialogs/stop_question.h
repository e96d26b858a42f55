#pragma once

#include "launcher/dialogs/dialog_helpers.h"
#include "launcher/foundation/texts.h"

namespace tovan::launcher {

namespace text {
inline constexpr int kButtonStop = 41640;
inline constexpr int kButtonGoOn = 41641;
inline constexpr int kAskStop = 41642;
}  // namespace text

/// Asks whether a running task is to be stopped. A stray Enter must not spoil the disc, so the
/// default is to go on.
inline bool confirmStop() {
    return ShowAppMessageBox(
               LoadResString(text::kAskStop), MB_ICONQUESTION | MB_YESNO | MB_DEFBUTTON2, {},
               {LoadResString(text::kButtonStop), LoadResString(text::kButtonGoOn)}) == IDYES;
}

}  // namespace tovan::launcher
