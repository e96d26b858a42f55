/*
 * Hands targets to the shell and shows an error box if that fails; a web link goes the same way,
 * but is dropped without a word when the configuration disables links.
 */
#include "launcher/frames/desktop_open.h"

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/dialogs/dialog_helpers.h"
#include "launcher/foundation/shell.h"
#include "launcher/suite_skin/string_ids.h"

namespace tovan::launcher {

void openOnDesktop(std::u16string_view target) {
    if (!shellSucceeded(ShellOpen(target))) CenteredMsgBox(text::kNoProgramForFile, MB_ICONERROR);
}

void openWebLink(std::u16string_view address) {
    if (!GetSuite().GetConfig()->GetDisableWebLinks()) openOnDesktop(address);
}

}  // namespace tovan::launcher
