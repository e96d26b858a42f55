/*
 * Opens dialogs for the frames and views and turns their outcome into simple results: a path or
 * nothing, a bool, or a change to the object passed in. Both project dialogs start from the
 * configured project folder. The questions after a disc look-up go through the late dialog
 * helpers, while the others open directly.
 */
#include "launcher/frames/frame_dialogs.h"

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/dialogs/about_dlg.h"
#include "launcher/dialogs/lookup/multiple_disc_match_dlg.h"
#include "launcher/dialogs/lookup/submit_disc_dlg.h"
#include "launcher/dialogs/open_save/open_save_dialog.h"
#include "launcher/dialogs/options/option_dlg.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/frame_strings.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/message_box_buttons.h"

namespace tovan::launcher {

std::optional<std::u16string> chooseProjectToOpen(HWND owner, std::u16string_view filter) {
    std::vector<std::u16string> paths;
    const bool chosen = OpenSaveDialog().GetOpenFileNames(
        LoadResString(text::kButtonOpen), LoadResString(text::kOpenProjectTitle), filter,
        GetSuite().GetConfig()->GetProjectSavePath(), owner, kUsualFileFlags, paths);
    // Only the first path is used. An empty list counts as a cancelled dialog, so front() is never
    // called on it.
    return chosen && !paths.empty() ? std::optional(paths.front()) : std::nullopt;
}

std::optional<std::u16string> chooseProjectName(HWND owner, std::u16string_view proposed,
                                                std::u16string_view title, bool isAway) {
    OpenSaveDialog dialog;
    // All settings have to be made before GetSaveFileName, which runs the dialog.
    if (isAway) dialog.avoidSilentDisks();
    dialog.SetFileName(proposed);
    dialog.SetFilterIndex(1);
    std::u16string folder = GetSuite().GetConfig()->GetProjectSavePath();
    std::u16string path;
    const bool chosen = dialog.GetSaveFileName(LoadResString(text::kButtonSave), title,
                                               LoadResString(text::kFilterProjects), folder, owner,
                                               kUsualFileFlags, path);
    // The path counts only after a confirmed dialog, so cancelling cannot be mistaken for an empty
    // name.
    return chosen ? std::optional(path) : std::nullopt;
}

std::u16string optionsToolTip() {
    return FormatMessage(LoadResString(text::kTipOptions),
                         {GetSuite().GetConfig()->GetProductName()});
}

bool editOptions(HWND owner) {
    return OptionDlg().DoModal(owner) == IDOK;
}

void showAbout(std::u16string_view text) {
    AboutDlg dialog;
    dialog.SetText(text);
    dialog.DoModal(GetSuite().GetMainWindow());
}

void chooseMatchedDisc(MatchedDiscs<Ostrel>& matches) {
    MultipleDiscMatchDlg dialog(&matches);
    const LateDialog question{.kind = TaskNews::Kind::question};
    // The lambda refers to the local dialog, so it has to run before this function returns. Unless
    // the user confirms, no disc is selected here.
    question.ask([&](HWND owner) {
        if (dialog.DoModal(owner) == IDOK) matches.SelectDisc(dialog.chosenMatch());
    });
}

void offerDiscSubmission(SubmittedDisc<Ostrel>& submission) {
    // MB_YESNO has two buttons, hence two captions.
    const int answer =
        askLate({.kind = TaskNews::Kind::question, .text = LoadResString(text::kAskSubmitDisc)},
                MB_YESNO | MB_ICONQUESTION | kEnterAgrees,
                {LoadResString(text::kButtonEnterNames), LoadResString(hub_text::kVerbCancel)});
    // Any answer but IDYES ends here, and the dialog for the names never opens.
    if (answer != IDYES) return;
    SubmitDiscDlg(&submission).DoModal(GetSuite().GetMainWindow());
}

}  // namespace tovan::launcher
